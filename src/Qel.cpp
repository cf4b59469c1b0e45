/*
 * Forwards requests for parts of the game to the current Application and builds the shared helpers
 * for messages, pictures, rising texts, the tooltip, the back key and offers on top of them. A
 * message picks its layout by text length and then goes through push(), which turns it into a
 * device alert while the layouts are missing. A picture is first looked up among the loaded
 * textures and otherwise requested through load(), which reports one outcome per request.
 * Callbacks that touch display objects hold weak references, because the object may be gone when
 * they run. Results that are ready at once are still delivered through the scheduler, so callers
 * can attach listeners first.
 */
#include "Qel.h"

#include "Application.h"
#include "ExternalAPI.h"
#include "GameManager.h"
#include "LoginGame.h"
#include "SNSData.h"
#include "SlotManager.h"
#include "SoundManager.h"
#include "app/BackKey.h"
#include "app/NativeClicks.h"
#include "base/Loose.h"
#include "base/Url.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "kit/controls/ImageLoader.h"
#include "net/SlotConnection.h"
#include "orvo/engine/ORVO.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "resource/PreferencesSetting.h"
#include "scene/Text.h"
#include "services/QuestManager.h"
#include "utils/NumberUtil.h"
#include "utils/textLength.h"
#include "views/scene/SceneRoot.h"
#include "views/scene/contexts/AccountContext.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/TopBanner.h"
#include "views/scene/contexts/menu/MenuScreen.h"
#include "views/scene/display/ToolTip.h"
#include "views/scene/popups/DealPopUp.h"
#include "views/scene/popups/MessagePopUp.h"
#include "views/scene/popups/OfferPopUp.h"

