#include "Qel.h"
#include "base/Random.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

namespace dunmire {

/// A house with five ways in, and a blade. Who lets nobody through gets the first number on top.
class ZombieSurvivalGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;
    static constexpr size_t LOOKS = 4, DOORS = 5, STEPS = 8;
    static constexpr float CLOSE = 850;
    static constexpr const char* START = "ui_bonus_opening/startButton";

    void open(const Value& args) override {
        ArcadeGame::open(args);
        playMusic(false);
    }
    /// The button is not the usual one: it hangs on the door that hides the hall.
    void startBonusGame() override { part(START).dispatch(SceneEvent::TRIGGERED); }

    Script prepare() override {
        _reward = hasArgs() ? int(nextArg()) : 0;
        showReward(_reward);
        _falling.clear();
        _isReady = true;
        _isWarned = false;
        co_await openDoor(stage("ui_bonus_opening"));
    }
    void showReward(int value) { write("survivalScoreText", std::to_string(value)); }

    /// It holds a little while.
    Script openDoor(Ref<Sprite> opening) {
        co_await event(part(START), SceneEvent::TRIGGERED);
        part(START).setVisible(false);
        sound("bonus_start");
        sound("slash");
        for (int force = 1; force <= 6; ++force) { // they throw themselves against it, ever harder
            co_await seconds(0.56);
            sound("knock");
            co_await tween(opening, {{"x", 2.5 * force}, {"y", -1.5 * force}},
                           {.seconds = 0.04, .repeat = 6, .reverse = true});
        }
        sound("opendoor");
        shown.tween(&part("ui_bonus_opening/words"), {{"alpha", 0}}, {.seconds = 0.4});
        shown.tween(&part("ui_bonus_opening/left"), {{"x", -1100}}, {.seconds = 1.2, .ease = ease::in});
        co_await tween(&part("ui_bonus_opening/right"), {{"x", 2060}}, {.seconds = 1.2, .ease = ease::in});
        opening->dispose();
    }

    Script fight() override {
        playMusic(true);
        for (double pause : {0.9, 1.0}) shown.every(pause, [this] { sound("light1"); });
        co_await seconds(2);
        shown.every(0.2, [this] { warn(); });
        co_await ArcadeGame::fight();
    }
    Pause pause() const override { return {2, 3}; }

    Ref<Sprite> enter() override {
        Ref<Sprite3D> zombie = putZombie();
        const Place door = placeOf(fmt::format("zombieSpawn{}", 1 + Qel::random().index(DOORS)));
        zombie->setPosition(door.x, door.y);
        zombie->setZ(door.z);
        shown.run(approach(zombie, placeOf("playerPosition")));
        shown.run(tread(zombie));
        return zombie;
    }
    Place placeOf(const std::string& marker) const {
        const auto* its = find<Sprite3D>(marker);
        if (!its) throw std::runtime_error("there is no " + marker);
        return {its->x(), its->y(), its->z()};
    }
    Script tread(Ref<Sprite> zombie) {
        const std::string step = fmt::format("walk{}", 1 + Qel::random().index(STEPS));
        do {
            co_await seconds(1);
            sound(step);
        } while (isStanding(*zombie));
    }

    /// Someone is close.
    void warn() {
        if (_isWarned || foes().empty()) return;
        if (static_cast<Sprite3D&>(*foes().front().figure).z() >= CLOSE) return;
        _isWarned = true;
        shown.run(alarm(2));
        shown.after(1.2, [this] { _isWarned = false; });
    }

    void touch(Phase phase, Point at) override {
        constexpr float SHORTEST = 10;
        if (phase == Phase::hover || phase == Phase::left) return;
        const bool isFar = std::hypot(at.x - _finger.x, at.y - _finger.y) > SHORTEST;
        const Point from = std::exchange(_finger, at);
        if (_isReady && (phase == Phase::ended || (phase == Phase::moved && isFar))) slash(from, at);
    }

