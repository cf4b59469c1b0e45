/*
 * Runs a tournament panel at the window's left edge that is hidden, a digest or a detailed list. A
 * touch leads to moveTo(), which picks the info layout and starts a slide; arrive() puts the parts
 * at their final places and runs the slide's last step, such as swapping arrows. While the panel
 * is in sight, poll() updates the standing and a ticker counts the remaining time down in between.
 * Both work on _data, from which refresh() fills the places. Without _base, which onCreated() sets
 * only for a complete layout, onOpened() does nothing.
 */
#include "views/scene/contexts/casino/slots/online/games/TournamentContext.h"

#include "Qel.h"
#include "base/Log.h"
#include "datas/UserData.h"
#include "events/SlotEvent.h"
#include "kit/controls/Label.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "utils/NumberUtil.h"
#include "views/scene/display/DisplayObjectUtil.h"

namespace dunmire {

using DisplayObjectUtil::setText;

namespace {
constexpr const char *TOURNAMENT_TABLE = "ui_common", *DIGEST = "tournament_ui1", *DETAIL = "tournament_ui2";
constexpr double SLIDE_SECONDS = 0.3;
constexpr float EDGE = 10; ///< visible width of the hidden panel
/// Parts that the panel's layout must have. If one is missing, there is no panel.
constexpr const char* PARTS[] = {"background1", "background2", "myColorLabel2", "hideButton",
                                 "openImage",   "closeImage",  "icon1",         "icon2",
                                 "icon3",       "icon4",       "icon5",         "infoContainer"};
}

TournamentContext::TournamentContext()
    : TournamentPanel(
          {.table = TOURNAMENT_TABLE, .row = "tournament_ui", .places = RANK_COUNT, .potShare = 1}) {}

// There is no check here: a name must be in PARTS, which onCreated() has verified before setting
// _base. showPlace() asks for "icon1" up to RANK_COUNT, so a larger count needs more icons in that
// list.
DisplayObject& TournamentContext::part(std::string_view name) const { return *_base->child(name); }

void TournamentContext::onCreated() {
    auto* base = root()->child<Sprite>("tournament_base_ui");
    if (!base) return;
    for (const char* name : PARTS) {
        if (!base->child(name)) return logError(std::string("the tournament's panel has no ") + name);
    }
    _base = base;
    const float width = part("background1").width();
    // The distance by which background2 is shifted to end flush with background1. With widths of
    // 200 and 500 it is -300: background2 then reaches from -300 to 200. It is negative whenever
    // background2 is the wider one.
    _fold = width - part("background2").width();
    part("myColorLabel2").setX(_fold);
    for (const char* arrow : {"openImage", "closeImage"}) part(arrow).setX(width - part("openImage").width());
    // With a width of 200 the panel starts at -190, so that 10 remain in sight to be touched.
    _base->setX(EDGE - width);
    part("closeImage").setVisible(false);
}

void TournamentContext::onOpened() {
    if (!_base) return;
    stayAtTheEdge();
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) { stayAtTheEdge(); });
    shown.on(*_base, SceneEvent::TOUCH, [this](Event& event) {
        const bool isBegun = static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began;
        // hide() sets _direction to 1 and unfold() sets it to -1, so touches lead from hidden to
        // digest, detail, digest and hidden again. This needs the states to be consecutive numbers
        // in that order. Touches during a slide are ignored, because fold() and unfold() work out
        // their targets from the present positions.
        if (isBegun && !_slide) moveTo(_state + _direction);
    });
    // Only the first opening brings the panel out by itself. Later ones keep the state in which it
    // was left, and a hidden panel neither listens nor polls.
    if (std::exchange(_isFirstOpening, false)) moveTo(TYPE_DIGEST);
    if (_state == TYPE_HIDE) return;
    listen();
    poll();
}

void TournamentContext::close(const Value& args) {
    TournamentPanel::close(args);
    arrive();
}

/// Moves the panel to the window's left edge, because a window that is wider than the design has more room
/// there.
void TournamentContext::stayAtTheEdge() {
    if (const Sprite* layer = root()->parent()) root()->setX(layer->globalToLocal({0, 0}).x);
}

