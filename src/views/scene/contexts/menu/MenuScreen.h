#pragma once
#include "orvo/scene/contexts/Context.h"

#include <string_view>
#include <vector>

namespace dunmire {

class DisplayObject;

/// A screen over the lobby or a machine that stays until its close button is pressed: friends, mail, rankings.
/// It is made when it is opened, and disposed of when it closes.
class MenuScreen : public Context {
public:
    using Context::Context;
    /// The event "triggered" on this button ends the screen; the code that has opened the screen listens to it.
    virtual DisplayObject* closeButton() const;
    /// Lets the device's back key press the close button while the screen is open.
    void answerBackKey();
};

/// The store of coins.
class StoreScreen : public MenuScreen {
public:
    using MenuScreen::MenuScreen;
    virtual bool hasPurchased() const = 0; ///< true if something was bought while the store was open
};

/// The wheel of fortune, which can't be closed while it turns.
class WheelScreen : public MenuScreen {
public:
    using MenuScreen::MenuScreen;
    virtual DisplayObject* closeButton2() const { return nullptr; }
    virtual bool isRunning() const = 0;
};

/// The menu screens, by their names in the context manager.
namespace MenuScreens {

/// While a machine turns, the player can't leave it or open a screen over it. Then this shows a message and
/// returns true.
bool areRefused();
/// Returns the screen of this name, and makes it if there is none yet. Null while an old one is being disposed
/// of, and on the way from the lobby to a machine or back.
Context* get(std::string_view name);
/// Opens the screen; the close button of a MenuScreen will work. If an old screen of this name is being
/// disposed of, a new one opens after it.
void open(std::string_view name, const Value& args = {});
/// The menu screens that exist, open or not.
std::vector<MenuScreen*> all();
bool isAnyOpen(); ///< true from the request to open one
/// Disposes of all open menu screens, as before a bonus game.
void closeAll();
/// If an old screen of this name is being disposed of, calls `call` after that and returns true.
bool afterDisposal(std::string_view name, std::function<void()> call);

}

}
