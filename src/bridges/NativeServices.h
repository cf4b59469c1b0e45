#pragma once
#include "base/Value.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace dunmire {

class Application;

// What a phone offers of other companies' services. Each answers between frames, never inside the call that
// asked. Devices have their own; a machine without them gets stand-ins (makeStandIns).

struct Profile {
    std::string id, name, picture, email = {};
};

/// The social network.
class SocialNetwork {
public:
    virtual ~SocialNetwork() = default;
    virtual bool supported() const { return true; }
    enum Outcome { done = 0, cancelled = 4, failed = 5 };
    /// Asks the player, unless somebody is signed in already; for the right to read what is named.
    virtual void login(const std::vector<std::string>& permissions,
                       std::function<void(Outcome, const Profile&)> onDone) = 0;
    virtual std::string accessToken() const = 0; ///< empty when nobody is signed in
    /// A request to the network's data; nothing is called when it fails.
    virtual void request(const std::string& path, const std::string& method, const Value& parameters,
                         std::function<void(const Value& reply)> onDone) = 0;

    // dialogs of its own
    virtual void findFriends() = 0;
    /// None on success, true when the player has cancelled, else what went wrong.
    using OnShared = std::function<void(const Value& error)>;
    virtual void shareLink(const std::string& link, OnShared onDone) = 0;
    struct GameRequest {
        std::string title, message, data;
        std::vector<std::string> recipients;
    };
    virtual void sendGameRequest(const GameRequest& request,
                                 std::function<void(const Value& report)> onSent) = 0;

    // what happens in the game, collected and sent off together
    virtual void logEvent(const std::string& name, double value, const Value& parameters) = 0;
    virtual void logPurchase(double amount, const std::string& currency, const Value& parameters) = 0;
    virtual void flushEvents() = 0;

    std::function<void(const Value& link)> onAppLink; ///< a link has opened the game: {"target_url"}
};

/// The device's store.
class BillingService {
public:
    virtual ~BillingService() = default;
    struct Purchase {
        enum class State {
            purchasing,
            deferred, ///< asked for, and paid later or never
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

    /// The key is the store's public one, for its signatures.
    virtual void setUp(const std::string& publicKey, OnDone onDone) = 0;
    virtual void loadProducts(const std::vector<std::string>& ids,
                              std::function<void(const std::vector<std::string>& known)> onLoaded) = 0;
    /// What was paid for and not consumed, also in earlier sessions.
    virtual bool canListPurchases() const = 0;
    virtual void listPurchases(
        std::function<void(const std::vector<Purchase>& owned, const std::string& error)> onListed) = 0;
    /// Asks the player. How it goes is told by the two below; a product that is owned already is told of again.
    virtual void purchase(const std::string& productId) = 0;
    std::function<void(const std::vector<Purchase>&)> onUpdated;
    std::function<void()> onFailed;
    virtual void finish(const Purchase& purchase, OnDone onDone) = 0;  ///< it was delivered, or refused
    virtual void consume(const Purchase& purchase, OnDone onDone) = 0; ///< it can be bought again
};

/// Google's sign-in.
class IdentityService {
public:
    virtual ~IdentityService() = default;
    struct User {
        Profile profile = {};
        std::string idToken = {}; ///< never for a log
    };
    /// Who asks: the game on the device, by its id there, for a token that the server can check.
    struct Client {
        std::string iosId, serverId;
    };
    virtual void setUp(const Client& client) = 0;
    /// Null when nobody is signed in.
    virtual const User* currentUser() const = 0;
    /// Asks the player. 0 on success; -5 and 12501: he has cancelled.
    virtual void signIn(std::function<void(int error, const std::string& message)> onDone) = 0;
    virtual void signOut() = 0;
};

/// Videos that are watched for a reward, and the consent that some countries want for them.
class Adverts {
public:
    virtual ~Adverts() = default;
    virtual bool supported() const = 0;
    virtual void initialise(std::function<void()> onReady) = 0;
    virtual void load(const std::string& adUnit, std::function<void(int error)> onLoaded) = 0;
    enum class Report { rewarded, dismissed, failed };
    /// Plays the loaded video. Whoever has seen enough of it is rewarded before it is dismissed.
    virtual void show(std::function<void(Report)> onReport) = 0;

    using OnDone = std::function<void(const std::string& error)>; ///< empty on success
    /// As if the player were in Europe, when there is the id of a test device.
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
            selected,      ///< the player has tapped it
            action,        ///< or one of its buttons
            groupSelected, ///< or several at once
            registrationStarted,
            registered, ///< the text is the registration token: never for a log
            registrationChanged,
            registrationFailed,
            registrationError
        };
        Kind kind;
        std::string text = {};               ///< what it brings, mostly JSON
        std::vector<std::string> group = {}; ///< the same of each notification of a group
        std::string state = "active", id = {};
        bool startup = false; ///< the game was started by it
    };
    /// Reports come from now on.
    virtual void setUp(const std::string& type, std::function<void(const Report&)> onReport) = 0;
    virtual void registerDevice() = 0;
};

/// The account of the game at the cloud service, which counts its events and passes on its messages.
class CloudApplication {
public:
    virtual ~CloudApplication() = default;
    virtual bool supported() const = 0;
    virtual bool initialise() = 0;
    virtual bool hasOptions() const = 0; ///< whether the program came with a configuration for it
};

/// Where the game's events are counted.
class CloudAnalytics {
public:
    virtual ~CloudAnalytics() = default;
    virtual void setUserId(const std::string& id) = 0;
    virtual void logEvent(const std::string& name, const Value& parameters) = 0;
};

/// The system's own dialog for passing a link on.
class ShareSheet {
public:
    virtual ~ShareSheet() = default;
    virtual bool supported() const = 0;
    virtual void share(const std::string& text, const std::string& url,
                       std::function<void(const std::string& outcome)> onDone) = 0;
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
};

/// For machines without these services. The setting "standIns" says how each answers: an outcome by name, or
/// "ask", and then the player chooses on screen. The console command "standIn SERVICE ANSWER" changes it;
/// "push JSON" brings a notification, "appLink URL" a link that opens the game.
NativeServices makeStandIns(Application& application);

}
