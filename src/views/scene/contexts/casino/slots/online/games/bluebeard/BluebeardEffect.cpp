/*
 * Puts the wilds of the free spins on the reels and keeps them there until the spins end. A spin
 * result that begins with a scatter win makes remember() store the server's item and cells. When
 * the start popup opens, offerDoors() lays the doors over it and choose() runs the pick as a
 * script. Both the doors and the popup's start button lead to createWilds(), which works once per
 * series, and playWilds() later animates the wilds that a win line touches. _doors also serves as
 * a signal: once it is empty, a waiting choose() gives up.
 */
#include "Qel.h"
#include "SoundManager.h"
#include "base/Random.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "utils/ArrayUtil.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/Picks.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/popups/FeatureGamePopUps.h"

namespace dunmire {

/// Free spins begin behind one of four doors. It hides a number of wilds, which stay until the free spins are
/// over. The server has drawn the number, whichever door the player opens.
class BluebeardEffect : public ThemeEffect {
    static constexpr int DOORS = 4, BIG = 3, COLUMNS = 5;

    // The last three scores are the jackpots: with ten scores the index passed is 7, so 7, 8 and 9
    // stand for minor, major and grand.
    std::vector<Prize> prizes() const override {
        const Value scores = payout("scores");
        return prizeList({"minorText", "majorText", "grandText"}, scores, scores.size() - 3);
    }

    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::SPIN_RESULT,
                 [this](Event& event) { remember(*event.data().handle<SpinResult>()); });
        shown.on(bus, SlotEvent::LUCKY_SPIN_START_UI_OPEN, [this](Event& event) {
            Qel::soundManager().play("bluebeard_scatter_bg");
            auto* window = event.data().handle<FeatureGameStartingPopUp>();
            // The doors need the item that remember() stored, so without a scatter win before it
            // the popup stays as it is and only the music changes.
            if (_isFreeSpin && window && window->root()) offerDoors(*window);
        });
        // Cells and covers must go together, because playWilds() pairs them by index, and
        // remember() accepts a new scatter win only when added() is empty.
        shown.on(bus, SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) {
            _isFreeSpin = false;
            _cells.clear();
            removeAll();
            Qel::soundManager().play("bluebeard_bg");
        });
        shown.on(*slotGame(), SlotEvent::SHOW_REEL_EFFECT,
                 [this](Event& event) { playWilds(event.data().handle<BingoData>()->winLine); });
    }
    void onClosed() override {
        closeDoors();
        ThemeEffect::onClosed();
    }

    /// If the bonus game was won, it opens at once, before any win is shown.
    Script onShowWin(Ref<SpinResult> result) override {
        // The first bingo alone decides, so the result must hold at least one.
        if (result->bingos()[0]->type == BingoData::TYPE_BONUS1) co_return goOnWithBonusGame();
        co_await playAll(result);
    }

    // Takes the item and the cells from a result whose first bingo is a scatter. While wilds lie
    // on the reels, a further scatter win is ignored, so the wilds of the running series keep
    // their places.
    void remember(const SpinResult& result) {
        if (result.bingos().empty() || result.bingos()[0]->type != BingoData::TYPE_SCATTER || !added().empty())
            return;
        _isFreeSpin = true;
        // Entry 0 is the item, entry 1 the list of cells.
        const Value won = result.args2();
        _item = int(won[0].integer());
        _cells.clear();
        for (const Value& cell : won[1].items()) _cells.push_back(int(cell.integer()));
    }

    // --- the doors, in front of the popup that announces the free spins

    void offerDoors(FeatureGameStartingPopUp& window) {
        // The popup stays open but unseen and untouchable until choose() gives it back.
        Ref<Sprite> under(window.root());
        under->setTouchable(false);
        under->setAlpha(0);
        _doors = Qel::uiManager()->createInstance<Sprite>("ui_freespin");
        // The doors become a sibling of the popup's root. Inside the root they would share its
        // alpha of 0 and its lock on touches.
        under->parent()->add(_doors);
        std::vector<Ref<DisplayObject>> buttons;
        for (int i = 0; i < DOORS; ++i) {
            auto door = Qel::uiManager()->createInstance<Sprite>("ui_slot", "scatterDoor");
            door->setName(fmt::format("door_{}", i));
            // The four doors stand at x = 20, 260, 500 and 740.
            door->setPosition(float(20 + 240 * i), 180);
            _doors->add(door);
            for (const auto& part : door->children()) {
                if (part->name().find("DoorButton") != std::string::npos) buttons.push_back(part);
            }
            Qel::soundManager().play("bluebeard_scatter_door_show");
        }
        // if the player presses the start button instead of a door, the wilds are the same
        if (DisplayObject* start = window.getChildByName("startButton")) {
            // This also runs after a door was chosen. The wilds then exist already, but at alpha
            // 0, and showWilds() only has to fade them in.
            shown.on(*start, SceneEvent::TRIGGERED, [this](Event&) {
                closeDoors();
                showWilds();
            });
        }
        _picks->setAtOnce(true);
        _picks->setGlow({.color = 0xFFFF00});
        shown.run(choose(std::move(buttons), under));
    }

    // Opens the picked door with the server's item, then the others with the items that are left,
    // and at last swaps the doors for the popup. The parameters are taken by value, because the
    // script goes on after offerDoors() has returned.
    Script choose(std::vector<Ref<DisplayObject>> buttons, Ref<Sprite> window) {
        Ref<DisplayObject> button = co_await _picks->among(std::move(buttons));
        Qel::soundManager().play("bluebeard_scatter_door_open");
        // The local reference keeps the sprite usable across the pauses, while the member tells
        // whether closeDoors() has run in the meantime. That is why _doors is tested after each of
        // the two waits that follow.
        Ref<Sprite> doors = _doors, picked(button->parent());
        openDoor(*picked, _item, 0.3, 0xFFFFFF);
        co_await seconds(1.2);
        if (!_doors) co_return;

        std::vector<int> others;
        // With item 1 the list is 0, 2, 3: three items for the three doors left, so back() finds
        // one each time. An item outside 0 to 3 would break this count.
        for (int item = 0; item < DOORS; ++item) {
            if (item != _item) others.push_back(item);
        }
        others = ArrayUtil::shuffle(std::move(others), Qel::random());
        for (const auto& door : std::vector(doors->children().begin(), doors->children().end())) {
            if (door == picked || !door->name().starts_with("door_")) continue;
            openDoor(static_cast<Sprite&>(*door), others.back(), 1, 0x8E8E8E);
            others.pop_back();
        }
        // leave time to look at the other doors
        co_await seconds(2);
        if (!_doors) co_return;
        // The popup fades in while the doors fade out, and takes touches only when the doors can
        // no longer be seen.
        shown.tween(window.get(), {{"alpha", 1}}, {.seconds = 1});
        createWilds();
        co_await tween(doors, {{"alpha", 0}}, {.seconds = 1});
        window->setTouchable(true);
        closeDoors();
    }

    // Fades in the parts that show what is behind a door. The picked door gets a light shade of
    // 0.3 and full colour, the others a full shade and grey. Parts that the layout lacks are
    // skipped.
    void openDoor(Sprite& door, int item, double shade, Color color) {
        auto appear = [&](const std::string& name, double alpha) {
            DisplayObject* part = door.child(name);
            if (!part) return;
            part->setVisible(true);
            part->setAlpha(0);
            shown.tween(part, {{"alpha", alpha}}, {.seconds = 1});
        };
        appear("mask", shade);
        if (auto* inside = door.child<Clip>("in")) {
            inside->setCurrentFrame(item);
            inside->setColor(color);
        }
        appear("in", 1);
        appear(item == BIG ? "bigText" : "wildText", 1);
        // Items 0, 1 and 2 show the parts wild3, wild5 and wild7.
        if (item != BIG) appear(fmt::format("wild{}", 3 + 2 * item), 1);
    }

    // Empties the member before disposing, so a second call does nothing.
    void closeDoors() {
        if (auto doors = std::exchange(_doors, {})) Qel::uiManager()->disposeInstance(doors);
    }

    // --- the wilds

    void createWilds() {
        // The start button can come after a door, and must not cover the same cells twice.
        if (!added().empty()) return;
        // Cells count row by row, five to a row, so 1, 2 and 3 are the top cells of the three
        // middle reels, and one tall symbol goes on each.
        const std::vector<int> cells = _item == BIG ? std::vector{1, 2, 3} : _cells;
        for (int cell : cells) {
            Ref<DisplayObject> wild = cover(cell, _item == BIG ? "wildSymbol12" : "wildSymbol11");
            wild->setPosition(wild->x() + 50, wild->y() + 50);
            wild->setAlpha(0);
            wild->setScale(1.2f);
            if (Clip* movie = movieOf(*wild)) {
                // The movie rests until playWilds() rewinds and starts it.
                movie->setLoop(false);
                movie->stop();
                movie->pause();
                Qel::scheduler().add(movie);
            }
        }
    }
    void showWilds() {
        createWilds();
        for (const auto& wild : added())
            shown.tween(wild.get(), {{"alpha", 1}, {"scale", 1}}, {.seconds = 0.5});
    }
    static Clip* movieOf(DisplayObject& wild) {
        auto* container = dynamic_cast<Sprite*>(&wild);
        return container ? container->child<Clip>("movie") : nullptr;
    }
    // Wild i belongs to the i-th cell that createWilds() covered, so the order of added() matters.
    // With the big item a whole reel counts: cell 7 gives 7 % 5 - 1 = 1, the second wild.
    void playWilds(const std::vector<int>& winLine) {
        for (size_t i = 0; i < added().size(); ++i) {
            const bool isHit = std::ranges::any_of(winLine, [&](int cell) {
                return _item == BIG ? cell % COLUMNS - 1 == int(i) : cell == _cells[i];
            });
            Clip* movie = isHit ? movieOf(*added()[i]) : nullptr;
            if (!movie) continue;
            movie->setCurrentFrame(0);
            movie->play();
        }
    }

    // Set by the win that brings the free spins, before the first of them is played.
    bool _isFreeSpin = false;
    int _item = 0;           ///< 0 to 2: three, five or seven wilds; 3: the reels in the middle
    std::vector<int> _cells; ///< cells of the wilds
    Ref<Sprite> _doors;
    Ref<Picks> _picks = make<Picks>();
};

template Ref<Object> makeTheme<BluebeardEffect>(const Value&);

}
