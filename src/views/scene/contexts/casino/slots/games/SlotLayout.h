#pragma once
#include "Qel.h"

#include <string>

namespace dunmire {

/// The table that holds a row of a machine's layout: its own where it has the row, else the common one.
inline std::string slotTable(std::string_view row) {
    return Qel::hasDataRow("ui_slot", row) ? "ui_slot" : "ui_slot_common";
}

}
