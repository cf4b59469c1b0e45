#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

namespace dunmire {

/// In free spins wilds multiply wins, by one more with each spin. The factor is written into the machine's
/// settings, from which wins are calculated, and onto the symbols.
class HauntedDollEffect : public ThemeEffect {
    int wildId() const { return Qel::helperSetting().payTable().wildId(); }

    /// The listeners stay when a bonus game closes the machine in the middle of free spins, because the factor
    /// keeps growing after the game.
    void onCreated() override {
        ThemeEffect::onCreated();
        EventDispatcher& bus = Qel::eventBus();
        alive.on(bus, SlotEvent::ENTER_LUCKY_SPIN, [this](Event&) { setTimes(1, true); });
        alive.on(bus, SlotEvent::ROLL_COMPLETE, [this](Event&) {
            if (_isCounting) setTimes(_times + 1, true);
        });
        alive.on(bus, SlotEvent::END_LUCKY_SPIN, [this](Event&) { setTimes(1, false); });
    }
    void onOpened() override {
        ThemeEffect::onOpened();
        if (!slotGame()) return;
        slotGame()->reelsContext()->enableChangeEvent(true);
        shown.on(*slotGame()->reelsContext(), "change", [this](Event& event) { label(event.data()); });
        shown.on(Qel::eventBus(), SlotEvent::CREATE_SYMBOL_EFFECT,
                 [this](Event& event) { label(event.data()); });
        if (!_isCounting) setTimes(1, false);
    }
    void onClosed() override {
        if (slotGame()) slotGame()->reelsContext()->enableChangeEvent(false);
        ThemeEffect::onClosed();
    }

    void setTimes(int times, bool isCounting) {
        _times = times;
        _isCounting = isCounting;
        if (Value factors = payout("multiplier"); factors.isObject())
            factors.set(std::to_string(wildId()), times);
    }

    /// Writes "SCATTER" or "WILD" onto a symbol, or hides its text, because reels use their symbols again for
    /// other ids.
    void label(const Value& data) {
        auto* symbol = dynamic_cast<Sprite*>(data["symbol"].handle<DisplayObject>());
        if (!symbol) return;
        const int id = data.get<int>("symbolId");
        const bool isWild = id == wildId(), isScatter = id == Qel::helperSetting().payTable().scatterId();
        auto* text = symbol->child<TextField>("scatterText");
        if (text) text->setVisible(isWild || isScatter);
        if (!isWild && !isScatter) return;
        if (!text) text = dynamic_cast<TextField*>(add("scatterText", *symbol).get());
        if (!text) return;
        text->setY(isWild ? 10 : 50);
        text->setHeight(isWild ? 86 : 46); // the text ends above the symbol's rim
        TextFormat format = text->format();
        format.size = isWild ? 28 : 22;
        text->setFormat(format);
        text->setText(isScatter ? "SCATTER" : _times == 1 ? "WILD" : fmt::format("{}X\nWILD", _times));
    }

    int _times = 1;
    bool _isCounting = false;
};

template Ref<Object> makeTheme<HauntedDollEffect>(const Value&);

}
