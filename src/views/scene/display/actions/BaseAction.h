#pragma once
#include "scene/Sprite.h"
#include "scene/Texture.h"

namespace dunmire {

/// A decoration that a layout describes completely: a picture, and how it moves. Starting, stopping and closing
/// one does the same to those among its direct children.
///
/// Its picture is the child "image", made from the texture or the frames by the first start(), and again by the
/// first one after close().
class BaseAction : public Sprite {
public:
    BaseAction();
    void dispose() override;

    virtual void start();
    virtual void stop();
    virtual void close();
    bool isStarted() const { return _isStart; }
    DisplayObject* image() const { return child("image"); }

    // what layouts set
    Ref<Texture> texture() const { return _texture; }
    void setTexture(Ref<Texture> texture) { _texture = std::move(texture); }
    const Value& textures() const { return _textures; }
    void setTextures(Value textures) { _textures = std::move(textures); }
    int fps() const { return _fps; }
    void setFps(int fps) { _fps = fps; }
    const std::string& vAlign() const { return _vAlign; }
    void setVAlign(std::string align) { _vAlign = std::move(align); }
    const std::string& hAlign() const { return _hAlign; }
    void setHAlign(std::string align) { _hAlign = std::move(align); }
    float imageScale() const { return _imageScale; }
    void setImageScale(float scale) { _imageScale = scale; }
    int imagePivotX() const { return _imagePivotX; }
    void setImagePivotX(int x) { _imagePivotX = x; }
    int imagePivotY() const { return _imagePivotY; }
    void setImagePivotY(int y) { _imagePivotY = y; }

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    /// Each puts it below the other children and returns it.
    DisplayObject& addImage(Ref<Texture> texture, const std::string& name = {});
    DisplayObject& addClip(const Value& textures, const std::string& name = {});
    DisplayObject& addDisplayObject(Ref<DisplayObject> object, const std::string& name = {});

private:
    void prepare();
    void place(DisplayObject& object) const;
    std::vector<Ref<BaseAction>> nested() const;

    Ref<Texture> _texture;
    Value _textures;
    std::string _vAlign, _hAlign;
    int _fps = 12, _imagePivotX = 0, _imagePivotY = 0;
    float _imageScale = 1;
    bool _prepared = false, _isStart = false;
};

}
