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

/// The one or two buttons of an alert; a second without text is not shown.
struct AlertButtons {
    std::string first = "OK";
    std::function<void()> onFirst = {};
    std::string second = {};
    std::function<void()> onSecond = {};
};

/// How a text that rises from something and vanishes looks.
struct FadeOut {
    Color color = 0xFFFFFF;
    int fontSize = 28;
    std::string fontName = "arial";
    double showTime = 0.7;
};

/// The door through which every screen reaches the rest of the game.
///
/// All of it lives in the one Application, which a test can create and throw away; nothing here keeps state.
/// Before the application has come so far, what it does not have yet is null where a pointer is returned;
/// references must not be asked for before that.
class Qel {
public:
    Qel() = delete;
    static Application& application();
    static const Settings& settings();
    static constexpr const char* LOAD_PATH = "7.26.0/"; ///< the folder of all bundles below the content root

    // --- the game's parts
    static GameServices& services(); ///< for records and rules, which know no facade
    static EventDispatcher& eventBus();
    static Random& random();
    static Scheduler& scheduler();
    static ContextManager& contextManager();
    static bool hasContextManager();
    static UIManager* uiManager();             ///< null before there is a display
    static PopUpManager& popupManager();       ///< game popups
    static PopUpManager& systemPopupManager(); ///< messages of the system
    static SlotConnection& conn();
    static UserData& userData();
    static VipData vipData(); ///< of the player's present VIP level
    static PreferencesSetting& preferences();
    static GameManager& gameManager();
    static SlotManager& slotManager();
    static SoundManager& soundManager();
    static StoreManager& storeManager(); ///< for every screen that sells something
    static QuestManager& questManager();
    static ExternalAPI& externalAPI();
    static SNSData& snsData();
    static SceneRoot* sceneRoot();
    static ISlotGame* slotGame(); ///< the machine on screen, or null
    /// The machine being played, or a stand-in where none is.
    static SlotSetting& helperSetting();
    static TopBanner* topBanner(); ///< of the screen that is shown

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
    /// Puts the values in the places "{0}", "{1}" ...; a single list stands for its items.
    static std::string getStringAndCombine(int id, const std::vector<Value>& values);
    /// The look of running text: its own face, and colours and bold parts where the text asks for them.
    static void setTextFieldHtmlString(TextField& field);

    // --- pictures
    static std::string queryImageUrl(const std::string& id);
    static void pureloadImage(const std::string& url, std::function<void()> onSuccess,
                              std::function<void()> onFailed = {});
    static Ref<kit::ImageLoader> loadImage(const std::string& url, Ref<kit::ImageLoader> view = {});
    /// A picture from outside (another player's): https only, and nothing but a picture.
    static Ref<kit::ImageLoader> loadForeignImage(const std::string& url, Ref<kit::ImageLoader> view = {});
    static void unload(const std::string& name, bool clearSelfUrl = true, bool clearResourceUrl = false);
    static Ref<DisplayObject> getJackpotImage(int jackpotId);

    // --- messages
    static void showAlert(const std::string& title, const std::string& message, AlertButtons buttons = {});
    static Ref<MessagePopUp> showMessage(const std::string& text, Ref<DisplayObject> image = {},
                                         bool forceBig = false);
    static Ref<MessagePopUp> showImageMessage(const std::string& text, Ref<DisplayObject> image,
                                              bool isSystemPopup = true);
    static Ref<QuestionMessagePopUp>
    showQuestionMessage(const std::string& text, std::function<void()> yes = {}, std::function<void()> no = {});
    /// Ends the program when it is confirmed, after calling back.
    static void showRefreshMessage(const std::string& text, std::function<void()> callback = {});

    static void fadeOutMessage(const std::string& text, DisplayObject* target, const FadeOut& look = {});
    static void fadeOutMessageAt(const std::string& text, Point position, const FadeOut& look = {});
    static void fadeOutScore(double value, DisplayObject* target);
    static void fadeOutCoin(double value, DisplayObject* target, double showTime = 0.7);
    static void showToolTip(const std::string& text, DisplayObject* target);
    static void showToolTip(const std::string& text, Point anchor); ///< on the top layer
    static void closeToolTip();
    static void slotToolTipOpen(const std::string& text, int x, int y);
    static void slotToolTipClose();

    // --- input besides the stage's own
    static void addNativeMouseEvent(DisplayObject* display, std::function<void()> callback);
    static void removeNativeMouseEvent(DisplayObject* display);
    static void removeAllNativeMouseEvent();
    /// The highest layer that has a callback gets the back key.
    static void setBackButton(int layer = 0, bool resetLayer = false, std::function<void()> callback = {});

    // --- offers and account
    static bool hasOffer();
    static void showOffer(std::function<void()> onComplete = {});
    static void showAccountContext();
};

}
