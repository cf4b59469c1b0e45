/*
 * Shows the machines of a hall with their collections and lets the player give up items for coins.
 * The hall and _selectIndex determine currentSlot; updateCollection takes it over as _currentSlot,
 * redraws progress and items, and loads background and symbol only if the machine is another one.
 * Giving up an item runs from the collect button through consume to the server's answer, which
 * updates the user's records, and addPrize then credits the coins and redraws. The last item takes
 * a detour through the celebration, which calls addPrize at its end. Callbacks that can outlive
 * the screen hold it weakly.
 */
#include "views/scene/contexts/casino/slots/games/JackpotCollectionsContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "datas/UserData.h"
#include "kit/controls/Button.h"
#include "kit/controls/ImageLoader.h"
#include "net/SlotConnection.h"
#include "orvo/engine/context/ContextManager.h"
#include "orvo/scene/Assets.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "scene/Filter.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/JackpotCollectionCompletedUI.h"
#include "views/scene/contexts/casino/slots/popups/JackpotCollectionExplanationPopupCommand.h"
#include "views/scene/display/DisplayObjectUtil.h"
#include "views/scene/popups/MessagePopUp.h"

namespace dunmire {

using namespace DisplayObjectUtil;

namespace {

constexpr const char* MUSIC = "collections_bg";
// The item views are numbered from 1 to 5. Number 0 is the enlarged view, so loops that must reach
// it start at 0.
constexpr int ITEMS = 5;

/// How far the player has come with the collection of a machine.
struct JackpotCollectionProgress {
    int progress = 0; ///< items given up
    double prize = 0; ///< coins for the next item
    // Items that the player has and can still give up, in the machine's own order.
    std::vector<int> consumable_jp;
    bool isLastStep = false; ///< the next item completes the collection

