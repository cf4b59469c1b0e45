/*
 * Gives an action its picture and passes start, stop and close on to the actions among its
 * children. start() has the picture made only while _prepared is false; stop() ends the tweens but
 * keeps the picture, and close() also disposes it and resets _prepared. Since dispose() calls the
 * virtual close(), and that the virtual stop(), what a subclass adds to them runs too.
 */
#include "views/scene/display/actions/BaseAction.h"

#include "base/Scheduler.h"
#include "scene/Clip.h"
#include "scene/Engine.h"

namespace dunmire {

BaseAction::BaseAction() = default;

void BaseAction::dispose() {
    // close() needs the children, so it comes before Sprite::dispose(); a second dispose() skips
    // it.
    if (!disposed()) close();
    Sprite::dispose();
}

std::vector<Ref<BaseAction>> BaseAction::nested() const {
    std::vector<Ref<BaseAction>> found;
    for (const auto& child : children()) {
        if (auto* action = dynamic_cast<BaseAction*>(child.get())) found.emplace_back(action);
    }
    return found;
}

void BaseAction::start() {
    if (!std::exchange(_prepared, true)) prepare();
    _isStart = true;
    for (const auto& action : nested()) action->start();
}

void BaseAction::prepare() {
    // A child "image" that is already there is kept; otherwise the texture takes precedence over
    // the frames. Without any of them the action has no picture, but start() still goes on to the
    // nested actions.
    if (!image() && texture) addImage(texture, "image");
    if (!image() && !textures.empty()) addClip(textures, "image");
    DisplayObject* picture = image();
    if (!picture) return;
    // The offset comes from the size that the picture has before imageScale is applied.
    place(*picture);
    picture->setScale(imageScale);
    picture->setPivot(float(imagePivotX), float(imagePivotY));
    if (auto* clip = dynamic_cast<Clip*>(picture)) {
        Engine::current().scheduler().add(clip);
        clip->play();
    }
}

void BaseAction::stop() {
    _isStart = false;
    Scheduler& scheduler = Engine::current().scheduler();
    scheduler.removeTweens(this);
    if (DisplayObject* picture = image()) {
        scheduler.removeTweens(picture);
        if (auto* clip = dynamic_cast<Clip*>(picture); clip && !textures.empty()) scheduler.remove(clip);
    }
    for (const auto& action : nested()) action->stop();
}

void BaseAction::close() {
    stop();
    _prepared = false;
    for (const auto& action : nested()) action->close();
    // The picture goes even if this class did not make it; without a texture or frames, the next
    // start() then finds none.
    if (Ref<DisplayObject> picture = remove(image())) picture->dispose();
}

void BaseAction::place(DisplayObject& object) const {
    // For a width of 80, "center" gives -40, "right" -80 and "left" 0; any other name, also an
    // empty one, keeps the present position.
    auto align = [](const std::string& name, const char* start, const char* end, float size, float now) {
        return name == "center" ? -size / 2 : name == end ? -size : name == start ? 0 : now;
    };
    object.setPosition(align(hAlign, "left", "right", object.width(), object.x()),
                       align(vAlign, "top", "bottom", object.height(), object.y()));
}

DisplayObject& BaseAction::addImage(Ref<Texture> texture, const std::string& name) {
    auto made = make<Image>(std::move(texture));
    made->setName(name);
    insert(0, made);
    return *made;
}

DisplayObject& BaseAction::addClip(const Value& textures, const std::string& name) {
    std::vector<Ref<Texture>> frames;
    for (const Value& frame : textures.items()) frames.emplace_back(frame.handle<Texture>());
    return addDisplayObject(make<Clip>(std::move(frames), fps), name);
}

// Unlike addImage(), this aligns the object at once, by the size it has now.
DisplayObject& BaseAction::addDisplayObject(Ref<DisplayObject> object, const std::string& name) {
    object->setName(name);
    place(*object);
    insert(0, object);
    return *object;
}

const Class& BaseAction::staticType() {
    static const Class type = Class("views.scene.display.actions.BaseAction", &Sprite::staticType())
                                  .field<&BaseAction::texture>("_texture")
                                  .field<&BaseAction::textures>("_textures")
                                  .field<&BaseAction::fps>("_fps")
                                  .field<&BaseAction::vAlign>("_vAlign")
                                  .field<&BaseAction::hAlign>("_hAlign")
                                  .field<&BaseAction::imageScale>("_imageScale")
                                  .field<&BaseAction::imagePivotX>("_pivotX")
                                  .field<&BaseAction::imagePivotY>("_pivotY");
    return type;
}

}
