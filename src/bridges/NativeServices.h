#pragma once
#include "base/Value.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace dunmire {

class Application;

// Interfaces to the services that other companies offer on a phone. Each service answers between frames, never
// inside the call that asked. A device without these services gets stand-ins (see makeStandIns).

struct Profile {
    std::string id, name, picture, email = {};
};

/// The social network.
class SocialNetwork {
public:
    virtual ~SocialNetwork() = default;
    virtual bool supported() const { return true; }
    enum Outcome { done = 0, cancelled = 4, failed = 5 };
    /// Lets the player sign in, unless a profile is signed in already, and asks for the named permissions.
    virtual void login(const std::vector<std::string>& permissions,
                       std::function<void(Outcome, const Profile&)> onDone) = 0;
    virtual std::string accessToken() const = 0; ///< empty if no profile is signed in
    /// Requests data of the network. If the request fails, the callback is not called.
    virtual void request(const std::string& path, const std::string& method, const Value& parameters,
                         std::function<void(const Value& reply)> onDone) = 0;

    // dialogs of the social network
    virtual void findFriends() = 0;
    /// The result of a dialog: none on success, true if the player cancelled, else the error.
    using OnShared = std::function<void(const Value& error)>;
    virtual void shareLink(const std::string& link, OnShared onDone) = 0;
    struct GameRequest {
        std::string title, message, data;
        std::vector<std::string> recipients;
    };
    virtual void sendGameRequest(const GameRequest& request,
                                 std::function<void(const Value& report)> onSent) = 0;

    // events of the game, which are collected and sent together
    virtual void logEvent(const std::string& name, double value, const Value& parameters) = 0;
    virtual void logPurchase(double amount, const std::string& currency, const Value& parameters) = 0;
    virtual void flushEvents() = 0;

    std::function<void(const Value& link)> onAppLink; ///< called with {"target_url"} when a link opens the game
};

/// The device's store.
class BillingService {
public:
    virtual ~BillingService() = default;
    struct Purchase {
        enum class State {
            purchasing,
            deferred, ///< the payment is not decided yet; it may come later or never
            purchased,
            cancelled,
            failed,
            refunded,
            restored,
            removed,
            notAllowed
        };
        std::string productId, transactionId;
        State state = State::purchasing;
        std::string token, signature, signedData; ///< never for a log
    };
    using OnDone = std::function<void(const std::string& error)>; ///< empty on success

    /// `key` is the store's public key, which verifies the signatures of purchases.
    virtual void setUp(const std::string& publicKey, OnDone onDone) = 0;
    virtual void loadProducts(const std::vector<std::string>& ids,
                              std::function<void(const std::vector<std::string>& known)> onLoaded) = 0;
    /// Lists purchases that are paid and not consumed, those of earlier sessions included.
    virtual bool canListPurchases() const = 0;
    virtual void listPurchases(
        std::function<void(const std::vector<Purchase>& owned, const std::string& error)> onListed) = 0;
    /// Opens the store's dialog. onUpdated or onFailed reports the outcome. A product that was paid and not
    /// consumed is reported again, whoever has bought it. `buyer` is the player's id, which the store writes
    /// into the signed message.
    virtual void purchase(const std::string& productId, const std::string& buyer) = 0;
    std::function<void(const std::vector<Purchase>&)> onUpdated;
    std::function<void()> onFailed;
    virtual void finish(const Purchase& purchase,
                        OnDone onDone) = 0; ///< after the product was delivered or refused
    virtual void consume(const Purchase& purchase, OnDone onDone) = 0; ///< the product can be bought again
};

/// Google's sign-in.
class IdentityService {
public:
    virtual ~IdentityService() = default;
    struct User {
        Profile profile = {};
        std::string idToken = {}; ///< never for a log
    };
    /// The game's ids at Google, for a token that the server can verify.
    struct Client {
        std::string iosId, serverId;
    };
    virtual void setUp(const Client& client) = 0;
    /// Null if no account is signed in.
    virtual const User* currentUser() const = 0;
    /// Opens the sign-in dialog. The result is 0 on success, -5 or 12501 if the player cancelled.
    virtual void signIn(std::function<void(int error, const std::string& message)> onDone) = 0;
    virtual void signOut() = 0;
};

