/*
 * Lets a symbol beat with two pictures of the same frame, one above the other. play() starts an
 * endless script that swells the lower one and fades out the upper one, and close() ends it.
 */
#include "views/scene/effects/viproom/IconEffect.h"

#include "Qel.h"

namespace dunmire::viproom {

IconEffect::IconEffect(const Clip& clip)
    : _symbol(add("symbol", clip)), _copy(add("icon2", clip)), _playing(Qel::scheduler()) {
    setTouchable(false);
    _copy.setAlpha(0);
}

Image& IconEffect::add(const char* name, const Clip& clip) {
    // the holder has the clip's scale, so that the picture itself beats around 1
    auto& holder = Sprite::add<Sprite>();
    auto& image = holder.add<Image>(clip.frame(0));
    image.setName(name);
    image.alignPivot();
    // Placing the image at its pivot keeps its corner at the holder's origin. A pivot of (50, 40)
    // gives the position (50, 40).
    image.setPosition(image.pivotX(), image.pivotY());
    holder.setScaleX(clip.scaleX());
    holder.setScaleY(clip.scaleY());
    return image;
}

void IconEffect::dispose() {
    close();
    Sprite::dispose();
}

void IconEffect::play() {
    // Ending an earlier script first keeps two beats from moving the same pictures.
    close();
    _playing.run(beat());
}

Script IconEffect::beat() {
    while (true) {
        _copy.setAlpha(0);
        co_await tween(&_symbol, {{"scaleX", 0.8}, {"scaleY", 0.8}}, {.seconds = 0.2});
        co_await tween(&_symbol, {{"scaleX", 1.1}, {"scaleY", 1.1}}, {.seconds = 0.3});
        _copy.setAlpha(0.7f);
        _copy.setScale(1.1f);
        // This tween isn't awaited, so the symbol shrinks back while the copy fades. One beat
        // takes 0.2 + 0.3 + 0.5 = 1 second.
        _playing.tween(&_symbol, {{"scaleX", 1}, {"scaleY", 1}}, {.seconds = 0.3});
        co_await tween(&_copy, {{"scaleX", 1.3}, {"scaleY", 1.3}, {"alpha", 0}}, {.seconds = 0.5});
    }
}

}
