#pragma once
#include "base/Event.h"
#include "base/Timers.h"
#include "bridges/NativeServices.h"

namespace dunmire {

/// The profile of the last login by social network.
struct FacebookResponseObject {
    std::string name, id, picture;
};

/// The social network as the game uses it.
class FacebookBridge : public EventDispatcher {
public:
    static constexpr const char* READ_PERMISSIONS[] = {"public_profile", "user_friends"};
    static constexpr const char* LOGIN = "Login"; ///< how a login has ended: false, or {"error"}

    explicit FacebookBridge(SocialNetwork& network);

    /// 0 on success, 4 cancelled, 5 failed. A second login replaces the callback of the first.
    void loginFacebook(std::function<void(int error)> callback);
    void logoutFacebook() {} ///< the network's own login stays
    std::string accessToken() const { return _network.accessToken(); }
    const FacebookResponseObject& response() const { return _response; }
    void setUserId(const std::string&) {}

    void api(const std::string& path, const std::string& method, const Value& parameters,
             std::function<void(const Value& reply)> callback);
    static std::string getGraphAPI(const std::string& path);
    void inviteDialog(); ///< finds friends
    /// {"error"}: 0 on success, 1 cancelled, else what went wrong.
    void shareDialog(const std::string& link, std::function<void(const Value&)> callback);
    /// Recipients are separated by ",".
    void sendDialog(const std::string& message, const std::string& data, const std::string& to,
                    std::function<void(const Value& report)> callback);

    // what happens in the game; it leaves once a second at most
    void logEvent(const std::string& name, double value, const std::string& contentId);
    void logLevelEvent(int level);
    void logAppPurchaseEvent(double amount, const std::string& currency, const std::string& contentId);

private:
    void finishLogin(int error);
    SocialNetwork& _network;
    FacebookResponseObject _response;
    std::function<void(int error)> _loginCallback;
    void flushSoon();
    bool _hasEvents = false; ///< since they have last left
    TimerScope _timers;
};

}