/// Videos that a player watches for a reward, and the consent that some countries require for adverts.
class Adverts {
public:
    virtual ~Adverts() = default;
    virtual bool supported() const = 0;
    virtual void initialise(std::function<void()> onReady) = 0;
    virtual void load(const std::string& adUnit, std::function<void(int error)> onLoaded) = 0;
    enum class Report { rewarded, dismissed, failed };
    /// Plays the loaded video. The reward is reported before the end of the video, if the player has watched
    /// enough.
    virtual void show(std::function<void(Report)> onReport) = 0;

    using OnDone = std::function<void(const std::string& error)>; ///< empty on success
    /// With the id of a test device the service behaves as if the player were in Europe.
    virtual void updateConsent(const std::string& testDevice, OnDone onDone) = 0;
    virtual bool hasConsentForm() const = 0;
    virtual bool isConsentRequired() const = 0;
    virtual void loadConsentForm(OnDone onDone) = 0;
    virtual void showConsentForm(std::function<void()> onDismissed) = 0;
    virtual void resetConsent() = 0;
    virtual void queryAdvertisingId(std::function<void(const std::string& id)> onDone) = 0; ///< never for a log
};

/// Messages that reach the device while the game is closed.
class PushService {
public:
    virtual ~PushService() = default;
    virtual bool supported() const = 0;
    virtual bool supports(const std::string& type) const = 0;
    enum class Authorisation { authorised, notDetermined, denied };
    virtual Authorisation authorisation() const = 0;
    virtual void requestAuthorisation() = 0;
    virtual void subscribe(const std::string& topic) = 0;

    struct Report {
        enum class Kind {
            received,      ///< a notification has come
            selected,      ///< the player has tapped the notification
            action,        ///< the player has tapped a button of the notification
            groupSelected, ///< the player has tapped a group of notifications
            registrationStarted,
            registered, ///< the text is the registration token: never for a log
            registrationChanged,
            registrationFailed,
            registrationError
        };
        Kind kind;
        std::string text = {};               ///< data of the notification, mostly JSON
        std::vector<std::string> group = {}; ///< data of each notification of a group
        std::string state = "active", id = {};
        bool startup = false; ///< true if the notification has started the game
    };
    /// Starts the reports; none is made before this call.
    virtual void setUp(const std::string& type, std::function<void(const Report&)> onReport) = 0;
    virtual void registerDevice() = 0;
};

/// The game's account at the cloud service, which receives analytics events and delivers notifications.
class CloudApplication {
public:
    virtual ~CloudApplication() = default;
    virtual bool supported() const = 0;
    virtual bool initialise() = 0;
    virtual bool hasOptions() const = 0; ///< true if the program contains a configuration for the cloud service
};

/// The analytics service, which counts the game's events.
class CloudAnalytics {
public:
    virtual ~CloudAnalytics() = default;
    virtual void setUserId(const std::string& id) = 0;
    virtual void logEvent(const std::string& name, const Value& parameters) = 0;
};

/// The device's own dialog for sharing a link.
class ShareSheet {
public:
    virtual ~ShareSheet() = default;
    virtual bool supported() const = 0;
    virtual void share(const std::string& text, const std::string& url,
                       std::function<void(const std::string& outcome)> onDone) = 0;
};

/// Pages outside the game, such as its page in the store.
class Pages {
public:
    virtual ~Pages() = default;
    /// `name` is what the player knows the page by.
    virtual void open(const std::string& name, const std::string& url, std::function<void()> onDone = {}) = 0;
};

struct NativeServices {
    std::unique_ptr<BillingService> billing;
    std::unique_ptr<SocialNetwork> social;
    std::unique_ptr<IdentityService> identity;
    std::unique_ptr<Adverts> adverts;
    std::unique_ptr<PushService> push;
    std::unique_ptr<CloudApplication> cloud;
    std::unique_ptr<CloudAnalytics> analytics;
    std::unique_ptr<ShareSheet> share;
    std::unique_ptr<Pages> pages;
};

/// Stand-ins for devices without these services. The setting "standIns" names the outcome of each service, or
/// "never" for no answer, or "ask": then the player chooses on screen. The console command "standIn SERVICE
/// ANSWER" changes the setting, "push JSON" delivers a notification, and "appLink URL" opens the game by a
/// link.
NativeServices makeStandIns(Application& application);

}
