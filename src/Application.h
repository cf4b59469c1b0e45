#pragma once
#include "Settings.h"
#include "bridges/NativeServices.h"
#include "datas/GameServices.h"
#include "orvo/engine/Runtime.h"

#include <functional>
#include <map>
#include <memory>
#include <string>

namespace dunmire {

class BackKey;
class ContextManager;
class DisplayObject;
class ExternalAPI;
class GameManager;
class LoginGame;
class NativeClicks;
class PopUpManager;
class PreferencesSetting;
class QuestManager;
class SNSData;
class SceneRoot;
class SlotConnection;
class SlotManager;
class SoundManager;
class StoreManager;
class ToolTip;
class UserData;

/// The whole game as one object. It owns everything that Qel returns, and no state survives it, so every test
/// can have a game of its own. The engine belongs to the caller and must outlive the Application.
class Application : public GameServices {
public:
    explicit Application(Engine& engine, Settings settings = Settings());
    ~Application() override;
    static Application& current();
    static bool exists();

    /// Creates the game's data and the connection. Needs no display.
    void initialize();
    /// Creates everything that needs a display: resources, layouts, screens. Call initialize() first.
    void startup();
    /// Switches to the development gateway. The caller must call connect().
    void changeToDevelopment();

    Engine& engine;
    Settings settings;
    Runtime runtime;
    Value parameters = Value::object();
    NativeServices native; ///< the device's services; replace them before initialize(), or they are stand-ins

    // these are null before initialize() or startup()
    Ref<ExternalAPI> externalAPI;
    Ref<UserData> userData;
    std::unique_ptr<SlotManager> slotManager;
    std::unique_ptr<SNSData> snsData;
    std::unique_ptr<PreferencesSetting> preferences;
    Ref<SoundManager> soundManager;
    Ref<StoreManager> storeManager;
    Ref<GameManager> gameManager;
    Ref<QuestManager> questManager;
    Ref<SlotConnection> conn;
    Ref<ContextManager> contextManager;
    Ref<PopUpManager> popupManager, systemPopupManager;
    Ref<SlotSetting> helperSetting; ///< settings for screens outside a machine

    Ref<ToolTip> toolTip; ///< the only tooltip
    Ref<NativeClicks> nativeClicks;
    Ref<BackKey> backKey;
    Ref<SceneRoot> sceneRoot;
    Ref<LoginGame> loginGame; ///< null until the preload has ended
    /// The target of flying jackpot items. The top bar's button sets it.
    WeakRef<DisplayObject> jackpotCollectionsButton;
    bool knowsHalls = false; ///< the lobby has been open, so the hint to the other halls is not shown again

    // --- GameServices, for data and rules
    EventDispatcher& eventBus() override { return *_bus; }
    Random& random() override { return runtime.random; }
    Scheduler& scheduler() override { return engine.scheduler(); }
    double milliseconds() override { return engine.timers().now(); }
    Value getData(std::string_view table) override;
    std::string packageUrl() override { return "app:/"; }
    bool hasClass(std::string_view name) override;
    SlotSetting* slotSetting() override;
    void showMessage(const std::string& text, std::function<void()> onConfirmed) override;
    void showRefreshMessage(const std::string& text) override;
    void showVipLevelUp(int before, int now) override;

private:
    Ref<SlotConnection> connection(const std::string& gateway, bool debugMode);
    Ref<EventDispatcher> _bus = make<EventDispatcher>();
};

}
