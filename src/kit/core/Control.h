#pragma once
#include "scene/Sprite.h"

#include <string>
#include <vector>

namespace dunmire::kit {

/// What the controls dispatch besides the events of SceneEvent.
struct ControlEvent {
    /// Once, when the control has drawn itself for the first time: a row has its data by then.
    static constexpr const char* CREATION_COMPLETE = "creationComplete";
    static constexpr const char* RENDERER_ADD = "rendererAdd";       ///< a list shows a row; data: the row
    static constexpr const char* RENDERER_REMOVE = "rendererRemove"; ///< and no longer
    static constexpr const char* TRANSITION_COMPLETE = "transitionComplete";
};

/// The base of all controls: a container with a size of its own.
///
/// Setters only note that something has changed. The control draws itself once, before the next frame is
/// shown, or at once when somebody calls validate() or asks for a size that depends on it.
/// Its own skins and texts are not touchable, so that a touch has the control itself as its target; what
/// others put into it is touched as usual.
class Control : public Sprite {
public:
    Control();
    ~Control() override;

    // Width and height are a size, not a scale: what is in the control is laid out anew.
    float width() const override;
    float height() const override;
    void setWidth(float value) override;
    void setHeight(float value) override;
    void setSize(float width, float height);
    /// The same part of the control stays at x, y whatever size it takes: (0.5, 0.5) is its middle.
    void alignPivot(float horizontal = 0.5f, float vertical = 0.5f) override;

    bool isEnabled() const { return _enabled; }
    virtual void setEnabled(bool value);
    /// Names by which data tells controls apart.
    void addStyleName(std::string name);
    bool hasStyleName(std::string_view name) const;

    /// Draws itself now if anything has changed.
    void validate();
    /// Something that draw() looks at has changed.
    void changed();

    /// The finger that is down on this control belongs to somebody else from now on: to a list that scrolls.
    virtual void cancelTouch() {}

    Rect ownBounds() const override;
    Rect boundsThrough(const Matrix& matrix) const override { return matrix.apply(ownBounds()); }
    DisplayObject* hitTest(Point local) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Draws itself if need be, but tells nobody: for those who only ask for a size.
    void measure() const;
    /// Brings everything in the control up to date and ends with resized(): the size that was set, or where
    /// none was, that of the content.
    virtual void draw();
    void resized(float contentWidth, float contentHeight);
    /// A control in it has got another size.
    virtual void childResized();
    void childrenChanged() override;

    bool hasWidth() const { return _setWidth >= 0; }
    bool hasHeight() const { return _setHeight >= 0; }
    float setWidth() const { return _setWidth; }
    float setHeight() const { return _setHeight; }
    /// In the own space, as drawn last.
    Rect box() const { return {0, 0, _width, _height}; }
    /// Whether touches meet the whole of its box, or only what is in it.
    virtual bool isSolid() const { return false; }

private:
    std::vector<std::string> _styleNames;
    float _setWidth = -1, _setHeight = -1, _width = 0, _height = 0;
    float _alignX = -1, _alignY = -1;
    bool _enabled = true, _changed = true, _drawing = false, _created = false, _queued = false;
};

}
