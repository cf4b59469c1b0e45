#include "LoginGame.h"

#include "ExternalAPI.h"
#include "GameManager.h"
#include "Qel.h"
#include "SNSData.h"
#include "SoundManager.h"
#include "app/AnalyticsEvent.h"
#include "base/Loose.h"
#include "bridges/FirebaseAuthBridge.h"
#include "datas/UserData.h"
#include "events/ServiceEvent.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "resource/PreferencesSetting.h"
#include "scene/Engine.h"
#include "views/scene/contexts/AccountContext.h"
#include "views/scene/contexts/casino/TopBanner.h"

namespace dunmire {

namespace {

std::string text(const Value& value) { return value.isNone() ? std::string() : toText(value); }

/// Moves the player's first machine to the front of the lobby, and the former player's back to its place.
void putFirst(int machine) {
    constexpr const char *INDEX = "index", *TABLE_INDEX = "table_index";
    const Value machines = Qel::getData("slotlist_online");
    for (const auto& [id, row] : machines.entries())
        if (row.has(TABLE_INDEX)) Value(row).set(INDEX, row[TABLE_INDEX]);
    Value first = machines[std::to_string(machine)];
    if (!first.isObject()) return;
    first.set(TABLE_INDEX, first[INDEX]);
    first.set(INDEX, 0);
}

}

LoginGame::LoginGame() {
    Console::registerCommand("resetLogin", [] {
        for (const char* key :
             {PreferencesSetting::LOGINMODE, PreferencesSetting::TOKEN, PreferencesSetting::USER_ID})
            Qel::preferences().setData(key, {});
        Qel::externalAPI().exitApp();
    });
}

LoginGame::~LoginGame() = default;

bool LoginGame::hasSession() const { return !Qel::userData().uid().empty(); }

int LoginGame::mode() const {
    if (!Qel::conn().debugMode()) return Qel::preferences().loginMode();
    return _last.type == TYPE_FACEBOOK || _last.type == TYPE_GOOGLE ? _last.type : TYPE_DEVICE;
}

// --- how to sign in

bool LoginGame::useLastLogin() {
    const PreferencesSetting& known = Qel::preferences();
    if (!known.userID().empty() && !known.token().empty()) {
        loginWithUID();
        return true;
    }
    switch (known.loginMode()) {
    case TYPE_FACEBOOK: loginWithFacebook(); return true;
    case TYPE_DEVICE: loginWithGuest(); return true;
    case TYPE_GOOGLE: loginWithGoogle(); return true;
    default: return false;
    }
}

void LoginGame::loginWithUID() {
    Qel::soundManager().play(SoundName::LOADING);
    Qel::conn().loginService().loginUID(Qel::preferences().userID(), Qel::preferences().token());
    Qel::eventBus().on(ServiceEvent::LOGIN, this, &LoginGame::bus_onLogin);
}

void LoginGame::loginWithGuest() {
    login({.type = TYPE_DEVICE, .id = Engine::current().platform().device->facts().uniqueId});
}

void LoginGame::loginWithFacebook() {
    Qel::externalAPI().loginFacebook([self = WeakRef<LoginGame>(this)](int error) {
        constexpr int CANCELLED = 4;
        if (!self) return;
        if (error == CANCELLED) return self->resetLogin();
        if (error != 0) return self->refused(2020, error);
        const FacebookResponseObject& profile = Qel::externalAPI().response();
        if (!self->hasSession()) Qel::userData().name = profile.name;
        self->login({.type = TYPE_FACEBOOK,
                     .id = Qel::externalAPI().accessToken(),
                     .name = profile.name,
                     .picture = profile.picture});
    });
}

void LoginGame::loginWithGoogle() {
    Qel::eventBus().on(ServiceEvent::FIREBASE_AUTH, this, &LoginGame::bus_onFirebaseAuth);
    Qel::externalAPI().firebaseAuth().siginFromGoogle();
}

void LoginGame::bus_onFirebaseAuth(ServiceEvent& event) {
    Qel::eventBus().off(ServiceEvent::FIREBASE_AUTH, this, &LoginGame::bus_onFirebaseAuth);
    if (event.error() == -5 || event.error() == 12501) return resetLogin(); // the player cancelled
    if (event.error() != 0) return refused(2019, event.error());
    const Value& data = event.data();
    login({.type = TYPE_GOOGLE,
           .id = data["idToken"].text(),
           .email = data["email"].text(),
           .name = data["name"].text(),
           .picture = data["icon"].text()});
}

/// Handles a failed sign-in to the social network or to Google. A running session goes on, without a message if
/// the player has closed the account's window: the service may report minutes later.
void LoginGame::refused(int text, int error) {
    if (!hasSession())
        logout();
    else if (!Qel::contextManager().hasContext(ContextName::ACCOUNT))
        return;
    Qel::showAlert("Message", Qel::getString(text) + std::to_string(error),
                   {.onFirst = [self = Ref(this)] { self->resetLogin(); }});
}

// --- the server's answer

void LoginGame::login(Identity identity) {
    for (const char* key : {"invite_id", "inviter"}) {
        if (Value inviter = Qel::parameters()[key]; truthy(inviter)) identity.inviter = toText(inviter);
    }
    _last = identity;
    _isSigningIn = true;
    Qel::soundManager().play(SoundName::LOADING);
    // Another identity of a running session counts when the server has answered. If the game ended before, the
    // next start would sign in with an identity to which the account was never bound.
    if (!hasSession()) keepIdentity();

    if (hasSession() && identity.type != TYPE_DEVICE) {
        AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, "bindAccount");
        Service& service = Qel::conn().connectToFacebookService().send(identity);
        return service.on(ServiceEvent::CONNECT_TO_ACCOUNT, this, &LoginGame::bus_onRelogin);
    }
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, "login");
    Qel::conn().loginService().login(identity);
    Qel::eventBus().on(ServiceEvent::LOGIN, this,
                       hasSession() ? &LoginGame::bus_onRelogin : &LoginGame::bus_onLogin);
}