    /// The nearest one that lies on the way of the blade. Who is falling still covers those behind him.
    void slash(Point from, Point to) {
        constexpr int PARTS = 8;
        _isReady = false;
        shown.after(0.5, [this] { _isReady = true; });
        shown.run(showBlade(from, to));
        const Foe* nearest = nullptr;
        std::vector<Foe> all = _falling;
        all.insert(all.end(), foes().begin(), foes().end());
        for (const Foe& foe : all) {
            for (int i = 0; i <= PARTS; ++i) {
                const float share = float(i) / PARTS;
                if (!covers(foe, {from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share}))
                    continue;
                if (!nearest || foe.figure->y() > nearest->figure->y()) nearest = &foe;
                break;
            }
        }
        const bool isHit = nearest && isStanding(*nearest->figure);
        sound(isHit ? "slash2" : "slash1");
        if (isHit) strike(*nearest);
    }
    Script showBlade(Point from, Point to) {
        Ref<DisplayObject> blade = put("slashImage");
        blade->alignPivot();
        blade->setPosition(to);
        const bool isTap = from.x == to.x && from.y == to.y;
        blade->setRotation(isTap ? float(3 * Qel::random().next()) : std::atan2(to.y - from.y, to.x - from.x));
        blade->setScaleX(0.2f);
        co_await tween(blade, {{"scaleX", 1}}, {.seconds = 0.12, .ease = ease::out});
        co_await tween(blade, {{"alpha", 0}}, {.seconds = 0.25});
        blade->dispose();
    }
    void playNext() override {
        for (const Foe& foe : foes()) {
            if (!foe.figure->touchable()) continue;
            const Point at = middle(*foe.figure);
            touch(Phase::began, {at.x - 60, at.y - 60});
            return touch(Phase::ended, at);
        }
    }

    Script fall(Foe foe) override {
        constexpr const char* CRIES[LOOKS] = {"female_dead1", "male_dead1", "male_dead2", "female_dead2"};
        _falling.push_back(foe);
        foe.figure->setTouchable(false);
        shown.scheduler().removeTweens(foe.figure.get());
        shown.tween(foe.figure.get(), {{"alpha", 0}}, {.seconds = 1});
        if (foe.value > 0) shown.run(fly(foe.value, middle(*foe.figure)));
        if (DisplayObject* blood = foe.figure->child("blood")) {
            blood->setVisible(true);
            shown.tween(blood, {{"scale", 1.2 * blood->scale()}}, {.seconds = 0.2, .ease = ease::out});
        }
        co_await seconds(0.3);
        sound(CRIES[foe.figure->name().back() - '1']);
        co_await seconds(0.7);
        std::erase_if(_falling, [&](const Foe& other) { return other.figure == foe.figure; });
        foe.figure->dispose();
    }

    Script end(bool isWon) override {
        co_await seconds(1.5); // what the last one has brought is still on its way
        sound(isWon ? "success" : "gameover");
        Ref<Sprite> board = stage(isWon ? "ui_win" : "ui_lose");
        board->setAlpha(0);
        const int zombies = total();
        write("ui_win/scoresText", std::to_string(zombies));
        write("ui_win/survivalScoresText", std::to_string(_reward));
        write("ui_win/totalScoreText", std::to_string(zombies));
        co_await tween(board, {{"alpha", 1}}, {.seconds = 0.5});
        if (isWon) {
            co_await seconds(0.5);
            auto count = [this](double total) {
                write("ui_win/totalScoreText", std::to_string(int(total)));
                setScore(int(total));
            };
            co_await tween(zombies, zombies + _reward, count, {.seconds = 1});
        } else {
            co_await tween(_reward, 0, [this](double rest) { showReward(int(rest)); }, {.seconds = 0.5});
        }
        co_await seconds(2);
    }

    std::vector<Foe> _falling;
    int _reward = 0;
    Point _finger;
    bool _isReady = true, _isWarned = false;
};

template Ref<Object> makeTheme<ZombieSurvivalGame>(const Value&);

}
