#pragma once
#include "views/scene/contexts/casino/slots/online/games/BonusGame.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

#include <initializer_list>
#include <vector>

namespace dunmire {

/// A bonus game that is one script, from its opening to its end:
///
///     class BansheeGame : public ScriptedGame {
///         using ScriptedGame::ScriptedGame;
///         Script play() override {
///             co_await turn(planWheel(...), [this](double steps) { ... });
///             setScore(int(args()[0].integer()));
///         }
///     };
///
/// The game comes to its end even if the script fails.
class ScriptedGame : public BonusGame {
public:
    using BonusGame::BonusGame;
    void onOpened() override;
    void onClosed() override;
    /// Does nothing: the game plays by itself, and ending it early would cost the player coins.
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual Script play() = 0; ///< onComplete() is called after its end
    /// Called between play() and onComplete(), to set the score to what the server has sent. `isWhole` is false
    /// if an error has ended play() early.
    virtual void settle(bool /*isWhole*/) {}

    /// Shows the popup with the number of spins, until the player starts them.
    Script announceStart(int count, std::string window = "ui_bonus_starting");
    /// Goes through steps that take the given seconds. In each frame `show` gets the number of steps done, with
    /// a fraction.
    Script turn(std::vector<double> steps, std::function<void(double)> show);

    // --- the stage. A part of the layout is named by its path from the root, as "info/countText". If the
    // layout has no such part, part() returns an object that is not shown.
    DisplayObject* find(std::string_view way) const;
    template <typename T>
    T* find(std::string_view way) const {
        return dynamic_cast<T*>(find(way));
    }
    DisplayObject& part(std::string_view way) const;
    void show(std::initializer_list<const char*> ways, bool visible = true) const;
    void write(std::string_view way, const std::string& text) const;
    void fade(std::string_view way, double alpha, double seconds = 0.5, double delay = 0);
    /// Removes the object when the game closes, because the next bonus game of the visit uses the same layout.
    void keep(Ref<DisplayObject> object);
    /// Builds a layout on top of the game, with its animations running, until the game closes.
    Ref<DisplayObject> build(const std::string& table, const std::string& row = {});
    /// Like build(), for a layout whose root is a container.
    Ref<Sprite> stage(const std::string& table, const std::string& row = {});

    /// Plays a sound of the theme: for the halloween machine, "wind" is the sound "halloween_wind".
    void sound(const std::string& name) const;
    void stopSound(const std::string& name) const;

private:
    Script playToTheEnd();
    std::vector<Ref<DisplayObject>> _stage;
    mutable Ref<Sprite> _missing;
};

}