    explicit JackpotCollectionProgress(const SlotSetting& machine) {
        const Value held = Qel::userData().jp_items(), order = machine.jp_items();
        for (const Value& item : order.items()) {
            const Value& record = held[toText(item)];
            if (!record.has("consumable")) continue;
            // A record without the mark is not counted, a mark other than 0 means available, and 0
            // means given up. Marks of 1, 0, none, 0, 1 give two available items and a progress of
            // 2.
            if (toInt32(record["consumable"]) != 0)
                consumable_jp.push_back(toInt32(item));
            else
                ++progress;
        }
        // The prize depends on how many items were given up, not on which: after two, it is the
        // reward of the third in the order. Once all are given up there is no next one and the
        // prize stays 0.
        if (size_t(progress) < order.size())
            prize = machine.getJackpotCollection(toInt32(order[progress])).get<double>("reward");
        // With five items this holds at a progress of 4. Adding on the left, instead of
        // subtracting from the size, keeps an empty order from wrapping around; it yields false.
        isLastStep = size_t(progress) + 1 == order.size();
    }
    bool consumable() const { return !consumable_jp.empty(); }
    int total() const { return int(consumable_jp.size()) + progress; }
};

bool isPlayed(const SlotSetting& machine) { return machine.id() == Qel::gameManager().slotId(); }

std::string itemName(int number) { return "jackpot_" + std::to_string(number); }

}

// The two scopes are separate so that a new background can end the old fade without stopping the
// row, and rebuilding the row leaves the fade alone.
JackpotCollectionsContext::JackpotCollectionsContext()
    : Context("ui_common", "jackpotCollections"), _fading(Qel::scheduler()), _moving(Qel::scheduler()) {}

JackpotCollectionsContext::~JackpotCollectionsContext() = default;

// --- the halls

void JackpotCollectionsContext::onCreated() {
    if (!icons()) root()->add<Sprite>().setName("selectSprite");
    const Value& halls = Qel::gameManager().lobbyData();
    auto hideTab = [this](const std::string& mode) {
        for (const char* part : {"Button", "Frame"}) setVisible(root(), mode + part, false);
    };
    for (const std::string& mode : _modes) {
        setVisible(root(), "title_" + mode, false);
        if (halls[mode].isNone()) hideTab(mode);
    }
    // The halls are erased only after the loop, which walks this same list and hides the tabs of
    // those that go. Later loops then meet only halls that exist.
    std::erase_if(_modes, [&halls](const std::string& mode) { return halls[mode].isNone(); });
    // With one hall left there is nothing to switch to, so its tab goes too.
    if (_modes.size() == 1) hideTab(_modes.front());
}

void JackpotCollectionsContext::onOpened() {
    Qel::soundManager().play(MUSIC);
    // if the player comes from a machine, its collection is selected
    const bool isKnown = std::ranges::count(_modes, Qel::gameManager().schedule());
    // Without any hall the mode is the empty string. setMode stores a list for it as well, which
    // slotList needs, because at() throws for an unknown mode.
    setMode(isKnown ? Qel::gameManager().schedule() : _modes.empty() ? "" : _modes.front());
    const auto played =
        std::ranges::find_if(slotList(), [](const auto& machine) { return isPlayed(*machine); });
    // A machine that is not found in this hall leaves the first one selected.
    resetSelectIcon(played == slotList().end() ? 0 : int(played - slotList().begin()));
    updateTabs();
    wire();
}

void JackpotCollectionsContext::wire() {
    // Parts that the layout lacks are passed over, so a layout may leave out any of these
    // controls.
    auto on = [this](std::string_view name, const char* event, std::function<void(Event&)> call) {
        if (DisplayObject* part = root()->child(name)) shown.on(*part, event, std::move(call));
    };
    for (const std::string& mode : _modes) {
        on(mode + "Button", SceneEvent::TRIGGERED, [this, mode](Event&) {
            Qel::soundManager().play(SoundName::CLICK);
            // The order matters: updateTabs disables the tab of the current mode, and
            // resetSelectIcon builds its row from that mode's list.
            setMode(mode);
            updateTabs();
            resetSelectIcon();
        });
    }
    on("returnButton", SceneEvent::TRIGGERED, [this](Event&) { returnButton_onTriggered(); });
    Qel::setBackButton(shown, [this] { returnButton_onTriggered(); });
    on("collectButton", SceneEvent::TRIGGERED, [this](Event&) { collectButton_onTriggered(); });
    on("explanation", SceneEvent::TRIGGERED, [this](Event&) {
        Qel::soundManager().play(SoundName::CLICK);
        Qel::popupManager().push(make<JackpotCollectionExplanationPopupCommand>(_mode));
    });
    on("leftButton", SceneEvent::TOUCH, [this](Event& event) { arrow_onTouch("left", event); });
    on("rightButton", SceneEvent::TOUCH, [this](Event& event) { arrow_onTouch("right", event); });
    for (int number = 1; number <= ITEMS; ++number) {
        on(itemName(number), SceneEvent::TOUCH, [this, number](Event& event) {
            if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::began) enlarge(number);
        });
    }
}

void JackpotCollectionsContext::setMode(const std::string& mode) {
    _mode = mode;
    for (const char* part : {"jp_online_message", "progressText", "prizeText", "collectButton", "explanation"})
        setVisible(root(), part, true);
    // A hall's list is built on the first visit and then kept, so coming back to the hall finds
    // the same SlotSetting objects.
    if (!_slotList.contains(mode)) {
        GameServices& services = Qel::services();
        Machines machines;
        for (const auto& [key, status] : Qel::gameManager().lobbyData()[mode].entries()) {
            const int id = toInt32(key), type = toInt32(status["type"]);
            if (type >= SlotSetting::OPEN && type <= SlotSetting::FEATURED && services.slots().isType(id, mode))
                machines.push_back(make<SlotSetting>(services, id));
        }
        // Machines with equal indices keep the order in which the lobby's data lists them.
        std::ranges::stable_sort(machines, {}, [](const auto& machine) { return machine->index(); });
        _slotList[mode] = std::move(machines);
    }
    for (const std::string& other : _modes) setVisible(root(), "title_" + other, other == mode);
}

const JackpotCollectionsContext::Machines& JackpotCollectionsContext::slotList() const {
    return _slotList.at(_mode);
}

void JackpotCollectionsContext::updateTabs() {
    for (const std::string& mode : _modes) {
        if (auto* tab = root()->child<kit::Button>(mode + "Button")) tab->setEnabled(mode != _mode);
    }
}

