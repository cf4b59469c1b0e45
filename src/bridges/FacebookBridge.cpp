/*
 * Wraps the social network for the game: sign-in, requests, dialogs and the game's events. Each
 * login ends in finishLogin, whether by the network's answer, by the time limit or because the
 * device lacks the service, and is announced both by the LOGIN event and by the caller's callback.
 * Logged events are gathered and flushed together by one shared timer. A link that opens the game
 * goes straight to the invoke parameters.
 */
#include "bridges/FacebookBridge.h"

#include "InvokeParameterProcess.h"
#include "Qel.h"
#include "Settings.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "base/Redact.h"
#include "scene/Engine.h"

#include <sstream>

namespace dunmire {

FacebookBridge::FacebookBridge(SocialNetwork& network)
    : _network(network), _timers(Engine::current().timers()) {
    logLine(LogType::DEBUG, fmt::format("social network supported: {}", _network.supported()));
    // The lambda captures nothing, so it does not depend on the lifetime of this bridge.
    _network.onAppLink = [](const Value& link) {
        // the gift in the link belongs to the player who opens the link
        logLine(LogType::DEBUG, "APPLINK: " + toJson(redact(link)));
        InvokeParameterProcess().setParameters(toText(link["target_url"]));
    };
}

// --- login

void FacebookBridge::loginFacebook(std::function<void(int error)> callback) {
    logLine(LogType::DEBUG, "Login with facebook...");
    // The callback must be stored before the check for support, because finishLogin takes it from
    // the member. On an unsupported device it is called before loginFacebook returns.
    _loginCallback = std::move(callback);
    if (!_network.supported()) return finishLogin(SocialNetwork::failed);
    constexpr int SECONDS = 120;
    _patience.wait(SECONDS, [this] { finishLogin(SocialNetwork::failed); });
    const std::vector<std::string> permissions(std::begin(READ_PERMISSIONS), std::end(READ_PERMISSIONS));
    _network.login(permissions, [this](SocialNetwork::Outcome outcome, const Profile& profile) {
        // The order of the fields matters: FacebookResponseObject begins with the name, Profile
        // with the id. A cancelled or failed login leaves the previous response in place.
        if (outcome == SocialNetwork::done) _response = {profile.name, profile.id, profile.picture};
        finishLogin(outcome);
    });
}

void FacebookBridge::finishLogin(int error) {
    _patience.end();
    dispatch(LOGIN, error == 0 ? Value(false) : Value::object({{"error", error}}));
    // The callback is taken out before it is called, so it runs once at most, even if an answer
    // follows the time limit, and it may itself start another login.
    if (auto call = std::exchange(_loginCallback, nullptr)) call(error);
}

// --- requests and dialogs

void FacebookBridge::api(const std::string& path, const std::string& method, const Value& parameters,
                         std::function<void(const Value& reply)> callback) {
    std::string verb = method;
    // The cast is needed because toupper is undefined for negative char values. "get" becomes
    // "GET".
    for (char& letter : verb) letter = char(std::toupper(static_cast<unsigned char>(letter)));
    _network.request(path, verb, parameters, std::move(callback));
}

std::string FacebookBridge::getGraphAPI(const std::string& path) {
    // The slash is added here, so "me" gives the base address followed by "/me".
    return Qel::settings()["graphUrl"].text() + "/" + path;
}

void FacebookBridge::inviteDialog() {
    logLine(LogType::DEBUG, "inviteDialog");
    _network.findFriends();
}

void FacebookBridge::shareDialog(const std::string& link, std::function<void(const Value&)> callback) {
    logLine(LogType::DEBUG, "shareDialog : " + redactText(link));
    _network.shareLink(link, [callback = std::move(callback)](const Value& error) {
        // An error that is neither none nor a boolean passes unchanged, so "error" need not be a
        // number.
        const Value code = error.isNone() ? Value(0) : error.isBoolean() ? Value(1) : error;
        if (callback) callback(Value::object({{"error", code}}));
    });
}

void FacebookBridge::sendDialog(const std::string& message, const std::string& data, const std::string& to,
                                std::function<void(const Value& report)> callback) {
    logLine(LogType::DEBUG, "sendDialog : " + message);
    SocialNetwork::GameRequest request{.title = "Dunmire Slots", .message = message, .data = data};
    std::istringstream recipients(to);
    // "12,34" gives two recipients. An empty `to` gives none, and a comma at the end adds none.
    for (std::string id; std::getline(recipients, id, ',');) request.recipients.push_back(id);
    _network.sendGameRequest(request, std::move(callback));
}

// --- events

void FacebookBridge::flushSoon() {
    constexpr double SECOND = 1000;
    // The first event starts the timer and later ones join it: events at 0, 300 and 900 ms are all
    // flushed at 1000 ms. The flag is cleared before the flush, so the next event starts a new
    // second.
    if (std::exchange(_hasEvents, true)) return;
    _timers.after(SECOND, [this] {
        _hasEvents = false;
        _network.flushEvents();
    });
}

static Value contentParameter(const std::string& id) {
    // Without an id the parameter is left out rather than sent empty.
    return id.empty() ? Value::object() : Value::object({{"fb_content_id", id}});
}

void FacebookBridge::logEvent(const std::string& name, double value, const std::string& contentId) {
    if (!_network.supported()) return;
    _network.logEvent(name, value, contentParameter(contentId));
    flushSoon();
}

void FacebookBridge::logLevelEvent(int level) {
    if (!_network.supported()) return;
    _network.logEvent("fb_mobile_level_achieved", 0, Value::object({{"fb_level", level}}));
    flushSoon();
}

void FacebookBridge::logAppPurchaseEvent(double amount, const std::string& currency,
                                         const std::string& contentId) {
    _network.logPurchase(amount, currency, contentParameter(contentId));
    flushSoon();
}

}
