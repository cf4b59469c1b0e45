#pragma once
#include "base/Scope.h"

#include <deque>

namespace dunmire {

class Sprite;
class SocketIoClient;

namespace kit {
class ImageLoader;
}

/// The announcement ticker: what the board server tells of other players' luck passes by at the top of the
/// screen, one after the other. It waits while the player is in a bonus game, and stays away where it would
/// cover something.
class Board : public Object {
public:
    Board();
    ~Board() override;

    // Neither changes what the next start does: that is the player's switch (PreferencesSetting::announcement).
    void connect();
    void disconnect();
    bool isConnected() const { return _isConnected; } ///< to the server, and signed in there
    bool pause() const { return _pause; }
    void setPause(bool pause);

private:
    struct Announcement {
        std::string picture, color, name, text, image;
        double seconds = 0; ///< to wait before it shows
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
    void bus_onMissionFinished();
    void test();

    Ref<SocketIoClient> _socket;
    Ref<Sprite> _banner;
    Ref<kit::ImageLoader> _bigImage;
    std::deque<Announcement> _messageList;
    double _delayOffset = 0;
    bool _isConnected = false, _isPlaying = false, _pause = false;
    Scope _shown; ///< of the announcement that is shown
};

}
