#pragma once
#include "kit/layout/Layout.h"

namespace dunmire::kit {

/// Arranges tiles of equal size in rows from left to right. With paging, each page is filled before the next
/// one.
class TiledRowsLayout : public Layout {
public:
    Room arrange(std::span<Rect> items, const Room& room) const override;

    /// "none", "horizontal" (the next page lies to the right) or "vertical".
    const std::string& paging() const { return _paging; }
    void setPaging(std::string value) { _paging = std::move(value); }
    /// Number of columns and rows; 0 means as many as fit.
    int requestedColumnCount() const { return _columns; }
    int requestedRowCount() const { return _rows; }
    void setRequestedColumnCount(int value) { _columns = value; }
    void setRequestedRowCount(int value) { _rows = value; }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    std::string _paging = "none";
    int _columns = 0, _rows = 0;
};

}
