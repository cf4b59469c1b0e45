#include "Application.h"
#include "base/Json.h"
#include "base/Loose.h"
#include "bridges/NativeServices.h"
#include "bridges/purchase/InAppBillingService.h"
#include "orvo/engine/debug/Console.h"

namespace dunmire {

namespace {

/// Chooses between the outcomes of a service, by the settings or by asking.
class StandIn {
public:
    StandIn(Application& application, std::string service)
        : _application(application), _service(std::move(service)), _timers(application.engine.timers()) {}

protected:
    Value setting(std::string_view name) const { return _application.settings["standIns"][name]; }
    std::string answer() const { return setting(_service).text(); }

    struct Question {
        std::string title, text;
        std::vector<std::string> answers; ///< as the settings name them; the first is what happens without one
    };
    void ask(const Question& question, std::function<void(const std::string& answer)> then) {
        if (answer() != "ask") {
            std::string known = answer().empty() ? question.answers.front() : answer();
            _timers.after(0, [then = std::move(then), known] { then(known); });
            return;
        }
        auto alive = std::weak_ptr(_alive);
        _application.engine.platform().alerts->show(
            {.title = question.title,
             .text = "This machine has no such service, so you decide.\n" + question.text,
             .buttons = question.answers,
             .onButton = [alive, then = std::move(then), answers = question.answers](int button) {
                 if (!alive.expired()) then(answers[size_t(button)]);
             }});
    }
    /// Between this frame and the next.
    void soon(std::function<void()> call) { _timers.after(0, std::move(call)); }

private:
    Application& _application;
    const std::string _service;
    std::shared_ptr<bool> _alive = std::make_shared<bool>();
    TimerScope _timers;
};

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

    void login(std::function<void(Outcome, const Profile&)> onDone) override {
        auto finish = [this, onDone](const std::string& answer) {
            _signedIn = answer == "done";
            Value profile = setting("socialProfile");
            onDone(_signedIn               ? done
                   : answer == "cancelled" ? cancelled
                                           : failed,
                   {profile["id"].text(), profile["name"].text(), profile["picture"].text()});
        };
        // who is signed in stays so, whatever the game does
        if (_signedIn) return soon([finish] { finish("done"); });
        ask({"Social network", "How does the login end?", {"done", "cancelled", "failed"}}, finish);
    }
    std::string accessToken() const override {
        return _signedIn ? "stand-in-" + setting("socialProfile")["id"].text() : std::string();
    }
    void request(const std::string& path, const std::string&, const Value&,
                 std::function<void(const Value&)> onDone) override {
        soon([this, path, onDone = std::move(onDone)] {
            if (Value reply = setting("socialReplies")[path]; !reply.isNone()) onDone(reply);
        });
    }
    void findFriends() override {
        ask({"Social network", "The friend finder is open.", {"done"}}, [](const std::string&) {});
    }
    void logEvent(const std::string& name, double value, const Value& parameters) override {
        logLine(LogType::DEBUG, fmt::format("social event {} {} {}", name, value, toJson(parameters)));
    }

private:
    bool _signedIn = false;
    Console::Registration _command;
};

class IdentityStandIn : public IdentityService, StandIn {
public:
    explicit IdentityStandIn(Application& application) : StandIn(application, "google") {}

    void signIn(std::function<void(const Answer&)> onDone) override {
        ask({"Google sign-in", "How does it end?", {"done", "cancelled", "failed"}},
            [this, onDone = std::move(onDone)](const std::string& answer) {
                if (answer == "cancelled") return onDone({.error = 12501, .message = "cancelled"});
                if (answer != "done") return onDone({.error = 10, .message = "failed"});
                Value profile = setting("googleProfile");
                onDone({.profile = {profile["id"].text(), profile["name"].text(), profile["picture"].text(),
                                    profile["email"].text()},
                        .idToken = "stand-in-" + profile["id"].text()});
            });
    }
    void signOut() override {}
};

class AdvertsStandIn : public Adverts, StandIn {
public:
    explicit AdvertsStandIn(Application& application) : StandIn(application, "adverts") {}
    bool supported() const override { return answer() != "unsupported"; }
    void initialise() override {}
    void show(std::function<void(Outcome)> onDone) override {
        ask({"Advert", "A video plays here.", {"watched", "dismissed", "failed"}},
            [onDone = std::move(onDone)](const std::string& answer) {
                onDone(answer == "watched"     ? Outcome::watched
                       : answer == "dismissed" ? Outcome::dismissed
                                               : Outcome::failed);
            });
    }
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

class AnalyticsStandIn : public CloudAnalytics {
public:
    void setUserId(const std::string& id) override { logLine(LogType::DEBUG, "analytics user " + id); }
    void logEvent(const std::string& name, const Value& parameters) override {
        logLine(LogType::DEBUG, fmt::format("analytics event {} {}", name, toJson(parameters)));
    }
};

/// Knows every product, and sells none.
class StoreStandIn : public InAppBillingService, StandIn {
public:
    explicit StoreStandIn(Application& application) : StandIn(application, "store") {}
    bool isInit() const override { return _isInit; }
    void init(const std::vector<std::string>&) override {
        soon([this] { _isInit = answer() != "failed"; });
    }

private:
    bool _isInit = false;
};

class ShareStandIn : public ShareSheet, StandIn {
public:
    explicit ShareStandIn(Application& application) : StandIn(application, "share") {}
    bool supported() const override { return answer() != "unsupported"; }
    void share(const std::string& text, const std::string& url,
               std::function<void(const std::string&)> onDone) override {
        ask({"Share", text + "\n" + url, {"completed", "cancelled", "failed"}}, std::move(onDone));
    }
};

}

NativeServices::NativeServices() = default;
NativeServices::NativeServices(NativeServices&&) = default;
NativeServices& NativeServices::operator=(NativeServices&&) = default;
NativeServices::~NativeServices() = default;

NativeServices makeStandIns(Application& application) {
    Console::registerCommand("standIn", {2, [&application](const Value& arguments) {
                                             Value answers = application.settings["standIns"].clone();
                                             answers.set(toText(arguments[0]), arguments[1]);
                                             application.settings.set("standIns", answers);
                                         }});
    NativeServices services;
    services.billing = make<StoreStandIn>(application);
    services.social = std::make_unique<SocialStandIn>(application);
    services.identity = std::make_unique<IdentityStandIn>(application);
    services.adverts = std::make_unique<AdvertsStandIn>(application);
    services.push = std::make_unique<PushStandIn>(application);
    services.analytics = std::make_unique<AnalyticsStandIn>();
    services.share = std::make_unique<ShareStandIn>(application);
    return services;
}

}
