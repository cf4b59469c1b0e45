/*
 * Celebrates a table win with a popup whose layout depends on how many symbols have won. onShowWin
 * passes results without such a win to playAll, and otherwise builds the popup from the first one.
 * The popup owns its particles from onOpen to onClose, and stops them in between when the win has
 * been counted.
 */
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Particles.h"
#include "views/scene/contexts/casino/slots/online/games/PrizePopUp.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

#include <algorithm>

namespace dunmire {

/// A popup for a prize, with leaves that fly until the win can be collected.
class RainforestPrizePopup : public PrizePopUp {
public:
    // The index is the number of masks beyond six: 7 masks give 1, the minor layout. The clamp
    // keeps 9 or more on the mega layout.
    RainforestPrizePopup(int index, double win)
        : PrizePopUp({.table = LAYOUTS[std::clamp(index, 0, 3)], .win = win, .sound = "rainforest_prize"}) {}

protected:
    void onOpen() override {
        PrizePopUp::onOpen();
        _particle = Qel::uiManager()->createInstance<ParticleSystem>("ui_slot", "bonus_particle");
        if (!_particle) return;
        _particle->setPosition(float(Qel::uiManager()->width()) / 2, float(Qel::uiManager()->height()) / 2);
        // Index 0 puts the leaves behind everything else in the window.
        root()->insert(0, _particle);
        _particle->start();
        Qel::scheduler().add(_particle.get());
    }
    void onCounted() override {
        // Only stops the particles; the instance stays in the window until onClose gives it back.
        if (_particle) _particle->stop();
    }
    void onClose() override {
        // The exchange empties the member first, so a second close would find nothing to dispose.
        if (auto leaves = std::exchange(_particle, {})) Qel::uiManager()->disposeInstance(leaves);
        PrizePopUp::onClose();
    }

private:
    static constexpr const char* LAYOUTS[] = {"ui_mini_bonus", "ui_minor_bonus", "ui_major_bonus",
                                              "ui_mega_bonus"};
    Ref<ParticleSystem> _particle;
};

/// Six or more masks anywhere on the reels win a prize; more masks win a greater one.
class RainforestEffect : public ThemeEffect {
    static constexpr int FIRST_PRIZE = 6;

    std::vector<Prize> prizes() const override {
        return prizeList({"miniPrizeText", "minorPrizeText", "majorPrizeText", "megaPrizeText"},
                         Qel::helperSetting().payouts()[9]);
    }
    Script onShowWin(Ref<SpinResult> result) override {
        const SpinResult::Wins wins = result->findBingosByType(BingoData::TYPE_TABLE);
        if (wins.empty()) co_return co_await playAll(result);
        co_await celebrate(result, {make<RainforestPrizePopup>(wins[0]->count() - FIRST_PRIZE,
                                                               double(wins[0]->payout * result->bet()))});
    }
};

template Ref<Object> makeTheme<RainforestEffect>(const Value&);

}