SlotSetting* JackpotCollectionsContext::currentSlot() const {
    const auto list = _slotList.find(_mode);
    // The cast turns a negative index into a huge one, so this single comparison rejects both ends
    // of the range. Looking the mode up with find also gives null before any hall was chosen.
    return list == _slotList.end() || size_t(_selectIndex) >= list->second.size()
               ? nullptr
               : list->second[size_t(_selectIndex)].get();
}

void JackpotCollectionsContext::setSelectIndex(int index) {
    _selectIndex = index;
    if (currentSlot()) updateCollection();
}

// --- the machine on screen

void JackpotCollectionsContext::updateCollection() {
    SlotSetting* machine = currentSlot();
    // if the hall has no machines, everything about a machine is hidden
    for (const char* part :
         {"progressText", "prizeText", "collectButton", "jackpotSymbol", "leftButton", "rightButton"})
        setVisible(root(), part, machine != nullptr);
    // Starts at 0 to include the enlarged view.
    for (int number = 0; number <= ITEMS; ++number) setVisible(root(), itemName(number), machine != nullptr);
    // Redrawing the same machine, as addPrize does, refreshes progress and items without a new
    // fade of the background.
    const bool isNew = machine && (!_currentSlot || machine->id() != _currentSlot->id());
    _currentSlot = machine;
    if (!machine) return;
    if (isNew) {
        // Noted before the loads begin, so that releasePictures knows of these pictures whenever
        // it runs.
        _loaded.emplace_back(machine);
        loadPicture(machine->background(), [this](Ref<Texture> picture) {
            // Both fades work on the same two images, so the old one must stop before the new one
            // starts.
            _fading.end();
            _fading.run(changeBackground(std::move(picture)));
        });
        loadPicture(machine->jackpotIconImage(), [this](Ref<Texture> symbol) {
            if (auto* view = root()->child<kit::ImageLoader>("jackpotSymbol")) view->setSource(symbol);
        });
    }
    showProgress();
    for (int number = 1; number <= ITEMS; ++number) showItem(number);
}

void JackpotCollectionsContext::showProgress() {
    const JackpotCollectionProgress its(*_currentSlot);
    setText(root(), "progressText", fmt::format("[{}/{}]", its.total(), its.progress + 1));
    setText(root(), "prizeText", NumberUtil::toCurrency(its.prize));
    if (auto* button = root()->child<kit::Button>("collectButton")) button->setEnabled(its.consumable());
}

kit::ImageLoader* JackpotCollectionsContext::picture(std::string_view container, std::string_view name) const {
    const auto* parent = root()->child<Sprite>(container);
    return parent ? parent->child<kit::ImageLoader>(name) : nullptr;
}

void JackpotCollectionsContext::showItem(int number) {
    const std::string container = itemName(number);
    auto* view = picture(container, "jackpot");
    if (!view) return;
    // Views are numbered from 1, the machine's list from 0.
    const int item = toInt32(_currentSlot->jp_items()[number - 1]);
    const bool isHeld = Qel::userData().hasJackpotItem(item);
    setVisible(view->parent(), "none", !isHeld);
    if (isHeld) {
        view->setFilter({});
    } else if (!view->filter()) {
        // Full negative brightness leaves only the black outline. The filter is made once and kept
        // while the item is missing, then dropped when the player has it.
        auto silhouette = make<ColorMatrixFilter>();
        silhouette->adjustBrightness(-1);
        view->setFilter(silhouette);
    }
    loadPicture(_currentSlot->getJackpotCollectionImage(item),
                [view](Ref<Texture> picture) { view->setSource(picture); });
}

void JackpotCollectionsContext::enlarge(int number) {
    const auto* item = picture(itemName(number), "jackpot");
    auto* view = picture(itemName(0), "jackpot");
    if (!item || !view) return;
    // The enlarged view shares the texture of the small one. Remembering the machine keeps
    // releasePictures from unloading it when another machine is selected.
    _enlarged = _currentSlot;
    view->setSource(Ref<Texture>(item->texture()));
    Ref<ColorMatrixFilter> silhouette;
    if (const auto* its = dynamic_cast<ColorMatrixFilter*>(item->filter())) {
        // The enlarged view gets a filter of its own with the same matrix, so it does not depend
        // on the item's filter, which showItem may drop. For an item without a filter the
        // reference stays null and clears the old silhouette.
        silhouette = make<ColorMatrixFilter>();
        silhouette->setMatrix(its->matrix());
    }
    view->setFilter(silhouette);
    const DisplayObject* none = item->parent()->child("none");
    setVisible(view->parent(), "none", none && none->visible());
}

