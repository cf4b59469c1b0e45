#pragma once
#include "scene/Sprite.h"

#include <string>
#include <vector>

namespace dunmire::kit {

/// Events of the controls, in addition to SceneEvent.
struct ControlEvent {
    /// Dispatched once, when the control has drawn itself for the first time; a row has its data by then.
    static constexpr const char* CREATION_COMPLETE = "creationComplete";
    static constexpr const char* RENDERER_ADD = "rendererAdd"; ///< a list shows a row; data: the row
    /// A list no longer shows a row; data: the row
    static constexpr const char* RENDERER_REMOVE = "rendererRemove";
    static constexpr const char* TRANSITION_COMPLETE = "transitionComplete";
};

/// The base class of all controls: a container with its own size.
///
/// Setters only mark the control as changed. It draws itself once before the next frame is shown, or earlier if
/// validate() or a size that depends on it is called. The control's own skins and texts are not touchable, so
/// that the control itself gets their touches; children that were added from outside are touchable as usual.
class Control : public Sprite {
public:
    Control();
    ~Control() override;

    // Width and height are a size, not a scale: setting them arranges the control's content again.
    float width() const override;
    float height() const override;
    void setWidth(float value) override;
    void setHeight(float value) override;
    void setSize(float width, float height);
    /// Sets the pivot as a share of the size and keeps it there when the size changes; (0.5, 0.5) is the
    /// middle.
    void alignPivot(float horizontal = 0.5f, float vertical = 0.5f) override;

    bool isEnabled() const { return _enabled; }
    virtual void setEnabled(bool value);
    /// Names by which layouts and data tables distinguish controls.
    void addStyleName(std::string name);
    bool hasStyleName(std::string_view name) const;

    /// Draws the control now if it has changed.
    void validate();
    /// Marks the control as changed; must be called whenever anything that draw() uses has changed.
    void changed();

    /// Ends the touch on this control without a tap, because a list has begun to scroll with that finger.
    virtual void cancelTouch() {}

    Rect ownBounds() const override;
    Rect boundsThrough(const Matrix& matrix) const override { return matrix.apply(ownBounds()); }
    DisplayObject* hitTest(Point local) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Draws the control if it has changed, without dispatching events. For getters of the size.
    void measure() const;
    /// Updates the control's content. Must end with resized(), which takes the content's size for a width or
    /// height that was not set.
    virtual void draw();
    void resized(float contentWidth, float contentHeight);
    /// Called when a control inside this one has changed its size.
    virtual void childResized();
    void childrenChanged() override;

    bool hasWidth() const { return _setWidth >= 0; }
    bool hasHeight() const { return _setHeight >= 0; }
    float setWidth() const { return _setWidth; }
    float setHeight() const { return _setHeight; }
    /// The control's rectangle in its own space, as last drawn.
    Rect box() const { return {0, 0, _width, _height}; }
    /// True if the whole rectangle can be touched, false if only the children can.
    virtual bool isSolid() const { return false; }

private:
    std::vector<std::string> _styleNames;
    float _setWidth = -1, _setHeight = -1, _width = 0, _height = 0;
    float _alignX = -1, _alignY = -1;
    bool _enabled = true, _changed = true, _drawing = false, _created = false, _queued = false;
};

}
