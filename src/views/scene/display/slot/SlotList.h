#pragma once
#include "kit/controls/List.h"

namespace dunmire {

/// A list whose rows a layout describes: its style name, "table::row", says which. All rows are there from the
/// start, one below the other unless the list's own layout says otherwise.
class SlotList : public kit::List {
public:
    SlotList();
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

}
