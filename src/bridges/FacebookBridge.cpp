#include "bridges/FacebookBridge.h"

#include "InvokeParameterProcess.h"
#include "base/Log.h"
#include "base/Loose.h"

namespace dunmire {

FacebookBridge::FacebookBridge(SocialNetwork& network) : _network(network) {
    _network.onAppLink = [](const Value& link) {
        InvokeParameterProcess().setParameters(toText(link["target_url"]));
    };
}

void FacebookBridge::loginFacebook(std::function<void(int error)> callback) {
    logLine(LogType::DEBUG, "Login with facebook...");
    _loginCallback = std::move(callback);
    _network.login([this](SocialNetwork::Outcome outcome, const Profile& profile) {
        if (outcome == SocialNetwork::done) _response = {profile.name, profile.id, profile.picture};
        if (auto call = std::exchange(_loginCallback, nullptr)) call(outcome);
    });
}

void FacebookBridge::api(const std::string& path, const std::string& method, const Value& parameters,
                         std::function<void(const Value& reply)> callback) {
    _network.request(path, method, parameters, std::move(callback));
}

static Value contentParameter(const std::string& id) {
    return id.empty() ? Value::object() : Value::object({{"fb_content_id", id}});
}

void FacebookBridge::logEvent(const std::string& name, double value, const std::string& contentId) {
    _network.logEvent(name, value, contentParameter(contentId));
}

void FacebookBridge::logLevelEvent(int level) {
    _network.logEvent("fb_mobile_level_achieved", 0, Value::object({{"fb_level", level}}));
}

void FacebookBridge::logAppPurchaseEvent(double amount, const std::string& currency,
                                         const std::string& contentId) {
    Value parameters = contentParameter(contentId);
    parameters.set("fb_currency", currency);
    _network.logEvent("fb_mobile_purchase", amount, parameters);
}

}
