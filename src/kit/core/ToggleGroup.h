#pragma once
#include "base/Event.h"

#include <vector>

namespace dunmire::kit {

class ToggleButton;

/// Keeps exactly one of its buttons selected. Dispatches "change" when another one is selected. The display
/// tree owns the buttons; a disposed button leaves the group by itself.
class ToggleGroup : public EventDispatcher {
public:
    ~ToggleGroup() override;

    /// Adds a button. The first one becomes selected.
    void add(ToggleButton* button);
    void remove(ToggleButton* button);
    void removeAll();
    int size() const { return int(_buttons.size()); }
    ToggleButton* at(int index) const;
    int selectedIndex() const { return _selected; } ///< -1 if the group is empty
    void setSelectedIndex(int index);
    ToggleButton* selectedItem() const { return at(_selected); }

private:
    void button_onChange(Event& event);
    std::vector<WeakRef<ToggleButton>> _buttons;
    int _selected = -1;
    bool _changing = false;
};

}
