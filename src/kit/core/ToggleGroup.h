#pragma once
#include "base/Event.h"

#include <vector>

namespace dunmire::kit {

class ToggleButton;

/// Keeps exactly one of its buttons selected. Dispatches "change" when it is another one.
/// The buttons belong to the display tree; one that is disposed leaves the group by itself.
class ToggleGroup : public EventDispatcher {
public:
    ~ToggleGroup() override;

    /// The first one becomes the selected one.
    void add(ToggleButton* button);
    void remove(ToggleButton* button);
    void removeAll();
    int size() const { return int(_buttons.size()); }
    ToggleButton* at(int index) const;
    int selectedIndex() const { return _selected; } ///< -1 in an empty group
    void setSelectedIndex(int index);
    ToggleButton* selectedItem() const { return at(_selected); }

private:
    void button_onChange(Event& event);
    std::vector<WeakRef<ToggleButton>> _buttons;
    int _selected = -1;
    bool _changing = false;
};

}