namespace dunmire {

Application& Qel::application() { return Application::current(); }
const Settings& Qel::settings() { return application().settings; }
GameServices& Qel::services() { return application(); }
EventDispatcher& Qel::eventBus() { return application().eventBus(); }
Random& Qel::random() { return application().random(); }
Scheduler& Qel::scheduler() { return application().scheduler(); }
ContextManager& Qel::contextManager() { return *application().contextManager; }
// Asks exists() before application(), so the question can be put without an Application.
// slotGame() relies on this to answer null instead of dereferencing a missing manager.
bool Qel::hasContextManager() { return Application::exists() && application().contextManager; }
// The rising texts and the tooltip below dereference this result unchecked, so they may be called
// only after the engine has started.
UIManager* Qel::uiManager() { return ORVO::started() ? &ORVO::uiManager() : nullptr; }
PopUpManager& Qel::popupManager() { return *application().popupManager; }
PopUpManager& Qel::systemPopupManager() { return *application().systemPopupManager; }
bool Qel::isCovered() {
    if (popupManager().isWaiting() || systemPopupManager().isWaiting()) return true;
    // the device's own windows, such as those for a purchase, a video and sharing, are alerts as well
    if (application().engine.platform().alerts->current()) return true;
    constexpr const char* SCREENS[] = {ContextName::PAYTABLE, ContextName::JACKPOT_COLLECTIONS,
                                       ContextName::ACCOUNT, ContextName::LOADING_BAR};
    // Dereferences the context manager, so unless a popup or an alert has already answered, this
    // function needs it to exist.
    const ContextManager& contexts = contextManager();
    return contexts.isMasked() || MenuScreens::isAnyOpen() ||
           std::ranges::any_of(SCREENS, [&](const char* name) { return contexts.isShown(name); });
}
void Qel::disposePopups() {
    popupManager().dispose();
    systemPopupManager().dispose();
}
SlotConnection& Qel::conn() { return *application().conn; }
UserData& Qel::userData() { return *application().userData; }
VipData Qel::vipData() { return userData().vipData(); }
PreferencesSetting& Qel::preferences() { return *application().preferences; }
GameManager& Qel::gameManager() { return *application().gameManager; }
SlotManager& Qel::slotManager() { return *application().slotManager; }
SoundManager& Qel::soundManager() { return *application().soundManager; }
StoreManager& Qel::storeManager() { return *application().storeManager; }
QuestManager& Qel::questManager() { return *application().questManager; }
ExternalAPI& Qel::externalAPI() { return *application().externalAPI; }
SNSData& Qel::snsData() { return *application().snsData; }

ISlotGame* Qel::slotGame() {
    // The cast also gives null when no context has that name, so callers need just one null check.
    return hasContextManager() ? dynamic_cast<ISlotGame*>(contextManager().getContext(ContextName::SLOT_GAME))
                               : nullptr;
}

TopBanner* Qel::topBanner() {
    // The first of the two contexts that is found decides. With a lobby present the machine is not
    // asked, whatever the lobby returns for its bar.
    for (const char* name : {ContextName::LOBBY, ContextName::SLOT_GAME}) {
        if (auto* screen = contextManager().getContext<Context>(name))
            return screen->getContext<TopBanner>(ContextName::TOP_BANNER);
    }
    return nullptr;
}

SceneRoot* Qel::sceneRoot() { return application().sceneRoot.get(); }

SlotSetting& Qel::helperSetting() {
    Application& app = application();
    // The machine's own settings win. The answer can change when a machine opens or closes, so
    // fetch the reference anew instead of keeping it.
    if (SlotSetting* current = app.slotSetting()) return *current;
    // Made on first use and then kept by the Application, so later calls without a machine share
    // one object.
    if (!app.helperSetting) app.helperSetting = make<SlotSetting>(app, 225);
    return *app.helperSetting;
}

Value& Qel::parameters() { return application().parameters; }
const std::string& Qel::versionNumber() { return settings().version(); }
bool Qel::isFacebookUser() {
    // The login object can be null, since showAccountContext() may be the first to create it;
    // until then the answer is false.
    const Ref<LoginGame>& login = application().loginGame;
    return login && login->mode() == LoginGame::TYPE_FACEBOOK;
}

// --- data and texts

Value Qel::getData(std::string_view table) { return services().getData(table); }
Value Qel::getDataRow(std::string_view table, std::string_view row) {
    return services().getDataRow(table, row);
}
bool Qel::hasData(std::string_view table) { return !getData(table).isNone(); }
// push() uses this to learn whether a popup's layout is there.
bool Qel::hasDataRow(std::string_view table, std::string_view row) { return getData(table).has(row); }
void Qel::clearData(std::string_view table) { ORVO::resourceManager().setData(std::string(table), {}); }
std::string Qel::getString(int id) { return services().getString(id); }
std::string Qel::getStringAndCombine(int id, const std::vector<Value>& values) {
    return services().getStringAndCombine(id, values);
}

void Qel::setTextFieldHtmlString(TextField& field) {
    // Wraps the text the field has at this moment, so set the text first. A second call would nest
    // the font tags, and the text is read as markup once the next line has run.
    field.setText("<font face='Times New Roman'>" + field.text() + "</font>");
    field.setHtml(true);
}

// --- messages

namespace {
/// The layout of a message; long texts get the large one.
bool isLong(std::string_view text) { return textLength(text) > 100; }

/// Shows a message. Before the layouts are loaded it is an alert of the device, so that the callback is called
/// in any case.
void push(const Ref<MessagePopUp>& popup, const std::string& text, PopUpManager& popups) {
    // The alert carries only the text, so a picture given to the popup is not shown there. Its
    // callback holds the popup with a strong reference, which keeps it alive until the button is
    // pressed and complete() can run the caller's handlers.
    if (Qel::hasDataRow(popup->table(), popup->name()))
        popups.push(popup);
    else
        Qel::showAlert("", text, {.onFirst = [popup] { popup->complete(); }});
}
}

void Qel::showAlert(const std::string& title, const std::string& message, AlertButtons buttons) {
    Alert alert{.title = title, .text = message, .buttons = {buttons.first}};
    // An empty second text means one button, and the alert's own default for the back key stays.
    // With two buttons, a callback on the first alone gives back = 1, callbacks on both give -1,
    // which matches no button, and none at all gives 0.
    if (!buttons.second.empty()) {
        alert.buttons.push_back(buttons.second);
        // the back key refuses: it presses the button that does nothing
        alert.back = !buttons.onFirst ? 0 : !buttons.onSecond ? 1 : -1;
    }
    // Copies the buttons, since the press comes after this function has returned. Index 0 runs the
    // first callback, any other index the second, and an empty one is skipped.
    alert.onButton = [buttons](int button) {
        if (const auto& call = button == 0 ? buttons.onFirst : buttons.onSecond) call();
    };
    application().engine.platform().alerts->show(std::move(alert));
}

Ref<MessagePopUp> Qel::showMessage(const std::string& text, Ref<DisplayObject> image, bool forceBig) {
    // A text of length 100 still gets layout "1"; from 101 on, or with forceBig, it gets "2".
    auto popup = make<MessagePopUp>(forceBig || isLong(text) ? "2" : "1");
    popup->setArgs(text);
    popup->setImage(std::move(image));
    push(popup, text, systemPopupManager());
    return popup;
}

Ref<MessagePopUp> Qel::showImageMessage(const std::string& text, Ref<DisplayObject> image, bool isSystemPopup) {
    // Layout "3" is used whatever the length of the text.
    auto popup = make<MessagePopUp>("3");
    popup->setArgs(text);
    popup->setImage(std::move(image));
    popup->setHAlign("center");
    push(popup, text, isSystemPopup ? systemPopupManager() : popupManager());
    return popup;
}

void Qel::showGift(double coins, std::function<void()> onEnd) {
    auto popup = showImageMessage(getStringAndCombine(101, {NumberUtil::toCurrency(coins, "")}), {});
    // Set after the popup was queued, which works because the popup ends only later. The coins are
    // added before onEnd runs, so onEnd already sees the new balance.
    popup->setOnEnd([coins, onEnd = std::move(onEnd)] {
        userData().addToCoin(coins);
        if (onEnd) onEnd();
    });
    // Only the visual effect: without an OK button no text rises, but the credit above does not
    // depend on it. The reference is weak because the popup stores this callback, and a strong one
    // would keep the popup alive through itself.
    popup->setOnComplete([coins, shown = WeakRef<MessagePopUp>(popup)] {
        if (shown && shown->okButton()) fadeOutCoin(coins, shown->okButton());
    });
}

Ref<QuestionMessagePopUp> Qel::showQuestionMessage(const std::string& text, std::function<void()> yes,
                                                   std::function<void()> no) {
    auto popup = make<QuestionMessagePopUp>();
    popup->setArgs(text);
    popup->setYesFunction(std::move(yes));
    popup->setNoFunction(std::move(no));
    // Goes straight to the manager and not through push(), so no device alert takes its place
    // while layouts are missing.
    systemPopupManager().push(popup);
    return popup;
}

void Qel::showRefreshMessage(const std::string& text, std::function<void()> callback) {
    // The default looks up externalAPI() only when the player confirms, not now.
    if (!callback) callback = [] { externalAPI().exitApp(); };
    // Does not use push(), because the alert here needs its own title and an "Exit" button. The
    // callback is moved into the alert, so the function must return before the popup code uses it.
    if (!MessagePopUp::exists())
        return showAlert("Error", text, {.first = "Exit", .onFirst = std::move(callback)});
    auto popup = make<RefreshMessagePopUp>(isLong(text) ? "2" : "1");
    popup->setArgs(text);
    popup->setOnComplete(std::move(callback));
    systemPopupManager().push(popup);
}

// --- pictures

namespace {

// One picture request with its three possible outcomes. At most one of the callbacks is called,
// and any of them may be empty.
struct Loading {
    std::string name, url;
    std::function<void()> onComplete = {}, onFailed = {}, onCancelled = {};
};

/// Loads a picture. On failure the caller is told, and the player sees a message.
void load(Loading what) {
    // Must come before the request is moved into shared storage below, which leaves name and url
    // unusable here.
    Ref<ResourceLoader> loader = ORVO::resourceManager().load(what.name, what.url);
    loader->throwErrorOnFailed = false;
    // The three listeners share this one object, so whichever event comes first can disarm the
    // others.
    auto waiting = std::make_shared<Loading>(std::move(what));
    auto end = [waiting](std::function<void()> Loading::* how) {
        // The callback is taken out and all three are emptied before the call. If the callback
        // itself causes another event, such as a "clear", that event finds nothing to call.
        // Emptying them also releases what they captured.
        std::function<void()> call = std::move((*waiting).*how);
        waiting->onComplete = waiting->onFailed = waiting->onCancelled = nullptr;
        if (call) call();
    };
    loader->listen("complete", [end](Event&) { end(&Loading::onComplete); });
    loader->listen("error", [end, url = waiting->url](Event&) {
        // before the first bundle is loaded, a failed download means a lost connection
        if (MessagePopUp::exists()) Qel::showMessage("Loading Error!..." + url);
        end(&Loading::onFailed);
    });
    // A request that is dropped counts as neither success nor failure, and no message is shown for
    // it.
    loader->listen("clear", [end](Event&) { end(&Loading::onCancelled); });
}

/// The loaded picture, or null. A picture that is about to be unloaded must be loaded again.
Ref<Texture> loadedPicture(const std::string& url) {
    return ORVO::resourceManager().isUnloading(url) ? Ref<Texture>() : Assets::findTexture(url);
}

}

std::string Qel::queryImageUrl(const std::string& id) {
    // The id is encoded so that a character such as "&" stays part of it and does not start
    // another parameter.
    return settings().imageUrl() + "?id=" + urlEncoded(id);
}

void Qel::pureloadImage(const std::string& url, std::function<void()> onSuccess,
                        std::function<void()> onFailed) {
    if (loadedPicture(url)) {
        // Deferred, so that onSuccess runs after this function has returned, just as it does after
        // a download.
        scheduler().after(0.01, std::move(onSuccess));
        return;
    }
    // The address doubles as the resource name, which is how loadedPicture() finds the picture
    // next time. Cancelling counts as failure here, so a caller who passes both callbacks hears of
    // every outcome.
    load({.name = url,
          .url = url,
          .onComplete = std::move(onSuccess),
          .onFailed = onFailed,
          .onCancelled = onFailed});
}

Ref<kit::ImageLoader> Qel::loadImage(const std::string& url, Ref<kit::ImageLoader> given) {
    Ref<kit::ImageLoader> view = given ? std::move(given) : make<kit::ImageLoader>();
    // No COMPLETE event follows in this case, so callers must not depend on one.
    if (url.empty()) return view; // the table names no picture
    // The request must not keep the view alive; a screen may close before the picture arrives.
    WeakRef<kit::ImageLoader> weak(view);
    if (Ref<Texture> texture = loadedPicture(url)) {
        view->setSource(texture);
        // The delay lets the caller listen for COMPLETE on the returned view before it is sent.
        scheduler().after(0.01, [weak] {
            if (weak) weak->dispatch(SceneEvent::COMPLETE);
        });
        return view;
    }
    // There is no onFailed: after a failed download the view is left as it is, and load() tells
    // the player.
    load({.name = url,
          .url = url,
          .onComplete =
              [weak, url] {
                  // A view can be disposed of while someone still refers to it, so a live
                  // reference alone is not enough.
                  if (!weak || weak->disposed()) return;
                  weak->setSource(Assets::getTexture(url));
                  weak->dispatch(SceneEvent::COMPLETE);
              },
          .onCancelled =
              [weak] {
                  // After a cancelled request COMPLETE will not come, so those who wait for it are
                  // released.
                  if (weak) weak->removeListeners();
              }});
    return view;
}

Ref<kit::ImageLoader> Qel::loadForeignImage(const std::string& url, Ref<kit::ImageLoader> given) {
    Ref<kit::ImageLoader> view = given ? std::move(given) : make<kit::ImageLoader>();
    // the view loads the address directly, so that foreign data can only become a picture, never a resource of
    // the game
    const std::string address = url.empty() ? "" : ORVO::resourceManager().absolute(url);
    // The check is made on the resolved address, so a relative one is judged by where it leads.
    // Anything else, an http address for instance, sets an empty source, so that a reused view
    // does not keep its former picture.
    view->setSource(address.starts_with("https://") ? Value(address) : Value());
    return view;
}

void Qel::unload(const std::string& name, bool clearSelfUrl, bool clearResourceUrl) {
    Ref<ResourceLoader> request = ORVO::resourceManager().unload(name, clearSelfUrl);
    // The clean-up waits for "open", when the bundle's own data can be read to learn which
    // resources it brought. clearSelfUrl applies to the bundle, clearResourceUrl to those
    // resources.
    request->listen("open", [name, clearResourceUrl](Event&) {
        const Value data = ORVO::resourceManager().getData(name);
        // Without data there is no list of resources to go through, and nothing more is disposed
        // of.
        if (data.isNone()) return;
        for (const auto& [key, url] : data.entries()) {
            Assets::dispose(key);
            Assets::disposeTextureAtlas(key);
            ORVO::resourceManager().unload(key, clearResourceUrl);
        }
        Assets::disposeTextureAtlas(name);
        Assets::dispose(name);
    });
}

Ref<DisplayObject> Qel::getJackpotImage(int jackpotId) {
    Ref<kit::ImageLoader> view = loadImage(helperSetting().getJackpotCollectionImage(jackpotId));
    const Value size = getData("ui_slot")["jackpot_icon_size"];
    // The size is set at once, before the picture has arrived. Each side falls back to 160
    // separately: a table with only x = 200 gives 200 by 160.
    view->setSize(float(size.get<double>("x", 160)), float(size.get<double>("y", 160)));
    return view;
}

// --- texts that rise and fade out

void Qel::fadeOutMessage(const std::string& text, DisplayObject* target, const FadeOut& look) {
    // Measured in the coordinates of the top layer, because the text is added there and not to the
    // target. It starts at the middle of the target's upper edge.
    Rect bounds = target->bounds(&uiManager()->topLayer());
    fadeOutMessageAt(text, {bounds.center().x, bounds.y}, look);
}

void Qel::fadeOutMessageAt(const std::string& text, Point position, const FadeOut& look) {
    auto& field = uiManager()->topLayer().add<TextField>(
        1, 1, text, TextFormat{.font = look.fontName, .size = float(look.fontSize), .color = look.color});
    // The field starts as 1 by 1 and grows with its text; the pivot and the height used below
    // depend on that.
    field.setAutoSize(TextField::AutoSize::both);
    // Must come before the pivot is set, because the markup changes the font and with it the
    // width.
    if (look.fontName == "Verdana") setTextFieldHtmlString(field);
    // Lets clicks through to whatever lies under the moving text.
    field.setTouchable(false);
    // Half the width as pivot centres the text on position.x.
    field.setPivotX(field.ownBounds().width / 2);
    field.setPosition(position);
    // near the upper edge the text sinks instead, so that it stays in sight
    const float up = position.y - 60, end = up > 0 ? up : position.y + 60 + field.height();
    // From y = 200 the text rises to 140. From y = 60 the rise would end at 0, which does not
    // count as in sight, so it sinks to 120 plus its own height.
    scheduler().tween(&field, {{"y", end}},
                      {.seconds = look.showTime, .ease = ease::out, .onComplete = [weak = WeakRef(&field)] {
                           // Only the position is animated; the text then rests for half a second
                           // before it is removed. With the default showTime of 0.7 it is visible
                           // for about 1.2 seconds. The layer may have removed it earlier, hence
                           // the weak reference.
                           scheduler().after(0.5, [weak] {
                               if (weak) weak->dispose();
                           });
                       }});
}

void Qel::fadeOutScore(double value, DisplayObject* target) {
    // Zero counts as not positive and is red, like a loss.
    fadeOutMessage(numberText(value), target, {.color = value > 0 ? 0x00FF00u : 0xFF0000u, .fontSize = 32});
}

void Qel::fadeOutCoin(double value, DisplayObject* target, double showTime) {
    fadeOutMessage(NumberUtil::toCurrency(value) + "c", target,
                   {.fontSize = 12, .fontName = "coinFont", .showTime = showTime});
}

// --- the tooltip

void Qel::showToolTip(const std::string& text, DisplayObject* target) {
    constexpr float UPPER_BAR = 100; ///< what begins above this height has its tooltip below it
    // An open tooltip is not replaced; closeToolTip() has to come first. The check also keeps the
    // code below from moving a tooltip that belongs to another target.
    if (application().toolTip) return;
    const Rect place = target->bounds(&uiManager()->topLayer());
    // Shown below the target first, because its width and height are known only once it exists. A
    // target at y = 100 keeps it there; at y = 101 it is moved above.
    showToolTip(text, Point{place.center().x, place.bottom()});
    if (place.y <= UPPER_BAR) return;
    ToolTip& toolTip = *application().toolTip;
    toolTip.setPosition({place.center().x - toolTip.width() / 2, place.y - toolTip.height()});
}

void Qel::showToolTip(const std::string& text, Point anchor) {
    Ref<ToolTip>& toolTip = application().toolTip;
    // Checked again because slotToolTipOpen() calls this overload directly.
    if (toolTip) return;
    toolTip = make<ToolTip>(text, anchor);
    uiManager()->topLayer().add(toolTip);
}

void Qel::closeToolTip() {
    // The Application's reference is emptied before the tooltip is disposed of, so anything that
    // runs meanwhile sees no open tooltip. Without one, nothing happens.
    if (Ref<ToolTip> toolTip = std::exchange(application().toolTip, {})) toolTip->dispose();
}

void Qel::slotToolTipOpen(const std::string& text, int x, int y) {
    // An empty text is replaced by a word, so the tooltip is not blank.
    showToolTip(text.empty() ? "undefined" : text, Point{float(x), float(y)});
}

void Qel::slotToolTipClose() { closeToolTip(); }

// --- back key, and clicks that pass through other objects

void Qel::addNativeMouseEvent(DisplayObject* display, std::function<void()> callback) {
    application().nativeClicks->add(display, std::move(callback));
}
void Qel::removeNativeMouseEvent(DisplayObject* display) { application().nativeClicks->remove(display); }
void Qel::removeAllNativeMouseEvent() { application().nativeClicks->clear(); }
void Qel::setBackButton(int layer, bool resetLayer, std::function<void()> callback) {
    application().backKey->set(layer, resetLayer, std::move(callback));
}
void Qel::setBackButton(Scope& shown, std::function<void()> callback, BackLayer layer) {
    // A list gets 2 and a screen 3, so a screen opened over a list receives the key first.
    const int number = int(layer); // the lobby has 0, the machines have 1
    setBackButton(number, false, std::move(callback));
    // When the scope ends, the layer is reset with an empty callback, so the key goes to the next
    // lower layer that has one. Only the number is captured, so nothing of the screen needs to be
    // alive then.
    shown.defer([number] { setBackButton(number, true); });
}

// --- offers and account

bool Qel::hasOffer() { return userData().offer >= 0 && userData().offer <= 4; }

void Qel::showOffer(std::function<void()> onComplete) {
    Ref<PopUpCommand> popup;
    // An offer goes before a deal, so a deal is shown only when there is no offer. The popup
    // counts from 1: offers 0 to 4 become 1 to 5.
    if (hasOffer())
        popup = make<OfferPopUp>(userData().offer + 1);
    else if (!userData().deal.empty())
        popup = make<DealPopUp>(userData().deal);
    // With nothing to show, onComplete is still called, and only after this function has returned,
    // so a caller can continue its sequence the same way in both cases.
    if (!popup) {
        if (onComplete) scheduler().after(0.001, std::move(onComplete));
        return;
    }
    popup->setOnComplete(std::move(onComplete));
    popupManager().push(popup);
}

void Qel::showAccountContext() {
    // A second request while the account screen exists, or while the game manager is moving, is
    // ignored and not queued.
    if (contextManager().hasContext(ContextName::ACCOUNT) || gameManager().isMoving()) return;
    // A reference to the Application's own member, so the object made below is stored there and
    // kept. The account screen receives it by reference, so it must outlive that screen.
    Ref<LoginGame>& login = application().loginGame;
    if (!login) login = make<LoginGame>();
    // The context has to be added under its name before it can be opened by that name.
    contextManager().addContext(ContextName::ACCOUNT, make<AccountContext>(*login));
    contextManager().open(ContextName::ACCOUNT);
}

}
