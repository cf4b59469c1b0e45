#pragma once
#include "kit/controls/ToggleButton.h"

namespace dunmire::kit {

class List;

/// A row of a list, and the base of all rows. This one shows the item's "label" and "icon" (a display
/// object or a texture); others override commitData() and add what they like.
/// A tap selects it in its list and dispatches "triggered".
class DefaultListItemRenderer : public ToggleButton {
public:
    const Value& data() const { return _data; }
    void setData(Value data);
    int index() const { return _index; }
    void setIndex(int index) { _index = index; }
    List* owner() const { return _owner; } ///< null while it belongs to none
    void setOwner(List* owner) { _owner = owner; }
    const std::string& factoryID() const { return _factoryId; }
    void setFactoryID(std::string id) { _factoryId = std::move(id); }

    /// Off: commitData() leaves the label, or the icon, to the subclass.
    bool itemHasLabel() const { return _itemHasLabel; }
    bool itemHasIcon() const { return _itemHasIcon; }
    void setItemHasLabel(bool value);
    void setItemHasIcon(bool value);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void draw() override;
    /// Shows the data. Called with the first redraw after it has changed.
    virtual void commitData();
    void triggered() override;

private:
    friend class List;
    Value _data;
    Point _place{-1, -1}; ///< where the list has put it
    int _index = -1;
    List* _owner = nullptr; ///< cleared by the list
    std::string _factoryId;
    bool _itemHasLabel = true, _itemHasIcon = true, _dataChanged = false;
};

}
