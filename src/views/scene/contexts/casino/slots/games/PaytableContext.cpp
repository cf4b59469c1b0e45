/*
 * Shows the pay table as a list that scrolls by whole pages. onCreated() finds or creates the list
 * and gives it one item for each record from pages(); the renderer then has the UI manager build
 * the page's layout and fills it when it is ready. The list's position decides which page is
 * current: the arrow buttons only start a scroll, and the scroll events lead to setPage(), which
 * updates _page and the buttons. If there is no list, the context opens without pages and without
 * working buttons.
 */
#include "views/scene/contexts/casino/slots/games/PaytableContext.h"

#include "Qel.h"
#include "kit/controls/List.h"
#include "orvo/scene/ui/UIManager.h"
#include "views/scene/contexts/casino/slots/games/PaytablePages.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"

namespace dunmire {

namespace {

constexpr double TURNING_SECONDS = 0.5;

/// A page of the pay table. Each page has a layout of its own, which the UI manager builds later.
class PaytableDefaultListItemRenderer : public kit::DefaultListItemRenderer {
public:
    // Both ways to the end drop the page, since the UI manager holds it by its id. The second call
    // finds the id 0 and does nothing.
    ~PaytableDefaultListItemRenderer() override { dropPage(); }
    void dispose() override {
        dropPage();
        DefaultListItemRenderer::dispose();
    }

protected:
    void commitData() override {
        const Value layout = data()["pageSetting"]["uiSetting"];
        // The list may commit the same item again; its page then stays as it is, instead of being
        // built anew.
        if (_layout == layout.text()) return;
        dropPage();
        _layout = layout.text();
        if (_layout.empty()) return;
        // "table::row" names a row of a table. Without colons, the whole text is the table.
        const size_t colons = _layout.find("::");
        const bool isRow = colons != _layout.npos;
        _uiid = Qel::uiManager()->createUI(_layout.substr(0, colons), isRow ? _layout.substr(colons + 2) : "");
        Qel::uiManager()->on(UIEvent::CREATE_COMPLETED, this,
                             &PaytableDefaultListItemRenderer::uiManager_onCreated);
    }

private:
    void uiManager_onCreated(UIEvent& event) {
        // The event reports every layout that the UI manager completes, so those of other pages
        // must be passed over.
        if (event.id != _uiid) return;
        stopListening();
        auto* page = dynamic_cast<Sprite*>(Qel::uiManager()->getUI(_uiid));
        if (!page) return;
        // Touches shall reach the list behind the page, which scrolls with them.
        page->setTouchable(false);
        add(page);
        auto* setting = data()["slotSetting"].handle<SlotSetting>();
        Paytable::fill(*page, data()["pageSetting"].get<int>("type"), setting ? setting->payouts() : Value());
    }

    void stopListening() {
        Qel::uiManager()->off(UIEvent::CREATE_COMPLETED, this,
                              &PaytableDefaultListItemRenderer::uiManager_onCreated);
    }

    void dropPage() {
        // The UI manager may be gone already when the last pages are destroyed.
        UIManager* ui = _uiid ? Qel::uiManager() : nullptr;
        if (!ui) return;
        stopListening();
        ui->disposeUI(std::exchange(_uiid, 0));
    }

