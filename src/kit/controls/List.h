#pragma once
#include "kit/controls/DefaultListItemRenderer.h"
#include "kit/controls/Scroller.h"
#include "kit/data/ListCollection.h"
#include "kit/layout/Layout.h"

#include <functional>

namespace dunmire::kit {

/// A class of rows as a value: what layouts put under "itemRendererType".
class ItemRendererType : public Object {
public:
    using Create = std::function<Ref<Object>()>;
    explicit ItemRendererType(Create create) : create(std::move(create)) {}
    const Create create;
};

/// Rows for the items of a collection, arranged by a layout (one below the other when it has none).
/// Dispatches "change" when another item is selected, "rendererAdd" with each row that it begins to show,
/// and what Scroller does.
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

    /// How rows are made. A factory that gives nothing leaves the item without a row.
    void setRendererFactory(RendererFactory factory);
    template <typename Row>
    void setRendererType() {
        setRendererFactory([] { return make<Row>(); });
    }
    /// A name for whoever makes the rows, as "table::row" of a layout.
    const std::string& customItemRendererStyleName() const { return _rendererStyle; }
    void setCustomItemRendererStyleName(std::string name);

    int selectedIndex() const { return _selected; } ///< -1: none
    void setSelectedIndex(int index);
    const Value& selectedItem() const;
    void setSelectedItem(const Value& item);
    /// Off: a tap on a row only triggers the row.
    bool isSelectable() const { return _selectable; }
    void setSelectable(bool value) { _selectable = value; }

    /// The row of an item, or null while it has none; validate() first after a change.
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
    std::vector<Ref<DefaultListItemRenderer>> _rows; ///< by index; empty places have none now
    std::vector<Ref<DefaultListItemRenderer>> _spare;
    Point _typical; ///< size of a row that is not there yet
    Value _selectedItem;
    int _selected = -1;
    bool _selectable = true, _dataChanged = false;
};

}
