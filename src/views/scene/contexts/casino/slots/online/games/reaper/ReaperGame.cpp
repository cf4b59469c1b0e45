#include "Qel.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// Fifteen graves. The player may open one for each number of the server's list.
class ReaperGame : public PickGame {
    using PickGame::PickGame;

    bool hasSurprise() const override { return false; }

    Script begin() override {
        picks().setGlow({.color = 0x9AFFC8, .blur = 3});
        _opened = 0;
        write("chanceText", std::to_string(args().size()));
        offer(put<Sprite>("graveList"), "grave");
        co_return;
    }

    Script reveal(Ref<DisplayObject> grave, int value) override {
        constexpr int LOOKS[] = {1, 2, 3, 4, 5, 3, 4, 1, 5, 2, 5, 1, 2, 3, 4};
        const int number = std::stoi(grave->name().substr(5));
        Ref<Clip> opening = put<Clip>(fmt::format("grave{}", LOOKS[number - 1]), field());
        opening->setName("open");
        opening->setPosition(grave->x(), grave->y());
        opening->setScale(grave->scaleX()); // graves farther up the hill are smaller
        grave->setTouchable(false);
        sound("openGrave");
        ++_opened;
        write("chanceText", std::to_string(args().size()));
        co_await run(opening);
        showNumber(value, *opening);
        setScore(score() + value);
    }

    /// Shows numbers in the other graves: about the highest possible win, spread evenly over the opened graves,
    /// up to a fifth more or less.
    Script showOthers() override {
        co_await seconds(1);
        const double most = _opened > 1 ? std::trunc(payoutRow()[1].number() / (_opened - 1)) : 0;
        const double more = (most - 2) / 5;
        for (const auto& grave : offered()) {
            grave->setAlpha(0.4f);
            showNumber(std::max(between(2 - more, most + more), 0.0), *grave)->setAlpha(0.55f);
        }
        co_await seconds(5);
    }

    int _opened = 0;
};

template Ref<Object> makeTheme<ReaperGame>(const Value&);

}
