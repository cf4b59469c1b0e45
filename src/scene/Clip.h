#pragma once
#include "base/Scheduler.h"
#include "scene/Shapes.h"

namespace dunmire {

/// An animation of pictures. It moves only while it is on the display's clock: scheduler.add(&clip);
/// off the clock it rests on its frame. Dispatches "complete" at the end of every run.
class Clip : public Image, public Animatable {
public:
    explicit Clip(std::vector<Ref<Texture>> frames, double fps = 12);
    ~Clip() override;
    void dispose() override;

    int frameCount() const { return int(_frames.size()); }
    int currentFrame() const { return _frame; } ///< from 0; frames outside are held at the ends
    void setCurrentFrame(int frame);
    double fps() const { return _fps; }
    void setFps(double fps);
    bool loop() const { return _loop; }
    void setLoop(bool loop) { _loop = loop; }
    /// False also when a clip without loop has come to its end; set back to an earlier frame, it goes on.
    bool playing() const { return _playing && (_loop || _elapsed < seconds()); }
    double seconds() const { return _fps > 0 ? frameCount() / _fps : 0; } ///< of one run

    void play(); ///< from the start when it had come to its end
    void pause() { _playing = false; }
    void stop(); ///< and back to the first frame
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
