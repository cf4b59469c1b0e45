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
/// Whatever happens to the show, the game comes to its end.
class ScriptedGame : public BonusGame {
public:
    using BonusGame::BonusGame;
    void onOpened() override;
    void onClosed() override;
    /// Nothing: it plays by itself, and to stop it early would cost the player coins.
    void test(std::function<void()> onComplete = {}) override;

protected:
    virtual Script play() = 0; ///< when it has come to its end, onComplete() follows
    /// Between the two: the score becomes what the server has sent. A fault may have cut the show short.
    virtual void settle(bool /*isWhole*/) {}

    /// The window with the number of spins, until the player starts them.
    Script announceStart(int count, std::string window = "ui_bonus_starting");
    /// Moves something on step by step, each with the seconds that it takes, and tells how far it has come.
    Script turn(std::vector<double> steps, std::function<void(double)> show);

    // --- the stage. A part of the layout is named by its way from the root, as "info/countText"; where the
    // layout has none there is one that nobody sees.
    DisplayObject* find(std::string_view way) const;
    template <typename T>
    T* find(std::string_view way) const {
        return dynamic_cast<T*>(find(way));
    }
    DisplayObject& part(std::string_view way) const;
    void show(std::initializer_list<const char*> ways, bool visible = true) const;
    void write(std::string_view way, const std::string& text) const;
    void fade(std::string_view way, double alpha, double seconds = 0.5, double delay = 0);
    /// Takes it away when the game closes, so that the next bonus of the visit finds the stage as this one did.
    void keep(Ref<DisplayObject> object);
    /// Builds a layout on top of the game, with its animations running, until the game closes.
    Ref<DisplayObject> build(const std::string& table, const std::string& row = {});
    /// The same for a container.
    Ref<Sprite> stage(const std::string& table, const std::string& row = {});

    /// One of the theme's own sounds: "halloween_wind" is "wind" to the halloween machine.
    void sound(const std::string& name) const;
    void stopSound(const std::string& name) const;

private:
    Script playToTheEnd();
    std::vector<Ref<DisplayObject>> _stage;
    mutable Ref<Sprite> _missing;
};

}
