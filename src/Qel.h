#pragma once
#include "base/Value.h"
#include "scene/Geometry.h"

#include <functional>
#include <string>

namespace dunmire {

class Application;
class ContextManager;
class DisplayObject;
class EventDispatcher;
class ExternalAPI;
class GameManager;
class GameServices;
class ISlotGame;
class MessagePopUp;
class PopUpManager;
class PreferencesSetting;
class QuestManager;
class QuestionMessagePopUp;
class Random;
class SceneRoot;
class Scheduler;
class Scope;
class Settings;
class SlotConnection;
class SlotManager;
class SlotSetting;
class SNSData;
class SoundManager;
class StoreManager;
class TextField;
class TopBanner;
class UIManager;
class UserData;
class VipData;

namespace kit {
class ImageLoader;
}

/// The buttons of an alert. A second button without text is not shown.
struct AlertButtons {
    std::string first = "OK";
    std::function<void()> onFirst = {};
    std::string second = {};
    std::function<void()> onSecond = {};
};

/// The look of a text that rises and fades out.
struct FadeOut {
    Color color = 0xFFFFFF;
    int fontSize = 28;
    std::string fontName = "arial";
    double showTime = 0.7;
};

/// The facade through which all screens reach the rest of the game.
///
/// All objects belong to the one Application, which a test can create and destroy; Qel itself has no state.
/// During the start, functions that return a pointer return null for parts that do not exist yet; functions
/// that return a reference must not be called before their part exists.
class Qel {
public:
    Qel() = delete;
    static Application& application();
    static const Settings& settings();
    static constexpr const char* LOAD_PATH = "7.26.0/"; ///< the folder of all bundles below the content root

    // --- the game's parts
    static GameServices& services(); ///< for records and rules, which must not include Qel
    static EventDispatcher& eventBus();
    static Random& random();
    static Scheduler& scheduler();
    static ContextManager& contextManager();
    static bool hasContextManager();
    static UIManager* uiManager();             ///< null until there is a display
    static PopUpManager& popupManager();       ///< game popups
    static PopUpManager& systemPopupManager(); ///< messages of the system
    /// True while something lies over the lobby or the machine: a popup that waits for the player, an alert, a
    /// menu, the pay table, the collections, the loading screen.
    static bool isCovered();
    static void disposePopups(); ///< ends the open and the waiting popups of both managers
    static SlotConnection& conn();
    static UserData& userData();
    static VipData vipData(); ///< data of the player's present VIP level
    static PreferencesSetting& preferences();
    static GameManager& gameManager();
    static SlotManager& slotManager();
    static SoundManager& soundManager();
    static StoreManager& storeManager(); ///< for every screen that sells something
    static QuestManager& questManager();
    static ExternalAPI& externalAPI();
    static SNSData& snsData();
    static SceneRoot* sceneRoot();
    static ISlotGame* slotGame(); ///< the open machine, or null
    /// The open machine's settings, or general settings if no machine is open.
    static SlotSetting& helperSetting();
    static TopBanner* topBanner(); ///< top bar of the open screen

    static Value& parameters(); ///< start parameters from links and push messages
    static const std::string& versionNumber();
    static bool isFacebookUser();

    // --- data and texts
    static Value getData(std::string_view table);
    static Value getDataRow(std::string_view table, std::string_view row);
    static bool hasData(std::string_view table);
    static bool hasDataRow(std::string_view table, std::string_view row);
    static void clearData(std::string_view table);
    static std::string getString(int id);
    /// Replaces "{0}", "{1}" ... by the values. If the only value is a list, its items are the values.
    static std::string getStringAndCombine(int id, const std::vector<Value>& values);
    /// The style of running text: its font, with markup for colours and bold parts.
    static void setTextFieldHtmlString(TextField& field);

    // --- pictures
    static std::string queryImageUrl(const std::string& id);
    static void pureloadImage(const std::string& url, std::function<void()> onSuccess,
                              std::function<void()> onFailed = {});
    static Ref<kit::ImageLoader> loadImage(const std::string& url, Ref<kit::ImageLoader> view = {});
    /// Loads a picture from a foreign address, such as another player's. Only https addresses and only pictures
    /// are accepted.
    static Ref<kit::ImageLoader> loadForeignImage(const std::string& url, Ref<kit::ImageLoader> view = {});
    static void unload(const std::string& name, bool clearSelfUrl = true, bool clearResourceUrl = false);
    static Ref<DisplayObject> getJackpotImage(int jackpotId);

    // --- messages
    static void showAlert(const std::string& title, const std::string& message, AlertButtons buttons = {});
    static Ref<MessagePopUp> showMessage(const std::string& text, Ref<DisplayObject> image = {},
                                         bool forceBig = false);
    static Ref<MessagePopUp> showImageMessage(const std::string& text, Ref<DisplayObject> image,
                                              bool isSystemPopup = true);
    /// Shows coins that the player gets. They are credited when the message ends, whatever ends it; then
    /// `onEnd` is called.
    static void showGift(double coins, std::function<void()> onEnd = {});
    static Ref<QuestionMessagePopUp>
    showQuestionMessage(const std::string& text, std::function<void()> yes = {}, std::function<void()> no = {});
    /// Shows a message. When the player confirms it, calls back and then ends the program.
    static void showRefreshMessage(const std::string& text, std::function<void()> callback = {});

    static void fadeOutMessage(const std::string& text, DisplayObject* target, const FadeOut& look = {});
    static void fadeOutMessageAt(const std::string& text, Point position, const FadeOut& look = {});
    static void fadeOutScore(double value, DisplayObject* target);
    static void fadeOutCoin(double value, DisplayObject* target, double showTime = 0.7);
    static void showToolTip(const std::string& text, DisplayObject* target);
    static void showToolTip(const std::string& text, Point anchor); ///< shows the tooltip on the top layer
    static void closeToolTip();
    static void slotToolTipOpen(const std::string& text, int x, int y);
    static void slotToolTipClose();

    // --- back key, and clicks that pass through other objects
    static void addNativeMouseEvent(DisplayObject* display, std::function<void()> callback);
    static void removeNativeMouseEvent(DisplayObject* display);
    static void removeAllNativeMouseEvent();
    /// Registers a callback for the back key. The highest layer with a callback gets the key.
    static void setBackButton(int layer = 0, bool resetLayer = false, std::function<void()> callback = {});
    /// Lists and screens that lie over the lobby or a machine. A screen can open over an open list.
    enum class BackLayer { list = 2, screen };
    /// Hands the back key to a screen or a list until its scope ends.
    static void setBackButton(Scope& shown, std::function<void()> callback,
                              BackLayer layer = BackLayer::screen);

    // --- offers and account
    static bool hasOffer();
    static void showOffer(std::function<void()> onComplete = {});
    static void showAccountContext();
};

}
