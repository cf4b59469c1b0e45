#include "Qel.h"
#include "base/Random.h"
#include "orvo/utils/HitTest.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"
#include "views/scene/display/DisplayObjectLayerManager.h"

namespace dunmire {

/// A house with five doors, through which zombies come, and a blade. If no zombie reaches the player, the first
/// number of the server's list is paid as an extra.
class ZombieSurvivalGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;
    static constexpr size_t LOOKS = 4, DOORS = 5, STEPS = 8;
    static constexpr float CLOSE = 850;
    static constexpr const char* START = "ui_bonus_opening/startButton";

    void open(const Value& args) override {
        ArcadeGame::open(args);
        playMusic(false);
    }
    /// Presses the button on the door that hides the hall; the layout has no "startButton" of its own.
    void startBonusGame() override { part(START).dispatch(SceneEvent::TRIGGERED); }

    Script prepare() override {
        _reward = hasArgs() ? int(nextArg()) : 0;
        showReward(_reward);
        _falling.clear();
        _blade = {};
        _isReady = true;
        _isWarned = false;
        co_await openDoor(stage("ui_bonus_opening"));
    }
    void showReward(int value) { write("survivalScoreText", std::to_string(value)); }

    /// When the player has started, zombies bang against the door until it opens.
    Script openDoor(Ref<Sprite> opening) {
        co_await event(part(START), SceneEvent::TRIGGERED);
        part(START).setVisible(false);
        sound("bonus_start");
        sound("slash");
        for (int force = 1; force <= 6; ++force) { // six knocks, each harder than the one before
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
        // Sort by depth, so that farther zombies lie behind nearer ones.
        DisplayObjectLayerManager(*zombie->parent(), "z").resetLayer();
        shown.run(approach(zombie, placeOf("playerPosition")));
        shown.run(tread(zombie));
        return zombie;
    }
    Place placeOf(const std::string& marker) const {
        const auto* its = find<Sprite3D>(marker);
        if (!its) throw std::runtime_error("the bonus game's layout has no " + marker);
        return {its->x(), its->y(), its->z()};
    }
    Script tread(Ref<Sprite> zombie) {
        const std::string step = fmt::format("walk{}", 1 + Qel::random().index(STEPS));
        do {
            co_await seconds(1);
            sound(step);
        } while (isStanding(*zombie));
    }

    /// Flashes the screen red if the first zombie is close.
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
        // ignore tiny moves, because some screens report every pixel
        if (phase == Phase::moved && (at - _finger).length() <= SHORTEST) return;
        const Point from = std::exchange(_finger, at);
        if (phase == Phase::began) {
            _blade = {};
            return;
        }
        if (_isReady) {
            slash(from, at);
        } else if (_blade && !_blade->disposed() && from != at) {
            // a long swipe cuts on until it hits a zombie
            lay(*_blade, from, at);
            if (cut()) _blade = {};
        }
    }

    void slash(Point from, Point to) {
        _isReady = false;
        shown.after(0.5, [this] { _isReady = true; });
        _blade = put<Sprite>("slashImage");
        lay(*_blade, from, to);
        const bool isHit = cut();
        shown.run(showBlade(_blade));
        if (isHit)
            _blade = {};
        else
            sound("slash1");
    }
    /// Lays the blade from the finger in the direction of the swipe. After a tap, its middle lies on the
    /// finger, at a random angle.
    static void lay(Sprite& blade, Point from, Point to) {
        const Point way = to - from;
        const bool isTap = way == Point{};
        if (isTap) blade.alignPivot();
        blade.setPosition(from);
        blade.setRotation(isTap ? float(3 * Qel::random().next()) : std::atan2(way.y, way.x));
        blade.setScaleX(1);
    }
    /// Hits the nearest zombie under the blade. A zombie that is falling still covers those behind it.
    bool cut() {
        const DisplayObject* edge = _blade->child("hitArea");
        const HitAreas areas{.first = HitTest::seenBounds(edge ? *edge : *_blade)};
        const Foe* nearest = nullptr;
        std::vector<Foe> all = _falling;
        all.insert(all.end(), foes().begin(), foes().end());
        for (const Foe& foe : all) {
            if (nearest && nearest->figure->y() >= foe.figure->y()) continue;
            if (HitTest::complexHitTestObject(_blade.get(), foe.figure.get(), areas)) nearest = &foe;
        }
        if (!nearest || !isStanding(*nearest->figure)) return false;
        sound("slash2");
        strike(*nearest);
        return true;
    }
    Script showBlade(Ref<Sprite> blade) {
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
        co_await seconds(1.5); // wait for the number of the last zombie to arrive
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
    Ref<Sprite> _blade; ///< blade of the present swipe, until it hits
    bool _isReady = true, _isWarned = false;
};

template Ref<Object> makeTheme<ZombieSurvivalGame>(const Value&);

}
