/*
 * Builds the data of commands and handles the answers that need more than the general table of
 * GameService. Sending functions end in request(), which passes through the virtual call() and
 * returns before the answer arrives. Rewards, gifts and purchases override onResult() and dispatch
 * their events themselves. Two services keep state between calls: the reward service a queue of
 * kinds, and the friend service a list of removals not yet sent.
 */
#include "net/Services.h"

#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/UserData.h"
#include "definition/Base.h"
#include "events/ServiceEvent.h"
#include "events/StorePurchaseEvent.h"

namespace dunmire {

// Turns an empty text into none, so that the server can tell a missing detail from a given one.
static Value textOrNone(const std::string& text) { return text.empty() ? Value() : Value(text); }

Service& LoginService::login(const Identity& identity) {
    constexpr int DEVICE_GUEST = 8;
    return request(
        Value::object({{"type", identity.type},
                       {"id", identity.id},
                       {"name", textOrNone(identity.name)},
                       {"icon", textOrNone(identity.picture)},
                       {"inviter", textOrNone(identity.inviter)},
                       {"email", textOrNone(identity.email)},
                       {"password", _around.password},
                       {"version", _around.version},
                       {"platform", Base::GAME_TYPE},
                       {"from", identity.type == DEVICE_GUEST ? "android_guest_android" : "android"}}));
}

// Type 1 marks a login by user id and token, in place of the identity types that login() sends.
Service& LoginService::loginUID(const std::string& uid, const std::string& token) {
    return request(Value::object({{"type", 1},
                                  {"uid", uid},
                                  {"token", token},
                                  {"version", _around.version},
                                  {"platform", Base::GAME_TYPE}}));
}

// The identity's id travels as "token" here, while login() sends the same field as "id".
Service& ConnectToFacebookService::send(const Identity& identity) {
    return request(Value::object({{"type", identity.type},
                                  {"token", identity.id},
                                  {"email", textOrNone(identity.email)},
                                  {"name", textOrNone(identity.name)},
                                  {"icon", textOrNone(identity.picture)}}));
}

// --- rewards

void SystemMailService::fetch() {
    // The lambda refers to the user data directly and not to this service, so the user data must
    // exist until the answer arrives.
    request().onAnswer([&user = _around.user](int error, const Value& letters) {
        if (error == 0) user.addMail(user.processSystemMail(letters));
    });
}

// Each send function gets here through request(), so the queue has one entry for each request. The
// kind is stored before sending, so it is there whenever the answer comes.
void SystemRewardService::call(const Value& kind) {
    _queue.push_back(kind.integer());
    NumberedService::call(kind);
}

void SystemRewardService::onResult(int error, const Value& data) {
    int kind = 0;
    if (!_queue.empty()) {
        // The kind is taken before the error is checked, because a failed answer uses up its
        // place, too. If kinds 2 and 8 are under way and the first fails, the second must still
        // find 8.
        kind = _queue.front();
        _queue.erase(_queue.begin());
    }
    if (error != 0) {
        logFailure("mail service", error, data);
        showError(error);
        return;
    }
    std::string type = fmt::format("system_reward{}", kind);
    // Listeners of this service and those of the event bus both hear the reward, for kind 2 as
    // "system_reward2".
    dispatch(type, data);
    _around.services.eventBus().dispatch(type, data);
}

// --- gifts

void GiftService::onResult(int error, const Value& data) {
    const bool creates = cmdId() == CommandId::CREATE_SHARE_GIFT;
    if (error != 0) {
        logFailure("fan gift service", error, data);
        struct Message {
            int error, text;
        };
        // Pairs of an error code and the number of its text. The thousands of a code name the
        // command it belongs to: 22003 / 1000 is 22, so text 105 is shown only by the service with
        // that number.
        static constexpr Message MESSAGES[] = {{21001, 100}, {21002, 102}, {22001, 103}, {22002, 104},
                                               {22003, 105}, {22004, 106}, {29001, 100}, {29002, 102}};
        auto message = std::ranges::find(MESSAGES, error, &Message::error);
        // errors of creating a share are those of the fan gift; the other gifts have error codes of their own
        if (message != std::end(MESSAGES) && error / 1000 == (creates ? CommandId::FAN_GIFT : cmdId())) {
            std::function<void()> confirmed;
            // The listeners hear of the error only after the player has confirmed the message; the
            // reference keeps the service alive until then. Creating a share needs no such step,
            // because its event follows below.
            if (!creates) confirmed = [self = Ref(this)] { self->dispatch(ServiceEvent::QUERY_GIFT_ERROR); };
            _around.services.showMessage(_around.services.getString(message->text), confirmed);
        }
    }
    if (creates) {
        // the share waits for a token, so an empty token is dispatched on failure, too
        ServiceEvent event(ServiceEvent::QUERY_CREATE_SHARE_GIFT, false, error, error == 0 ? data : Value());
        dispatch(event);
    } else if (error == 0) {
        dispatch(ServiceEvent::QUERY_GIFT_SUCCESS, data);
    }
}

// --- friends, bonus games, purchases

DeleteFriendService::DeleteFriendService(ServiceSurroundings& surroundings)
    : NumberedService(surroundings), _delay(surroundings.services.scheduler()) {}

Service& DeleteFriendService::send(const std::string& friendId) {
    _friendList.push(friendId);
    // Each removal restarts the wait: with removals at 0 and 2 seconds, the command is sent at 5.
    _delay.end();
    _delay.after(3, [this] { flush(); });
    return *this;
}

void DeleteFriendService::flush() {
    // Ends the wait when the session calls this early, so the timer doesn't fire again.
    _delay.end();
    // The list is emptied as it is handed over, so no removal is sent twice and later ones start a
    // new list.
    if (!_friendList.empty()) request(std::exchange(_friendList, Value::list()));
}

Service& ExitBonusGameService::send(double score) {
    return request(Value::object({{"score", score}, {"coin", _around.user.coin}}));
}

Service& GooglePlayPurchaseService::send(const std::string& productId, const std::string& signature,
                                         const std::string& signedData) {
    return request(
        Value::object({{"productId", productId}, {"signature", signature}, {"signedData", signedData}}));
}

// The table names no event for this command but gives it a time-out, which arrives here as an
// error like any other.
void GooglePlayPurchaseService::onResult(int error, const Value&) {
    if (error == 0)
        dispatch(StorePurchaseEvent::FULFILL_ORDER_SUCCESS);
    else
        dispatch(StorePurchaseEvent::FULFILL_ORDER_ERROR, error);
}

/// No server can verify the purchase, so it is verified later.
Value GooglePlayPurchaseService::getDebugData(const Value&) {
    constexpr int TRY_AGAIN = 900007;
    // A code other than 0 leads to the error event, so an order is not reported as fulfilled
    // offline.
    return Value::object({{"error", TRY_AGAIN}});
}

}
