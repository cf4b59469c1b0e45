#pragma once
#include "kit/controls/DefaultListItemRenderer.h"
#include "kit/controls/Scroller.h"
#include "kit/data/ListCollection.h"
#include "kit/layout/Layout.h"

#include <functional>

namespace dunmire::kit {

/// A row class as a value, for the property "itemRendererType" of layouts.
class ItemRendererType : public Object {
public:
    using Create = std::function<Ref<Object>()>;
    explicit ItemRendererType(Create create) : create(std::move(create)) {}
    const Create create;
};

/// Shows a row for each item of a collection, arranged by a layout (vertically if none is set). Dispatches
/// "change" when another item is selected, "rendererAdd" for each row that it begins to show, and the events of
/// Scroller.
class List : public Scroller {
public:
    using RendererFactory = std::function<Ref<DefaultListItemRenderer>()>;

    List();
    ~List() override;
    void dispose() override;

    ListCollection* dataProvider() const { return _data.get(); }
    void setDataProvider(Ref<ListCollection> data);
    Layout* layout() const { return _layout.get(); }
    void setLayout(Ref<Layout> layout);

    /// Sets the function that creates rows. If it returns null, the item has no row.
    void setRendererFactory(RendererFactory factory);
    template <typename Row>
    void setRendererType() {
        setRendererFactory([] { return make<Row>(); });
    }
    /// A name that tells the renderer factory which row to create, such as "table::row" of a layout.
    const std::string& customItemRendererStyleName() const { return _rendererStyle; }
    void setCustomItemRendererStyleName(std::string name);

    int selectedIndex() const { return _selected; } ///< -1 if no item is selected
    void setSelectedIndex(int index);
    const Value& selectedItem() const;
    void setSelectedItem(const Value& item);
    /// If false, a tap on a row dispatches "triggered", but doesn't select its item.
    bool isSelectable() const { return _selectable; }
    void setSelectable(bool value) { _selectable = value; }

    /// The row that shows an item, or null. After a change call validate() first.
    DefaultListItemRenderer* renderer(int index) const;
    DefaultListItemRenderer* renderer(const Value& item) const;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    Point drawContent(float width, float height) override;
    void childResized() override { changed(); }

private:
    friend class DefaultListItemRenderer;
    void row_onTriggered(const DefaultListItemRenderer& row);
    void data_onChange();
    void data_onUpdate(Event& event);
    void dropRows();
    void matchRows();
    Ref<DefaultListItemRenderer> makeRow() const;
    void showRow(int index);
    void hideRow(Ref<DefaultListItemRenderer> row);
    void select(int index);
    const Layout& arranging() const;

    Ref<ListCollection> _data;
    Ref<Layout> _layout;
    RendererFactory _factory;
    std::string _rendererStyle;
    std::vector<Ref<DefaultListItemRenderer>> _rows; ///< rows by item index; null if out of sight
    std::vector<Ref<DefaultListItemRenderer>> _spare;
    Point _typical; ///< assumed size of rows that are not built yet
    Value _selectedItem;
    int _selected = -1;
    bool _selectable = true, _dataChanged = false;
};

}
