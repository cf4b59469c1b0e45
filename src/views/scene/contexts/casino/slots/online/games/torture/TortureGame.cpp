#include "Qel.h"
#include "base/Random.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Stage.h"
#include "views/scene/contexts/casino/slots/online/games/ArcadeGame.h"

namespace dunmire {

/// Gold falls from the ceiling of a dungeon, and so do deadly things. The server's list limits how much gold
/// can be won; the player wins what is caught.
class TortureGame : public ArcadeGame {
    using ArcadeGame::ArcadeGame;
    static constexpr int LIVES = 3, KEY_LEFT = 37, KEY_RIGHT = 39;
    static constexpr int LAST_ITEMS = 20; ///< things that still fall when nearly all gold has fallen
    /// FLOOR is the floor's y; SPEED is the player's, in units per second.
    static constexpr float FLOOR = 560, SPEED = 600;

    struct Item {
        Ref<DisplayObject> picture;
        bool isGold;
    };

    Script prepare() override {
        putScene("dungeon");
        _role = put<Sprite>("role");
        _role->setPosition(480, FLOOR);
        Qel::uiManager()->startActionBuilder(*_role, {UIBaseManager::CLIP});
        _items.clear();
        _most = 0;
        while (hasArgs()) _most += int(nextArg());
        _worth = std::max(int(payoutRow()[0].number()), 1);
        _caught = 0;
        _goal = 480;
        _keys.clear();
        _isHurt = false;
        setLives(LIVES);
        co_return;
    }
    void setLives(int lives) {
        _lives = lives;
        for (int life = 1; life <= LIVES; ++life)
            part(fmt::format("life{}", life)).setAlpha(life <= lives ? 1 : 0.2f);
    }

    /// The chance in percent that the next thing is deadly. Gold in the air counts as caught, so there is never
    /// more of it than the server allows.
    int killerOdds() const {
        int possible = _caught;
        for (const Item& item : _items) possible += item.isGold ? _worth : 0;
        if (possible + _worth > _most) return 100;
        return possible < _most / 5 ? 0 : possible < _most * 4 / 5 ? 50 : 100;
    }

    Script fight() override {
        if (Stage* stage = root()->stage()) {
            shown.on(*stage, SceneEvent::KEY_DOWN, [this](Event& event) { key(event, true); });
            shown.on(*stage, SceneEvent::KEY_UP, [this](Event& event) { key(event, false); });
        }
        playMusic(false);
        sound("open");
        shown.after(4.7, [this] { playMusic(true); });
        _left = LAST_ITEMS;
        _time = 2;
        const auto dropping = shown.every(0.5, [this] { drop(); });
        double now = shown.scheduler().now();
        while (_lives > 0 && (_left > 0 || !_items.empty())) {
            co_await nextFrame();
            walk(shown.scheduler().now() - std::exchange(now, shown.scheduler().now()));
            collide();
        }
        shown.cancel(dropping);
        if (_lives == 0) lose();
    }

    void drop() {
        if (_left <= 0) return;
        const int odds = killerOdds();
        if (odds == 100 || _left < LAST_ITEMS) --_left;
        const bool isGold = Qel::random().next() * 100 >= odds;
        const std::string row = isGold ? "gold" : fmt::format("killer_{}", 1 + Qel::random().index(4));
        Ref<DisplayObject> picture = put(row);
        picture->alignPivot();
        picture->setPosition(float(60 + 840 * Qel::random().next()), -60);
        _items.push_back({picture, isGold});
        shown.tween(
            picture.get(), {{"y", FLOOR + 20}, {"rotation", 4 * Qel::random().next() - 2}},
            {.seconds = _time + 2 * Qel::random().next(), .onComplete = [this, picture] { remove(*picture); }});
        _time = std::max(1.0, _time - 0.001);
    }
    void remove(DisplayObject& picture) {
        std::erase_if(_items, [&](const Item& item) { return item.picture.get() == &picture; });
        shown.scheduler().removeTweens(&picture);
        picture.dispose();
    }

    // --- the player

    void touch(Phase phase, Point at) override {
        if (phase == Phase::began || phase == Phase::moved) _goal = at.x;
    }
    void key(Event& event, bool isDown) {
        const int key = static_cast<KeyEvent&>(event).key;
        if (key != KEY_LEFT && key != KEY_RIGHT) return;
        // the latest key counts, because a finger that rolls to the other key lifts the first one only
        // afterwards
        std::erase(_keys, key);
        if (isDown) _keys.push_back(key);
        _goal = _keys.empty() ? _role->x() : _keys.back() == KEY_LEFT ? 50 : 910;
    }
    void pose(bool isRunning) {
        show({"role/role_run"}, isRunning);
        show({"role/role_stop"}, !isRunning);
    }
    void walk(double time) {
        const float way = std::clamp(_goal, 50.f, 910.f) - _role->x(), step = SPEED * float(time);
        pose(std::abs(way) >= step);
        if (std::abs(way) < step) return;
        _role->setX(_role->x() + (way > 0 ? step : -step));
        _role->setScaleX(way > 0 ? -1 : 1);
    }

    void collide() {
        const Point body{_role->x(), _role->y() - 60};
        for (const Item& item : std::vector(_items)) {
            if (_isHurt || _lives == 0) return;
            if (std::abs(item.picture->x() - body.x) > 62 || std::abs(item.picture->y() - body.y) > 70)
                continue;
            const Point at{item.picture->x(), item.picture->y() - 40};
            remove(*item.picture);
            if (item.isGold) {
                sound("eat");
                _caught += _worth;
                shown.run(fly(_worth, at));
                continue;
            }
            sound("damage");
            setLives(_lives - 1);
            _isHurt = true;
            _role->setAlpha(0.5);
            shown.run(alarm(1));
            shown.after(1.5, [this] {
                _isHurt = false;
                _role->setAlpha(1);
            });
        }
    }

    /// Runs to the place where the lowest gold falls.
    void playNext() override {
        const Item* next = nullptr;
        for (const Item& item : _items) {
            if (item.isGold && (!next || item.picture->y() > next->picture->y())) next = &item;
        }
        if (next) _goal = next->picture->x();
    }

    Script end(bool isWon) override {
        if (!isWon) {
            put("lose");
            co_return co_await seconds(2);
        }
        put("win");
        pose(true);
        _role->setScaleX(-1);
        root()->add(_role); // in front of the rays of "win"
        co_await tween(_role, {{"x", 1300}}, {.seconds = 2.2});
    }

    Ref<Sprite> _role;
    std::vector<Item> _items;
    double _time = 2; ///< shortest time in which a thing falls, in seconds
    int _left = 0;    ///< things still to come, once LAST_ITEMS has started to count
    int _most = 0, _worth = 1, _caught = 0, _lives = LIVES;
    float _goal = 480;
    std::vector<int> _keys; ///< keys that are held down, the latest at the end
    bool _isHurt = false;
};

template Ref<Object> makeTheme<TortureGame>(const Value&);

}
