/*
 * Switches lights and texts by showing and hiding named children of root(). Bus events do this
 * during a spin, and onShowWin() picks the light from the ratio of win to total bet, or the
 * jackpot light. A light is a child with "_effect" in its name, and playLightEffect() puts out the
 * earlier ones before it shows the next.
 */
#include "Qel.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

#include <algorithm>

namespace dunmire {

/// Lights and signs on the cabinet follow the spin. Classic machines have win tiers of their own.
class ClassicEffect : public DefaultEffect {
public:
    ClassicEffect() : DefaultEffect("ui_effect") {}

private:
    static constexpr const char* LIGHT = "_effect";
    struct Tier {
        double from; ///< lower limit, in total bets
        const char* name;
    };
    // The limits have to ascend, because getWinType() counts how many are reached and onShowWin()
    // uses that count to find the name.
    static constexpr Tier TIERS[] = {{0, "soso"}, {10, "win"}, {50, "bigwin"}, {500, "superwin"}};

    void onOpened() override {
        DefaultEffect::onOpened();
        if (!slotGame()) return;
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::ALL_SLOT_REEL_COMPLETE, [this](Event&) { stopAllLightEffect(); });
        shown.on(bus, SlotEvent::SPIN, [this](Event&) {
            showText("text_goodluck", true);
            for (const char* text : {"text_jackpot", "text_bigwin", "text_win"}) showText(text, false);
            playLightEffect("spin");
        });
        shown.on(bus, SlotEvent::CHANCE, [this](Event&) { playLightEffect("chance"); });
    }

    // A win of 60 at a total bet of 1 reaches the limits 0, 10 and 50, so the result is 3,
    // "bigwin". A bet of 0 counts as 1 to avoid dividing by zero.
    static int getWinType(const SpinResult& result) {
        const double payout = result.win() / double(std::max<int64_t>(result.totalBet(), 1));
        return int(std::ranges::count_if(TIERS, [payout](const Tier& tier) { return payout >= tier.from; }));
    }

    Script onShowWin(Ref<SpinResult> result) override {
        const int tier = getWinType(*result);
        result->setLineWinWeight(tier);
        // Awaited only at the end, so that the light is switched on without waiting for the win
        // show to finish.
        const Done shown = playAll(result);
        const bool isJackpot = !result->findBingosByType(BingoData::TYPE_JP).empty();
        playLightEffect(isJackpot ? "jackpot" : TIERS[std::max(tier, 1) - 1].name);
        co_await shown;
    }

    void showText(const std::string& name, bool isShown) const {
        if (DisplayObject* text = root()->child(name)) text->setVisible(isShown);
    }

    void playLightEffect(const std::string& name) {
        stopAllLightEffect();
        showText(name + LIGHT, true);
        // "superwin" has a light of its own but shares the text of "bigwin". Without a matching
        // text, the texts stay as they are.
        const std::string label = "text_" + (name == "superwin" ? std::string("bigwin") : name);
        if (root()->child(label)) {
            showText("text_goodluck", false);
            showText(label, true);
        }
        Qel::uiManager()->startActionBuilder(*root(), {UIBaseManager::TWEEN, UIBaseManager::CLIP});
    }
    void stopAllLightEffect() {
        for (const auto& child : root()->children()) {
            if (child->name().find(LIGHT) != std::string::npos) child->setVisible(false);
        }
        Qel::uiManager()->stopActionBuilder(*root());
    }
};

template Ref<Object> makeTheme<ClassicEffect>(const Value&);

}
