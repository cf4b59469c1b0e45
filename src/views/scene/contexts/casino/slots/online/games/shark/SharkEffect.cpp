/*
 * Listens to the machine's events and carries a fever through the free spins. A scatter win sets
 * _isFreeSpin, the opening of the free spins lights the frame, and each stop of the reels is then
 * tested with isFever. startFever lays wilds over the configured cells and gives the machine wild
 * reel strips; endFever takes both back when the free spins are complete. In between, the wilds
 * are hidden on winning cells and shown again at the next spin.
 */
#include "GameManager.h"
#include "Qel.h"
#include "base/Random.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

/// The popup that announces the bonus game and its first three respins.
class SharkBonusPopup : public FeatureGameStartingPopUp {
public:
    SharkBonusPopup() : FeatureGameStartingPopUp("ui_bonus_starting", 3, 0) {}
};

/// If a shark lands on a certain cell during free spins, some reels turn wild until the free spins are over.
class SharkEffect : public ThemeEffect {
    std::vector<Prize> prizes() const override {
        const Value scores = payout("scores");
        // The last three scores are the jackpots, so the names are matched from that offset: with
        // ten scores, from entry 7 on.
        return prizeList({"minorText", "majorText", "grandText"}, scores, scores.size() - 3);
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::SPIN_RESULT, [this](Event& event) {
            const auto result = event.data().handle<SpinResult>();
            // Only the first win is looked at, so a scatter has to head the list to count.
            if (!result->bingos().empty() && result->bingos()[0]->type == BingoData::TYPE_SCATTER)
                _isFreeSpin = true;
        });
        shown.on(bus, SlotEvent::LUCKY_SPIN_START_UI_OPEN, [this](Event&) {
            if (_isFreeSpin) awaitFever(true);
        });
        shown.on(bus, SlotEvent::ALL_SLOT_REEL_COMPLETE, [this](Event& event) {
            // A fever starts at most once per wait: startFever clears _isAwaited, and wilds
            // already lying on the reels also prevent another start.
            if (_isAwaited && added().empty() && isFever(*event.data().handle<SpinResult>())) startFever();
        });
        shown.on(bus, SlotEvent::SPIN, [this](Event&) {
            // Undoes what uncover has hidden for the wins of the last spin.
            for (const auto& wild : added()) wild->setVisible(true);
        });
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { endFever(); });
        if (SlotGame* machine = slotGame()) {
            // move the frame in front of the reels, because the machine's screen lies below them
            if (auto* frame = machine->root()->child<Clip>("scatterFrame")) root()->add(Ref(frame));
            shown.on(*machine, SlotEvent::SHOW_REEL_EFFECT,
                     [this](Event& event) { uncover(*event.data().handle<BingoData>()); });
        }
    }

    Script onShowWin(Ref<SpinResult> result) override {
        if (result->bonus().isNone()) co_return co_await playAll(result);
        co_await celebrate(result, {make<SharkBonusPopup>()});
    }

    static Value settings() { return Qel::helperSetting().scatterBonus(); }

    /// Lights the frame as long as a shark can still make reels wild.
    void awaitFever(bool isAwaited) {
        // Set before the frame is looked up, so the fever works even if the theme has no frame.
        _isAwaited = isAwaited;
        auto* frame = root() ? root()->child<Clip>("scatterFrame") : nullptr;
        if (!frame) return;
        frame->setVisible(isAwaited);
        if (isAwaited) {
            frame->play();
            // The frame is in the scheduler just while it is lit, so lighting it has to be paired
            // with a later awaitFever(false).
            Qel::scheduler().add(frame);
        } else {
            frame->stop();
            Qel::scheduler().remove(frame);
        }
    }

    bool isFever(const SpinResult& result) const {
        // Settings without a numeric feverIndex switch the fever off, and this must be known
        // before the index is read below.
        if (!settings()["feverIndex"].isNumber()) return false;
        const std::vector<int> window = result.reels();
        const size_t cell = size_t(settings().get<int>("feverIndex"));
        // A negative index becomes a huge size_t and fails the range test, as does one beyond the
        // window.
        if (cell < window.size() && window[cell] == settings().get<int>("feverId")) return true;
        // Test results also get a fever in half of the other cases, so that it can be seen without
        // the right symbol.
        return result.isTest() && Qel::random().chance(0.5);
    }

    void startFever() {
        const Value wilds = Value::list(std::vector<Value>(6, Qel::helperSetting().payTable().wildId()));
        for (const Value& cell : settings()["feverPosition"].items()) {
            Ref<DisplayObject> wild = cover(int(cell.integer()), "wildSymbol11");
            wild->setScale(1.2f);
            wild->setAlpha(0);
            shown.tween(wild.get(), {{"alpha", 1}, {"width", 100}, {"height", 100}}, {.seconds = 0.5});
        }
        // Reels that feverReel doesn't name keep an empty entry. For 1 and 3 the list is empty,
        // wilds, empty, wilds, empty; numbers outside 0 to 4 are dropped.
        std::vector<Value> strips(5);
        for (const Value& reel : settings()["feverReel"].items()) {
            if (const size_t index = size_t(reel.integer()); index < strips.size()) strips[index] = wilds;
        }
        slotGame()->reelsContext()->setReelSymbol(Value::list(strips));
        awaitFever(false);
    }

    /// Hides this effect's wilds on winning cells, because the reel shows them there.
    void uncover(const BingoData& win) {
        const Value cells = settings()["feverPosition"];
        for (size_t i = 0; i < added().size(); ++i) {
            // Wild i belongs to position i, which holds because startFever covers the cells in the
            // order of feverPosition. A change to that order must be made in both places.
            if (std::ranges::count(win.winLine, int(cells[i].integer()))) added()[i]->setVisible(false);
        }
    }

    void endFever() {
        // The flag is cleared in the same step, so a later scatter has to set it again before the
        // frame can light up.
        if (std::exchange(_isFreeSpin, false)) awaitFever(false);
        removeAll();
        // An empty value withdraws the wild strips that startFever has set.
        if (SlotGame* machine = slotGame()) machine->reelsContext()->setReelSymbol({});
    }

    bool _isFreeSpin = false, _isAwaited = false;
};

template Ref<Object> makeTheme<SharkEffect>(const Value&);

}