// --- states

void TournamentContext::moveTo(int state) {
    // The digest can be reached from both sides, so the state before decides whether the panel
    // folds up or comes in from the edge.
    const int before = std::exchange(_state, state);
    if (state == TYPE_HIDE) return hide();
    listen();
    if (state == TYPE_DETAIL)
        unfold();
    else if (before == TYPE_DETAIL)
        fold();
    else
        appear();
    poll();
}

void TournamentContext::appear() {
    showInfo(DIGEST);
    part("hideButton").setVisible(false);
    part("infoContainer").setVisible(true);
    slide({.parts = {{_base, 0.f}}});
}

void TournamentContext::unfold() {
    _direction = -1;
    showInfo(DETAIL);
    part("background1").setVisible(false);
    part("background2").setVisible(true);
    part("background2").setX(_fold);
    // This arrow is still hidden, so it can jump at once to the place that openImage is sliding
    // to. With _fold at -300, both go from 180 to 480.
    part("closeImage").setX(part("closeImage").x() - _fold);
    slide({.parts = {{&part("background2"), 0.f},
                     {&part("myColorLabel2"), 0.f},
                     {&part("openImage"), part("openImage").x() - _fold}},
           .onArrived = [this] {
               part("closeImage").setVisible(true);
               part("openImage").setVisible(false);
           }});
}

void TournamentContext::fold() {
    showInfo(DIGEST);
    // openImage has been hidden since unfold(), so it returns unseen to its old place, from 480 to
    // 180 with _fold at -300. Otherwise the next unfold() would shift it further still.
    part("openImage").setX(part("openImage").x() + _fold);
    slide({.parts = {{&part("background2"), _fold},
                     {&part("myColorLabel2"), _fold + 5},
                     {&part("closeImage"), part("closeImage").x() + _fold}},
           .onArrived = [this] {
               // After folding, the next touch hides the panel, so the closing arrow stays and
               // openImage returns only in hide().
               part("closeImage").setVisible(true);
               part("background1").setVisible(true);
               part("background2").setVisible(false);
           }});
}

void TournamentContext::hide() {
    _direction = 1;
    // A hidden panel takes no more news. slide() checks the state again before it polls, so the
    // clock isn't started anew at the end of this slide.
    stopListening();
    stopClock();
    // The contents are hidden only on arrival, so that they are seen sliding out with the panel.
    slide({.parts = {{_base, EDGE - part("background1").width()}}, .onArrived = [this] {
               part("infoContainer").setVisible(false);
               part("closeImage").setVisible(false);
               part("openImage").setVisible(true);
               part("hideButton").setVisible(true);
           }});
}

void TournamentContext::slide(Slide slide) {
    for (const auto& [part, x] : slide.parts) shown.tween(part, {{"x", x}}, {.seconds = SLIDE_SECONDS});
    // While this is set, touches are ignored. The timer lasts as long as the tweens, and arrive()
    // then clears it.
    _slide = std::move(slide);
    shown.after(SLIDE_SECONDS, [this] {
        arrive();
        if (_state != TYPE_HIDE) poll();
    });
}

/// Ends the present slide. Also called when the screen closes, so that the panel opens again in its new state.
void TournamentContext::arrive() {
    // The slide is taken out first, so a second call finds nothing and does no harm: close() can
    // call this whether or not a slide is under way.
    const auto slide = std::exchange(_slide, {});
    if (!slide) return;
    // Sets the exact targets, as the tweens may have been cut short.
    for (const auto& [part, x] : slide->parts) part->setX(x);
    if (slide->onArrived) slide->onArrived();
}

