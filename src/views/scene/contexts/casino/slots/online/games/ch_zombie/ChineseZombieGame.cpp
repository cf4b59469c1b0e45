/*
 * Plays one hop of the zombie for each number of the list. startRound() sets out a fresh zombie
 * and the still bells, the pick leads to reveal(), and that starts another round as long as
 * numbers are left. The bell chosen decides only which sound and which swinging clip are used;
 * whether the zombie lands or falls comes from the number. An empty list goes through surprise()
 * instead, which plays the same hop with a 0.
 */
#include "Qel.h"
#include "scene/Clip.h"
#include "views/scene/contexts/casino/slots/online/games/PickGame.h"

namespace dunmire {

/// A bell makes the zombie hop, once for each number of the server's list. At a 0 he stumbles over the
/// threshold.
class ChineseZombieGame : public PickGame {
public:
    using PickGame::PickGame;

private:
    static constexpr int MARKERS = 9;

    /// An empty list is still worth one hop.
    bool hasSurprise() const override { return _isEmpty; }

    Script begin() override {
        // Noted at the start, because hasArgs() also turns false when an ordinary game has used up
        // its numbers.
        _isEmpty = !hasArgs();
        // One marker is lit for each number, up to nine.
        for (int i = 1; i <= MARKERS; ++i) show({fmt::format("chance{}", i).c_str()}, i <= int(args().size()));
        _bells = Ref(find<Sprite>("rattlesList"));
        if (!_bells) throw std::runtime_error("the bonus game's layout has no bells");
        // Each bell exists twice, as a still picture and as a swinging clip. Only the still ones
        // are seen between hops.
        for (int i = 1; i <= 3; ++i) part(fmt::format("rattlesList/rattles_mc{}", i)).setVisible(false);
        offer(_bells, "rattles");
        startRound();
        co_return;
    }
    void startRound() {
        for (int i = 1; i <= 3; ++i) part(fmt::format("rattlesList/rattles{}", i)).setVisible(true);
        if (_ringing) _ringing->setVisible(false);
        // The last hop left the zombie at the far side, perhaps as the fallen clip, so each round
        // begins with a new one.
        if (_zombie) _zombie->dispose();
        _zombie = put<Clip>("zombie1");
        _zombie->pause();
        root()->setIndex(&part("pole"), 1);
        root()->setIndex(_zombie.get(), 2);
    }

    Script reveal(Ref<DisplayObject> bell, int value) override {
        // The number in play has already left the list: of three, two remain, and marker 3 goes
        // out. While nine or more remain, all markers stay lit.
        if (args().size() < MARKERS) show({fmt::format("chance{}", args().size() + 1).c_str()}, false);
        co_await hop(bell, value);
        if (value) shown.run(fly(value, middle(*_zombie)));
        co_await seconds(hasArgs() ? 1 : 2);
        if (hasArgs()) startRound();
    }
    Script surprise(Ref<DisplayObject> bell) override {
        co_await hop(bell, 0);
        co_await seconds(2);
    }

    // Seconds that one run of the clip takes: 24 frames at 12 a second give 2.
    static double cycle(const Clip& clip) { return clip.frameCount() / clip.fps(); }
    void start(const Ref<Clip>& clip) {
        clip->play();
        shown.animate(*clip);
    }

    // Moves the zombie in two stretches: six cycles up to the threshold, then one more beyond it.
    // A 0 takes him 40 further in the first stretch and replaces him with the fallen clip for the
    // second.
    Script hop(Ref<DisplayObject> bell, int value) {
        const int choice = bell->x() < 438 ? 1 : bell->x() < 532 ? 2 : 3;
        for (int i = 1; i <= 3; ++i) part(fmt::format("rattlesList/rattles{}", i)).setVisible(false);
        sound(fmt::format("bell{}", choice));
        sound("jump");
        _ringing = Ref(find<Clip>(fmt::format("rattlesList/rattles_mc{}", choice)));
        start(_zombie);
        const double length = cycle(*_zombie);
        if (_ringing) {
            _ringing->setPosition(bell->x(), bell->y());
            _ringing->setVisible(true);
            _ringing->setCurrentFrame(0);
            start(_ringing);
            // Not awaited: the bell drifts along for seven cycles while the script follows the
            // zombie.
            shown.tween(_ringing.get(), {{"x", 960 - _ringing->width()}}, {.seconds = 7 * length});
        }
        co_await tween(_zombie, {{"x", _zombie->x() + (value ? 492 : 532)}}, {.seconds = 6 * length});
        if (value) {
            sound("jump");
        } else {
            Ref<Clip> fallen = put<Clip>("zombie2");
            fallen->setPosition(_zombie->x(), _zombie->y());
            root()->setIndex(fallen.get(), 2);
            // The member is changed before the old clip is disposed, so the lines below, and
            // reveal() after them, work with the clip that is on the screen.
            std::exchange(_zombie, fallen)->dispose();
            start(_zombie);
            sound("tumble");
        }
        const double rest = cycle(*_zombie);
        // Halfway through the last stretch the pole takes the zombie's index, which changes their
        // order in depth.
        shown.after(rest / 2, [this] { root()->setIndex(&part("pole"), 2); });
        co_await tween(_zombie, {{"x", std::trunc(_zombie->x() + 134)}}, {.seconds = rest});
        _zombie->pause();
        if (_ringing) _ringing->pause();
    }

    void onClosed() override {
        PickGame::onClosed();
        _zombie = nullptr;
        _bells = nullptr;
    }

    bool _isEmpty = false;
    Ref<Sprite> _bells;
    Ref<Clip> _zombie, _ringing;
};

template Ref<Object> makeTheme<ChineseZombieGame>(const Value&);

}
