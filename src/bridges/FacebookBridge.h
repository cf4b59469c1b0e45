#pragma once
#include "bridges/NativeServices.h"

namespace dunmire {

/// The profile of the last login by social network.
struct FacebookResponseObject {
    std::string name, id, picture;
};

/// The social network as the game uses it.
class FacebookBridge {
public:
    explicit FacebookBridge(SocialNetwork& network);

    /// 0 on success, 4 cancelled, 5 failed. A second login replaces the callback of the first.
    void loginFacebook(std::function<void(int error)> callback);
    void logoutFacebook() {} ///< the network's own login stays
    std::string accessToken() const { return _network.accessToken(); }
    const FacebookResponseObject& response() const { return _response; }
    void setUserId(const std::string&) {}

    void api(const std::string& path, const std::string& method, const Value& parameters,
             std::function<void(const Value& reply)> callback);
    void inviteDialog() { _network.findFriends(); }
    void logEvent(const std::string& name, double value, const std::string& contentId);
    void logLevelEvent(int level);
    void logAppPurchaseEvent(double amount, const std::string& currency, const std::string& contentId);

private:
    SocialNetwork& _network;
    FacebookResponseObject _response;
    std::function<void(int error)> _loginCallback;
};

}