    std::string _layout;
    int _uiid = 0;
};

}

PaytableContext::PaytableContext(SlotSetting& setting)
    : Context(Qel::hasData("ui_paytable") ? "ui_paytable" : slotTable("payTable"),
              Qel::hasData("ui_paytable") ? "" : "payTable"),
      _slotSetting(&setting) {}

void PaytableContext::onCreated() {
    if (!root()) return;
    createList();
    // onOpened() makes the same check, so _list may be used freely in the handlers that it
    // registers.
    if (!_list) return;
    Value records = pages(), items = Value::list();
    for (const Value& record : records.items())
        items.push(Value::object({{"pageSetting", record}, {"slotSetting", _slotSetting}, {"label", ""}}));
    // each page is as large as the list, so that scrolling by one page of the list shows the next one
    _list->setRendererFactory([width = _list->width(), height = _list->height()] {
        auto page = make<PaytableDefaultListItemRenderer>();
        page->setSize(width, height);
        return page;
    });
    _list->setDataProvider(make<kit::ListCollection>(items));
    // Four pages give a last index of 3. With no page it is 0 rather than -1, which keeps the
    // range for std::clamp() valid and disables both arrows.
    _maxPage = std::max(0, int(items.size()) - 1);
    setPage(0);
}

void PaytableContext::createList() {
    _list = root()->child<kit::List>("paytableList");
    if (_list) return;
    const std::string table = slotTable("paytableList");
    // The layout has no list of its own, so one is created from the template and goes back to the
    // UI manager in dispose().
    _list = Qel::uiManager()->createInstance<kit::List>(table, "paytableList");
    if (!_list) return;
    _list->setName("paytableList");
    // in a machine's own layout the child "paytable_list" marks the place of the pages; it lies above them
    const int place = table == "ui_slot" ? root()->indexOf(root()->child("paytable_list")) : -1;
    // Without a marked place the list goes on top of all children.
    root()->insert(place < 0 ? root()->childCount() : size_t(place), _list);
}

Value PaytableContext::pages() const {
    // Tables of the machine's own come first, and "ui_paytable1" decides whether they are used.
    // Gaps in the numbers up to 9 are allowed: with 1 and 3 there are two pages, both of payouts.
    if (Qel::hasData("ui_paytable1")) {
        Value pages = Value::list();
        for (int i = 1; i <= 9; ++i) {
            const std::string table = "ui_paytable" + std::to_string(i);
            if (Qel::hasData(table))
                pages.push(Value::object({{"page", i}, {"type", Paytable::PAYOUTS}, {"uiSetting", table}}));
        }
        return pages;
    }
    Value pages = Qel::getDataRow("ui_slot", "paytable_pageSettings");
    // The shared row is chosen by the number of lines, as in "paytable_pageSettings_25". It is
    // asked for only if the machine has no row at all; a row that is present but empty leads
    // straight to the usual pages.
    if (pages.isNone()) {
        const std::string row = "paytable_pageSettings_" + std::to_string(_slotSetting->lines());
        pages = Qel::getDataRow("ui_slot_common", row);
    }
    return pages.empty() ? Paytable::usualPages(_slotSetting->lines(), _slotSetting->fullLineCount()) : pages;
}

void PaytableContext::onOpened() {
    if (!root() || !_list) return;
    _list->setSelectedIndex(-1);
    // if the pay table was closed while a page turned, the list is still untouchable
    _list->setTouchable(true);
    // The list keeps its position while the pay table is closed, so page and buttons are taken
    // from it again.
    setPage(_list->horizontalPageIndex());
    shown.on(*_list, SceneEvent::SCROLL, [this](Event&) { setPage(_list->horizontalPageIndex()); });
    shown.on(*_list, SceneEvent::SCROLL_COMPLETE, [this](Event&) { _list->setTouchable(true); });
    onButton("leftButton", [this] { turnTo(_page - 1); });
    onButton("rightButton", [this] { turnTo(_page + 1); });
    onButton("closeButton", [this] { close(); });
    onButton("backButton", [this] { close(); });
}

void PaytableContext::onButton(const char* name, std::function<void()> call) {
    if (auto* button = root()->child(name))
        shown.on(*button, SceneEvent::TRIGGERED, [call = std::move(call)](Event&) { call(); });
}

void PaytableContext::setPage(int value) {
    // The list may report a page outside the range while it is dragged beyond an end.
    _page = std::clamp(value, 0, _maxPage);
    setEnabled("rightButton", _page != _maxPage);
    setEnabled("leftButton", _page != 0);
}

void PaytableContext::setEnabled(const char* button, bool enabled) {
    if (auto* control = root()->child<kit::Control>(button)) control->setEnabled(enabled);
}

void PaytableContext::turnTo(int page) {
    page = std::clamp(page, 0, _maxPage);
    // Must come before the list is locked. Only SCROLL_COMPLETE or the next opening unlocks it,
    // and a scroll to the present page might never complete.
    if (page == _page) return;
    // Keeps a finger from disturbing the turn. _page is not set here, but follows through the
    // scroll events.
    _list->setTouchable(false);
    _list->scrollToPage(page, 0, TURNING_SECONDS);
}

void PaytableContext::dispose(const Value& args) {
    Context::dispose(args);
    // Empties _list first, so a second call does nothing. The UI manager may be gone at this
    // point.
    if (auto list = std::exchange(_list, {}); list && Qel::uiManager()) Qel::uiManager()->disposeInstance(list);
}

}
