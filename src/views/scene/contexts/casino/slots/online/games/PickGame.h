#pragma once
#include "base/Scope.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/online/games/ScriptedGame.h"

#include <vector>

namespace dunmire {

class Clip;

/// A bonus game in which the player picks things, and each shows the next number of the server's list. What is
/// picked when the list is used up ends the game. Most themes say no more than how that looks:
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
/// Pictures and places are rows of the table "ui_bonus". What is put on the stage is taken away when the game
/// closes, so that the next bonus of the visit finds it as this one did. Whatever happens, the player gets all
/// that the server has sent.
class PickGame : public ScriptedGame {
public:
    using ScriptedGame::ScriptedGame;
    void onOpened() override;
    void onClosed() override;
    /// Picks at random, every second while the game waits for it.
    void test(std::function<void()> onComplete = {}) override;

protected:
    // --- the game
    Script play() override;
    void settle(bool isWhole) override;
    virtual Script begin() { co_return; } ///< until the first pick
    virtual Script reveal(Ref<DisplayObject> picked, int value);
    virtual Script surprise(Ref<DisplayObject> picked);
    /// Without one the game is over with the last number, and the others show what they hid.
    virtual bool hasSurprise() const { return true; }
    virtual Script showOthers() { co_return; }

    /// What can be picked from now on: children of the container, all or those whose names begin like this.
    void offer(Ref<Sprite> field, std::string prefix = {});
    Sprite* field() const { return _field.get(); }
    /// What is left of it. Picked things are taken out, or hidden.
    std::vector<Ref<DisplayObject>> offered() const;

    // --- the stage
    /// Builds a row of "ui_bonus", on top of the container, or of the game's root. Animation
    /// components in it start.
    Ref<DisplayObject> put(const std::string& row, Sprite* into = nullptr);
    template <typename T>
    Ref<T> put(const std::string& row, Sprite* into = nullptr) {
        Ref<T> object(dynamic_cast<T*>(put(row, into).get()));
        if (!object) throw std::runtime_error("ui_bonus::" + row + " has the wrong class");
        return object;
    }
    /// The same below everything else: a scene that is new for every bonus, and for every round of some.
    Ref<Sprite> putScene(const std::string& row);
    /// Where its middle is seen in the root, also when it stands at a depth.
    Point middle(const DisplayObject& thing) const;
    /// The row "scoreText" with that number. Its position is that of its middle.
    Ref<TextField> putNumber(double value, Sprite* into = nullptr);
    /// Over the middle of the thing, beside which it lies.
    Ref<TextField> showNumber(double value, const DisplayObject& over);
    /// From the frame where it stands to its end, or to that frame; then it rests.
    Script run(Ref<Clip> clip, int lastFrame = -1);
    Script countTo(int score, double seconds);
    /// The score counts up by so much. More may come while it still does.
    void gain(int value, double seconds = 0.5);
    /// A number flies from there into the score; or first into the middle of the screen, to be read.
    enum class Way { straight, overMiddle };
    Script fly(int value, Point from, Way way = Way::straight);

    /// The score as it will stand when all that is under way has arrived.
    int total() const;

    // --- what the machine's settings say
    /// Symbols that have won this bonus; as many as the window has rows when the result doesn't say.
    int bonusCount() const;
    /// The payouts for as many.
    Value payoutRow() const;
    /// The first number of a list as the server might have sent it.
    double imagined() const;
    /// A whole number from low to high - 1, or low.
    static double between(double low, double high);

private:
    Ref<Sprite> _field;
    std::string _prefix;
    Scope::Id _count = 0; ///< under way
    int _countedTo = 0, _flying = 0;
};

}
