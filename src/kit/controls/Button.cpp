/*
 * Shows a skin, an icon and a label that follow the state of the button, and turns a completed
 * press into a TRIGGERED event. Touches and setters store their new state and call changed();
 * draw() then picks the pictures for the current face, takes the size from them and lays out the
 * parts. The touch code shares two fields: _touched is the look that the pointer causes, and
 * _finger is the pointer that holds the button, negative if none does. Pictures for all faces are
 * kept, but only the chosen skin and icon are children.
 */
#include "kit/controls/Button.h"

#include "kit/core/properties.h"

#include "kit/textures/ScaleTextures.h"

namespace dunmire::kit {

Button::Button(std::string label) : _label(std::move(label)), _format{.size = 20, .color = 0xFFFFFF} {
    on(SceneEvent::TOUCH, this, &Button::onTouch);
    // If the button left the stage during a press and _finger stayed set, onTouch() would ignore
    // every new press.
    on(SceneEvent::REMOVED_FROM_STAGE, this, &Button::cancelTouch);
}

void Button::dispose() {
    if (disposed()) return;
    // Holds a reference until the method ends, so that the members used below still exist even if
    // Control::dispose() drops the last other one.
    Ref<Button> kept(this);
    Control::dispose();
    for (Faces* faces : {&_skins, &_icons}) {
        // skins and icons that are not shown have no parent, so they are disposed here
        for (auto& object : *faces) {
            if (object) object->dispose();
            object = nullptr;
        }
    }
}

// --- looks

void Button::setLabel(std::string label) {
    if (_label == label) return;
    _label = std::move(label);
    changed();
}

void Button::setFormat(TextFormat format) {
    _format = std::move(format);
    changed();
}

void Button::setLabelOffsetX(float value) {
    _labelOffset.x = value;
    changed();
}

void Button::setLabelOffsetY(float value) {
    _labelOffset.y = value;
    changed();
}

void Button::put(Faces& faces, Face face, Ref<DisplayObject> object) {
    // Setting the same object again causes no redraw. A null object clears the face, and shown()
    // then falls back to another one.
    if (faces[size_t(face)] == object) return;
    faces[size_t(face)] = std::move(object);
    changed();
}

void Button::setSkin(Face face, Ref<DisplayObject> skin) { put(_skins, face, std::move(skin)); }
void Button::setIcon(Face face, Ref<DisplayObject> icon) { put(_icons, face, std::move(icon)); }

Face Button::face() const {
    if (!isEnabled()) return Face::disabled;
    // The selected look replaces only the resting one; hover and down still show on a selected
    // button.
    if (_touched == Face::up && looksSelected()) return Face::selected;
    return _touched;
}

DisplayObject* Button::shown(const Faces& faces) const {
    // The first face that has a picture wins. A selected button that is pressed tries down,
    // selected, normal and then up.
    for (Face wanted : {face(), looksSelected() ? Face::selected : Face::normal, Face::normal, Face::up}) {
        if (DisplayObject* object = faces[size_t(wanted)].get()) return object;
    }
    return nullptr;
}

void Button::refreshSkin() {
    auto show = [&](Ref<DisplayObject>& now, DisplayObject* wanted, size_t index) {
        // A picture that has been moved to another parent in the meantime is inserted again,
        // although it is still the wanted one.
        if (now == wanted && (!wanted || wanted->parent() == this)) return;
        // The old picture is removed but not disposed, because the table of faces still holds it
        // for later.
        if (now && now->parent() == this) remove(now.get());
        now = wanted;
        if (!wanted) return;
        wanted->setTouchable(false);
        insert(index, wanted);
    };
    show(_skin, shown(_skins), 0);
    // The icon goes directly above the skin, or to the bottom if there is no skin.
    show(_icon, shown(_icons), _skin ? size_t(indexOf(_skin.get()) + 1) : 0);
}

void Button::draw() {
    refreshSkin();

    // the size comes from the normal skin, so that the button doesn't change its size when it is pressed
    auto resting = [](const Faces& faces) {
        return faces[size_t(Face::normal)] ? faces[size_t(Face::normal)].get() : faces[size_t(Face::up)].get();
    };
    DisplayObject* measure = resting(_skins) ? resting(_skins) : _skin.get();
    // Without any skin the icon gives the size; if that is missing too, the label does.
    if (!measure) measure = resting(_icons) ? resting(_icons) : _icon.get();
    if (_label.empty()) {
        if (_text) _text->removeFromParent();
        _text = nullptr;
    } else if (!_text || _text->disposed()) {
        _text = make<TextField>(0, 0);
        _text->setTouchable(false);
        _text->setAutoScale(true);
        // Skin and icon take the first places, so their count is the label's index: 2 with both, 0
        // with neither.
        insert(size_t(_skin != nullptr) + size_t(_icon != nullptr), _text);
    }
    if (_text) {
        _text->setText(_label);
        _text->setFormat(_format);
    }
    if (measure) {
        resized(measure->width(), measure->height());
    } else if (_text) {
        _text->setAutoSize(TextField::AutoSize::both);
        resized(_text->width(), _text->height());
        // Turned off again, so that the width and height set below hold.
        _text->setAutoSize(TextField::AutoSize::none);
    } else {
        Rect content = Sprite::ownBounds();
        resized(content.right(), content.bottom());
    }

    Rect box = this->box();
    if (_skin && hasWidth()) _skin->setWidth(box.width);
    if (_skin && hasHeight()) _skin->setHeight(box.height);
    if (_icon) {
        // Centres the icon by its bounds, because its origin need not be its top left corner. In a
        // box 100 wide, an icon at x 0 with bounds from -20 to 20 moves to 0 + 30 + 20 = 50.
        Rect icon = _icon->bounds(this);
        _icon->setPosition(_icon->x() + (box.width - icon.width) / 2 - icon.x,
                           _icon->y() + (box.height - icon.height) / 2 - icon.y);
    }
    if (_text) {
        // a margin of a tenth of the height, so that a long label shrinks before it reaches the skin's edges
        float edge = measure ? box.height / 10 : 0;
        // A box 50 high has an edge of 5, so the label becomes 40 high. The limit of 0 matters for
        // a box narrower than its two margins, such as 8 wide.
        _text->setWidth(std::max(0.f, box.width - 2 * edge));
        _text->setHeight(std::max(0.f, box.height - 2 * edge));
        _text->setPosition(_labelOffset + Point{edge, edge});
    }
}

// --- touch

void Button::onTouch(TouchEvent& touch) {
    // a touch on a button inside this one is not for this one
    for (DisplayObject* object = touch.object(); object && object != this; object = object->parent()) {
        if (dynamic_cast<Button*>(object)) return;
    }
    Face touched = _touched;
    bool pressed = false;
    auto isOver = [&] { return hitTest(touch.in(*this)) != nullptr; };
    switch (touch.phase()) {
    case TouchEvent::Phase::hover:
        // While a finger holds the button, hovering doesn't replace the pressed look.
        if (_finger < 0) touched = Face::hover;
        break;
    case TouchEvent::Phase::left:
        if (_finger >= 0 && _finger != touch.pointer()) return;
        _finger = -1;
        touched = Face::up;
        break;
    case TouchEvent::Phase::began:
        // The first finger keeps the button; others are ignored until it is released.
        if (_finger >= 0 || !isEnabled()) return;
        _finger = touch.pointer();
        touched = Face::down;
        break;
    case TouchEvent::Phase::moved:
        if (_finger != touch.pointer()) return;
        // Sliding off changes only the look. The finger still holds the button, so sliding back
        // presses it again.
        touched = isOver() ? Face::down : Face::up;
        break;
    case TouchEvent::Phase::ended:
        if (_finger != touch.pointer()) return;
        // The press counts only if the finger is lifted over the button.
        pressed = isOver();
        _finger = -1;
        touched = Face::up;
        break;
    }
    if (_touched != touched) {
        _touched = touched;
        changed();
    }
    // Comes last, when the touch state is already reset, because a listener may dispose the
    // button.
    if (pressed) trigger();
}

// Ends a press without triggering: when the finger is lifted later, it no longer matches _finger
// and is ignored.
void Button::cancelTouch() {
    _finger = -1;
    if (_touched == Face::up) return;
    _touched = Face::up;
    changed();
}

void Button::setEnabled(bool value) {
    // Without this, a finger that is still down could trigger the button if it were enabled again
    // before the finger is lifted.
    if (!value) cancelTouch();
    Control::setEnabled(value);
}

void Button::trigger() {
    if (!isEnabled() || disposed()) return;
    Ref<Button> kept(this); // kept alive, because a listener often closes the screen that contains the button
    triggered();
}

void Button::triggered() { dispatch(SceneEvent::TRIGGERED); }

// --- named properties

namespace {

// Face and kind are template arguments, so the lambdas need no captures. The casts are unchecked,
// so the property may be registered only for Button and classes derived from it.
template <Face FACE, bool ICON>
Property faceProperty(std::string name) {
    return {.name = std::move(name),
            .get = [](const Object& object) -> Value {
                auto& button = static_cast<const Button&>(object);
                return ICON ? button.icon(FACE) : button.skin(FACE);
            },
            .set =
                [](Object& object, const Value& value) {
                    auto& button = static_cast<Button&>(object);
                    ICON ? button.setIcon(FACE, skinFrom(value)) : button.setSkin(FACE, skinFrom(value));
                }};
}

}

const Class& Button::staticType() {
    // The type is built once, on the first call. Names with "default" set the normal face, to
    // which shown() falls back, except the two with "Selected", which set the selected face.
    static const Class type = Class("kit.controls.Button", &Control::staticType())
                                  .property<&Button::label, &Button::setLabel>("label")
                                  .property<&Button::labelOffsetX, &Button::setLabelOffsetX>("labelOffsetX")
                                  .property<&Button::labelOffsetY, &Button::setLabelOffsetY>("labelOffsetY")
                                  .property(formatProperty<Button>("fontStyles"))
                                  .property(formatProperty<Button>("format"))
                                  .property(faceProperty<Face::normal, false>("defaultSkin"))
                                  .property(faceProperty<Face::up, false>("upSkin"))
                                  .property(faceProperty<Face::hover, false>("hoverSkin"))
                                  .property(faceProperty<Face::down, false>("downSkin"))
                                  .property(faceProperty<Face::disabled, false>("disabledSkin"))
                                  .property(faceProperty<Face::selected, false>("defaultSelectedSkin"))
                                  .property(faceProperty<Face::normal, true>("defaultIcon"))
                                  .property(faceProperty<Face::up, true>("upIcon"))
                                  .property(faceProperty<Face::hover, true>("hoverIcon"))
                                  .property(faceProperty<Face::down, true>("downIcon"))
                                  .property(faceProperty<Face::disabled, true>("disabledIcon"))
                                  .property(faceProperty<Face::selected, true>("defaultSelectedIcon"));
    return type;
}

}
