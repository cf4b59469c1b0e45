/*
 * Answers big wins and free spins on a machine whose reels hold the parts of a monster. onShowWin
 * sends a table win with enough symbols to a prize popup and leaves other results to the usual
 * show. Lightning starts a second after free spins are entered and stops when they end or the
 * effect closes. The monster's body is taken from the UI manager in onOpened and given back in
 * onClosed.
 */
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

class FrankensteinPrizePopup : public PrizePopUp {
public:
    FrankensteinPrizePopup(int prizeIndex, double win) : FrankensteinPrizePopup(name(prizeIndex), win) {}

private:
    // Counted from FIRST_PRIZE, six or seven parts give index 0 or 1 and the minor prize, eight or
    // nine the major one, ten or more the mega one.
    static std::string name(int index) { return index < 2 ? "minor" : index < 4 ? "major" : "mega"; }
    FrankensteinPrizePopup(const std::string& name, double win)
        : PrizePopUp({.table = "ui_bonus",
                      .win = win,
                      .sound = "frankenstein_" + name + "_prize",
                      .group = "bonus_" + name}) {}
};

/// If enough parts of the monster are anywhere on the reels, he rises. During free spins there is lightning.
class FrankensteinEffect : public ThemeEffect {
    static constexpr int FIRST_PRIZE = 6;

    std::vector<Prize> prizes() const override {
        const Value pays = Qel::helperSetting().payouts()[8];
        std::vector<Prize> prizes;
        // Entry 0 is left out, and entry 1 belongs to prizeText6, because the numbering starts at
        // FIRST_PRIZE.
        for (int k = 1; k < int(pays.size()); ++k)
            prizes.push_back({fmt::format("prizeText{}", FIRST_PRIZE - 1 + k), pays[k].number()});
        return prizes;
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        if (auto* group = dynamic_cast<Sprite*>(inScenery("group"))) {
            _body = Qel::uiManager()->createInstance("ui_slot", "background_body");
            group->add(_body);
        }
        shown.on(Qel::eventBus(), SlotEvent::ENTER_LUCKY_SPIN,
                 [this](Event&) { shown.after(1, [this] { playLightning(); }); });
        shown.on(Qel::eventBus(), SlotEvent::END_LUCKY_SPIN, [this](Event&) { stopLightning(); });
    }
    void onClosed() override {
        stopLightning();
        // The exchange empties _body first, so closing twice cannot give the body back twice.
        if (auto body = std::exchange(_body, {})) Qel::uiManager()->disposeInstance(body);
        ThemeEffect::onClosed();
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const SpinResult::Wins wins = result->findBingosByType(BingoData::TYPE_TABLE);
        if (wins.empty() || wins[0]->count() < FIRST_PRIZE) co_return co_await playAll(result);
        // The payout is a factor of the bet: 50 at a bet of 20 shows 1000.
        co_await celebrate(result, {make<FrankensteinPrizePopup>(wins[0]->count() - FIRST_PRIZE,
                                                                 double(wins[0]->payout * result->bet()))});
    }

    DisplayObject* storm() const {
        auto* group = dynamic_cast<Sprite*>(inScenery("group"));
        return group ? group->child("background_freespin") : nullptr;
    }
    void playLightning() {
        for (int i = 1; i <= 4; ++i) appear(onScreen(fmt::format("lightning{}", i)), 0);
        appear(storm());
    }
    // Has to name the same objects as playLightning, or one of them would stay on the screen.
    void stopLightning() {
        for (int i = 1; i <= 4; ++i) vanish(onScreen(fmt::format("lightning{}", i)), 0);
        vanish(storm());
    }

    Ref<DisplayObject> _body;
};

template Ref<Object> makeTheme<FrankensteinEffect>(const Value&);

}