/// Stores a part of what the next start signs in with. An offline player has no account, so the account of the
/// last ordinary session stays remembered.
void LoginGame::remember(const char* preference, const Value& value) {
    if (!Qel::conn().debugMode()) Qel::preferences().setData(preference, value);
}

/// Stores how the next start signs in.
void LoginGame::keepIdentity() {
    remember(PreferencesSetting::LOGINMODE, _last.type);
    if (!_last.email.empty()) remember(PreferencesSetting::EMAIL, _last.email);
}

void LoginGame::bus_onLogin(ServiceEvent& event) {
    Qel::eventBus().off(ServiceEvent::LOGIN, this, &LoginGame::bus_onLogin);
    if (event.error() > 0) return fail(event.error());
    _isSigningIn = false;
    const Value& reply = event.data();
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, "login", reply.has("new") ? "signup" : "login");
    startSession(text(reply["uid"]), text(reply["ssid"]), text(reply["token"]));
    for (const char* screen : {ContextName::LOGIN, ContextName::ACCOUNT}) Qel::contextManager().dispose(screen);
    queryUserData();
}

void LoginGame::fail(int error) {
    constexpr int KEEPS_SESSION_DATA = 3004;
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_FAIL, "login");
    AnalyticsEvent::send(AnalyticsEvent::ANALYTICS_ERROR, "login", error);
    if (error % 1000 == GameService::TIMED_OUT) {
        // Without the login screen the player can't try again. The next start signs in with the same session:
        // the remembered one, or the running one, which the server may have replaced.
        if (!Qel::contextManager().hasContext(ContextName::LOGIN))
            return Qel::conn().fail("a login was not answered");
        // A late answer would be taken for the answer to the player's next attempt.
        Qel::conn().disconnect();
        Qel::conn().connect();
    }
    // a failed binding changes nothing: the player keeps the running session
    if (!hasSession()) error == KEEPS_SESSION_DATA ? setGuest() : logout();
    std::string text = Qel::getString(error == KEEPS_SESSION_DATA ? 2018 : 2017);
    if (text.empty()) text = fmt::format("Login failed, please try again later: {}", error);
    Qel::showAlert("Error", text, {.onFirst = [self = Ref(this)] { self->resetLogin(); }});
}

void LoginGame::startSession(const std::string& uid, const std::string& ssid, const std::string& token) {
    Qel::conn().initialize(token, ssid);
    Qel::userData().setToken(token);
    Qel::userData().setUID(uid);
    Qel::externalAPI().setUserId(uid);
    remember(PreferencesSetting::TOKEN, token);
    remember(PreferencesSetting::USER_ID, uid);
    if (!uid.empty()) Qel::eventBus().dispatch(ServiceEvent::USER_ID, uid);
}

void LoginGame::queryUserData() {
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_START, "userdata");
    Qel::conn().queryUserDataService().send();
    Qel::eventBus().on(ServiceEvent::QUERY_USER_DATA, this, &LoginGame::bus_onUserData);
}

