/*
 * Runs the reel along the x axis with its own symbol table, and writes the generator's draws and
 * the cell lookups to the console. Filling waits for two calls of init(), one of which comes from
 * the stage.
 */
#include "views/scene/display/slot/ReelHorizontal.h"

#include "GameManager.h"
#include "Qel.h"
#include "base/Json.h"
#include "datas/SlotSetting.h"
#include "datas/SymbolConfig.h"
#include "orvo/engine/debug/Console.h"
#include "scene/Clip.h"

namespace dunmire {

namespace {

template <typename T>
Value list(const std::vector<T>& items) {
    return Value::list(std::vector<Value>(items.begin(), items.end()));
}

}

ReelHorizontal::ReelHorizontal() {
    // The feed calls this only when it has a symbol table, which init() took from _symbols.
    feed().onGenerated = [this] {
        Console::println(fmt::format("reelIndex:{}", reelIndex()));
        Console::println("symbolConfig:" + toJson(Value::object({{"height", list(_symbols->height())},
                                                                 {"nextSymbol", list(_symbols->nextSymbol())},
                                                                 {"spacing", _symbols->spacing()}})));
    };
}

ReelHorizontal::~ReelHorizontal() = default;

// Must come before the second init(), which hands on a plain pointer; this reference keeps the
// table alive.
void ReelHorizontal::setSymbolConfig(Ref<SymbolConfig> symbols) { _symbols = std::move(symbols); }

void ReelHorizontal::init() {
    // Either call may come first, and later ones do nothing.
    if (++_inits == 2) initialize(Qel::gameManager().slotSetting(), _symbols.get());
}

Clip* ReelHorizontal::clipOf(DisplayObject& cell) const {
    Clip* clip = Reel::clipOf(cell);
    Console::println("Symbol Name = " + cell.name());
    if (clip) Console::println("Symbol Name = " + clip->name());
    return clip;
}

const Class& ReelHorizontal::staticType() {
    static const Class type("views.scene.display.slot.ReelHorizontal", &Reel::staticType());
    return type;
}

}
