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

/// The whole game as one object. It owns what Qel hands out, and nothing of a game survives it, so that a test
/// can have one of its own. The engine is the caller's and must outlive it.
class Application : public GameServices {
public:
    explicit Application(Engine& engine, Settings settings = Settings());
    ~Application() override;
    static Application& current();
    static bool exists();

    /// The game's parts and the connection; they need no display yet.
    void initialize();
    /// What shows something: resources, layouts, screens. After initialize().
    void startup();
    /// Another connection, to the server on which new things are tried. The caller connects it.
    void changeToDevelopment();

    Engine& engine;
    Settings settings;
    Runtime runtime;
    Value parameters = Value::object();
    NativeServices native; ///< another platform puts its own in place of the stand-ins before initialize()

    // null before initialize() or startup()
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
    Ref<SlotSetting> helperSetting; ///< stands in where no machine is open

    Ref<ToolTip> toolTip; ///< there is one at a time
    Ref<NativeClicks> nativeClicks;
    Ref<BackKey> backKey;
    Ref<SceneRoot> sceneRoot;
    Ref<LoginGame> loginGame; ///< from the end of the preload on
    /// Where won jackpot items fly to. The top bar's button puts itself here.
    WeakRef<DisplayObject> jackpotCollectionsButton;
    bool knowsHalls = false; ///< the lobby has been open, so its hint to the other halls is not needed any more

    // --- for the data and rules of the game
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