void LoginGame::bus_onUserData(ServiceEvent& event) {
    Qel::eventBus().off(ServiceEvent::QUERY_USER_DATA, this, &LoginGame::bus_onUserData);
    if (event.error() != 0) {
        AnalyticsEvent::send(AnalyticsEvent::PROGRESS_FAIL, "userdata");
        return Qel::showRefreshMessage(Qel::getStringAndCombine(4, {event.error()}));
    }
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, "userdata");
    const Value& player = event.data();
    if (player.has("retention"))
        AnalyticsEvent::send(AnalyticsEvent::ANALYTICS, "retention", toText(player["retention"]));
    Qel::userData().beginSession();
    Qel::userData().initialize(player);
    Qel::snsData().setPlayer(Qel::userData().uid());
    putFirst(Qel::userData().firstSlot);
    Qel::gameManager().startGame();
}

// --- binding a running session to another identity

void LoginGame::bus_onRelogin(ServiceEvent& event) {
    Ref<LoginGame> kept(this);
    const bool isBinding = event.type() == ServiceEvent::CONNECT_TO_ACCOUNT;
    const char* step = isBinding ? "bindAccount" : "login";
    event.target()->off(event.type(), this, &LoginGame::bus_onRelogin);
    if (event.error() > 0) {
        AnalyticsEvent::send(AnalyticsEvent::PROGRESS_FAIL, step);
        return fail(event.error());
    }
    _isSigningIn = false;
    AnalyticsEvent::send(AnalyticsEvent::PROGRESS_COMPLETE, step);
    const Value reply = event.data();
    if (text(reply["uid"]) == Qel::userData().uid()) return refreshAccount(reply);
    if (!isBinding) {
        return endSession([this, reply] {
            keepIdentity();
            startSession(text(reply["uid"]), text(reply["ssid"]), text(reply["token"]));
            queryUserData();
        });
    }
    // the identity belongs to another player already, so that player signs in
    endSession([this, identity = _last] {
        startSession("", "", "");
        login(identity);
    });
}

void LoginGame::refreshAccount(const Value& reply) {
    keepIdentity();
    if (!_last.name.empty()) Qel::userData().name = _last.name;
    if (auto* account = Qel::contextManager().getContext<AccountContext>(ContextName::ACCOUNT)) {
        if (!isGuest()) {
            Qel::externalAPI().clearProfileCache(Qel::userData().uid());
            if (TopBanner* banner = Qel::topBanner()) banner->updatePlayerHead();
        }
        account->updateUI();
    }
    Qel::conn().initialize(text(reply["token"]), text(reply["ssid"]));
    Qel::userData().setToken(text(reply["token"]));
}

/// Ends everything that belongs to the former player, before another player signs in: popups, screens,
/// missions, the ticker's login.
void LoginGame::endSession(std::function<void()> then) {
    Qel::gameManager().endSession();
    Qel::disposePopups();
    Qel::contextManager().disposeAll();
    Qel::contextManager().once("complete", [then = std::move(then), self = Ref(this)](Event&) {
        Qel::conn().deleteFriendService().flush();
        self->whenAnswered([then] {
            Qel::disposePopups(); // popups that answers have opened since the first call
            Qel::gameManager().reset();
            then();
        });
    });
}

/// Calls `then` after the server has answered the commands of the closing screens, such as leaving a machine,
/// because they belong to the former player's session.
void LoginGame::whenAnswered(std::function<void()> then) {
    if (!Qel::conn().isBusy()) return then();
    Qel::scheduler().after(0.05, [then = std::move(then), self = Ref(this)] { self->whenAnswered(then); });
}

// --- back

void LoginGame::setGuest() {
    const int mode = Qel::preferences().loginMode();
    if (mode == TYPE_FACEBOOK) Qel::externalAPI().logoutFacebook();
    if (mode == TYPE_GOOGLE) Qel::externalAPI().firebaseAuth().signoutGoogle();
    remember(PreferencesSetting::LOGINMODE, TYPE_DEVICE);
}

void LoginGame::logout() {
    setGuest();
    remember(PreferencesSetting::TOKEN, {});
    remember(PreferencesSetting::USER_ID, {});
    Qel::conn().initialize("", "");
}

void LoginGame::resetLogin() {
    _isSigningIn = false;
    for (const char* name : {ContextName::LOGIN, ContextName::ACCOUNT}) {
        if (auto* screen = Qel::contextManager().getContext<SignInContext>(name)) return screen->reset();
    }
    if (hasSession()) return;
    // the remembered session was refused before any screen was open; the next start shows the login screen
    remember(PreferencesSetting::LOGINMODE, 0);
    Qel::externalAPI().exitApp();
}

}
