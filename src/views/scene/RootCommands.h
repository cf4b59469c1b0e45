#pragma once
#include "base/Event.h"

namespace dunmire {

class SceneRoot;

/// Console commands for developers and other screens: the jackpot collections, a new start, a picture of the
/// screen, automatic play.
class RootCommands : public Object {
public:
    explicit RootCommands(SceneRoot& root);
    ~RootCommands() override;
    /// Registers the commands that need the game's parts.
    void initialize();

private:
    static void showJackpotCollection();
    static void uploadPhoto();
    static void updateMusicFlag();

    // A new start without a new process: all that the session has built goes, then it begins anew.
    void restart();
    void contexts_onDisposed();

    void setupTest();
    void startTest(Value parameters);

    SceneRoot& _root;
    Ref<Object> _test; ///< automatic play, while it runs
};

}
