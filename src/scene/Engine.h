#pragma once
#include "base/Scheduler.h"
#include "base/Timers.h"
#include "platform/Platform.h"
#include "scene/Stage.h"
#include "scene/Text.h"
#include "scene/Texture.h"

#include <functional>
#include <string>

namespace dunmire {

class AlertBox;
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
    /// Says whether something goes on that wants all frames even if nobody touches it. Asked in every frame.
    std::function<bool()> isLively;
    /// Nothing has happened for ten seconds: thirty frames a second are enough.
    bool isCalm() const { return _calmSeconds >= 10; }

    /// Draws the stages as they stand.
    void render();
    /// The same as pixels of the window; empty without one.
    Bitmap screenshot();
    Painter* painter() { return _painter.get(); } ///< null without a window
    /// The system's own pointer; games that draw one of their own hide it.
    void setPointerVisible(bool visible);
    void setStatisticsVisible(bool visible);
    bool statisticsVisible() const { return bool(_statistics); }

private:
    void turn(double seconds, double shownSeconds, bool draw);
    void answer(double seconds);
    void handle(const Input& input);
    void resize(float width, float height);
    void updatePointer();
    void updateAlert();

    Platform& _platform;
    Scheduler _scheduler;
    Timers _timers;
    std::unique_ptr<Fonts> _fonts;
    std::unique_ptr<Painter> _painter;
    Ref<Stage> _stage, _nativeStage;
    Ref<DisplayObject> _statistics;
    Ref<AlertBox> _alert;
    int _frameRate = 0;
    double _calmSeconds = 0;
    double _answered = 0; ///< seconds of this frame that the platform and the timers have had already
    bool _running = true, _rendering = true;
    float _windowWidth = 0, _windowHeight = 0;
    std::map<int, bool> _onNative; ///< fingers that are down, and on which stage
    bool _hoversNative = false, _hand = false, _pointerVisible = true;
};

}