// --- pictures

/// Loads a picture of the selected machine. If the player selects another machine or closes the screen before
/// the picture is there, `onLoaded` is not called.
void JackpotCollectionsContext::loadPicture(const std::string& url,
                                            std::function<void(Ref<Texture>)> onLoaded) {
    if (url.empty()) return;
    // The machine is captured as it is at the time of the request, so updateCollection has to set
    // _currentSlot before it asks for pictures.
    Qel::pureloadImage(url, [weak = WeakRef<JackpotCollectionsContext>(this), url, machine = _currentSlot,
                             onLoaded = std::move(onLoaded)] {
        const SlotSetting* current = weak && weak->isOpened() ? weak->_currentSlot.get() : nullptr;
        if (current && current->id() == machine->id()) onLoaded(Assets::findTexture(url));
    });
}

Script JackpotCollectionsContext::changeBackground(Ref<Texture> picture) {
    // Two layers make the change: the new picture rises to half on one while the old one sinks to
    // half on the other. Then the lower-numbered roles swap back, with the present layer taking
    // the new picture and rising to 1 as the helper layer fades out, 0.6 seconds in all.
    auto *present = this->picture("backgroundContainer", "backgroundImage"),
         *next = this->picture("backgroundContainer", "newBackgroundImage");
    if (!present || !next) co_return;
    constexpr double HALF = 0.3;
    next->setSource(picture);
    next->setVisible(true);
    next->setAlpha(0);
    // Not awaited, because the tween of the other layer on the next line takes just as long.
    _fading.tween(next, {{"alpha", 0.5}}, {.seconds = HALF});
    co_await tween(present, {{"alpha", 0.5}}, {.seconds = HALF});
    present->setSource(picture);
    releasePictures(_currentSlot.get()); // not earlier, because the last machine's background was still visible
    _fading.tween(next, {{"alpha", 0}}, {.seconds = HALF});
    co_await tween(present, {{"alpha", 1}}, {.seconds = HALF});
}

/// Unloads the pictures of all machines but `except` and the one in the enlarged view. Those of the machine
/// that is being played stay, because its screen uses them.
void JackpotCollectionsContext::releasePictures(const SlotSetting* except) {
    std::erase_if(_loaded, [this, except](const Ref<SlotSetting>& machine) {
        // Entries for which this returns false stay in the list to be released later. With a null
        // `except`, as on closing, even the enlarged machine is let go.
        if (except && (machine == except || machine == _enlarged)) return false;
        // These are forgotten without unloading. A second SlotSetting with the id of `except`
        // stands for the same machine, whose pictures are on the screen.
        if (isPlayed(*machine) || (except && machine->id() == except->id())) return true;
        std::vector<std::string> pictures{machine->background(), machine->jackpotIconImage()};
        for (const Value& item : machine->jp_items().items())
            pictures.push_back(machine->getJackpotCollectionImage(toInt32(item)));
        for (const std::string& picture : pictures) {
            if (!picture.empty()) Qel::unload(picture);
        }
        return true;
    });
}

// --- giving up an item

void JackpotCollectionsContext::collectButton_onTriggered() {
    if (_isCollecting || !_currentSlot) return;
    const JackpotCollectionProgress its(*_currentSlot);
    if (!its.consumable()) return;
    Qel::soundManager().play(SoundName::CLICK);
    // Set before the question appears, so that the button does nothing while the question or the
    // request is pending. Declining and the server's answer both clear it.
    _isCollecting = true;
    if (!its.isLastStep) return consume(_currentSlot);
    const WeakRef<JackpotCollectionsContext> weak(this);
    // Only the last item asks for confirmation; the earlier ones are sent at once.
    Qel::showQuestionMessage(
        Qel::getString(1507),
        [weak, machine = _currentSlot] {
            if (weak) weak->consume(machine);
        },
        [weak] {
            if (weak) weak->_isCollecting = false;
        });
}

