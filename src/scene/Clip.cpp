/*
 * Shows textures one after another by the time that has passed. advanceTime() adds to `_elapsed`,
 * the seconds within the run, and derives the frame from it; setCurrentFrame() goes the other way.
 * Both end in show(), which clamps the index and exchanges the texture.
 */
#include "scene/Clip.h"

#include "scene/Engine.h"

namespace dunmire {

// The base class is initialised first, so frames[0] is read before the vector is moved.
Clip::Clip(std::vector<Ref<Texture>> frames, double fps)
    : Image(frames.empty() ? Ref<Texture>() : frames[0]), _frames(std::move(frames)), _fps(fps) {}

Clip::~Clip() { leaveClock(); }

void Clip::dispose() {
    leaveClock();
    Image::dispose();
}

void Clip::leaveClock() {
    if (Engine::exists()) Engine::current().scheduler().remove(this);
}

void Clip::setCurrentFrame(int frame) {
    show(frame);
    _elapsed = _fps > 0 ? _frame / _fps : 0;
}

void Clip::show(int frame) {
    _frame = std::clamp(frame, 0, std::max(0, frameCount() - 1));
    if (!_frames.empty()) setTexture(_frames[size_t(_frame)]);
}

// Keeps the position in frames: 0.5 s at 12 fps is frame 6, which at 24 fps is 0.25 s.
void Clip::setFps(double fps) {
    double share = _fps > 0 ? _elapsed * _fps : 0;
    _fps = fps;
    _elapsed = _fps > 0 ? share / _fps : 0;
}

void Clip::play() {
    if (!_loop && _elapsed >= seconds()) setCurrentFrame(0);
    _playing = true;
}

void Clip::stop() {
    _playing = false;
    setCurrentFrame(0);
}

Texture* Clip::frame(int index) const {
    return index >= 0 && index < frameCount() ? _frames[size_t(index)].get() : nullptr;
}

void Clip::addFrame(Ref<Texture> texture) {
    _frames.push_back(std::move(texture));
    if (frameCount() == 1) show(0);
}

void Clip::advanceTime(double passed) {
    double length = seconds();
    if (!_playing || length <= 0 || passed <= 0 || (!_loop && _elapsed >= length)) return;
    _elapsed += passed;
    // tolerance for rounding errors: 60 frames of 1/60 s must count as one second
    int runs = int(std::min((_elapsed + 1e-9) / length, 1000.));
    if (!_loop) runs = std::min(runs, 1);
    // With a length of 1 s, reaching 2.5 s in a loop leaves 0.5 s and two runs to report. Without
    // loop the time stops at `length`, and show() clamps the index to the last frame.
    if (runs > 0) _elapsed = _loop ? std::max(0., std::fmod(_elapsed + 1e-9, length)) : length;
    show(int(_elapsed * _fps + 1e-6));

    // a listener may stop, restart or dispose the clip
    Ref<Clip> kept(this);
    while (runs-- > 0 && !disposed()) dispatch(SceneEvent::COMPLETE);
}

const Class& Clip::staticType() {
    static const Class type = [] {
        Class clip("scene.display.Clip", &Image::staticType());
        clip.property<&Clip::fps, &Clip::setFps>("fps")
            .property<&Clip::loop, &Clip::setLoop>("loop")
            .property<&Clip::currentFrame, &Clip::setCurrentFrame>("currentFrame")
            .readable<&Clip::frameCount>("frameCount")
            .readable<&Clip::playing>("isPlaying");
        return clip;
    }();
    return type;
}

}
