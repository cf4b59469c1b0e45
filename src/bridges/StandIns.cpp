#include "base/Json.h"
#include "base/Loose.h"
#include "bridges/StandIn.h"
#include "orvo/engine/debug/Console.h"

#include <optional>

namespace dunmire {

namespace {

class SocialStandIn : public SocialNetwork, StandIn {
public:
    explicit SocialStandIn(Application& application) : StandIn(application, "social") {
        _command = Console::registerCommand("appLink",
                                            {1, [this](const Value& arguments) {
                                                 if (onAppLink)
                                                     onAppLink(Value::object({{"target_url", arguments[0]}}));
                                             }});
    }
    ~SocialStandIn() override { Console::unregisterCommand("appLink", _command); }

    void login(const std::vector<std::string>&, std::function<void(Outcome, const Profile&)> onDone) override {
        auto finish = [this, onDone](const std::string& answer) {
            _signedIn = answer == "done";
            Value profile = setting("socialProfile");
            onDone(_signedIn               ? done
                   : answer == "cancelled" ? cancelled
                                           : failed,
                   {profile["id"].text(), profile["name"].text(), profile["picture"].text()});
        };
        // a signed-in profile stays signed in after a restart of the game
        if (_signedIn) return soon([finish] { finish("done"); });
        ask({"Social network", "social network", "", {"done", "cancelled", "failed"}}, finish);
    }
    std::string accessToken() const override {
        return _signedIn ? proofOf(setting("socialProfile")) : std::string();
    }
    void request(const std::string& path, const std::string&, const Value&,
                 std::function<void(const Value&)> onDone) override {
        soon([this, path, onDone = std::move(onDone)] {
            const Value reply = _signedIn ? setting("socialReplies")[path] : Value();
            if (!reply.isNone()) onDone(reply);
        });
    }
    void findFriends() override {
        ask({"Social network", "social network", "The friend finder opens here.", {"done"}},
            [](const std::string&) {});
    }
    void shareLink(const std::string& link, OnShared onDone) override {
        ask({"Social network", "social network", "Share this link:\n" + link, {"done", "cancelled", "failed"}},
            [onDone = std::move(onDone)](const std::string& answer) {
                onDone(answer == "done" ? Value() : answer == "cancelled" ? Value(true) : Value(answer));
            });
    }
    void sendGameRequest(const GameRequest& request, std::function<void(const Value&)> onSent) override {
        ask({request.title, "social network", request.message, {"done", "cancelled", "failed"}},
            [to = request.recipients, onSent = std::move(onSent)](const std::string& answer) {
                Value recipients = Value::list();
                for (const std::string& id : to) recipients.push(id);
                if (answer == "done" && onSent) onSent(Value::object({{"to", recipients}}));
            });
    }
    void logEvent(const std::string& name, double value, const Value& parameters) override {
        _events += fmt::format("\n  {} {} {}", name, value, toJson(parameters));
    }
    void logPurchase(double amount, const std::string& currency, const Value& parameters) override {
        logEvent("purchase in " + currency, amount, parameters);
    }
    void flushEvents() override {
        logLine(LogType::DEBUG, "social network, events:" + std::exchange(_events, ""));
    }

private:
    bool _signedIn = false;
    std::string _events; ///< events that have not been sent yet
    Console::Registration _command;
};

class IdentityStandIn : public IdentityService, StandIn {
public:
    explicit IdentityStandIn(Application& application) : StandIn(application, "google") {}

    void setUp(const Client&) override {}
    const User* currentUser() const override { return _user ? &*_user : nullptr; }
    void signIn(std::function<void(int, const std::string&)> onDone) override {
        ask({"Google sign-in", "Google sign-in", "", {"done", "cancelled", "failed"}},
            [this, onDone = std::move(onDone)](const std::string& answer) {
                if (answer == "cancelled") return onDone(12501, "cancelled");
                if (answer != "done") return onDone(10, "failed");
                const Value profile = setting("googleProfile");
                _user = User{{profile["id"].text(), profile["name"].text(), profile["picture"].text(),
                              profile["email"].text()},
                             proofOf(profile)};
                onDone(0, "");
            });
    }
    void signOut() override { _user.reset(); }

private:
    std::optional<User> _user;
};

/// Videos of the stand-in. The setting "adverts" is the way a video ends, or "unsupported", or "unavailable" if
/// no video can be loaded. The setting "consent" is "required" if the player must be asked for consent first.
class AdvertsStandIn : public Adverts, StandIn {
public:
    explicit AdvertsStandIn(Application& application) : StandIn(application, "adverts") {}
    bool supported() const override { return answer() != "unsupported"; }
    void initialise(std::function<void()> onReady) override { soon(std::move(onReady)); }
    void load(const std::string&, std::function<void(int)> onLoaded) override {
        constexpr int NO_FILL = 3;
        soon([this, onLoaded = std::move(onLoaded)] { onLoaded(answer() == "unavailable" ? NO_FILL : 0); });
    }
    void show(std::function<void(Report)> onReport) override {
        ask({"Video", "ad service", "A video ad plays here.", {"watched", "dismissed", "failed"}},
            [onReport = std::move(onReport)](const std::string& answer) {
                if (answer == "failed") return onReport(Report::failed);
                if (answer == "watched") onReport(Report::rewarded);
                onReport(Report::dismissed);
            });
    }

