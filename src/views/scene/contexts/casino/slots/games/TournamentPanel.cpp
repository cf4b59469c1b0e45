#include "views/scene/contexts/casino/slots/games/TournamentPanel.h"

#include "ExternalAPI.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "datas/GameServices.h"
#include "datas/SpinResult.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "events/SlotEvent.h"
#include "kit/controls/Label.h"
#include "net/SlotConnection.h"
#include "views/scene/contexts/ISlotGame.h"

namespace dunmire {

namespace {
/// Milliseconds between queries while the server still answers with a final result.
constexpr double REST_AFTER_RESULT = 2000;
}

TournamentPanel::TournamentPanel(const Look& look)
    : Context(Qel::hasDataRow(look.table, look.row) ? look.table : "",
              Qel::hasDataRow(look.table, look.row) ? look.row : ""),
      _places(look.places), _potShare(look.potShare) {}

void TournamentPanel::close(const Value& args) {
    stopListening();
    stopClock();
    Context::close(args);
}

// --- spins and wins

void TournamentPanel::listen() {
    Qel::eventBus().on(SlotEvent::SPIN, this, &TournamentPanel::bus_onSpin);
    Qel::eventBus().on(SlotEvent::SHOW_WIN, this, &TournamentPanel::bus_onShowWin);
}

void TournamentPanel::stopListening() {
    Qel::eventBus().off(SlotEvent::SPIN, this, &TournamentPanel::bus_onSpin);
    Qel::eventBus().off(SlotEvent::SHOW_WIN, this, &TournamentPanel::bus_onShowWin);
    Qel::conn().tournamentService().off(ServiceEvent::QUERY_TOURNAMENT, this,
                                        &TournamentPanel::service_onStanding);
}

void TournamentPanel::bus_onSpin(Event& event) {
    if (isResting()) return;
    _progress = SPIN_ATOM;
    _lazyDelay = 0;
    const ISlotGame* machine = Qel::slotGame();
    if (!_data->hasPrize() || (machine && machine->isFreeSpin())) return; // free spins put nothing into the pot
    const double added = std::floor(event.data().number() * _potShare * (1 + _data->others()));
    _added += added;
    _data->setPrize(_data->prize() + added);
    showPrize();
}

void TournamentPanel::bus_onShowWin(Event& event) {
    if (isResting()) return;
    const auto* result = event.data().handle<SpinResult>();
    // a room pays free spins together, but the server counts each for the tournament
    const double win =
        result ? result->win() : event.data().get<double>("roundWin", event.data().get<double>("win"));
    if (_progress == SPIN_ATOM) {
        _won += win;
        _data->addWinToUser(Qel::userData().uid(), win);
    }
    onWin();
}

void TournamentPanel::onWin() {
    refresh();
    _progress = 0;
}

// --- questions and answers

double TournamentPanel::pollInterval() const {
    constexpr int LAST_MINUTE = 60;
    if (_data->lastTime() < LAST_MINUTE) return UPDATE_FAST_SECOND;
    return std::min(UPDATE_SECOND + _lazyDelay, double(MAX_UPDATE_SECOND));
}

void TournamentPanel::schedulePoll(double seconds) {
    shown.cancel(_pending);
    _pending = shown.after(seconds, [this] { poll(); });
}

void TournamentPanel::schedulePollAfterEnd() { schedulePoll(2 + Qel::random().next() * 3); }

void TournamentPanel::stopClock() {
    shown.cancel(std::exchange(_pending, 0));
    shown.cancel(std::exchange(_ticker, 0));
}

bool TournamentPanel::update() {
    const double now = Qel::services().milliseconds();
    const int since = int((now - _data->updateTime) / 1000);
    const bool isTold = _data->isLast() && now - _resultTime < REST_AFTER_RESULT;
    if (!isTold && (since >= pollInterval() || _data->isExpiration())) {
        _progress += QUERY_ATOM;
        query();
        _data->updateTime = now;
        return true;
    }
    _data->elapsedTime = since;
    refresh();
    return false;
}

/// Asks for the standing. The prize of a final one comes by mail, also if the player has left the machine.
void TournamentPanel::query() {
    TournamentService& service = Qel::conn().tournamentService();
    _added = _won = 0;
    service.on(ServiceEvent::QUERY_TOURNAMENT, this, &TournamentPanel::service_onStanding);
    service.send().onAnswer([](int error, const Value& standing) {
        if (error == 0 && RankData(standing).isLast()) Qel::conn().systemMailService().fetch();
    });
}

void TournamentPanel::service_onStanding(Event& event) {
    const Ref<ServiceResult> answer(event.data().handle<ServiceResult>());
    // an answer without a standing is ignored, because the next query follows anyway
    if (!answer || answer->error != 0 || !answer->data.isObject()) return;
    event.current()->off(ServiceEvent::QUERY_TOURNAMENT, this, &TournamentPanel::service_onStanding);
    _data->setData(answer->data);
    const std::string& uid = Qel::userData().uid();
    if (_data->isLast()) _added = _won = 0; // these belong to the next tournament
    if (_data->hasPrize()) _data->setPrize(_data->prize() + _added);
    if (!_data->getUser(uid) || _won > 0) _data->addWinToUser(uid, _won);
    while (_data->getUserRankIndex(uid) >= _places) _data->shiftFirstUser();
    if (_data->isLast()) _resultTime = Qel::services().milliseconds();
    onStanding();
    // The server may send a final standing again, but onResult() runs once per tournament. Any other standing
    // clears _result, because the next tournament may end with an equal one.
    if (!_data->isLast()) return _result.clear();
    if (_data->list() == _result) return;
    _result = _data->list();
    if (_data->me().number(-1) == 0) Qel::soundManager().play(SoundName::YOU_WON);
    onResult();
}

// --- players

void TournamentPanel::showPlayer(const Place& place, const std::string& uid) {
    Sprite& holder = *place.holder;
    const DisplayObject* shown = holder.child(place.frames);
    if (uid.empty() || !shown || shown->name() != uid) {
        holder.disposeAll(place.frames);
        if (!uid.empty()) {
            Ref<DisplayObject> picture = Qel::externalAPI().queryUserPicture(uid, place.size);
            picture->setName(uid);
            holder.add(picture);
        }
    }
    if (!place.name) return;
    place.name->field().setAutoScale(true); // names have any length
    if (uid.empty() || uid == Qel::userData().uid())
        return place.name->setText(uid.empty() ? "" : Qel::userData().name);
    // when the name comes, another player may have taken the place
    Qel::externalAPI().queryUserName(
        uid, place.name, [label = place.name, weak = WeakRef<Sprite>(&holder), uid](const std::string& name) {
            if (weak && weak->child(uid)) label->setText(name);
        });
}

}