/// Asks the server to give up an item. The mask may lift before the answer comes: the answer still counts for
/// this machine, and the reward is credited even if the player has left the screen.
void JackpotCollectionsContext::consume(Ref<SlotSetting> machine) {
    Qel::contextManager().showMask();
    auto answered = [machine, weak = WeakRef<JackpotCollectionsContext>(this)](int error, const Value& reply) {
        Qel::contextManager().hideMask();
        // Null if the screen is closed or gone. Otherwise this reference keeps it alive until the
        // answer has been dealt with.
        const Ref<JackpotCollectionsContext> screen(weak && weak->isOpened() ? weak.get() : nullptr);
        // Cleared before the error is looked at, so that the player can try again after a failure.
        if (screen) screen->_isCollecting = false;
        if (error != 0) {
            Qel::showMessage(fmt::format("Error: {}", error));
            return;
        }
        const double reward = toNumber(reply["reward"]);
        // Counted afresh from the records, before this answer changes them.
        const JackpotCollectionProgress its(*machine);
        // The last item is not marked as given up, because giveBack removes all the marks anyway:
        // at once if the screen is gone, otherwise at the end of the celebration.
        if (its.isLastStep) {
            if (screen) return screen->celebrate(machine, reward);
            JackpotCollectionCompletedUI::giveBack(*machine);
        } else if (its.consumable()) {
            Value record = Qel::userData().jp_items()[std::to_string(its.consumable_jp.front())];
            // Marks the first available item, which raises progress by one. It must happen before
            // addPrize, whose redraw reads the records.
            record.set("consumable", 0);
        }
        if (screen)
            screen->addPrize(reward, screen->root()->child("collectButton"));
        else
            Qel::userData().addToCoin(reward);
    };
    Qel::conn().consumeJackpotCollectionService().send(machine->id()).onAnswer(answered);
}

void JackpotCollectionsContext::celebrate(Ref<SlotSetting> machine, double reward) {
    Qel::soundManager().pause(MUSIC);
    Qel::soundManager().play("collection_completed");
    // The callback holds a plain pointer to this screen, which is why close disposes the
    // celebration while the screen still exists.
    _completedUI = make<JackpotCollectionCompletedUI>(
        machine, reward, [this](double reward, DisplayObject* button) { addPrize(reward, button); });
}

void JackpotCollectionsContext::addPrize(double reward, DisplayObject* target) {
    // Credited before the target is checked, so the player gets the coins even when the
    // celebration is cut short.
    Qel::userData().addToCoin(reward);
    if (!target) return; // the screen is closing
    Qel::soundManager().resume(MUSIC);
    Qel::fadeOutCoin(reward, target);
    updateCollection();
}

// --- leaving

void JackpotCollectionsContext::returnButton_onTriggered() {
    // The button on the screen and the back button share this method; whichever comes second is
    // ignored.
    if (std::exchange(_isLeaving, true)) return;
    Qel::soundManager().play(SoundName::CLICK);
    ContextManager& contexts = Qel::contextManager();
    contexts.open(Qel::gameManager().schedule() == "lobby" ? ContextName::LOBBY : ContextName::SLOT_GAME);
    contexts.close(ContextName::JACKPOT_COLLECTIONS);
}

void JackpotCollectionsContext::close(const Value& args) {
    // The scripts are stopped first, since they work on the icons and images that are about to go.
    _fading.end();
    _moving.end();
    // Disposing an unfinished celebration reports its reward through addPrize with a null target,
    // which credits the coins without touching the display. After a finished one nothing is
    // reported again.
    if (_completedUI) _completedUI->dispose();
    Context::close(args);
    if (!isDisposed()) Qel::contextManager().dispose(ContextName::JACKPOT_COLLECTIONS);
}

void JackpotCollectionsContext::onClosed() {
    if (root()) icons()->disposeAll();
    // Null spares no machine on account of selection, but the pictures of the one being played
    // stay loaded.
    releasePictures(nullptr);
}

}
