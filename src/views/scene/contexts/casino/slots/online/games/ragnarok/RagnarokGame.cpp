/*
 * Runs a bonus round in which one pick uncovers an outcome that the result has already fixed. play
 * resets the stones, waits for the pick, reveals the won outcome in the slot with the same number,
 * and then fills the other slots with outcomes that were not won. onComplete reads the same
 * outcome again to start the free spins and to dress their opening window. An outcome counts from
 * 0, while symbol ids are one higher.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "definition/MachineNames.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "scene/Text.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

#include <algorithm>

namespace dunmire {

/// The player picks one of several runes. It wins free spins in which a symbol stays wherever it lands, or
/// whole reels are wild. The other runes show what they might have hidden.
class RagnarokGame : public ScriptedGame {
    using ScriptedGame::ScriptedGame;
    static constexpr int NORMAL_SYMBOL = 7; ///< last symbol that can stay; higher outcomes are wild reels

    // Needs a result with a bonus. Outcome 6 is symbol 7, the last one that stays, and outcome 7
    // is the first with wild reels.
    int outcome() const { return int(result()->bonus()[0].integer()); }
    int freespinCount(int outcome) const { return int(_payouts["freespin"][outcome].integer()); }
    static Ref<Texture> picture(int symbol) { return Assets::getTexture(names::symbolPicture(symbol)); }

    void test(std::function<void()>) override { picks().playAlone(shown, 2.5); }

    Script play() override {
        auto* options = find<Sprite>("optionContainer");
        Ref<Sprite> results(find<Sprite>("resultContainer"));
        results->setVisible(false);
        // Undo what an earlier round has left behind: the dimmed stones and the glow on the picked
        // one.
        for (const auto& stone : options->children()) {
            stone->setAlpha(1);
            stone->setFilter({});
        }
        options->setVisible(true);
        options->setAlpha(0);
        sound("bonus_option");
        co_await tween(Ref(options), {{"alpha", 1}}, {.seconds = 1});

        Ref<DisplayObject> option = co_await picks().among(*options, "button");
        Qel::soundManager().play("click");
        // The rest of the name after "button" joins a stone to its slot: button3 leads to result3.
        const std::string number = option->name().substr(std::string_view("button").size());
        option->setFilter(make<GlowFilter>(0x6AFFE0, 1.5f, 12.f));
        for (const auto& stone : options->children()) {
            if (!stone->name().ends_with(number)) shown.tween(stone.get(), {{"alpha", 0.45}}, {.seconds = 0.5});
        }
        // Visibility also marks which slots are filled. All are hidden here, so that the later
        // loop skips just the one that reveal has shown for the pick.
        for (const auto& slot : results->children()) slot->setVisible(false);
        results->setVisible(true);
        if (auto* slot = results->child<Sprite>("result" + number)) reveal(*slot, outcome(), 0);
        co_await seconds(2);

        std::vector<int> others;
        // Collect each outcome but the won one, so that no other slot repeats it.
        for (int i = 0; i < int(_payouts["freespin"].size()); ++i) {
            if (i != outcome()) others.push_back(i);
        }
        others = ArrayUtil::shuffle(std::move(others), Qel::random());
        for (const auto& slot : std::vector(results->children().begin(), results->children().end())) {
            // Slots that are left when the outcomes run out stay hidden.
            if (slot->visible() || others.empty()) continue;
            reveal(static_cast<Sprite&>(*slot), others.back(), 1);
            others.pop_back();
        }
        co_await seconds(3);
    }

    // Puts the picture and the free spin count of an outcome into a slot and fades it in. A shade
    // of 0 leaves the slot's colours alone, 1 tints it fully to mark an outcome that was not won.
    void reveal(Sprite& slot, int outcome, double shade) {
        const int id = outcome + 1;
        Ref<DisplayObject> symbol;
        if (id <= NORMAL_SYMBOL) {
            auto clip = Qel::uiManager()->createInstance<Clip>("ui_slot_common", "reel_mc");
            // Frames count from 0: outcome 4 has id 5 and shows frame 4.
            clip->setCurrentFrame(id - 1);
            clip->setScale(clip->scale() * 0.6f);
            clip->setPosition(63, 10);
            symbol = clip;
        } else {
            // Wild pictures are numbered from 1, so id 8 takes freespin_wild1.
            symbol = make<Image>(
                Assets::getTexture(fmt::format("freespin_wild::freespin_wild{}", id - NORMAL_SYMBOL)));
            symbol->setScale(0.5f);
            symbol->setPosition(38, 2);
        }
        keep(symbol);
        slot.add(symbol);
        if (auto* text = slot.child<TextField>("freespinText"))
            text->setText(std::to_string(freespinCount(outcome)));
        auto color = make<ColorMatrixFilter>();
        color->tint(0x7A7A9A, float(shade));
        slot.setFilter(shade > 0 ? color : Ref<ColorMatrixFilter>());
        slot.setVisible(true);
        slot.setAlpha(0);
        shown.tween(&slot, {{"alpha", 1}}, {.seconds = 1});
    }

    void onComplete() override {
        // Without a result there is no outcome to read, and no free spins are started.
        if (!result()) return;
        const int id = outcome() + 1;
        // The id is captured by value, because the window's callback can run after onComplete has
        // returned.
        goOnWithFreeSpins({.count = freespinCount(outcome()), .dress = [id](FeatureGameStartingPopUp& window) {
                               window.setOnOpen([id, &window] { dress(window, id); });
                           }});
    }
    static void dress(FeatureGameStartingPopUp& window, int id) {
        const bool isWild = id > NORMAL_SYMBOL;
        auto* group = window.find<Sprite>(isWild ? "wildContainer" : "stickyContainer");
        if (!group) return;
        group->setVisible(true);
        if (auto* symbol = group->child<Image>("symbol")) symbol->setTexture(picture(isWild ? 10 : id));
        // Wild reels start at the second one: id 9 gives 9 - 7 + 1 = 3 and shows reel2 and reel3.
        // For a symbol that stays, the loop does not run.
        for (int reel = 2; isWild && reel <= id - NORMAL_SYMBOL + 1; ++reel) {
            if (DisplayObject* its = group->child(fmt::format("reel{}", reel))) its->setVisible(true);
        }
    }
};

template Ref<Object> makeTheme<RagnarokGame>(const Value&);

}
