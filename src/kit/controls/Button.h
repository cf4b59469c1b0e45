#pragma once
#include "kit/core/Control.h"
#include "scene/Text.h"

#include <array>

namespace dunmire::kit {

/// The states of a button. A state without its own skin or icon shows that of `normal`, otherwise that of `up`.
enum class Face : uint8_t { normal, up, hover, down, disabled, selected };

/// A button with skin, icon and label. Dispatches "triggered" when a finger is lifted on it, but not if it slid
/// off before. Other children can be added; they lie above the skin.
class Button : public Control {
public:
    explicit Button(std::string label = {});
    void dispose() override;

    const std::string& label() const { return _label; }
    void setLabel(std::string label);
    const TextFormat& format() const { return _format; }
    void setFormat(TextFormat format);
    /// Distance of the label from its centred position.
    float labelOffsetX() const { return _labelOffset.x; }
    float labelOffsetY() const { return _labelOffset.y; }
    void setLabelOffsetX(float value);
    void setLabelOffsetY(float value);

    /// If the button's size was set, the skin is stretched to it; otherwise the button takes the skin's size.
    DisplayObject* skin(Face face) const { return _skins[size_t(face)].get(); }
    void setSkin(Face face, Ref<DisplayObject> skin);
    /// Icons keep their size and are centred.
    DisplayObject* icon(Face face) const { return _icons[size_t(face)].get(); }
    void setIcon(Face face, Ref<DisplayObject> icon);

    Face face() const; ///< the state that is shown
    void setEnabled(bool value) override;
    /// Presses the button, as a finger would.
    void trigger();
    void cancelTouch() override;

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    bool isSolid() const override { return true; }
    void draw() override;
    void childResized() override { changed(); }
    /// Adds the skin and the icon of the present state to the tree. Overrides arrange their own children
    /// afterwards.
    virtual void refreshSkin();
    /// Called when the button was pressed and released; dispatches "triggered".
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
    Ref<DisplayObject> _skin, _icon; ///< the shown skin and icon, which are in the tree
    Ref<TextField> _text;
    int _finger = -1; ///< pointer of the finger that presses the button, -1 if there is none
    Face _touched = Face::up;
};

}
