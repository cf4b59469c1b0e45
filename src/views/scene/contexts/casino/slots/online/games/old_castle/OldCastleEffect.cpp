/*
 * Shows factors on symbols as the reels change them, and sends lights from bonus symbols to the
 * prizes once all reels have stopped. The reels report each changed symbol, and showFactor() works
 * out the factor from its id alone. When the reels are complete, the result's window is searched
 * and send() runs for each bonus cell, so several lights can fly together.
 */
#include "Qel.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// Symbols that count several times show their factor, and every bonus symbol sends a light to one of the
/// prizes beside the reels.
class OldCastleEffect : public ThemeEffect {
    static constexpr int BONUS_ADD_SYMBOL_ID = 9, BONUS_BINGO_SYMBOL_ID = 10, LAST_PLAIN_SYMBOL = 11;

    // The order matters: send() picks the target by its place in this list.
    static constexpr std::initializer_list<const char*> PRIZES{"miniText", "minorText", "majorText",
                                                               "grandText"};

    std::vector<Prize> prizes() const override { return prizeList(PRIZES, payout("scores")); }

    void onOpened() override {
        ThemeEffect::onOpened();
        ReelsContext& reels = *slotGame()->reelsContext();
        // Change events are switched on here because the handler below depends on them.
        reels.enableChangeEvent(true);
        shown.on(reels, "change", [](Event& event) {
            if (auto* symbol = dynamic_cast<Sprite*>(event.data()["symbol"].handle<DisplayObject>()))
                showFactor(*symbol, event.data().get<int>("symbolId"));
        });
        shown.on(Qel::eventBus(), SlotEvent::ALL_SLOT_REEL_COMPLETE, [this](Event& event) {
            const std::vector<int> window = event.data().handle<SpinResult>()->reels();
            for (int cell = 0; cell < int(window.size()); ++cell) {
                const int symbol = window[size_t(cell)];
                if (symbol == BONUS_ADD_SYMBOL_ID || symbol == BONUS_BINGO_SYMBOL_ID) shown.run(send(cell));
            }
        });
    }

    static void showFactor(Sprite& symbol, int id) {
        // Above 11 the last digit is the factor: 23 gives 3 and shows frame 1, since the frames
        // start at factor 2. Ids up to 11 count once, and digits outside 2 to 5 show nothing.
        // Visibility is set both ways because a symbol may have shown a factor before.
        const int factor = id > LAST_PLAIN_SYMBOL ? id % 10 : 1;
        const bool isShown = factor >= 2 && factor <= 5;
        if (DisplayObject* picture = symbol.child("symbol_mc")) picture->setVisible(true);
        if (DisplayObject* times = symbol.child("mulText_x")) times->setVisible(isShown);
        if (auto* number = symbol.child<Clip>("mulText")) {
            number->setVisible(isShown);
            if (isShown) number->setCurrentFrame(factor - 2);
        }
    }

    Script send(int cell) {
        Ref<DisplayObject> light = cover(cell, "bonus_symbol_effect");
        if (auto* clip = dynamic_cast<Clip*>(light.get())) {
            shown.tween(0, 12, [clip = Ref(clip)](double frame) { clip->setCurrentFrame(int(frame)); },
                        {.seconds = 1});
        }
        // Cells are spread over the four prizes by remainder: cell 6 gives 6 % 4 = 2, which is
        // majorText. If that prize is not on screen, the light fades where it is.
        if (const DisplayObject* prize = onScreen(PRIZES.begin()[size_t(cell) % PRIZES.size()])) {
            const Point at = prize->bounds(root()).center();
            shown.tween(light.get(), {{"x", at.x}, {"y", at.y}, {"scale", 0.6}}, {.seconds = 1});
        }
        // The fade starts at 0.9 seconds and ends at 1.2, so the flight of 1 second is over before
        // the light is disposed.
        co_await tween(light, {{"alpha", 0}}, {.seconds = 0.3, .delay = 0.9});
        light->dispose();
    }
};

template Ref<Object> makeTheme<OldCastleEffect>(const Value&);

}
