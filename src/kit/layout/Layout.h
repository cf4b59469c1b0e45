#pragma once
#include "base/Class.h"
#include "scene/Geometry.h"

#include <span>
#include <string>

namespace dunmire::kit {

/// The room that a layout may use; a negative width or height means unlimited.
struct Room {
    float width = -1, height = -1;
};

/// Arranges items. It works on rectangles only, so lists and layout groups can use the same classes.
class Layout : public Object {
public:
    /// Takes the items' sizes and sets their positions; "justify" also changes sizes. Returns the size of the
    /// whole arrangement, padding included.
    virtual Room arrange(std::span<Rect> items, const Room& room) const = 0;

    /// If true, a list only creates the rows that are visible; otherwise it creates the rows of all items.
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
    /// "left", "center", "right" or "justify"; "top", "middle", "bottom" or "justify". Both also accept
    /// "center".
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

/// Arranges the items one below the other.
class VerticalLayout : public Layout {
public:
    Room arrange(std::span<Rect> items, const Room& room) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

/// Arranges the items side by side.
class HorizontalLayout : public Layout {
public:
    Room arrange(std::span<Rect> items, const Room& room) const override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();
};

}
