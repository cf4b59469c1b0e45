#pragma once
#include "base/Scheduler.h"
#include "base/Timers.h"
#include "platform/Platform.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "scene/Texture.h"

#include <string>

namespace dunmire {

class Painter;

/// The display engine: two stages on a window, the clocks, the fonts, and the main loop that drives them.
///
///     auto platform = Platform::desktop();
///     if (!platform) return fail(platform.error());
///     Engine engine(*platform);
///     engine.stage().add<Image>(texture);
///     engine.run();
///
/// There is one at a time; display objects reach it through Engine::current().
class Engine : public EventDispatcher {
public:
    explicit Engine(Platform& platform, float width = 960, float height = 640);
    ~Engine() override;
    static Engine& current();
    static bool exists();

    Platform& platform() { return _platform; }
    Scheduler& scheduler() { return _scheduler; } ///< stands still while the engine is stopped
    Timers& timers() { return _timers; }          ///< goes on
    Stage& stage() { return *_stage; }
    /// Above the stage, in window pixels: the developer console lives there.
    Stage& nativeStage() { return *_nativeStage; }
    Fonts& fonts() { return *_fonts; }

    /// Stands still; with rendering suspended nothing is drawn either.
    void stop(bool suspendRendering = false);
    void start();
    bool running() const { return _running; }

    /// One turn of the loop with the given time: input, answers, timers, then a frame. Tests call this.
    void turn(double seconds);
    /// Turns of a sixtieth each, without drawing.
    void advance(double seconds);
    /// Turns until the program is to end.
    void run();
    /// Frames a second at most; 0 leaves it to the screen.
    void setFrameRate(int framesPerSecond) { _frameRate = framesPerSecond; }
    double frameRate() const { return _frameRate; }

    /// Draws the stages as they stand. The picture of the last frame is what a screenshot shows.
    void render();
    Bitmap screenshot();
    Painter* painter() { return _painter.get(); } ///< null without a window
    void setStatisticsVisible(bool visible);
    bool statisticsVisible() const;

private:
    void handle(const Input& input);

    Platform& _platform;
    Scheduler _scheduler;
    Timers _timers;
    std::unique_ptr<Fonts> _fonts;
    std::unique_ptr<Painter> _painter;
    Ref<Stage> _stage, _nativeStage;
    Ref<DisplayObject> _statistics;
    int _frameRate = 0;
    bool _running = true, _rendering = true;
};

}
