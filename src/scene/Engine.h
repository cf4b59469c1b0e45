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

/// The display engine: two stages in a window, the clocks, the fonts, and the main loop that drives them.
///
///     auto platform = Platform::desktop();
///     if (!platform) return fail(platform.error());
///     Engine engine(*platform);
///     engine.stage().add<Image>(texture);
///     engine.run();
///
/// Only one engine exists at a time; display objects get it from Engine::current().
class Engine : public EventDispatcher {
public:
    explicit Engine(Platform& platform, float width = 960, float height = 640);
    ~Engine() override;
    static Engine& current();
    static bool exists();

    Platform& platform() { return _platform; }
    Scheduler& scheduler() { return _scheduler; } ///< stands still while the engine is stopped
    Timers& timers() { return _timers; }          ///< go on while the engine is stopped
    Stage& stage() { return *_stage; }
    /// The upper stage, in window pixels, for the developer console and alerts.
    Stage& nativeStage() { return *_nativeStage; }
    Fonts& fonts() { return *_fonts; }

    /// Stops the display's clock, and drawing too if suspendRendering is set.
    void stop(bool suspendRendering = false);
    void start();
    bool running() const { return _running; }

    /// One step of the main loop with the given seconds: input, network, timers, then a frame. Tests call it.
    void turn(double seconds);
    /// Steps of 1/60 s without drawing, for tests.
    void advance(double seconds);
    /// Runs the main loop until the program exits.
    void run();
    /// The highest frame rate; 0 leaves it to the display.
    void setFrameRate(int framesPerSecond) { _frameRate = framesPerSecond; }
    /// Set by the game: returns true if animations need the full frame rate even without input. Called in every
    /// frame.
    std::function<bool()> isLively;
    /// True after ten seconds without input, downloads or isLively(); then 30 frames a second are enough.
    bool isCalm() const { return _calmSeconds >= 10; }

    /// Draws the stages in their present state.
    void render();
    /// Draws the stages and returns the window's pixels; empty without a window.
    Bitmap screenshot();
    Painter* painter() { return _painter.get(); } ///< null without a window
    /// Shows the system's mouse pointer; games that draw their own pointer hide it.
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
    /// Seconds of the current frame that answer() has already passed to the platform and the timers
    double _answered = 0;
    bool _running = true, _rendering = true;
    float _windowWidth = 0, _windowHeight = 0;
    std::map<int, bool> _onNative; ///< pressed pointers; true if the touch began on the native stage
    bool _hoversNative = false, _hand = false, _pointerVisible = true;
};

}
