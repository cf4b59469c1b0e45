#include "Qel.h"
#include "SoundManager.h"
#include "base/Loose.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/contexts/casino/slots/quest/games/SlotGameController.h"

namespace dunmire {

/// In free spins a tall wild walks over the reels, one reel to the right with each spin.
class OzEffect : public ThemeEffect {
    void open(const Value& args) override {
        // read the free spins of an earlier visit only once, because the screen opens again after each bonus
        // game
        if (std::exchange(_isNew, false)) _played = toInt32(promisedBefore(args));
        ThemeEffect::open(args);
    }
    void onOpened() override {
        ThemeEffect::onOpened();
        EventDispatcher& bus = Qel::eventBus();
        shown.on(bus, SlotEvent::LUCKY_SPIN_START_UI_OPEN,
                 [](Event&) { Qel::soundManager().play("zombie3_feature"); });
        shown.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { begin(); });
    }
    void onDisposed() override {
        _walk.end();
        drop();
        ThemeEffect::onDisposed();
    }

    void showPanel(double alpha) {
        auto* panel = slotGame()->root()->child<Sprite>("multipleGroup");
        if (!panel) return;
        panel->setVisible(true);
        panel->setAlpha(float(1 - alpha));
        _panel.tween(panel, {{"alpha", alpha}}, {.seconds = 1});
    }
    void writeFactor(int factor) {
        auto* panel = slotGame()->root()->child<Sprite>("multipleGroup");
        if (auto* text = panel ? panel->child<TextField>("multipleText") : nullptr)
            text->setText(std::to_string(factor));
    }

    void begin() {
        if (!slotGame()) return;
        _walk.end();
        _result = {};
        slotGame()->slotGameController().hideUI();
        showPanel(1);
        writeFactor(std::exchange(_played, 0) + 1);
        EventDispatcher& bus = Qel::eventBus();
        _walk.on(bus, SlotEvent::SPIN_RESULT, [this](Event& event) {
            _result = Ref(event.data().handle<SpinResult>());
            step();
        });
        _walk.on(bus, SlotEvent::ROLL_COMPLETE, [this](Event&) {
            if (_result) writeFactor(toInt32(_result->args2()) + 1);
        });
        _walk.on(bus, SlotEvent::END_LUCKY_SPIN, [this](Event&) { end(); });
    }

    void step() {
        if (!slotGame()->isScatter()) return; // in lucky spins no reel is wild
        ReelsContext& reels = *slotGame()->reelsContext();
        if (!_wild) {
            _wild = Qel::uiManager()->createInstance<Clip>("ui_slot", "giantWild");
            Qel::scheduler().add(_wild.get());
            const DisplayObject* symbol = reels.getReelSymbol(wildColumn());
            const float left = symbol ? symbol->bounds(reels.root()).x : 0;
            _wild->setPosition(left - _wild->width(), -10);
            reels.root()->add(_wild);
        }
        _walk.tween(_wild.get(), {{"x", _wild->x() + 105}}, {.seconds = 0.5, .ease = ease::in, .delay = 0.1});
    }

    /// The first reel that is full of wilds, from 0. If there is none, -1, which stands for the last reel.
    int wildColumn() const {
        SlotSetting& machine = Qel::helperSetting();
        const std::vector<int> window = _result->reels();
        const size_t columns = size_t(machine.cols());
        for (size_t column = 0; column < columns; ++column) {
            bool isFull = window.size() >= 3 * columns;
            for (size_t row = 0; isFull && row < 3; ++row)
                isFull = window[column + row * columns] == machine.payTable().wildId();
            if (isFull) return int(column);
        }
        return -1;
    }

    void end() {
        Qel::soundManager().play("zombie3_feature");
        _walk.end();
        if (_wild) shown.tween(_wild.get(), {{"alpha", 0}}, {.seconds = 1, .onComplete = [this] { drop(); }});
        if (!slotGame()) return;
        slotGame()->slotGameController().showUI();
        showPanel(0);
    }
    void drop() {
        if (auto wild = std::exchange(_wild, {})) Qel::uiManager()->disposeInstance(wild);
    }

    Ref<SpinResult> _result;
    bool _isNew = true;
    int _played = 0; ///< free spins played in an earlier visit; each has raised the factor
    Ref<Clip> _wild;
    /// _walk ends with the free spins, _panel holds fades that go on after them.
    Scope _walk{Qel::scheduler()}, _panel{Qel::scheduler()};
};

template Ref<Object> makeTheme<OzEffect>(const Value&);

}
