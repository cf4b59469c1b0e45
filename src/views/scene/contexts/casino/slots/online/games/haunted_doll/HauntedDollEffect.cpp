#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "scene/Text.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"
#include "views/scene/display/slot/Reel.h"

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
        auto onSymbol = [this](Event& event) {
            label(event.data()["symbol"].handle<DisplayObject>(), event.data().get<int>("symbolId"));
        };
        shown.on(*slotGame()->reelsContext(), "change", onSymbol);
        shown.on(Qel::eventBus(), SlotEvent::CREATE_SYMBOL_EFFECT, onSymbol);
        if (!_isCounting) setTimes(1, false);
        labelAll();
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

    /// Labels the symbols that have been on the reels since before the machine opened.
    void labelAll() {
        const ReelsContext& reels = *slotGame()->reelsContext();
        const auto columns = reels.getCurrentReelSymbols();
        for (size_t column = 0; column < columns.size(); ++column) {
            for (size_t row = 0; row < columns[column].size(); ++row)
                label(reels.reel(int(column) + 1)->getSymbolInstance(int(row)), columns[column][row]);
        }
    }

    /// Writes "SCATTER" or "WILD" onto a symbol, or hides its text, because reels use their symbols again for
    /// other ids.
    void label(DisplayObject* of, int id) {
        auto* symbol = dynamic_cast<Sprite*>(of);
        if (!symbol) return;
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
