#include "Qel.h"

#include "Application.h"
#include "ExternalAPI.h"
#include "GameManager.h"
#include "SNSData.h"
#include "SlotManager.h"
#include "SoundManager.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "resource/PreferencesSetting.h"
#include "scene/Text.h"
#include "services/QuestManager.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

Application& Qel::application() { return Application::current(); }
const Settings& Qel::settings() { return application().settings; }
GameServices& Qel::services() { return application(); }
EventDispatcher& Qel::eventBus() { return application().eventBus(); }
Random& Qel::random() { return application().random(); }
Scheduler& Qel::scheduler() { return application().scheduler(); }
ContextManager& Qel::contextManager() { return *application().contextManager; }
bool Qel::hasContextManager() { return Application::exists() && application().contextManager; }
UIManager* Qel::uiManager() { return ORVO::started() ? &ORVO::uiManager() : nullptr; }
PopUpManager& Qel::popupManager() { return *application().popupManager; }
PopUpManager& Qel::systemPopupManager() { return *application().systemPopupManager; }
SlotConnection& Qel::conn() { return *application().conn; }
UserData& Qel::userData() { return *application().userData; }
VipData Qel::vipData() { return userData().vipData(); }
PreferencesSetting& Qel::preferences() { return *application().preferences; }
GameManager& Qel::gameManager() { return *application().gameManager; }
SlotManager& Qel::slotManager() { return *application().slotManager; }
SoundManager& Qel::soundManager() { return *application().soundManager; }
QuestManager& Qel::questManager() { return *application().questManager; }
ExternalAPI& Qel::externalAPI() { return *application().externalAPI; }
SNSData& Qel::snsData() { return *application().snsData; }

ISlotGame* Qel::slotGame() {
    return hasContextManager() ? dynamic_cast<ISlotGame*>(contextManager().getContext(ContextName::SLOT_GAME))
                               : nullptr;
}

SlotSetting& Qel::helperSetting() {
    Application& app = application();
    if (SlotSetting* current = app.slotSetting()) return *current;
    if (!app.helperSetting) app.helperSetting = make<SlotSetting>(app, 225);
    return *app.helperSetting;
}

Value& Qel::parameters() { return application().parameters; }
const std::string& Qel::versionNumber() { return settings().version(); }
bool Qel::isFacebookUser() { return preferences().loginMode() == 2; }

// --- data and texts

Value Qel::getData(std::string_view table) { return services().getData(table); }
Value Qel::getDataRow(std::string_view table, std::string_view row) {
    return services().getDataRow(table, row);
}
bool Qel::hasData(std::string_view table) { return !getData(table).isNone(); }
bool Qel::hasDataRow(std::string_view table, std::string_view row) { return getData(table).has(row); }
void Qel::clearData(std::string_view table) { ORVO::resourceManager().setData(std::string(table), {}); }
std::string Qel::getString(int id) { return services().getString(id); }
std::string Qel::getStringAndCombine(int id, const std::vector<Value>& values) {
    return services().getStringAndCombine(id, values);
}

void Qel::setTextFieldHtmlString(TextField& field) {
    field.setText("<font face='Times New Roman'>" + field.text() + "</font>");
    field.setHtml(true);
}

// --- messages

namespace {
/// Long texts get the large layout. Counted as the texts' authors do, in units of 16 bits.
bool isLong(std::string_view text) {
    size_t units = 0;
    for (unsigned char c : text) units += (c & 0xC0) != 0x80 ? (c >= 0xF0 ? 2 : 1) : 0;
    return units > 100;
}
}

void Qel::showAlert(const std::string& title, const std::string& message, AlertButtons buttons) {
    Alert alert{.title = title, .text = message, .buttons = {buttons.first}};
    if (!buttons.second.empty()) alert.buttons.push_back(buttons.second);
    alert.onButton = [buttons](int button) {
        if (const auto& call = button == 0 ? buttons.onFirst : buttons.onSecond) call();
    };
    application().engine.platform().alerts->show(std::move(alert));
}

Ref<MessagePopUp> Qel::showMessage(const std::string& text, Ref<DisplayObject> image, bool forceBig) {
    auto popup = make<MessagePopUp>(forceBig || isLong(text) ? "2" : "1");
    popup->setArgs(text);
    popup->setImage(std::move(image));
    if (MessagePopUp::exists())
        systemPopupManager().push(popup);
    else // before the layouts are loaded; whoever waits for its end hears of it all the same
        showAlert("", text, {.onFirst = [popup] { popup->complete(); }});
    return popup;
}

Ref<MessagePopUp> Qel::showImageMessage(const std::string& text, Ref<DisplayObject> image, bool isSystemPopup) {
    auto popup = make<MessagePopUp>("3");
    popup->setArgs(text);
    popup->setImage(std::move(image));
    popup->setHAlign("center");
    (isSystemPopup ? systemPopupManager() : popupManager()).push(popup);
    return popup;
}

Ref<QuestionMessagePopUp> Qel::showQuestionMessage(const std::string& text, std::function<void()> yes,
                                                   std::function<void()> no) {
    auto popup = make<QuestionMessagePopUp>();
    popup->setArgs(text);
    popup->setYesFunction(std::move(yes));
    popup->setNoFunction(std::move(no));
    systemPopupManager().push(popup);
    return popup;
}

void Qel::showRefreshMessage(const std::string& text, std::function<void()> callback) {
    if (!callback) callback = [] { externalAPI().exitApp(); };
    if (!MessagePopUp::exists())
        return showAlert("Error", text, {.first = "Exit", .onFirst = std::move(callback)});
    auto popup = make<RefreshMessagePopUp>(isLong(text) ? "2" : "1");
    popup->setArgs(text);
    popup->setOnComplete(std::move(callback));
    systemPopupManager().push(popup);
}

}
