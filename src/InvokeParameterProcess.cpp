/*
 * Merges data from links and notifications into the shared start parameters and has the gift
 * tokens among them redeemed. A link is parsed, then unwrapped, and only then searched for gifts,
 * because a wrapped link shows its tokens after unwrapping; a notification's payload goes straight
 * to the search. Tokens wait in the lists of SNSData until the scene, the player's id and the
 * needed data are there, and each later link or payload tries again.
 */
#include "InvokeParameterProcess.h"

#include "Qel.h"
#include "SNSData.h"
#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "base/Redact.h"
#include "base/Url.h"
#include "base/Utf8.h"
#include "datas/UserData.h"
#include "views/scene/SceneRoot.h"

namespace dunmire {

namespace {

struct Gift {
    const char* parameter;
    SNSData::Tokens SNSData::* tokens;
    void (SceneRoot::*redeem)(std::function<void()> onComplete);
};
constexpr Gift GIFTS[] = {{"fan_gift", &SNSData::fanGift, &SceneRoot::showFanGift},
                          {"share_gift", &SNSData::shareGift, &SceneRoot::showShareGift},
                          {"notification_gift", &SNSData::notification_gift, &SceneRoot::showNotificationGift}};

/// Removes a percent-encoded value from the parameters and returns it decoded.
std::optional<std::string> take(const char* name) {
    const Value value = Qel::parameters()[name];
    if (!truthy(value)) return {};
    // Removed even if decoding fails, so that a later link doesn't meet this value again.
    Qel::parameters().remove(name);
    auto text = urlDecoded(toText(value));
    if (!text) logWarning(fmt::format("The link's parameter {} has invalid percent-encoding", name));
    return text;
}

/// Adds the parameter in "key=value" or "key".
void setParameter(std::string_view pair) {
    const size_t equals = std::min(pair.find('='), pair.size());
    const std::string key(pair.substr(0, equals));
    Value value;
    // The value ends at a second "=": in a=b=c, equals is 1 and the next one is at 3, so the
    // length is 3 - 1 - 1 = 1 and the value is b. Percent-encoding stays as it is; take() decodes
    // what it reads.
    if (equals < pair.size()) value = pair.substr(equals + 1, pair.find('=', equals + 1) - equals - 1);
    Qel::parameters().set(key, value);
    const bool secret = redact(Value::object({{key, value}})).empty();
    logLine(LogType::DEBUG, key + ": " + (secret ? "***" : toText(value)));
}
}

void InvokeParameterProcess::setParameterPayload(const Value& payload) {
    for (const auto& [key, value] : payload.entries()) Qel::parameters().set(key, value);
    takeGifts();
    redeemGifts();
}

void InvokeParameterProcess::setParameters(std::string_view url) {
    parse(url);
    expandAppLink();
    takeGifts();
    redeemGifts();
}

void InvokeParameterProcess::parse(std::string_view url) {
    std::string_view query = url.substr(url.find('?') + 1); // without "?" the whole text is the query
    while (true) {
        const size_t end = std::min(query.find('&'), query.size());
        const std::string_view pair = query.substr(0, end);
        if (isUtf8(pair))
            setParameter(pair);
        else
            logWarning("A parameter of a link is not valid UTF-8 and is ignored");
        if (end == query.size()) return;
        query.remove_prefix(end + 1);
    }
}

/// Unpacks links that the social network has wrapped: one parameter holds the data, another the original
/// address.
void InvokeParameterProcess::expandAppLink() {
    if (auto text = take("al_applink_data")) {
        auto data = parseJson(*text);
        if (!data) logWarning("al_applink_data: " + data.error());
        if (data) {
            for (const auto& [key, value] : data->entries()) Qel::parameters().set(key, value);
        }
    }
    // Read after the data is merged, so an address inside the data counts too. parse() doesn't
    // unwrap again, so one level is opened.
    if (auto address = take("target_url")) parse(*address);
}

void InvokeParameterProcess::takeGifts() {
    SNSData& shares = Qel::snsData();
    for (const Gift& gift : GIFTS) {
        const Value value = Qel::parameters()[gift.parameter];
        // One set serves all kinds of gifts. A repeated token fails the insert, is not queued
        // again and stays in the parameters.
        if (!truthy(value) || !shares.takenTokens.insert(toText(value)).second) continue;
        (shares.*gift.tokens).push_back(toText(value));
        Qel::parameters().remove(gift.parameter);
    }
}

/// Redeems the gifts now, or at the first visit to the lobby if the player is not signed in yet.
void InvokeParameterProcess::redeemGifts() {
    SNSData& shares = Qel::snsData();
    SceneRoot* root = Qel::sceneRoot();
    if (!root || Qel::userData().uid().empty() || !Qel::hasData("ui_pop_common")) return;
    for (const Gift& gift : GIFTS) {
        // The lists are tested here, not emptied, and {} is an empty callback: the kinds are
        // started in table order without waiting for one another.
        if (!(shares.*gift.tokens).empty()) (root->*gift.redeem)({});
    }
}

}
