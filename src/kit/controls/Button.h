#pragma once
#include "kit/core/Control.h"
#include "scene/Text.h"

#include <array>

namespace dunmire::kit {

/// What a button looks like when. A face that has no skin of its own shows that of `normal`, else of `up`.
enum class Face : uint8_t { normal, up, hover, down, disabled, selected };

/// A picture with an icon and a text that is pressed: "triggered" comes when the finger is lifted on it.
/// A finger that slides off before does not press it. Other things can be added into it, above its skin.
class Button : public Control {
public:
    explicit Button(std::string label = {});
    void dispose() override;

    const std::string& label() const { return _label; }
    void setLabel(std::string label);
    const TextFormat& format() const { return _format; }
    void setFormat(TextFormat format);
    /// Moves the text away from the middle.
    float labelOffsetX() const { return _labelOffset.x; }
    float labelOffsetY() const { return _labelOffset.y; }
    void setLabelOffsetX(float value);
    void setLabelOffsetY(float value);

    /// Skins fill the button when it was given a size; otherwise it is as large as its skin.
    DisplayObject* skin(Face face) const { return _skins[size_t(face)].get(); }
    void setSkin(Face face, Ref<DisplayObject> skin);
    /// Icons keep their size and stand in the middle.
    DisplayObject* icon(Face face) const { return _icons[size_t(face)].get(); }
    void setIcon(Face face, Ref<DisplayObject> icon);

    Face face() const; ///< the one it shows now
    void setEnabled(bool value) override;
    /// Presses it, as a finger would.
    void trigger();
    void cancelTouch() override;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    bool isSolid() const override { return true; }
    void draw() override;
    void childResized() override { changed(); }
    /// Puts the skin and the icon of the present face in their places. Overrides arrange their own children
    /// afterwards.
    virtual void refreshSkin();
    /// Pressed and let go: dispatches "triggered".
    virtual void triggered();
    virtual bool looksSelected() const { return false; }
    virtual void onTouch(TouchEvent& touch);

private:
    using Faces = std::array<Ref<DisplayObject>, 6>;
    DisplayObject* shown(const Faces& faces) const;
    void put(Faces& faces, Face face, Ref<DisplayObject> object);

    std::string _label;
    TextFormat _format;
    Point _labelOffset;
    Faces _skins, _icons;
    Ref<DisplayObject> _skin, _icon; ///< those in the tree
    Ref<TextField> _text;
    int _finger = -1; ///< which one is down on it
    Face _touched = Face::up;
};

}
