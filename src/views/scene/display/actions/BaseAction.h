#pragma once
#include "scene/Sprite.h"
#include "scene/Texture.h"

namespace dunmire {

/// A decoration that a layout describes completely: a picture, and how it moves. Starting, stopping and closing
/// one does the same to those among its direct children.
///
/// Its picture is the child "image", made from the texture or the frames by the first start(), and again by the
/// first one after close(). Those that go on until something happens tell it as "complete".
class BaseAction : public Sprite {
public:
    BaseAction();
    void dispose() override;

    virtual void start();
    virtual void stop();
    virtual void close();
    bool isStarted() const { return _isStart; }
    DisplayObject* image() const { return child("image"); }

    // what layouts set, there with a "_" in front
    Ref<Texture> texture;
    Value textures; ///< frames of a clip, when there is no texture
    int fps = 12;
    std::string vAlign, hAlign; ///< "center", or an edge; of the picture
    float imageScale = 1;
    int imagePivotX = 0, imagePivotY = 0; ///< "_pivotX", "_pivotY"

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Each puts it below the other children and returns it.
    DisplayObject& addImage(Ref<Texture> texture, const std::string& name = {});
    DisplayObject& addClip(const Value& textures, const std::string& name = {});
    DisplayObject& addDisplayObject(Ref<DisplayObject> object, const std::string& name = {});
    /// A copy that holds them, since what one does may change the children.
    std::vector<Ref<BaseAction>> nested() const;

    bool _isStart = false;

private:
    void prepare();
    void place(DisplayObject& object) const;
    bool _prepared = false;
};

}
