/*
 * Shows which hall is present and lets the player change it with the arrows or from a list. Both
 * ways end in setLobbyIndex, which stores the index, updates the hall buttons and dispatches the
 * choice on the event bus. The list and its mask lie on the top layer, outside the bar, so
 * closeSelectList has to remove them when the bar closes or the screen changes.
 */
#include "views/scene/contexts/casino/BottomBanner.h"

#include "Application.h"
#include "Qel.h"
#include "app/AnalyticsEvent.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Engine.h"
#include "scene/Sprite.h"

namespace dunmire {

namespace {
constexpr std::string_view SELECT = "select_"; ///< followed by the hall: the name of its button
}

BottomBanner::BottomBanner(std::vector<std::string> lobbyNameList)
    : Context("ui", "bottom_ui"), _lobbyNameList(std::move(lobbyNameList)), _choosing(Qel::scheduler()) {
    setAlign("bottom");
}

// --- the present hall

void BottomBanner::onOpened() {
    _ends.fit(*root());
    shown.on(Engine::current().stage(), SceneEvent::RESIZE, [this](Event&) {
        _ends.fit(*root());
        closeSelectList(); // it lies on another layer, which does not move with the bar
    });
    if (Qel::application().knowsHalls) hideRemind();
    showCurrentLobby();
    for (const auto& [name, direction] : {std::pair{"lobbyLButton", -1}, std::pair{"lobbyRButton", 1}}) {
        DisplayObject* arrow = root()->child(name);
        if (!arrow) continue;
        arrow->setVisible(_lobbyNameList.size() > 1);
        shown.on(*arrow, SceneEvent::TRIGGERED, [this, direction](Event&) { turn(direction); });
    }
    for (const std::string& hall : _lobbyNameList) {
        // With a single hall there is nothing to choose, so its button gets no listener.
        if (DisplayObject* button = selectButton(hall); button && _lobbyNameList.size() > 1)
            shown.on(*button, SceneEvent::TRIGGERED, [this](Event&) { openSelectList(); });
    }
}

void BottomBanner::onClosed() { closeSelectList(); }

DisplayObject* BottomBanner::selectButton(const std::string& hall) const {
    return root() ? root()->child(std::string(SELECT) + hall) : nullptr;
}

void BottomBanner::showCurrentLobby() {
    for (size_t i = 0; i < _lobbyNameList.size(); ++i) {
        if (DisplayObject* button = selectButton(_lobbyNameList[i])) button->setVisible(int(i) == _lobbyIndex);
    }
}

void BottomBanner::setLobbyIndex(int value) {
    _lobbyIndex = value;
    // exchange returns the old flag, so the event is sent only by the call that turns it from
    // false to true.
    if (!std::exchange(Qel::application().knowsHalls, true)) {
        AnalyticsEvent::send(AnalyticsEvent::ANALYTICS, "firstTouchLobby");
        hideRemind();
    }
    showCurrentLobby();
    Qel::eventBus().dispatch(SlotEvent::CHANGE_LOBBY, _lobbyIndex);
}

void BottomBanner::hideRemind() {
    for (const char* name : {"remind", "remindText"}) {
        if (DisplayObject* hint = root()->child(name)) hint->setVisible(false);
    }
}

void BottomBanner::turn(int direction) {
    const int count = int(_lobbyNameList.size());
    // Adding count keeps the sum from going below zero: with 3 halls, a step left from 0 gives (0
    // - 1 + 3) % 3 = 2.
    setLobbyIndex((_lobbyIndex + direction + count) % count);
}

// --- all halls

void BottomBanner::openSelectList() {
    if (_selectList) return;
    UIManager& ui = *Qel::uiManager();
    _selectList = ui.createInstance<Sprite>("ui", "lobbyListSelect");
    if (!_selectList) return;
    // the present hall lies where its button is, the others follow
    std::vector<std::string> halls = _lobbyNameList;
    // Moves only the present hall to the front: A, B, C with index 2 becomes C, A, B.
    std::rotate(halls.begin(), halls.begin() + _lobbyIndex, halls.begin() + _lobbyIndex + 1);
    for (size_t i = 0; i < halls.size(); ++i) {
        if (auto* slot = dynamic_cast<Sprite*>(_selectList->child(i)))
            slot->add(ui.createInstance("ui_lobby", std::string(SELECT) + halls[i]));
    }
    _selectMask = ui.createInstance("ui_common", "mask");
    _selectMask->setName("selectMask");
    ui.topLayer().add(_selectMask);
    // The list's own position is meant for the bar, so it is converted to the top layer's
    // coordinates. The mask was added before and therefore lies beneath the list.
    _selectList->setPosition(
        ui.topLayer().globalToLocal(root()->localToGlobal({_selectList->x(), _selectList->y()})));
    ui.topLayer().add(_selectList);
    Qel::setBackButton(_choosing, [this] { closeSelectList(); }, Qel::BackLayer::list);
    _choosing.on(*_selectMask, SceneEvent::TOUCH, [this](Event& event) {
        if (static_cast<TouchEvent&>(event).phase() == TouchEvent::Phase::ended) closeSelectList();
    });
    _choosing.on(*_selectList, SceneEvent::TOUCH,
                 [this](Event& event) { selectList_onTouched(static_cast<TouchEvent&>(event)); });
}

void BottomBanner::selectList_onTouched(const TouchEvent& touch) {
    if (touch.phase() != TouchEvent::Phase::ended) return;
    // Copied before the list is closed, because that disposes of the list being touched.
    std::string name = touch.object() ? touch.object()->name() : std::string();
    closeSelectList();
    // Cuts off the 7 characters of the prefix. A name that is no hall is then not found, and the
    // list merely closes.
    if (name.starts_with(SELECT)) name.erase(0, SELECT.size());
    auto chosen = std::ranges::find(_lobbyNameList, name);
    if (chosen != _lobbyNameList.end()) setLobbyIndex(int(chosen - _lobbyNameList.begin()));
}

void BottomBanner::closeSelectList() {
    // The listeners go before the objects they listen to. exchange empties the fields, so a second
    // call finds nothing to dispose of.
    _choosing.end();
    if (auto list = std::exchange(_selectList, {})) list->dispose();
    if (auto mask = std::exchange(_selectMask, {})) mask->dispose();
}

}
