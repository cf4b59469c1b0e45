#pragma once
#include "kit/core/Control.h"
#include "scene/Shapes.h"

#include <functional>

namespace dunmire::kit {

/// Loads pictures by address for all image loaders. Implemented by the game's resources.
class PictureSource {
public:
    virtual ~PictureSource() = default;
    /// Calls onDone once, now or later; with a null texture if the picture can't be loaded. The loader keeps
    /// the returned object as long as it needs the picture; releasing it releases the picture.
    virtual Ref<Object> load(const std::string& address, std::function<void(Ref<Texture>)> onDone) = 0;
};

/// Shows a texture, or loads a picture by its address. Dispatches "complete" when the picture is shown, and
/// "error" if it can't be loaded. The picture keeps its proportions within the size that was set.
class ImageLoader : public Control {
public:
    explicit ImageLoader(Value source = {});
    void dispose() override;
    /// Sets the source for all loaders; it must outlive them. With null, addresses show nothing.
    static void setPictureSource(PictureSource* source);

    /// A texture, an address, or an empty value.
    const Value& source() const { return _source; }
    void setSource(Value source);
    Texture* texture() const { return _image->texture(); } ///< the texture that is shown
    Color color() const { return _image->color(); }        ///< multiplies the texture's colours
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
    unsigned _request = 0; ///< number of the latest request; answers to earlier ones are ignored
    bool _loading = false, _asking = false;
};

}
