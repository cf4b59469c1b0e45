/*
 * Does the work that the halls share: it makes the list of machines from the server's answer and
 * operates it while the hall is open. initializeList() filters the machines, lets processSlot()
 * adjust or refuse each, and sorts them. onOpened() fits the list to the screen and listens,
 * through `shown`, to the list, the arrows and the stage. A picked tile leads to
 * slotButton_onTriggered() and an arrow to turnPage(), both of which derived classes fill in.
 */
#include "views/scene/contexts/casino/lobby/BaseLobby.h"

#include "GameManager.h"
#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/GameServices.h"
#include "datas/SlotSetting.h"
#include "kit/controls/List.h"
#include "scene/Engine.h"
#include "views/scene/contexts/ScenesContext.h"
#include "views/scene/contexts/casino/lobby/LobbyRules.h"
#include "views/scene/display/actions/scenery.h"
#include "views/scene/display/renderers/slot/SlotButtonItemRenderer.h"

namespace dunmire {

BaseLobby::BaseLobby(const std::string& key, std::string modeName)
    : Context("ui_lobby", key), _modeName(std::move(modeName)) {
    addContext(ContextName::BACKGROUND, make<ScenesContext>("ui_lobby", _modeName + "_background"));
}

BaseLobby::~BaseLobby() = default;

kit::List* BaseLobby::list() const { return root() ? root()->child<kit::List>("slotlist") : nullptr; }

// --- the machines

bool BaseLobby::processSlot(SlotSetting&, const Value&) { return true; }

void BaseLobby::initializeList(const Value& resultData) {
    kit::List* list = this->list();
    if (isDisposed() || !list) return;
    GameServices& services = Qel::services();
    std::vector<Ref<SlotSetting>> machines;
    for (const auto& [key, status] : resultData.entries()) {
        // The entry "featured" carries its machine's id as the first element of its status;
        // elsewhere the key is the id. A featured machine may belong to another hall and skips
        // isListed(), but it still has to be known and to pass processSlot().
        const bool isFeatured = key == "featured";
        const int id = toInt32(isFeatured ? status[0] : Value(key));
        const bool isKnown =
            isFeatured ? services.slots().hasSlotById(id) : services.slots().isType(id, _modeName);
        if (!isKnown) continue;
        auto machine = make<SlotSetting>(services, id);
        if (!isFeatured && !isListed(*machine, status)) continue;
        if (processSlot(*machine, status)) machines.push_back(machine);
    }
    // The sort is stable, so machines with the same index keep the order of the answer.
    std::ranges::stable_sort(machines, {}, [](const auto& machine) { return machine->index(); });
    // every tile is built now and stays with its machine, so that nothing has to be made while the list moves
    if (kit::Layout* layout = list->layout()) layout->setUseVirtualLayout(false);
    list->setDataProvider(
        make<kit::ListCollection>(Value::list(std::vector<Value>(machines.begin(), machines.end()))));
}

// --- open and closed

void BaseLobby::onOpened() {
    kit::List* list = this->list();
    if (!list) return;
    fillScreen();
    loadPictures();
    startScenery(root());
    shown.defer([this] { stopScenery(root()); });
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) {
        fillScreen();
        loadPictures();
    });
    // The hall may have closed while an arrow's scrolling had touches switched off.
    list->setTouchable(true);
    // Without this, the machine picked last would still be selected, and tapping it again would be
    // no change. It comes before the listener is added, so the reset itself is not taken for a
    // pick.
    list->setSelectedIndex(-1);
    shown.on(*list, SceneEvent::CHANGE, [this](Event&) { list_onChange(); });
    shown.on(*list, SceneEvent::SCROLL, [this](Event&) {
        loadPictures();
        list_onScroll();
    });
    shown.on(*list, SceneEvent::SCROLL_COMPLETE, [list](Event&) { list->setTouchable(true); });
    for (const auto& [name, direction] : {std::pair{"pageLButton", -1}, std::pair{"pageRButton", 1}}) {
        if (DisplayObject* arrow = root()->child(name))
            shown.on(*arrow, SceneEvent::TRIGGERED,
                     [this, direction](Event&) { arrow_onTriggered(direction); });
    }
}

/// On a screen that is wider than the design, the list becomes wider, too, and the arrows move to its ends.
void BaseLobby::fillScreen() {
    kit::List* list = this->list();
    // Both sides grow alike: with 50 more, a list at x 100 and 800 wide moves to 50 and becomes
    // 900 wide.
    if (const float more = _ends.fit(*root())) {
        list->setX(list->x() - more);
        list->setWidth(list->width() + 2 * more);
    }
    list->validate();
    list_onScroll();
}

/// Loads the pictures of the visible machines, and of those one page further on both sides.
void BaseLobby::loadPictures() {
    kit::List* list = this->list();
    list->validate();
    // With pages 800 wide and the list scrolled to 1600, tiles between 800 and 3200 are loaded;
    // 1600 to 2400 is what the player sees.
    const float page = list->width(), left = list->horizontalScrollPosition() - page, right = left + 3 * page;
    for (int i = 0; kit::DefaultListItemRenderer* row = list->renderer(i); ++i) {
        auto* tile = dynamic_cast<SlotButtonItemRenderer*>(row);
        if (tile && tile->x() < right && tile->x() + tile->width() > left) tile->approach();
    }
}

void BaseLobby::list_onChange() {
    if (Qel::gameManager().isMoving()) return; // another finger has tapped a tile at the same moment
    if (auto* picked = list()->selectedItem().handle<SlotSetting>()) {
        // Stored before the call, so that the derived class can read the machine with
        // currentSlot().
        _currentSlot = picked;
        slotButton_onTriggered();
    }
}

void BaseLobby::slotButton_onTriggered() {}

void BaseLobby::arrow_onTriggered(int direction) {
    kit::List* list = this->list();
    Qel::soundManager().play(SoundName::LOBBY_PAGE);
    list->setTouchable(false);
    turnPage(direction);
    // Touches normally come back with SCROLL_COMPLETE. If turnPage() has started no scrolling,
    // there is no such event to wait for, and the list would stay dead.
    if (!list->isScrolling()) list->setTouchable(true);
}

void BaseLobby::showArrows(bool left, bool right) {
    for (const auto& [name, isVisible] : {std::pair{"pageLButton", left}, std::pair{"pageRButton", right}}) {
        if (DisplayObject* arrow = root()->child(name)) arrow->setVisible(isVisible);
    }
}

}
