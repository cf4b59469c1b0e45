/*
 * Keeps rows for the items near the view, or for every item if the layout isn't virtual. Data
 * changes set _dataChanged and ask for a redraw; drawContent() then has matchRows() bring _rows
 * into line with the items, lets the layout arrange known or assumed sizes, and shows or hides
 * rows. Events are dispatched in the middle of this, so listeners may change or dispose the list
 * while it is being drawn. The selection is held as index and item together, so that it can follow
 * an item that moves.
 */
#include "kit/controls/List.h"

#include "base/Log.h"

namespace dunmire::kit {

List::List() = default;

// Rows can outlive the list through other references, and their owner is a plain pointer that
// would dangle. Spare rows lost theirs in hideRow().
List::~List() {
    for (const auto& row : _rows) {
        if (row) row->setOwner(nullptr);
    }
}

void List::dispose() {
    if (disposed()) return;
    // Keeps the list alive to the end of this method, even if disposing the rows releases the last
    // other reference.
    Ref<List> kept(this);
    dropRows();
    if (_data) {
        _data->off(SceneEvent::CHANGE, this, &List::data_onChange);
        _data->off(ListCollection::UPDATE, this, &List::data_onUpdate);
    }
    Scroller::dispose();
}

// --- items

void List::setDataProvider(Ref<ListCollection> data) {
    if (_data == data) return;
    if (_data) {
        _data->off(SceneEvent::CHANGE, this, &List::data_onChange);
        _data->off(ListCollection::UPDATE, this, &List::data_onUpdate);
    }
    _data = std::move(data);
    if (_data) {
        _data->on(SceneEvent::CHANGE, this, &List::data_onChange);
        _data->on(ListCollection::UPDATE, this, &List::data_onUpdate);
    }
    _dataChanged = true;
    changed();
    // The old index means nothing in the new collection. This comes last, so that listeners of the
    // change event find the new data in place.
    select(-1);
}

void List::data_onChange() {
    _dataChanged = true;
    changed();
    // the selected item stays selected when its index changes
    if (_selected >= 0 && !_data->at(_selected).same(_selectedItem)) select(_data->indexOf(_selectedItem));
}

void List::data_onUpdate(Event& event) {
    // The item itself was altered, so the row gets its own data again, which marks it as changed.
    // An item without a row needs nothing.
    if (auto* row = renderer(event.data().integer())) row->setData(row->data());
}

const Value& List::selectedItem() const { return _selectedItem; }

void List::setSelectedIndex(int index) { select(_data && index >= 0 && index < _data->size() ? index : -1); }
void List::setSelectedItem(const Value& item) { select(_data ? _data->indexOf(item) : -1); }

void List::select(int index) {
    if (_selected == index) return;
    Value before = std::exchange(_selectedItem, index >= 0 ? _data->at(index) : Value());
    _selected = index;
    for (const auto& row : _rows) {
        // Compared by item, because after a data change the rows keep their old indexes until
        // matchRows() runs.
        if (row) row->setSelected(row->data().same(_selectedItem) && index >= 0);
    }
    // If the selected item merely moved, say from index 2 to 0, the index is updated without an
    // event.
    if (index < 0 || !before.same(_selectedItem)) dispatch(SceneEvent::CHANGE);
}

void List::row_onTriggered(const DefaultListItemRenderer& row) {
    if (_selectable && row.owner() == this) setSelectedIndex(row.index());
}

// --- rows

void List::setLayout(Ref<Layout> layout) {
    _layout = std::move(layout);
    changed();
}

const Layout& List::arranging() const {
    static VerticalLayout usual;
    return _layout ? *_layout : usual;
}

void List::setRendererFactory(RendererFactory factory) {
    dropRows();
    _factory = std::move(factory);
    changed();
}

void List::setCustomItemRendererStyleName(std::string name) {
    _rendererStyle = std::move(name);
    dropRows();
    changed();
}

DefaultListItemRenderer* List::renderer(int index) const {
    return index >= 0 && index < int(_rows.size()) ? _rows[size_t(index)].get() : nullptr;
}

DefaultListItemRenderer* List::renderer(const Value& item) const {
    return _data ? renderer(_data->indexOf(item)) : nullptr;
}

Ref<DefaultListItemRenderer> List::makeRow() const {
    auto row = _factory ? _factory() : make<DefaultListItemRenderer>();
    if (row && !_rendererStyle.empty()) row->addStyleName(_rendererStyle);
    return row;
}

void List::showRow(int index) {
    Ref<DefaultListItemRenderer> row;
    if (_spare.empty()) {
        row = makeRow();
    } else {
        row = std::move(_spare.back());
        _spare.pop_back();
    }
    // The slot stays null, so the item has no row.
    if (!row || row->disposed()) return;
    _rows[size_t(index)] = row;
    row->setOwner(this);
    row->setIndex(index);
    row->setData(_data->at(index));
    row->setSelected(index == _selected);
    // Makes drawContent() position a reused row even if it returns to its former place.
    row->_place = {-1, -1};
    content().add(row);
    // Draws the row now, so that listeners and the next round of drawContent() see its real size.
    row->validate();
    dispatch(ControlEvent::RENDERER_ADD, row);
}

// Rows of a virtual layout are kept for showRow() to fill with another item; others are disposed.
// The owner is reset before the event, so that a tap on the row no longer selects anything.
void List::hideRow(Ref<DefaultListItemRenderer> row) {
    content().remove(row.get());
    row->setOwner(nullptr);
    dispatch(ControlEvent::RENDERER_REMOVE, row);
    if (arranging().useVirtualLayout())
        _spare.push_back(std::move(row));
    else
        row->dispose();
}

void List::dropRows() {
    for (auto* rows : {&_rows, &_spare}) {
        for (const auto& row : std::exchange(*rows, {})) {
            if (!row) continue;
            row->setOwner(nullptr);
            row->dispose();
        }
    }
    // Rows of another factory or style may have another size.
    _typical = {};
    // _rows is empty now; without this flag matchRows() wouldn't give it a slot for each item
    // again.
    _dataChanged = true;
}

/// Assigns the rows to the items again after the data has changed, so that each row keeps its item.
void List::matchRows() {
    if (!std::exchange(_dataChanged, false)) return;
    auto old =
        std::exchange(_rows, std::vector<Ref<DefaultListItemRenderer>>(size_t(_data ? _data->size() : 0)));
    size_t next = 0; // search on from the last match, because most items keep their order
    // With old rows A, B, C and items B, C, item B is found at the second place and the search for
    // C starts at the third; A is left over and hidden. A row that was taken is null in old, so
    // equal items each get a row of their own.
    for (size_t i = 0; i < _rows.size() && !old.empty(); ++i) {
        const Value& item = _data->at(int(i));
        for (size_t k = 0; k < old.size(); ++k) {
            auto& candidate = old[(next + k) % old.size()];
            if (!candidate || !candidate->data().same(item)) continue;
            next = (next + k + 1) % old.size();
            _rows[i] = std::move(candidate);
            _rows[i]->setIndex(int(i));
            break;
        }
    }
    for (auto& row : old) {
        if (row) hideRow(std::move(row));
    }
}

Point List::drawContent(float width, float height) {
    matchRows();
    // A listener may call setLayout() during the loop, which would otherwise destroy the layout
    // that the reference points to.
    Ref<Layout> kept = _layout;
    const Layout& layout = arranging();
    bool all = !layout.useVirtualLayout();
    Rect visible = visiblePart(width, height);
    // Half a view is added on each side: a view from y 300 with height 400 becomes 100 to 900.
    if (!all) {
        // twice the visible size, so that pictures of rows near it have time to load
        visible = {visible.x - visible.width / 2, visible.y - visible.height / 2, visible.width * 2,
                   visible.height * 2};
    }
    // rows that are not built yet are assumed to be as large as the first
    if (!_rows.empty() && !_rows[0] && _typical == Point{}) showRow(0);
    // Kept when the first row is hidden later, so that the assumed size stays known.
    if (!_rows.empty() && _rows[0]) _typical = {_rows[0]->width(), _rows[0]->height()};

    std::vector<Rect> places;
    Room taken;
    // new rows may be larger than assumed, so that other rows come into view, and listeners may change the
    // list; so repeat until no row is added
    bool more = true;
    // The limit ends the loop if listeners change the data in every round.
    for (int round = 0; more && round < 100; ++round) {
        matchRows();
        places.assign(_rows.size(), {0, 0, _typical.x, _typical.y});
        for (size_t i = 0; i < _rows.size(); ++i) {
            if (_rows[i]) places[i] = {0, 0, _rows[i]->width(), _rows[i]->height()};
        }
        // Kept to tell which sizes the layout changed. Only those are set below, so that the other
        // sides still follow the row's content.
        std::vector<Rect> sizes = places;
        taken = layout.arrange(places, {width, height});
        more = false;
        for (size_t i = 0; i < _rows.size(); ++i) {
            if (!_rows[i] && (all || places[i].intersects(visible))) {
                showRow(int(i));
                // A listener of the event sent by showRow() may have disposed the list.
                if (disposed()) return {};
                // _dataChanged is tested first, because a listener may have caused dropRows(),
                // which empties _rows. A null row asks for no further round, or a factory that
                // returns null would keep the loop going.
                more |= _dataChanged || _rows[i];
            }
            if (_dataChanged) break;
            if (!_rows[i]) continue;
            if (places[i].width != sizes[i].width) _rows[i]->setWidth(places[i].width);
            if (places[i].height != sizes[i].height) _rows[i]->setHeight(places[i].height);
        }
    }
    // Both sizes are tested each time, because listeners of the remove event can shorten _rows.
    for (size_t i = 0; i < _rows.size() && i < places.size(); ++i) {
        Ref<DefaultListItemRenderer> row = _rows[i];
        if (!row) continue;
        // The slot is emptied before hideRow(), so that renderer() doesn't return the row to
        // listeners. Rows with no width yet are kept.
        if (!all && !places[i].intersects(visible) && places[i].width > 0) {
            _rows[i] = nullptr;
            hideRow(std::move(row));
            continue;
        }
        // only move the row if its place has changed: other code may have moved the row, for example to animate
        // it
        Point place{places[i].x, places[i].y};
        if (row->_place == place) continue;
        row->_place = place;
        // The position is that of the pivot: a place at x 40 with pivot 10 and scale 2 gives 60.
        row->setPosition(place.x + row->pivotX() * row->scaleX(), place.y + row->pivotY() * row->scaleY());
    }
    return {taken.width, taken.height};
}

// --- named properties

const Class& List::staticType() {
    static const Class type = [] {
        Class list("kit.controls.List", &Scroller::staticType());
        list.property<&List::layout, &List::setLayout>("layout")
            .property<&List::selectedIndex, &List::setSelectedIndex>("selectedIndex")
            .property<&List::selectedItem, &List::setSelectedItem>("selectedItem")
            .property<&List::isSelectable, &List::setSelectable>("isSelectable")
            .property<&List::customItemRendererStyleName, &List::setCustomItemRendererStyleName>(
                "customItemRendererStyleName");
        list.property({.name = "dataProvider",
                       .get = [](const Object& object) -> Value {
                           return static_cast<const List&>(object).dataProvider();
                       },
                       .set =
                           [](Object& object, const Value& value) {
                               Ref<ListCollection> data = value.handle<ListCollection>();
                               // A plain list is wrapped in a new collection; any other value
                               // leaves data null and so empties the list.
                               if (!data && value.isList()) data = make<ListCollection>(value);
                               static_cast<List&>(object).setDataProvider(data);
                           }});
        list.property({.name = "itemRendererType", .set = [](Object& object, const Value& value) {
                           Ref<ItemRendererType> kind = value.handle<ItemRendererType>();
                           if (!kind) return;
                           static_cast<List&>(object).setRendererFactory(
                               [kind]() -> Ref<DefaultListItemRenderer> {
                                   Ref<Object> made = kind->create();
                                   auto* row = dynamic_cast<DefaultListItemRenderer*>(made.get());
                                   // The row is null here, so showRow() leaves the item without
                                   // one.
                                   if (!row) logError("itemRendererType did not create a list row");
                                   return row;
                               });
                       }});
        return list;
    }();
    return type;
}

}
