#pragma once
#include "base/Scope.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

#include <vector>

namespace dunmire {

class Clip;

/// A bonus game in which the player picks things, and each shows the next number of the server's list. A pick
/// after the last number ends the game. Most themes only define how a pick looks:
///
///     class LanternGame : public PickGame {
///         using PickGame::PickGame;
///         Script begin() override {
///             offer(put<Sprite>("lanternList"));
///             co_return;
///         }
///         Script reveal(Ref<DisplayObject> lantern, int value) override {
///             showNumber(value, *lantern);
///             setScore(score() + value);
///             co_await tween(lantern, {{"alpha", 0}}, {.seconds = 1});
///             lantern->setVisible(false);
///         }
///         Script surprise(Ref<DisplayObject> lantern) override { ... }
///     };
///
/// Pictures and places are rows of the table "ui_bonus". Objects that put() adds are removed when the game
/// closes, because the next bonus game of the visit uses the same layout. Even if the show fails, the player
/// gets all that the server has sent.
class PickGame : public ScriptedGame {
public:
    using ScriptedGame::ScriptedGame;
    void onOpened() override;
    void onClosed() override;
    /// Picks at random, once a second while the game waits for a pick.
    void test(std::function<void()> onComplete = {}) override;

protected:
    // --- the game
    Script play() override;
    void settle(bool isWhole) override;
    virtual Script begin() { co_return; } ///< runs before the first pick
    virtual Script reveal(Ref<DisplayObject> picked, int value);
    virtual Script surprise(Ref<DisplayObject> picked);
    /// True if a pick after the last number ends the game with surprise(). If false, the game ends with the
    /// last number.
    virtual bool hasSurprise() const { return true; }
    virtual Script showOthers() { co_return; }

    /// Sets what can be picked from now on: the container's children, or only those whose names begin with
    /// `prefix`.
    void offer(Ref<Sprite> field, std::string prefix = {});
    Sprite* field() const { return _field.get(); }
    /// The things that can still be picked. A theme removes or hides the picked ones.
    std::vector<Ref<DisplayObject>> offered() const;

    // --- the stage
    /// Builds a row of "ui_bonus" on top of `into`, or of root(), and starts its animations.
    Ref<DisplayObject> put(const std::string& row, Sprite* into = nullptr);
    template <typename T>
    Ref<T> put(const std::string& row, Sprite* into = nullptr) {
        Ref<T> object(dynamic_cast<T*>(put(row, into).get()));
        if (!object) throw std::runtime_error("ui_bonus::" + row + " has the wrong class");
        return object;
    }
    /// Builds a row of "ui_bonus" below everything else, for scenes that are built anew for every game or
    /// round.
    Ref<Sprite> putScene(const std::string& row);
    /// The middle of an object as it is seen in root()'s space, even if the object stands at a depth.
    Point middle(const DisplayObject& thing) const;
    /// Builds the row "scoreText" with this number, placed by its middle.
    Ref<TextField> putNumber(double value, Sprite* into = nullptr);
    /// Shows a number over the middle of an object, as a child of the same container.
    Ref<TextField> showNumber(double value, const DisplayObject& over);
    /// Plays a clip from its present frame to `lastFrame`, or to its end; there it rests.
    Script run(Ref<Clip> clip, int lastFrame = -1);
    Script countTo(int score, double seconds);
    /// Counts the score up by `value`. A call during a count adds to it.
    void gain(int value, double seconds = 0.5);
    /// How a number flies into the score: straight, or over the middle of the screen, where it can be read.
    enum class Way { straight, overMiddle };
    Script fly(int value, Point from, Way way = Way::straight);

    /// The score after all running counts and flying numbers have arrived.
    int total() const;

    // --- what the machine's settings say
    /// How many symbols have won this bonus game; the window's number of rows if the result doesn't say.
    int bonusCount() const;
    /// The machine's payouts for bonusCount() symbols.
    Value payoutRow() const;
    /// The first number of a list that is drawn as the server draws it, to show what was not picked.
    double imagined() const;
    /// A random whole number from low to high - 1; low if that range is empty.
    static double between(double low, double high);

private:
    Ref<Sprite> _field;
    std::string _prefix;
    Scope::Id _count = 0; ///< the count of the score that is running, or 0
    int _countedTo = 0, _flying = 0;
};

}
