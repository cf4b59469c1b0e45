#pragma once
#include "base/Class.h"
#include "scene/Geometry.h"

#include <span>
#include <string>

namespace dunmire::kit {

/// The room that a layout may use; a side without limit is negative.
struct Room {
    float width = -1, height = -1;
};

/// Puts things side by side. It only reckons with rectangles, so lists and groups share it.
class Layout : public Object {
public:
    /// Sizes come in, places go out (and other sizes where something is to fill its place).
    /// Returns how large all of it is, its own edges included.
    virtual Room arrange(std::span<Rect> items, const Room& room) const = 0;

    /// Lists only keep the rows that can be seen; off: every item has its row from the start.
    bool useVirtualLayout() const { return _virtual; }
    void setUseVirtualLayout(bool value) { _virtual = value; }
    float gap() const { return _horizontalGap; }
    void setGap(float value) { _horizontalGap = _verticalGap = value; }
    float horizontalGap() const { return _horizontalGap; }
    float verticalGap() const { return _verticalGap; }
    void setHorizontalGap(float value) { _horizontalGap = value; }
    void setVerticalGap(float value) { _verticalGap = value; }
    float paddingLeft() const { return _left; }
    float paddingTop() const { return _top; }
    float paddingRight() const { return _right; }
    float paddingBottom() const { return _bottom; }
    void setPaddingLeft(float value) { _left = value; }
    void setPaddingTop(float value) { _top = value; }
    void setPaddingRight(float value) { _right = value; }
    void setPaddingBottom(float value) { _bottom = value; }
    void setPadding(float value) { _left = _top = _right = _bottom = value; }
    /// "left", "center", "right" or "justify"; "top", "middle", "bottom" or "justify". "center" does for both.
    const std::string& horizontalAlign() const { return _horizontalAlign; }
    const std::string& verticalAlign() const { return _verticalAlign; }
    void setHorizontalAlign(std::string value) { _horizontalAlign = std::move(value); }
    void setVerticalAlign(std::string value) { _verticalAlign = std::move(value); }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    float _horizontalGap = 0, _verticalGap = 0, _left = 0, _top = 0, _right = 0, _bottom = 0;
    std::string _horizontalAlign = "left", _verticalAlign = "top";
    bool _virtual = true;
};

/// One below the other.
class VerticalLayout : public Layout {
public:
    Room arrange(std::span<Rect> items, const Room& room) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

/// One beside the other.
class HorizontalLayout : public Layout {
public:
    Room arrange(std::span<Rect> items, const Room& room) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

}
