#pragma once
#include "orvo/scene/contexts/Context.h"

#include <string_view>

namespace dunmire {

class DisplayObject;

/// A screen over the lobby or a machine that stays until its close button is pressed: friends, mail, rankings.
/// It is made when somebody wants to see it, and disposed when it closes.
class MenuScreen : public Context {
public:
    using Context::Context;
    /// "triggered" on it ends the screen; whoever has opened the screen listens.
    virtual DisplayObject* closeButton() const;
};

/// The store of coins.
class StoreScreen : public MenuScreen {
public:
    using MenuScreen::MenuScreen;
    virtual bool hasPurchased() const = 0; ///< something was bought while it was open
};

/// The wheel of fortune, which can't be closed while it turns.
class WheelScreen : public MenuScreen {
public:
    using MenuScreen::MenuScreen;
    virtual DisplayObject* closeButton2() const { return nullptr; }
    virtual bool isRunning() const = 0;
};

/// The screens by the names under which the context manager has them.
namespace MenuScreens {

/// While a machine turns it is not left, and nothing is laid over it. The player is told; true if so.
bool areRefused();
/// The registered screen, made now if there is none yet. Null while the last one is still on its way out.
Context* get(std::string_view name);
/// Opens it, and sees to its close button if it is a MenuScreen. One that is on its way out is made anew.
void open(std::string_view name, const Value& args = {});
/// Whatever is open makes room, as for a bonus game.
void closeAll();
/// The device's back key presses its close button as long as it is open.
void answerBackKey(MenuScreen& screen);
/// Runs the call as soon as the old screen of that name has gone, and tells whether there was one to wait for.
bool afterDisposal(std::string_view name, std::function<void()> call);

}

}
