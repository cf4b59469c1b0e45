#pragma once
#include "kit/core/Control.h"
#include "scene/Shapes.h"

#include <functional>

namespace dunmire::kit {

/// Where image loaders get the pictures of addresses. Whoever keeps the game's resources hands one in.
class PictureSource {
public:
    virtual ~PictureSource() = default;
    /// onDone is called once, at once or later; without a texture when the picture cannot be had.
    /// The loader keeps what is returned while it wants or shows the picture: dropping it gives it back.
    virtual Ref<Object> load(const std::string& address, std::function<void(Ref<Texture>)> onDone) = 0;
};

/// Shows a texture, or the picture at an address as soon as it has arrived: then it dispatches "complete",
/// and "error" when none comes. The picture keeps its proportions within the size that was set.
class ImageLoader : public Control {
public:
    explicit ImageLoader(Value source = {});
    void dispose() override;
    /// Null: addresses show nothing. It must outlive its use.
    static void setPictureSource(PictureSource* source);

    /// A texture, an address, or none.
    const Value& source() const { return _source; }
    void setSource(Value source);
    Texture* texture() const { return _image->texture(); } ///< what is shown now
    Color color() const { return _image->color(); } ///< multiplies the picture's
    void setColor(Color color);

    const Class& type() const override { return staticType(); }
    static const Class& staticType();

protected:
    bool isSolid() const override { return true; }
    void draw() override;

private:
    void arrived(Ref<Texture> texture);
    void show(Ref<Texture> texture);
    Value _source;
    Ref<Image> _image;
    Ref<Object> _job;
    unsigned _request = 0; ///< which answer is still wanted
    bool _loading = false, _asking = false;
};

}
