/*
 * Builds the game's parts in two steps, holds them for those who ask through Qel, and takes them
 * down in a fixed order. The constructor makes the object reachable through current();
 * initialize() then creates data, services and the server connection, and startup() adds resource
 * loaders, the file cache and the managers of screens and popups. Later parts use earlier ones, so
 * the order inside both methods matters. The remaining methods answer requests from the data layer
 * by passing them on to ORVO, Qel or the managers.
 */
#include "Application.h"

#include "CustomResourceLoaders.h"
#include "ExternalAPI.h"
#include "GameManager.h"
#include "LoginGame.h"
#include "Qel.h"
#include "RegisterClass.h"
#include "SNSData.h"
#include "SlotManager.h"
#include "SoundManager.h"
#include "app/BackKey.h"
#include "app/NativeClicks.h"
#include "app/StoreManager.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/LocalCacheManager.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/contexts/Context.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "resource/PreferencesSetting.h"
#include "services/QuestManager.h"
#include "views/scene/SceneRoot.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/display/LoadingMask.h"
#include "views/scene/display/ToolTip.h"
#include "views/scene/popups/MessagePopUp.h"
#include "views/scene/popups/VipLevelUpPopUp.h"
#include "views/scene/ui/SlotUIManager.h"

namespace dunmire {

namespace {
// Set by the constructor and cleared by the destructor, so only one Application may live at a
// time.
Application* theApplication = nullptr;

/// The device's language as the content names it, for example "pt_br"; empty if the device has none.
std::string locale(const Device::Facts& facts) {
    std::string locale = facts.languages.empty() ? "" : facts.languages.front();
    // std::tolower() is undefined for negative values, which a plain char can hold, hence the
    // cast. "pt-BR" becomes "pt-br" here and "pt_br" in the next step.
    for (char& c : locale) c = char(std::tolower(static_cast<unsigned char>(c)));
    if (size_t dash = locale.find('-'); dash != locale.npos) locale[dash] = '_';
    return locale;
}
}

// Dereferences without a test, so call it only while exists() is true.
Application& Application::current() { return *theApplication; }
bool Application::exists() { return theApplication != nullptr; }

Application::Application(Engine& engine, Settings settings)
    : engine(engine), settings(std::move(settings)), runtime(engine), native(makeStandIns(*this)) {
    theApplication = this;
    // The bare name settings would mean the constructor's parameter, which has been moved from. If
    // there is no object under this key, parameters stays the empty object of its declaration.
    if (const Value& given = this->settings["parameters"]; given.isObject()) parameters = given.clone();
    RegisterClass::registerAll(runtime.classes);
}

// Members that the body does not name, such as preferences and backKey, are destroyed after it,
// when current() can no longer be used.
Application::~Application() {
    // The function stored here captures the Application and reads both popup managers, which are
    // released below.
    engine.isLively = nullptr;
    // dispose of the screens first, because they use all other parts
    toolTip = nullptr;
    popupManager = systemPopupManager = nullptr;
    loginGame = nullptr;
    engine.stage().disposeAll();
    engine.scheduler().purge(); // pending calls and tweens may hold objects of this game
    sceneRoot = nullptr;
    contextManager = nullptr;
    questManager = nullptr;
    gameManager = nullptr;
    soundManager = nullptr;
    storeManager = nullptr;
    conn = nullptr;
    externalAPI = nullptr;
    userData = nullptr;
    _bus->removeListeners();
    theApplication = nullptr;
}

// Tells the quest rules what kind of spin is going on, or nothing outside a machine. An open bonus
// game is tested first, so it counts as bonus even during free spins. After that a spin that is
// not free is paid, and a free one is scatter or lucky.
static std::optional<MissionRules::Spin> presentSpin() {
    ISlotGame* game = Qel::slotGame();
    if (!game) return std::nullopt;
    using Spin = MissionRules::Spin;
    const auto* bonusGame = Qel::contextManager().getContext<Context>(ContextName::BONUS_GAME);
    if (bonusGame && bonusGame->isOpened()) return Spin::bonus;
    return !game->isFreeSpin() ? Spin::paid : game->isScatter() ? Spin::scatter : Spin::lucky;
}

void Application::initialize() {
    externalAPI = make<ExternalAPI>(native);
    userData = make<UserData>(*this);
    slotManager = std::make_unique<SlotManager>();
    snsData = std::make_unique<SNSData>();
    preferences = std::make_unique<PreferencesSetting>(*engine.platform().files, *engine.platform().keys);
    backKey = make<BackKey>(engine.stage());
    nativeClicks = make<NativeClicks>(engine.stage());
    soundManager = make<SoundManager>("");
    soundManager->setBackgroundMute(preferences->backgroundMute());
    soundManager->setEffectMute(preferences->effectMute());
    storeManager = make<StoreManager>();
    gameManager = make<GameManager>();
    // The connection is created after the quest manager, which therefore gets a function that
    // looks up conn at each call. That way it also follows a switch by changeToDevelopment().
    questManager = make<QuestManager>(
        QuestManager::Surroundings{.services = *this,
                                   .user = *userData,
                                   .connection = [this]() -> SlotConnection& { return *conn; },
                                   .spin = presentSpin});
    conn = connection(truthy(parameters["development"]) ? settings.developmentGateway() : settings.gateway(),
                      truthy(settings["offline"]) || truthy(parameters["debug"]));
    conn->connect();
    snsData->url = settings.appLink();
}

// Dereferences userData, so initialize() must have created it before.
Ref<SlotConnection> Application::connection(const std::string& gateway, bool debugMode) {
    return make<SlotConnection>(
        SlotConnection::Setup{.gateway = gateway, .debugMode = debugMode},
        ServiceSurroundings{*this, *userData, settings.version(), settings.clientPassword()});
}

// Debug mode is off here, whatever the parameters and settings say.
void Application::changeToDevelopment() { conn = connection(settings.developmentGateway(), false); }

void Application::startup() {
    const Device::Facts& facts = engine.platform().device->facts();
    Console::println("drive Info : " + facts.graphics);
    if (facts.graphics.find("Software") != facts.graphics.npos) engine.setFrameRate(24);
    // A sceneRoot must be set before startup() if it is to carry the layouts; otherwise they go on
    // the stage itself.
    Sprite& root = sceneRoot ? static_cast<Sprite&>(*sceneRoot) : engine.stage();
    ORVO::startup({.rootPath = settings.resourceUrl(),
                   .locale = locale(facts),
                   .uiManager = make<SlotUIManager>(root, 0, 0, 8)});
    // the default is 10 new objects a frame; a machine has more, so the player would see it half built
    ORVO::uiManager().setMaxProcess(100);
    ORVO::resourceManager().registerResourceLoader<CustomBundleResourceLoader>("bundle");
    ORVO::resourceManager().registerResourceLoader<CustomMp3ResourceLoader>("mp3");
    Files& files = *engine.platform().files;
    const std::string probe = files.cache() + "/resource/probe";
    // Writing an empty file shows whether the cache folder can be used. If it can't, no
    // cacheManager is set here and the startup goes on.
    if (files.write(probe, "")) {
        files.remove(probe);
        auto cache = make<LocalCacheManager>(files, files.cache());
        ORVO::resourceManager().cacheManager = cache;
        cache->removeOldEditions(settings.resourceUrl(),
                                 std::chrono::minutes(1)); // after the first loading
    } else {
        logError("initialize local cache failed");
    }
    contextManager = make<ContextManager>(make<LoadingMask>());
    popupManager = make<PopUpManager>(ORVO::uiManager());
    systemPopupManager = make<PopUpManager>(ORVO::uiManager());
    // Set after both popup managers exist, because the function uses them without a null test.
    engine.isLively = [this] {
        const ISlotGame* game = Qel::slotGame();
        return (game && game->isBusy()) || popupManager->current() || systemPopupManager->current();
    };
}

// Before ORVO has started there are no tables to ask, and the caller gets an empty Value.
Value Application::getData(std::string_view table) {
    return ORVO::started() ? ORVO::resourceManager().getData(table) : Value();
}

bool Application::hasClass(std::string_view name) { return ORVO::hasClass(name); }
SlotSetting* Application::slotSetting() { return gameManager ? gameManager->slotSetting() : nullptr; }

void Application::showMessage(const std::string& text, std::function<void()> onConfirmed) {
    Qel::showMessage(text)->setOnComplete(std::move(onConfirmed));
}

void Application::showVipLevelUp(int before, int now) {
    auto popup = make<VipLevelUpPopUp>();
    popup->setData(Value::list({before, now}));
    Qel::popupManager().push(popup);
}

void Application::showRefreshMessage(const std::string& text) { Qel::showRefreshMessage(text); }

}
