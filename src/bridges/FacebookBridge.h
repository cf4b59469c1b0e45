#pragma once
#include "base/Event.h"
#include "base/Timers.h"
#include "bridges/NativeServices.h"
#include "bridges/Patience.h"

namespace dunmire {

/// The profile of the last sign-in to the social network.
struct FacebookResponseObject {
    std::string name, id, picture;
};

/// The game's use of the social network.
class FacebookBridge : public EventDispatcher {
public:
    static constexpr const char* READ_PERMISSIONS[] = {"public_profile", "user_friends"};
    static constexpr const char* LOGIN = "Login"; ///< event at the end of a login: false, or {"error"}

    explicit FacebookBridge(SocialNetwork& network);

    /// The result is 0 on success, 4 if cancelled, 5 if failed or not answered in two minutes. A second login
    /// replaces the callback of the first.
    void loginFacebook(std::function<void(int error)> callback);
    void logoutFacebook() {} ///< empty, because the device stays signed in to the network
    std::string accessToken() const { return _network.accessToken(); }
    const FacebookResponseObject& response() const { return _response; }
    void setUserId(const std::string&) {}

    void api(const std::string& path, const std::string& method, const Value& parameters,
             std::function<void(const Value& reply)> callback);
    static std::string getGraphAPI(const std::string& path);
    void inviteDialog(); ///< invites friends to the game
    /// The callback gets {"error"}: 0 on success, 1 if cancelled, else the error.
    void shareDialog(const std::string& link, std::function<void(const Value&)> callback);
    /// `to` holds the recipients' ids, separated by ",".
    void sendDialog(const std::string& message, const std::string& data, const std::string& to,
                    std::function<void(const Value& report)> callback);

    // events of the game; they are sent once a second at most
    void logEvent(const std::string& name, double value, const std::string& contentId);
    void logLevelEvent(int level);
    void logAppPurchaseEvent(double amount, const std::string& currency, const std::string& contentId);

private:
    void finishLogin(int error);
    SocialNetwork& _network;
    FacebookResponseObject _response;
    std::function<void(int error)> _loginCallback;
    Patience _patience;
    void flushSoon();
    bool _hasEvents = false; ///< some events have not been sent yet
    TimerScope _timers;
};

}
