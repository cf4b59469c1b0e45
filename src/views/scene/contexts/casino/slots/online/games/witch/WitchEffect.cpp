/*
 * Shows a multiplier for each spin result and celebrates the higher ones with sound and particles.
 * onSpinResult() takes or draws the number and finds its tier, updateMultiply() writes and tints
 * it, and burst() runs the particles on the top layer. The tier is a position in the list of
 * factors and also the index into the "ui_slot" rows for colour, sound and particles, so these
 * lists must keep the same order.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "base/Random.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Filter.h"
#include "scene/Particles.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

#include <algorithm>

namespace dunmire {

/// A number over the cauldron is the factor for a spin's wins. If the spin has won nothing, it is a random
/// factor, to show what might have been.
class WitchEffect : public ThemeEffect {
    void onOpened() override {
        ThemeEffect::onOpened();
        shown.on(Qel::eventBus(), SlotEvent::SPIN_RESULT,
                 [this](Event& event) { onSpinResult(*event.data().handle<SpinResult>()); });
    }

    void onSpinResult(const SpinResult& result) {
        const Value settings = Qel::helperSetting().bonusPayout(), factors = settings["multiply"];
        // A result without this argument counts as factor 1.
        int multiplier = result.args2().isNone() ? 1 : toInt32(result.args2());
        if (result.win() == 0 && result.bingos().empty()) {
            if (factors.empty()) return;
            const char* weights = result.scatter() > 0 ? "scatterMultiplyProb" : "normalMultiplyProb";
            // The drawn index is used for the factors too, so both weight lists must match them
            // entry by entry.
            const size_t drawn = NumberUtil::getRandIndexByWeight(settings[weights], Qel::random());
            multiplier = toInt32(factors[drawn]);
        }
        // A multiplier that is not in the list stays at tier 0. With factors 1, 2 and 5, for
        // example, a 5 gets tier 2; if a factor appears twice, the later position counts.
        int tier = 0;
        for (int i = 0; i < int(factors.size()); ++i) {
            if (toInt32(factors[i]) == multiplier) tier = i;
        }
        updateMultiply(multiplier, tier);
    }

    void updateMultiply(int multiplier, int tier) {
        auto* group = dynamic_cast<Sprite*>(onScreen("multiple"));
        auto* text = group ? group->child<TextField>("multipleText") : nullptr;
        if (!text) return;
        text->setText(fmt::format("x{}", multiplier));
        const uint32_t color = toUint32(look("multiplierColor", tier));
        for (DisplayObject* part : {static_cast<DisplayObject*>(text), group->child("light")}) {
            if (!part) continue;
            auto tint = make<ColorMatrixFilter>();
            tint->tint(color);
            part->setFilter(tint);
        }
        // Tier 0 gets no burst. The point is passed in global coordinates because the sparks live
        // in another layer than the text.
        if (tier > 0) shown.run(burst(tier, text->localToGlobal({text->pivotX(), text->pivotY()})));
    }

    /// An entry of a row in "ui_slot" that defines how a tier looks or sounds.
    static Value look(const char* row, int tier) { return Qel::getDataRow("ui_slot", row)[tier]; }

    Script burst(int tier, Point at) {
        Qel::soundManager().play(look("multiplierSound", tier).text());
        const Value row = Qel::getDataRow("ui_slot", look("multiplierParticle", tier).text());
        auto config = ParticleSystem::Config::parse(row.text());
        // An unreadable configuration stops here, before anything is added to the stage.
        if (!config) throw std::runtime_error(config.error());
        auto sparks = make<ParticleSystem>(*config, Assets::getTexture("particle_img"));
        Sprite& sky = Qel::uiManager()->topLayer();
        sparks->setPosition(sky.globalToLocal(at));
        sky.add(sparks);
        Qel::scheduler().add(sparks.get());
        sparks->start(0.5);
        // disposes the sparks even if the machine closes meanwhile
        struct End {
            Ref<ParticleSystem> sparks;
            ~End() { sparks->dispose(); }
        } end{sparks};
        // Matches the 0.5 seconds of emission. Counting particles at once could find none yet and
        // end the script too early; afterwards the loop waits for the last ones to fade.
        co_await seconds(0.5);
        while (sparks->particleCount() > 0) co_await nextFrame();
    }
};

template Ref<Object> makeTheme<WitchEffect>(const Value&);

}
