/*
 * Counts frames and their seconds from the stage's frame event and rewrites the text about twice a
 * second. Drawing figures are added only while the engine has a painter. The listener set in the
 * constructor is removed again in `dispose`.
 */
#include "scene/Statistics.h"

#include "scene/Engine.h"
#include "scene/Painter.h"

namespace dunmire {

namespace {

constexpr const char* NOTHING_YET = "...\n\n\n\n";

}

Statistics::Statistics(Engine& engine)
    : _engine(engine), _text(([this]() -> TextField& {
          // Added before the text, so it lies behind it and is `child(0)`, which `stage_onFrame`
          // casts to Quad and resizes.
          add<Quad>(1.f, 1.f, 0u).setAlpha(0.6f);
          TextFormat format{
              .size = 12, .color = 0xFFFFFF, .horizontal = Align::start, .vertical = Align::start};
          return add<TextField>(200.f, 80.f, NOTHING_YET, format);
      })()) {
    setTouchable(false);
    // the text must be large enough to be read on a phone
    setScale(std::max(1.f, engine.nativeStage().stageHeight() / 640));
    _text.setPosition(4, 2);
    engine.nativeStage().on(SceneEvent::FRAME, this, &Statistics::stage_onFrame);
}

void Statistics::dispose() {
    _engine.nativeStage().off(SceneEvent::FRAME, this, &Statistics::stage_onFrame);
    Sprite::dispose();
}

void Statistics::stage_onFrame(Event& event) {
    ++_frames;
    _seconds += event.data().number();
    // An average over at least half a second keeps the number readable: 30 frames in 0.5 seconds
    // show as 60.
    if (_seconds < 0.5) return;
    std::string text = fmt::format("{:.0f} frames a second", _frames / _seconds);
    if (Painter* painter = _engine.painter()) {
        const auto& drawn = painter->statistics();
        text += fmt::format("\n{} draw calls, {} quads\n{} pictures, {} filters", drawn.drawCalls, drawn.quads,
                            drawn.textures, drawn.filters);
    }
    text += fmt::format("\n{} on the clock", _engine.scheduler().size());
    _text.setText(text);
    _frames = 0;
    _seconds = 0;

    Rect written = _text.textBounds();
    static_cast<Quad*>(child(0))->resize(written.right() + 10, written.bottom() + 6);
}

}
