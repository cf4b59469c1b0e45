/*
 * Shows a tournament in one of two views and runs its clock. New standings arrive in onStanding(),
 * which redraws the panel and then either restarts the countdown or goes on with the pause. While
 * time is left, tick() runs every hundredth of a second; when it is used up, restFor() sets the
 * end of a pause, and rest() then calls itself every second until poll() brings the countdown
 * back. Both phases share _ticker, and _restartTime decides through isResting() which of them may
 * write to the time and player texts.
 */
#include "views/scene/contexts/casino/slots/games/VipTournamentContext.h"

#include "Qel.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "kit/controls/Label.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/display/actions/BaseAction.h"

#include <cmath>

namespace dunmire {

using namespace DisplayObjectUtil;

namespace {

constexpr const char* ROOM_TABLE = "ui_slot_common";

/// One of two colours that a row of the layouts names.
Color color(const char* row, bool isSecond) {
    // The bool serves as the index into the row: false takes the first colour, true the second.
    return Color(toUint32(Qel::getDataRow(ROOM_TABLE, row)[size_t(isSecond)]));
}

std::string shortened(double value) { return NumberUtil::toShortString(value, {.divisor = 3, .fixed = 0}); }

}

VipTournamentContext::VipTournamentContext()
    : TournamentPanel(
          {.table = ROOM_TABLE, .row = "vip_tournament_ui", .places = RANK_COUNT, .potShare = 0.3}) {}

void VipTournamentContext::onOpened() {
    // A layout without children gets no listeners, queries or clock.
    if (root()->childCount() == 0) return;
    _restartTime = _hundredths = 0; // if the panel was closed during a pause, nothing has ended the pause
    setVisible(root(), "tournament_guest", false);
    // The panel opens with the places around the player, whatever view was chosen before.
    setView(true);
    for (const auto& [name, isStatus] : {std::pair{"statusButton", true}, std::pair{"topButton", false}}) {
        if (DisplayObject* button = root()->child(name))
            shown.on(*button, SceneEvent::TRIGGERED, [this, isStatus](Event&) {
                // The view is switched before refresh(), which fills both lists from the data at
                // hand without asking the server.
                setView(isStatus);
                refresh();
            });
    }
    if (auto* light = root()->child<BaseAction>("light")) light->start();
    query();
    schedulePoll(pollInterval()); // in case query() gets no answer
    listen();
}

void VipTournamentContext::close(const Value& args) {
    // root() may be null here, so closing also works without a layout.
    if (auto* light = root() ? root()->child<BaseAction>("light") : nullptr) light->close();
    TournamentPanel::close(args);
}

void VipTournamentContext::setView(bool isStatus) {
    _isStatus = isStatus;
    setVisible(root(), "tournament_status", isStatus);
    setVisible(root(), "tournament_top", !isStatus);
    // The button of the present view is disabled, so that a press always means a change to the
    // other one.
    if (auto* button = root()->child<kit::Button>("statusButton")) button->setEnabled(!isStatus);
    if (auto* button = root()->child<kit::Button>("topButton")) button->setEnabled(isStatus);
}

// --- the clock

void VipTournamentContext::poll() {
    stopClock();
    // The countdown goes on from the data at hand, without waiting for the answer; onStanding()
    // sets it again when new standings arrive.
    update();
    countDown();
}

void VipTournamentContext::countDown() {
    // During the pause rest() owns the ticker. This return lets rest() call poll() without
    // starting a countdown beside it.
    if (isResting()) return;
    stopClock();
    showTime(_data->lastTime() * 1000);
    // With no time left no ticker is started; what remains is a later poll for the result.
    if (_data->lastTime() <= 0) return schedulePollAfterEnd();
    _ticker = shown.every(0.01, [this] { tick(); });
    schedulePoll(pollInterval());
}

void VipTournamentContext::tick() {
    // One second takes 100 ticks of 10 ms, from 1000 down to 0. The tick after that takes the next
    // second from the data.
    if (_hundredths > 0) {
        _hundredths -= 10;
        showTime(_data->lastTime() * 1000 + _hundredths);
        showPlayers();
    } else if (_data->lastTime() > 0) {
        // The second that is counted as elapsed here comes back as 1000 ms in _hundredths, so the
        // sum that is shown runs on smoothly instead of jumping by a second.
        ++_data->elapsedTime;
        _hundredths = 1000;
        showTime(_data->lastTime() * 1000 + _hundredths);
        _lazyDelay += 0.25;
    } else {
        // With RESTART_TIME at 60, the pause that the panel starts by itself lasts 59 seconds. If
        // the final result names a pause, onStanding() replaces this end with the server's.
        restFor(RESTART_TIME - 1);
    }
}

void VipTournamentContext::restFor(int seconds) {
    // The end is kept as a point in time, not as a counter, so late or missed calls of rest()
    // don't make the pause longer.
    _restEnd = Qel::services().milliseconds() + seconds * 1000;
    rest();
}

/// Called every second of the pause between tournaments. Polls until the server has sent the final result.
void VipTournamentContext::rest() {
    // the pause also goes on while the game is in the background
    _restartTime = std::max(0, int(std::ceil((_restEnd - Qel::services().milliseconds()) / 1000)));
    showPlayers();
    // The time left is rounded up: with 400 ms to go _restartTime is still 1, and it becomes 0
    // only when the end is reached. Then poll() starts the countdown again.
    if (!isResting()) return poll();
    if (!_data->isLast()) poll();
    // restFor() also leads here from tick() and onStanding(), when a ticker or the timer of an
    // earlier second may still be set. The clock is therefore stopped before the next timer is
    // made.
    stopClock();
    _ticker = shown.after(1, [this] { rest(); });
}

void VipTournamentContext::onStanding() {
    // the server's clock decides how long the pause is, and when it has begun
    if (_data->isLast() && _data->pause() > 0) restFor(_data->pause());
    // This comes after restFor(), because the texts depend on isResting(). During a pause
    // showTime() leaves the clock alone, which is why showTimeEnd() is called separately below.
    refresh();
    if (isResting())
        showTimeEnd();
    else
        countDown();
}

/// If the player is near the top of the panel, the server is asked, because the others' places matter, too.
void VipTournamentContext::onWin() {
    const int own = _data->getUserRankIndex(Qel::userData().uid());
    // rank() is the number of places above the first row of the list. If it is above 0 and the
    // player is in one of the first three rows, a win may carry him past players who aren't in the
    // list, and local data can't tell his new place.
    if (_data->rank() > 0 && own < 3)
        poll();
    else
        TournamentPanel::onWin();
}

// --- what it shows

void VipTournamentContext::refresh() {
    // Without data the panel keeps what it shows.
    if (_data->isEmpty()) return;
    for (size_t place = 0; place < RANK_COUNT; ++place) showStatus(place);
    for (size_t place = 0; place < TOP_COUNT; ++place) showTop(place);
    showPrize();
    showPlayers();
    showTime(_data->lastTime() * 1000);
}

void VipTournamentContext::showTime(int milliseconds) {
    // A refresh during the pause, for example after a press on a view button, must not write a
    // time over the end display.
    if (isResting()) return;
    if (milliseconds <= 0) return showTimeEnd();
    constexpr int FIVE_MINUTES = 300000;
    const bool isNear = milliseconds <= FIVE_MINUTES;
    setVisible(root(), "timeEnd", false);
    auto* text = root()->child<TextField>("timeText");
    if (!text) return;
    text->setColor(color("tournament_time_color", isNear));
    // With 300000 ms left the near format begins and shows 299000 ms, that is 4:59. In the last
    // second the text stays at zero.
    const int left = std::max(milliseconds - 1000, 0); // one second behind the server, never ahead
    text->setText(isNear ? NumberUtil::secondsToMinutesTimeAndMillisecond(left)
                         : NumberUtil::secondsToMinutesTime(left / 1000));
}

void VipTournamentContext::showTimeEnd() {
    setText(root(), "timeText", "");
    setVisible(root(), "timeEnd", true);
}

void VipTournamentContext::showPlayers() {
    setText(root(), "playersText",
            isResting() ? fmt::format("Next tournament {} s", _restartTime)
                        : NumberUtil::toCurrency(_data->players(), "") + " Players");
}

void VipTournamentContext::showPrize() {
    if (_data->hasPrize())
        setText(
            root(), "prizeText",
            NumberUtil::toShortString(_data->prize() * 0.01, {.divisor = 9, .fixed = 2, .useRound = false}));
}

Sprite* VipTournamentContext::place(const char* list, size_t place) const {
    auto* places = root()->child<Sprite>(list);
    // The rows are named from 1, the places count from 0. The result is null if the layout lacks
    // the list or the row.
    return places ? places->child<Sprite>(fmt::format("info_{}", place + 1)) : nullptr;
}

void VipTournamentContext::showStatus(size_t place) {
    Sprite* row = this->place("tournament_status", place);
    if (!row) return;
    const std::string& self = Qel::userData().uid();
    const RankData::Entry entry = place < _data->list().size() ? _data->list()[place] : RankData::Entry{};
    // Places beyond the end of the list have an empty entry. Its uid would equal an empty user id,
    // so isShown also asks that the player's id isn't empty.
    const bool isOwn = entry.uid == self, isRanked = entry.win > 0;
    // players without a win are hidden, except the player himself
    const bool isShown = isRanked || (isOwn && !self.empty());
    setVisible(row, "icon_bg", isShown);
    setVisible(row, "bg_me", isRanked && isOwn);
    // This background marks the player himself while he has no win yet.
    setVisible(row, "bg_torank", isShown && !isRanked);
    setText(row, "rankText",
            isRanked ? fmt::format("#{}", size_t(std::max(_data->rank(), 0)) + place + 1) : "");
    setText(row, "scoreText", isRanked ? shortened(entry.win * 0.001) : "");
    for (const char* name : {"rankText", "scoreText"}) {
        if (auto* text = row->child<TextField>(name)) text->setColor(color("tournament_info_color", isOwn));
    }
    auto* name = row->child<kit::Label>("nameText");
    if (name) {
        name->setFormat(
            {.font = "Microsoft JhengHei", .size = 16, .color = 0x53AA80, .horizontal = Align::start});
        name->setVisible(isRanked);
        if (!isRanked) name->setText("");
    }
    // An unranked player's label has just been emptied and hidden, so it isn't passed on to be
    // filled.
    showPlayer(row, isRanked ? name : nullptr, isShown ? entry.uid : "");
}

void VipTournamentContext::showTop(size_t place) {
    Sprite* row = this->place("tournament_top", place);
    if (!row) return;
    const bool isTaken = place < _data->topList().size();
    const RankData::Entry entry = isTaken ? _data->topList()[place] : RankData::Entry{};
    const double percent = toNumber(Qel::getDataRow("rank", std::to_string(place + 1))["prize"]);
    // The prize is stored in hundredths and the share in percent, hence 0.01 times 0.01. A prize
    // of 1000000 stands for 10000, and a share of 50 makes 5000 of it.
    setText(row, "prizeText", isTaken && _data->hasPrize() ? shortened(_data->prize() * 0.0001 * percent) : "");
    setText(row, "scoreText", isTaken ? shortened(entry.win * 0.001) : "");
    showPlayer(row, row->child<kit::Label>("nameText"), entry.uid);
}

void VipTournamentContext::showPlayer(Sprite* row, kit::Label* name, const std::string& uid) {
    auto* holder = row->child<Sprite>("icon");
    // The first child of the holder is the frame, and its width sets the size that is passed on.
    // Without a frame the row shows no player.
    const DisplayObject* frame = holder ? holder->child(size_t(0)) : nullptr;
    if (frame)
        TournamentPanel::showPlayer({.holder = holder, .name = name, .size = int(frame->width()), .frames = 1},
                                    uid);
}

}
