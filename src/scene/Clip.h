#pragma once
#include "base/Scheduler.h"
#include "scene/Shapes.h"

namespace dunmire {

/// An animation of textures. It only moves while it is on the display's clock: scheduler.add(&clip). Dispatches
/// "complete" at the end of every run.
class Clip : public Image, public Animatable {
public:
    explicit Clip(std::vector<Ref<Texture>> frames, double fps = 12);
    ~Clip() override;
    void dispose() override;

    int frameCount() const { return int(_frames.size()); }
    /// Index from 0; setCurrentFrame() clamps to the existing frames
    int currentFrame() const { return _frame; }
    void setCurrentFrame(int frame);
    double fps() const { return _fps; }
    void setFps(double fps);
    bool loop() const { return _loop; }
    void setLoop(bool loop) { _loop = loop; }
    /// False if the clip is paused, or without loop has reached its end. An earlier current frame lets it go
    /// on.
    bool playing() const { return _playing && (_loop || _elapsed < seconds()); }
    double seconds() const { return _fps > 0 ? frameCount() / _fps : 0; } ///< length of one run

    void play(); ///< starts from the first frame if the clip had reached its end
    void pause() { _playing = false; }
    void stop(); ///< pauses and returns to the first frame
    Texture* frame(int index) const;
    void addFrame(Ref<Texture> texture);

    void advanceTime(double seconds) override;
    const Class& type() const override { return staticType(); }
    static const Class& staticType();

private:
    void show(int frame);
    void leaveClock();

    std::vector<Ref<Texture>> _frames;
    double _fps, _elapsed = 0;
    int _frame = 0;
    bool _loop = true, _playing = true;
};

}
