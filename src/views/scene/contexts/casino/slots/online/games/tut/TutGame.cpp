#include "Qel.h"
#include "base/Random.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Sixteen chests in a tomb, and two lives. The first mummy may be in any opened chest, the second one comes
/// after the last treasure.
class TutGame : public PickGame {
    using PickGame::PickGame;
    static constexpr int BOXES = 16;

    bool hasSurprise() const override { return false; }

    Script begin() override {
        picks().setGlow({.color = 0xFFE08A, .blur = 3});
        std::vector<double> list;
        while (hasArgs()) {
            // The list's mummies are left out, because two are added below.
            if (const double value = nextArg(); value != MUMMY) list.push_back(value);
        }
        _treasures = int(list.size());
        list.insert(list.begin() + ptrdiff_t(Qel::random().index(list.size() + 1)), MUMMY);
        list.push_back(MUMMY);
        Value plan = args();
        for (double value : list) plan.push(value);
        setLives(2);
        offer(put<Sprite>("boxList"), "box");
        co_return;
    }

    void setLives(int lives) {
        _lives = lives;
        for (int life = 1; life <= 2; ++life) {
            if (auto* icon = find<Clip>(fmt::format("lives/life{}", life))) icon->setCurrentFrame(life > lives);
        }
    }

    Ref<Clip> uncover(DisplayObject& box, bool isMummy) {
        Ref<Clip> clip = put<Clip>(isMummy ? "box_mc2" : "box_mc1", field());
        clip->setName("open");
        clip->setPosition(box.x(), box.y());
        clip->setScale(box.scaleX()); // chests on higher steps are smaller
        box.setVisible(false);
        sound(isMummy ? "open_mummy" : "open_reward");
        return clip;
    }

    Script reveal(Ref<DisplayObject> box, int value) override {
        const bool isMummy = value == MUMMY;
        Ref<Clip> clip = uncover(*box, isMummy);
        co_await run(clip);
        if (isMummy) {
            setLives(_lives - 1);
        } else {
            showNumber(value, *clip);
            setScore(score() + value);
        }
    }

    /// Shows what the other chests hold. The more symbols have won the game, the fewer mummies are among them.
    Script showOthers() override {
        co_await seconds(1);
        const double most = _treasures > 1 ? std::trunc(payoutRow()[1].number() / (_treasures - 1)) : 2;
        int mummies = 8 - bonusCount();
        const auto boxes = offered();
        for (size_t i = 0; i < boxes.size(); ++i) {
            const int after = int(boxes.size() - i) - 1;
            const bool isMummy = mummies > 0 && (after < mummies || Qel::random().chance(0.5));
            mummies -= isMummy;
            Ref<Clip> clip = uncover(*boxes[i], isMummy);
            clip->setAlpha(0.45f);
            shown.run(run(clip));
            if (!isMummy) showNumber(between(2, most), *clip)->setAlpha(0.8f);
        }
        co_await seconds(5);
    }

    static constexpr int MUMMY = 0;
    int _treasures = 0, _lives = 2;
};

template Ref<Object> makeTheme<TutGame>(const Value&);

}
