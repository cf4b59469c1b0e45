#pragma once
#include "base/Scope.h"

#include <deque>

namespace dunmire {

class Sprite;
class SocketIoClient;

namespace kit {
class ImageLoader;
}

/// The announcement ticker at the top of the screen. The board server reports other players' wins; the ticker
/// shows them one after another. It waits during bonus games, forgets what happens while the game is in the
/// background, and does not show where it would cover titles or jackpots.
class Board : public Object {
public:
    Board();
    ~Board() override;

    // Neither function changes the player's switch (PreferencesSetting::announcement), which decides at the
    // next start.
    void connect();
    void disconnect();
    bool isConnected() const { return _isConnected; } ///< connected and signed in to the board server
    bool pause() const { return _pause; }
    void setPause(bool pause);
    /// Ends the announcement that is on show, for something that takes its place.
    void makeWay();

private:
    struct Announcement {
        std::string picture, color, name, text, image;
        double seconds = 0; ///< delay before the announcement is shown
    };
    void socket_onMessage(const Value& message);
    void play();
    void display(const Announcement& announcement);
    void complete();
    bool isPlaceTaken() const;
    void addImage(Sprite& strip, const std::string& address);
    void image_onTouched(kit::ImageLoader& image);
    void bus_onEnterBonus() { setPause(true); }
    void bus_onBonusWin() { setPause(false); }
    void bus_onMissionFinished() { makeWay(); }
    void screen_onOpened();
    void test();

    Ref<SocketIoClient> _socket;
    Ref<Sprite> _banner;
    Ref<kit::ImageLoader> _bigImage;
    std::deque<Announcement> _messageList;
    double _delayOffset = 0;
    bool _isConnected = false, _isPlaying = false, _pause = false;
    Scope _shown; ///< timers and listeners of the present announcement
};

}