    void updateConsent(const std::string& testDevice, OnDone onDone) override {
        _isConsentRequired = !testDevice.empty() || setting("consent").text() == "required";
        soon([onDone = std::move(onDone)] { onDone(""); });
    }
    bool hasConsentForm() const override { return _isConsentRequired; }
    bool isConsentRequired() const override { return _isConsentRequired && !_isAsked; }
    void loadConsentForm(OnDone onDone) override {
        soon([onDone = std::move(onDone)] { onDone(""); });
    }
    void showConsentForm(std::function<void()> onDismissed) override {
        _isAsked = true;
        ask({"Ads", "ad service", "Would you like to see personalized ads?", {"yes", "no"}},
            [onDismissed = std::move(onDismissed)](const std::string&) { onDismissed(); });
    }
    void resetConsent() override { _isAsked = false; }
    void queryAdvertisingId(std::function<void(const std::string&)> onDone) override {
        soon([onDone = std::move(onDone)] { onDone("stand-in"); });
    }

private:
    bool _isConsentRequired = false, _isAsked = false;
};

class PushStandIn : public PushService, StandIn {
public:
    explicit PushStandIn(Application& application) : StandIn(application, "push") {
        _command = Console::registerCommand(
            "push", {1, [this](const Value& arguments) {
                         if (_onReport)
                             _onReport({.kind = Report::Kind::received, .text = toText(arguments[0])});
                     }});
    }
    ~PushStandIn() override { Console::unregisterCommand("push", _command); }

    bool supported() const override { return answer() != "unsupported"; }
    bool supports(const std::string& type) const override { return type == "fcm"; }
    Authorisation authorisation() const override {
        return answer() == "denied"          ? Authorisation::denied
               : answer() == "notDetermined" ? Authorisation::notDetermined
                                             : Authorisation::authorised;
    }
    void requestAuthorisation() override {}
    void subscribe(const std::string&) override {}
    void setUp(const std::string&, std::function<void(const Report&)> onReport) override {
        _onReport = std::move(onReport);
    }
    void registerDevice() override {
        soon([this] {
            _onReport({.kind = Report::Kind::registrationStarted});
            if (answer() == "failed") return _onReport({.kind = Report::Kind::registrationFailed});
            _onReport({.kind = Report::Kind::registered, .text = "stand-in"});
        });
    }

private:
    std::function<void(const Report&)> _onReport;
    Console::Registration _command;
};

class CloudStandIn : public CloudApplication, StandIn {
public:
    explicit CloudStandIn(Application& application) : StandIn(application, "cloud") {}
    bool supported() const override { return answer() != "unsupported"; }
    bool initialise() override { return answer() != "failed"; }
    bool hasOptions() const override { return answer() != "failed"; }
};

class AnalyticsStandIn : public CloudAnalytics {
public:
    void setUserId(const std::string& id) override { logLine(LogType::DEBUG, "analytics user " + id); }
    void logEvent(const std::string& name, const Value& parameters) override {
        logLine(LogType::DEBUG, fmt::format("analytics event {} {}", name, toJson(parameters)));
    }
};

class ShareStandIn : public ShareSheet, StandIn {
public:
    explicit ShareStandIn(Application& application) : StandIn(application, "share") {}
    bool supported() const override { return answer() != "unsupported"; }
    void share(const std::string& text, const std::string& url,
               std::function<void(const std::string&)> onDone) override {
        ask({"Share",
             "share menu",
             text + (text.empty() ? "" : "\n") + url,
             {"completed", "cancelled", "failed"}},
            std::move(onDone));
    }
};

/// Opens an address only if the setting "pages" isn't "ask", because a desktop has no program for the store's
/// addresses.
class PagesStandIn : public Pages, StandIn {
public:
    explicit PagesStandIn(Application& application)
        : StandIn(application, "pages"), _device(*application.engine.platform().device) {}
    void open(const std::string& name, const std::string& url, std::function<void()> onDone) override {
        if (answer() == "ask")
            return ask({"", name, "", {"done", "cancelled"}}, [onDone = std::move(onDone)](const std::string&) {
                if (onDone) onDone();
            });
        _device.openUrl(url);
        if (onDone) onDone();
    }

private:
    Device& _device;
};

}

NativeServices makeStandIns(Application& application) {
    Console::registerCommand("standIn", {2, [&application](const Value& arguments) {
                                             Value answers = application.settings["standIns"].clone();
                                             answers.set(toText(arguments[0]), arguments[1]);
                                             application.settings.set("standIns", answers);
                                         }});
    NativeServices services;
    services.billing = makeStoreStandIn(application);
    services.social = std::make_unique<SocialStandIn>(application);
    services.identity = std::make_unique<IdentityStandIn>(application);
    services.adverts = std::make_unique<AdvertsStandIn>(application);
    services.push = std::make_unique<PushStandIn>(application);
    services.cloud = std::make_unique<CloudStandIn>(application);
    services.analytics = std::make_unique<AnalyticsStandIn>();
    services.share = std::make_unique<ShareStandIn>(application);
    services.pages = std::make_unique<PagesStandIn>(application);
    return services;
}

}
