#include "scene/Engine.h"

#include "base/Guard.h"
#include "scene/AlertBox.h"
#include "scene/Painter.h"
#include "scene/Statistics.h"

#include <chrono>
#include <thread>

namespace dunmire {

namespace {

Engine* theEngine = nullptr;

/// The largest rectangle with the stage's proportions, centred in the window.
Rect fitted(const Stage& stage, float width, float height) {
    float scale = std::min(width / stage.stageWidth(), height / stage.stageHeight());
    Rect port{0, 0, stage.stageWidth() * scale, stage.stageHeight() * scale};
    port.x = std::round((width - port.width) / 2);
    port.y = std::round((height - port.height) / 2);
    return port;
}

}

Engine& Engine::current() { return *theEngine; }
bool Engine::exists() { return theEngine != nullptr; }

Engine::Engine(Platform& platform, float width, float height)
    : _platform(platform), _fonts(std::make_unique<Fonts>()), _stage(make<Stage>(width, height)) {
    theEngine = this;
    if (platform.window->hasGl()) _painter = std::make_unique<Painter>();
    _windowWidth = float(platform.window->width());
    _windowHeight = float(platform.window->height());
    _nativeStage = make<Stage>(_windowWidth, _windowHeight);
    _stage->setViewPort(fitted(*_stage, _windowWidth, _windowHeight));
}

Engine::~Engine() {
    _scheduler.purge();
    _statistics = nullptr;
    _alert = nullptr;
    _stage->dispose();
    _nativeStage->dispose();
    _stage = _nativeStage = nullptr;
    theEngine = nullptr;
}

void Engine::stop(bool suspendRendering) {
    _running = false;
    _rendering = !suspendRendering;
}

void Engine::start() { _running = _rendering = true; }

// --- input

void Engine::resize(float width, float height) {
    // only update the view port if it is the default one; the game may have set another
    if (_stage->viewPort() == fitted(*_stage, _windowWidth, _windowHeight))
        _stage->setViewPort(fitted(*_stage, width, height));
    _windowWidth = width;
    _windowHeight = height;
    _nativeStage->setStageSize(width, height);
    _nativeStage->setViewPort({0, 0, width, height});
    _nativeStage->dispatch(SceneEvent::RESIZE);
    _stage->dispatch(SceneEvent::RESIZE);
}

void Engine::handle(const Input& input) {
    using Kind = Input::Kind;
    using Phase = TouchEvent::Phase;
    auto touch = [&](Phase phase) {
        Point window{input.x, input.y};
        // objects on the native stage cover the game's stage
        Stage& native = *_nativeStage;
        DisplayObject* onNative = native.hitTest(window);
        bool above = onNative && onNative != &native;
        if (phase == Phase::began) _onNative[input.pointer] = above;
        if (phase == Phase::moved || phase == Phase::ended) above = _onNative[input.pointer];
        if (phase == Phase::ended) _onNative.erase(input.pointer);
        if (phase == Phase::hover && above != _hoversNative) {
            (_hoversNative ? *_nativeStage : *_stage).cancelTouch(0);
            _hoversNative = above;
        }
        if (above) return native.touch({phase, window, input.pointer, input.pressure});
        Point onStage = _stage->view().flat() ? Point{} : _stage->view().inverse().apply(window);
        _stage->touch({phase, onStage, input.pointer, input.pressure});
    };
    auto key = [&](const char* type, int code) {
        for (Stage* stage : {_nativeStage.get(), _stage.get()}) {
            KeyEvent event(type, code, input.shift, input.control, input.alt);
            stage->dispatch(event);
            if (event.prevented()) return true;
        }
        return false;
    };

    switch (input.kind) {
    case Kind::down: return touch(Phase::began);
    case Kind::move: return touch(Phase::moved);
    case Kind::up: return touch(Phase::ended);
    case Kind::hover: return touch(Phase::hover);
    case Kind::leave:
        _onNative.erase(input.pointer);
        _nativeStage->cancelTouch(input.pointer);
        return _stage->cancelTouch(input.pointer);
    case Kind::wheel:
        if (Ref<DisplayObject> under = (_hoversNative ? _nativeStage : _stage)->hovered())
            under->dispatch(SceneEvent::WHEEL, input.dy, true);
        return;
    case Kind::keyDown: key(SceneEvent::KEY_DOWN, input.key); return;
    case Kind::keyUp: key(SceneEvent::KEY_UP, input.key); return;
    case Kind::text:
        _nativeStage->dispatch(SceneEvent::TEXT, input.text);
        return _stage->dispatch(SceneEvent::TEXT, input.text);
    case Kind::back:
        if (!key(SceneEvent::KEY_DOWN, KeyEvent::BACK)) _platform.device->exit();
        return;
    case Kind::resize: return resize(input.x, input.y);
    case Kind::activate: return dispatch(SceneEvent::ACTIVATE);
    case Kind::deactivate: return dispatch(SceneEvent::DEACTIVATE);
    case Kind::graphicsLost:
        if (_painter) _painter->restore();
        _fonts->drawAnew();
        return;
    case Kind::quit: return _platform.device->exit();
    }
}

void Engine::setPointerVisible(bool visible) {
    _pointerVisible = visible;
    _platform.window->setCursor(visible, _hand);
}

/// Shows the hand cursor if the object under the mouse, or an ancestor of it, has useHandCursor set.
void Engine::updatePointer() {
    bool hand = false;
    const DisplayObject* under = (_hoversNative ? _nativeStage : _stage)->hovered();
    for (; under && !hand; under = under->parent()) hand = under->useHandCursor();
    if (hand == _hand) return;
    _hand = hand;
    _platform.window->setCursor(_pointerVisible, _hand);
}

void Engine::setStatisticsVisible(bool visible) {
    if (visible == statisticsVisible()) return;
    if (visible) {
        _statistics = make<Statistics>(*this);
        _nativeStage->add(_statistics);
    } else {
        _statistics->dispose();
        _statistics = nullptr;
    }
}

/// Shows the platform's current alert as the topmost child of the native stage.
void Engine::updateAlert() {
    const Alert* alert = _platform.alerts->current();
    if (_alert && (!alert || alert->number != _alert->number())) {
        _alert->dispose();
        _alert = nullptr;
    }
    if (alert && !_alert) _alert = make<AlertBox>(*_platform.alerts, *_nativeStage);
    if (_alert && _nativeStage->child(_nativeStage->childCount() - 1) != _alert.get())
        _nativeStage->add(_alert);
}

// --- the loop

void Engine::turn(double seconds) { turn(seconds, seconds, true); }

void Engine::turn(double seconds, double shownSeconds, bool draw) {
    // guarded, so that an exception in every frame stops neither the other callbacks nor the drawing
    const std::vector<Input> inputs = _platform.window->poll();
    for (const Input& input : inputs) guarded([&] { handle(input); });
    updatePointer();
    answer(std::max(0.0, seconds - std::exchange(_answered, 0)));
    guarded([&] { _nativeStage->dispatch(SceneEvent::FRAME, seconds); });
    if (_running) {
        _scheduler.advance(shownSeconds);
        guarded([&] { _stage->dispatch(SceneEvent::FRAME, shownSeconds); });
    }
    updateAlert();
    const bool isLively =
        !inputs.empty() || _platform.http->running() > 0 || (this->isLively && this->isLively());
    _calmSeconds = isLively ? 0 : _calmSeconds + seconds;
    guarded([&] { dispatch(SceneEvent::RENDER); });
    if (draw && _rendering) render();
}

void Engine::answer(double seconds) {
    _platform.poll(seconds * 1000);
    _timers.advance(seconds * 1000);
}

void Engine::advance(double seconds) {
    constexpr double frame = 1.0 / 60;
    for (; seconds > 1e-9; seconds -= frame) turn(std::min(seconds, frame), std::min(seconds, frame), false);
}

/// Seconds on a clock that never goes back and includes the device's sleep, so that timers notice a night.
static double clockSeconds() {
#ifdef CLOCK_BOOTTIME
    timespec time{};
    if (clock_gettime(CLOCK_BOOTTIME, &time) == 0) return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
#endif
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void Engine::run() {
    using Seconds = std::chrono::duration<double>;
    double begun = clockSeconds();
    const auto sinceBegun = [&begun] { return clockSeconds() - begun; };
    const auto loading = [this] { return _platform.http->running() > 0 || _timers.untilNext() <= 1; };
    while (!_platform.device->exiting()) {
        const double now = clockSeconds(), seconds = now - begun;
        begun = now;
        // After a long frame the display's clock advances by 0.25 s at most, so that animations don't jump. An
        // exception costs the rest of its frame, not the game.
        guarded([&] { turn(seconds, std::min(seconds, 0.25), true); });

        // the display's refresh limits the frame rate; if nothing is drawn, 60 frames a second are enough
        bool paced = _painter && _rendering;
        double least = _frameRate > 0 ? 1.0 / _frameRate : paced ? 1.0 / 250 : 1.0 / 60;
        // 30 frames a second; slightly less than 1/30 s, or a 60 Hz display would show some frames for three
        // refreshes instead of two
        if (isCalm()) least = std::max(least, 0.030);
        // Answers are handled as they come, since one small file often requests the next: at one step per
        // frame, a hundred files would take seconds. The limit of 5 ms keeps a slow server from delaying the
        // next frame.
        const double until = std::max(least, sinceBegun() + 0.005);
        for (bool quiet = false; loading() && !quiet && sinceBegun() < until && !_platform.device->exiting();) {
            const double asked = sinceBegun();
            _platform.http->wait(1);
            const double now = sinceBegun(), fresh = now - _answered;
            _answered += fresh;
            guarded([&] { answer(fresh); });
            quiet = now - asked >= 0.001 && _timers.untilNext() > 1;
        }
        double left = least - sinceBegun();
        if (left > 0) std::this_thread::sleep_for(Seconds(left));
    }
}

void Engine::render() {
    if (!_painter) return;
    Stage* stages[] = {_stage.get(), _nativeStage.get()};
    _painter->frame(_platform.window->width(), _platform.window->height(), stages);
    _platform.window->present();
}

Bitmap Engine::screenshot() {
    if (!_painter) return {};
    Stage* stages[] = {_stage.get(), _nativeStage.get()};
    int width = _platform.window->width(), height = _platform.window->height();
    _painter->frame(width, height, stages);
    return _painter->read(nullptr, width, height);
}

}