void TournamentContext::showInfo(const char* row) {
    if (_info) Qel::uiManager()->disposeInstance(_info);
    _info = Qel::uiManager()->createInstance(TOURNAMENT_TABLE, row);
    dynamic_cast<Sprite&>(part("infoContainer")).add(_info);
    // This compares pointers, not text, so callers must pass the constant DETAIL itself. Only that
    // layout gets its name labels formatted here.
    if (row != DETAIL) return;
    for (int place = 1; place <= RANK_COUNT; ++place) {
        if (auto* name = dynamic_cast<Sprite&>(*_info).child<kit::Label>(fmt::format("nameText{}", place)))
            name->setFormat(
                {.font = "Microsoft JhengHei", .size = 18, .color = 0xFFFFFF, .horizontal = Align::start});
    }
}

// --- the clock

void TournamentContext::poll() {
    stopClock();
    if (_state == TYPE_HIDE) return;
    // If update() returns true, the countdown isn't started here; onStanding() starts it with the
    // new standing.
    const bool isAsked = update();
    schedulePoll(pollInterval());
    if (!isAsked) countDown();
}

void TournamentContext::countDown() {
    showTime();
    // Without this, each new standing would add another ticker, and the seconds would run too
    // fast.
    shown.cancel(std::exchange(_ticker, 0));
    if (_data->lastTime() > 0)
        _ticker = shown.every(1, [this] { tick(); }, _data->lastTime());
    else
        schedulePollAfterEnd();
}

void TournamentContext::tick() {
    // The time is advanced locally between two standings. When none is left, the panel polls at
    // once instead of waiting for the next scheduled poll.
    ++_data->elapsedTime;
    showTime();
    if (_data->lastTime() <= 0) poll();
    _lazyDelay += 0.25;
}

void TournamentContext::onStanding() {
    // refresh, but not during a spin, or the player would see the win before the reels have stopped
    if (_progress > 0 && _progress % QUERY_ATOM == 0) {
        refresh();
        _progress = 0;
    }
    countDown();
}

void TournamentContext::onResult() {
    Qel::eventBus().dispatch(SlotEvent::TOURNAMENT_RESULT, _data);
    poll();
}

// --- contents

void TournamentContext::refresh() {
    if (_data->isEmpty()) return;
    for (size_t place = 0; place < RANK_COUNT; ++place) showPlace(place);
    const int own = _data->getUserRankIndex(Qel::userData().uid());
    // The marker follows the player's own row, at 61 per place: index 0 gives 215, index 2 gives
    // 337.
    part("myColorLabel2").setY(215 + 61 * float(own));
    showPrize();
    showTime();
}

void TournamentContext::showPlace(size_t place) {
    const bool isTaken = place < _data->list().size();
    // A place that nobody holds gets an empty entry, so its texts are cleared instead of keeping
    // those of an earlier player.
    const RankData::Entry entry = isTaken ? _data->list()[place] : RankData::Entry{};
    const std::string number = std::to_string(place + 1);
    const double score = entry.win * 0.001;
    const std::string points =
        _state == TYPE_DIGEST ? NumberUtil::toShortString(score, {.divisor = 3, .fixed = 1, .useRound = false})
                              : NumberUtil::toCurrency(score, "") + " pt";
    // The list may start further down the ranking: with a rank() of 10, the entry at index 2 is
    // "#13". A negative rank counts as 0, so the list then starts at "#1".
    setText(_info.get(), "rankText" + number,
            isTaken ? fmt::format("#{}", size_t(std::max(_data->rank(), 0)) + place + 1) : "");
    setText(_info.get(), "scoreText" + number, isTaken ? points : "");
    showPlayer({.holder = &dynamic_cast<Sprite&>(part("icon" + number)),
                .name = dynamic_cast<Sprite&>(*_info).child<kit::Label>("nameText" + number)},
               entry.uid);
}

void TournamentContext::showPrize() {
    // Without a prize the layout's own text stays.
    if (!_data->hasPrize()) return;
    const double prize = _data->prize() * 0.01;
    setText(_info.get(), "prizeText",
            _state == TYPE_DIGEST
                ? "$" + NumberUtil::toShortString(prize, {.divisor = 3, .fixed = 1, .useRound = false})
                : NumberUtil::toCurrency(prize));
}

void TournamentContext::showTime() {
    setText(_info.get(), "timeText", NumberUtil::secondsToMinutesTime(std::max(_data->lastTime(), 2)));
}

}
