#pragma once
#include "kit/controls/ToggleButton.h"

namespace dunmire::kit {

class List;

/// A row of a list, and the base class of all rows. It shows the item's "label" and "icon" (a display object or
/// a texture); derived classes override commitData(). A tap selects the item in the list and dispatches
/// "triggered".
class DefaultListItemRenderer : public ToggleButton {
public:
    const Value& data() const { return _data; }
    void setData(Value data);
    int index() const { return _index; }
    void setIndex(int index) { _index = index; }
    List* owner() const { return _owner; } ///< null if the row belongs to no list
    void setOwner(List* owner) { _owner = owner; }
    const std::string& factoryID() const { return _factoryId; }
    void setFactoryID(std::string id) { _factoryId = std::move(id); }

    /// If false, commitData() doesn't set the label, or the icon, so that a derived class can.
    bool itemHasLabel() const { return _itemHasLabel; }
    bool itemHasIcon() const { return _itemHasIcon; }
    void setItemHasLabel(bool value);
    void setItemHasIcon(bool value);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    void draw() override;
    /// Shows the data. Called by the first draw() after the data has changed.
    virtual void commitData();
    void triggered() override;

private:
    friend class List;
    Value _data;
    Point _place{-1, -1}; ///< position that the list gave the row
    int _index = -1;
    List* _owner = nullptr; ///< reset by the list
    std::string _factoryId;
    bool _itemHasLabel = true, _itemHasIcon = true, _dataChanged = false;
};

}
