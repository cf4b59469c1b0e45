/*
 * Shows a texture in a child image, either given directly or fetched through the shared picture
 * source. setSource() starts a request, arrived() takes the answer, and draw() fits the picture
 * into the size that was set. An answer counts only while its request number is the latest, so a
 * new source or dispose() makes late ones harmless.
 */
#include "kit/controls/ImageLoader.h"

#include "scene/Engine.h"

namespace dunmire::kit {

namespace {
PictureSource* pictures = nullptr;
}

void ImageLoader::setPictureSource(PictureSource* source) { pictures = source; }

ImageLoader::ImageLoader(Value source) : _image(make<Image>()) {
    _image->setTouchable(false);
    add(_image);
    if (!source.isNone()) setSource(std::move(source));
}

void ImageLoader::dispose() {
    ++_request;
    _job = nullptr;
    Control::dispose();
}

void ImageLoader::setSource(Value source) {
    if (_source == source && (_loading || texture())) return; // a failed address is loaded again
    _source = std::move(source);
    unsigned request = ++_request;
    _job = nullptr;
    _loading = false;
    // For an address the handle is null, which removes the old picture until the new one arrives.
    show(_source.handle<Texture>());
    if (_source.text().empty()) return;

    if (!pictures) return;
    _loading = _asking = true;
    Ref<Object> job =
        pictures->load(_source.text(), [weak = WeakRef<ImageLoader>(this), request](Ref<Texture> texture) {
            if (weak && weak->_request == request) weak->arrived(std::move(texture));
        });
    _asking = false;
    // If load() answered at once and a listener set another source, _job already belongs to that
    // newer request and must not be replaced.
    if (_request == request) _job = std::move(job);
}

void ImageLoader::arrived(Ref<Texture> texture) {
    _loading = false;
    const char* event = texture ? SceneEvent::COMPLETE : "error";
    show(std::move(texture));
    // The number is checked again when the timer fires, because the source may have changed by
    // then.
    auto tell = [weak = WeakRef<ImageLoader>(this), request = _request, event] {
        if (weak && weak->_request == request) weak->dispatch(event);
    };
    // if the picture is there at once, dispatch later, so that the caller of setSource() can add listeners
    // first
    if (_asking && Engine::exists())
        Engine::current().timers().after(0, tell);
    else
        tell();
}

void ImageLoader::show(Ref<Texture> texture) {
    _image->setTexture(std::move(texture));
    changed();
}

void ImageLoader::setColor(Color color) { _image->setColor(color); }

void ImageLoader::draw() {
    Texture* texture = _image->texture();
    float width = texture ? texture->width() : 0, height = texture ? texture->height() : 0;
    if (width <= 0 || height <= 0) return resized(0, 0);
    // -1 stands for a side that wasn't set. A picture of 200 x 100 in a set size of 100 x 100
    // gives across 0.5 and down 1; the smaller wins, so it is shown at 100 x 50.
    float across = hasWidth() ? setWidth() / width : -1, down = hasHeight() ? setHeight() / height : -1;
    float scale = across >= 0 && down >= 0 ? std::min(across, down)
                  : across >= 0            ? across
                  : down >= 0              ? down
                                           : 1;
    width *= scale;
    height *= scale;
    resized(width, height);
    _image->resize(width, height);
    _image->setPosition((box().width - width) / 2, (box().height - height) / 2);
}

const Class& ImageLoader::staticType() {
    static const Class type = Class("kit.controls.ImageLoader", &Control::staticType())
                                  .property<&ImageLoader::source, &ImageLoader::setSource>("source")
                                  .property<&ImageLoader::color, &ImageLoader::setColor>("color");
    return type;
}

}
