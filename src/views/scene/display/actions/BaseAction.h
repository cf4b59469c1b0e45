#pragma once
#include "scene/Sprite.h"
#include "scene/Texture.h"

namespace dunmire {

/// A decoration that a layout describes completely: a picture, and how it moves. start(), stop() and close() do
/// the same for the actions among its direct children.
///
/// Its picture is the child "image". The first start() makes it from the texture or the frames, and so does the
/// first start() after close(). Actions that have an end dispatch "complete" there.
class BaseAction : public Sprite {
public:
    BaseAction();
    void dispose() override;

    virtual void start();
    virtual void stop();
    virtual void close();
    bool isStarted() const { return _isStart; }
    DisplayObject* image() const { return child("image"); }

    // fields that layouts set, with a "_" in front of the name
    Ref<Texture> texture;
    Value textures; ///< frames of a clip, when there is no texture
    int fps = 12;
    std::string vAlign, hAlign; ///< how the picture is aligned: "center", or an edge
    float imageScale = 1;
    int imagePivotX = 0, imagePivotY = 0; ///< "_pivotX", "_pivotY"

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Each adds an object below the other children and returns it.
    DisplayObject& addImage(Ref<Texture> texture, const std::string& name = {});
    DisplayObject& addClip(const Value& textures, const std::string& name = {});
    DisplayObject& addDisplayObject(Ref<DisplayObject> object, const std::string& name = {});
    /// The actions among the direct children: a copy that holds them, because an action may change the
    /// children.
    std::vector<Ref<BaseAction>> nested() const;

    bool _isStart = false;

private:
    void prepare();
    void place(DisplayObject& object) const;
    bool _prepared = false;
};

}
