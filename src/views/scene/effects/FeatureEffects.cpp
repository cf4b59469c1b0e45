/*
 * Plays the wins and a popup side by side and reports the end by a timer: the empty complete()
 * keeps the reels from reporting, so the timer calls ReelEffect::complete() itself.
 */
#include "views/scene/effects/FeatureEffects.h"

#include "Qel.h"
#include "orvo/scene/ui/PopUpCommand.h"

namespace dunmire {

namespace {

/// A popup whose label drops in. It has no button, because the effect closes it.
class FeatureEffectPopup : public PopUpCommand {
public:
    FeatureEffectPopup(const char* row, double labelSeconds)
        : PopUpCommand("ui_pop", row), _labelSeconds(labelSeconds) {}
    void test(std::function<void()>) override {}

protected:
    void onOpen() override {
        PopUpCommand::onOpen();
        if (auto* label = find<DisplayObject>("labelImage"))
            Qel::scheduler().tween(label, {{"y", 203}}, {.seconds = _labelSeconds, .ease = ease::outBack});
    }

private:
    double _labelSeconds;
};

}

void FeatureEffect::play() {
    ReelEffect::play();
    // Must follow ReelEffect::play(), which ends _ending and would remove the popup at once.
    push(make<FeatureEffectPopup>(_look.popup, _look.labelSeconds));
    _ending.after(_look.seconds, [this] {
        // Takes the popup away before the round goes on.
        _ending.end();
        ReelEffect::complete();
    });
}

}
