/*
 * Shows the wins of a spin above the reels. play() takes a result and either lights the scatters
 * or runs a script that shows all wins together and then one by one, until the next spin stops it.
 * Each winning cell has a container, into which showCells puts an animated symbol while the reel's
 * own is hidden; clearEffects takes the symbols out again and keeps them as spares. Wilds that
 * stay are held apart in _wilds, so clearing the other effects leaves them in place.
 */
#include "views/scene/contexts/casino/slots/games/ReelsEffectContext.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"
#include "definition/MachineNames.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Filter.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/SlotContext.h"
#include "views/scene/contexts/casino/slots/games/SlotLayout.h"
#include "views/scene/display/actions/BaseAction.h"
#include "views/scene/effects/viproom/IconEffect.h"

namespace dunmire {

namespace {

constexpr int RUNS = 2; ///< repetitions of a symbol's animation in each win
constexpr double WILD_SECONDS = 3, USUAL_SECONDS = 2;
constexpr Color GLOW = 0xE6FF00;

const PayTableData& payTable() { return Qel::gameManager().slotSetting()->payTable(); }

// Gives null where the data has no such row; callers then leave the effect out.
Ref<DisplayObject> build(const char* table, const std::string& row) {
    if (!Qel::hasDataRow(table, row)) return {};
    return Qel::uiManager()->createInstance(table, row);
}

void start(DisplayObject& symbol) {
    if (auto* clip = dynamic_cast<Clip*>(&symbol)) {
        // A spare clip comes back at the frame where it was left, so it is rewound.
        clip->setCurrentFrame(0);
        clip->play();
        Qel::scheduler().add(clip);
    } else {
        Qel::uiManager()->startActionBuilder(symbol);
    }
}

/// The cells of several wins, each once.
std::vector<int> cellsOf(const SpinResult::Wins& wins) {
    // Cells keep the order in which they first appear: wins {0, 1, 2} and {0, 6, 2} give 0, 1, 2,
    // 6.
    std::vector<int> cells;
    for (const auto& win : wins) {
        for (int cell : win->winLine) {
            if (std::ranges::find(cells, cell) == cells.end()) cells.push_back(cell);
        }
    }
    return cells;
}

}

ReelsEffectContext::ReelsEffectContext(SlotContext& slotContext)
    : Context("ui_slot_common", "reels_effect"), _machine(slotContext), _showing(Qel::scheduler()) {}

void ReelsEffectContext::onCreated() {
    if (!root()) return;
    root()->setPosition(0, 0);
    root()->setMask({});
}

void ReelsEffectContext::onOpened() {
    shown.on(_machine, SlotEvent::SPIN, [this](Event&) { stop(); });
}

void ReelsEffectContext::close(const Value& args) {
    // Comes before closing because, in free spins, stop() may still add wilds to root().
    stop();
    Context::close(args);
}

// Spare symbols lie in no container, so they are disposed of one by one, apart from the
// containers.
void ReelsEffectContext::dispose(const Value& args) {
    Context::dispose(args);
    closeWildSymbol();
    for (const auto& [name, symbols] : std::exchange(_symbols, {})) {
        for (const auto& symbol : symbols) Qel::uiManager()->disposeInstance(symbol);
    }
    for (const auto& [key, container] : std::exchange(_containers, {})) container->dispose();
}

// --- wins

void ReelsEffectContext::play(Ref<SpinResult> spinResult) {
    // The script has to end first, or it could go on showing old wins with the new result. Without
    // a result or wins, play() just clears. The type of the first win decides for all: scatters
    // stay lit without a script until the next play() or stop().
    _showing.end();
    clearEffects();
    _result = std::move(spinResult);
    if (!_result || _result->bingos().empty()) return;
    const int first = _result->bingos().front()->type;
    if (first == BingoData::TYPE_SCATTER) {
        for (int cell : _result->bingos().front()->winLine)
            showScatterSymbolEffect(cell, payTable().scatterId(), true);
    } else if (first >= BingoData::TYPE_LINE && first <= BingoData::TYPE_VIPJP) {
        _showing.run(showWins());
    }
}

// Needs at least one win, which play() has checked. With two wins it shows both together, then the
// first, the second, the first and so on, with a pause of 0.6 seconds after each. If the first win
// is of TYPE_VIPJP, the round with all wins is left out.
Script ReelsEffectContext::showWins() {
    const SpinResult::Wins wins = _result->bingos();
    if (wins.front()->type != BingoData::TYPE_VIPJP) {
        co_await seconds(showCells(cellsOf(wins)));
        clearEffects();
    }
    for (size_t i = 0;; i = (i + 1) % wins.size()) {
        co_await seconds(showCells(wins[i]->winLine));
        clearEffects();
        co_await seconds(0.6);
    }
}

// Returns how long the win should stay. A wild or a pulse overwrites the time found so far, while
// any other effect sets it only if there is none yet: a clip of 1.2 seconds gives 2.4, and a wild
// after it makes that 3. If no cell gives a time, the result is USUAL_SECONDS.
double ReelsEffectContext::showCells(const std::vector<int>& cells) {
    IconFramesContext* frames = _machine.frameContext();
    if (frames->root()) frames->root()->setFilter(make<GlowFilter>(GLOW));
    double time = 0;
    for (int cell : cells) {
        _machine.reelsContext()->hideSymbol(cell);
        // a column full of wilds is one large picture, which stays when the other effects end
        if (isWildColumn(cell % IconFramesContext::COLUMNS)) {
            // Placed once per column, from its top cell.
            if (cell < IconFramesContext::COLUMNS) keepWild(cell, true);
            continue;
        }
        Sprite* container = getIconEffectContainer(cell);
        Ref<DisplayObject> effect = container ? getSymbolEffect(icon(cell)) : nullptr;
        if (!effect) continue;
        // clearEffects took the container off the root, so it is added anew for each win.
        root()->add(container);
        container->add(effect);
        auto* pulse = dynamic_cast<viproom::IconEffect*>(effect.get());
        if (pulse) frames->showFrame(cell);
        if (isWild(cell)) {
            time = WILD_SECONDS;
            if (pulse) pulse->close();
        } else if (pulse) {
            time = pulse->delayTime;
        } else if (time == 0) {
            auto* clip = dynamic_cast<Clip*>(effect.get());
            time = RUNS * (clip ? clip->seconds() : Qel::uiManager()->getActionTime(*effect));
        }
    }
    return time > 0 ? time : USUAL_SECONDS;
}

// A cell outside the window, or a missing result, gives icon 0.
int ReelsEffectContext::icon(int cell) const {
    const auto window = _result ? _result->reels() : std::vector<int>();
    return cell >= 0 && size_t(cell) < window.size() ? window[size_t(cell)] : 0;
}

bool ReelsEffectContext::isWild(int cell) const {
    const int wild = payTable().wildId();
    // A wild id of 0 means that the machine has no wild; without the first test, icons whose
    // symbol is 0 would then pass for wilds.
    return wild && payTable().symbolOfIcon(icon(cell)) == wild;
}

bool ReelsEffectContext::isWildColumn(int column) const {
    for (int row = 0; row < IconFramesContext::ROWS; ++row) {
        if (!isWild(column + row * IconFramesContext::COLUMNS)) return false;
    }
    return true;
}

// Takes a spare of that name before building a new one, and hands the effect over already running.
// The result is null if the symbol can't be built.
Ref<DisplayObject> ReelsEffectContext::getSymbolEffect(int iconId) {
    const std::string name = names::symbolClip(iconId);
    Ref<DisplayObject> symbol;
    if (auto& spare = _symbols[name]; !spare.empty()) {
        symbol = spare.back();
        spare.pop_back();
    } else {
        symbol = build(slotTable(name).c_str(), name);
        if (!symbol) return {};
        // clearEffects files spares by this name, so it has to match the key used above.
        symbol->setName(name);
    }
    // A clip with fewer than two frames has nothing to play, so an IconEffect made from it takes
    // its place.
    if (auto* clip = dynamic_cast<Clip*>(symbol.get()); clip && clip->frameCount() < 2) {
        auto pulse = make<viproom::IconEffect>(*clip);
        Qel::uiManager()->disposeInstance(symbol);
        pulse->play();
        return pulse;
    }
    start(*symbol);
    return symbol;
}

Sprite* ReelsEffectContext::getIconEffectContainer(int index) {
    DisplayObject* symbol = _machine.reelsContext()->getReelSymbol(index);
    // The machine count goes into the hundreds: cell 7 with 4 machines has key 407. Keys stay
    // distinct as long as cells are below 100. The position is worked out once, when the container
    // is made.
    if (!symbol || !root()) return nullptr;
    // another number of machines moves all cells, so each number has its own containers
    auto& container = _containers[index + 100 * _machine.slotCount()];
    if (!container) {
        container = make<Sprite>();
        container->setTouchable(false);
        container->setPosition(root()->globalToLocal(symbol->localToGlobal({0, 0})));
    }
    return container.get();
}

void ReelsEffectContext::clearEffects() {
    IconFramesContext* frames = _machine.frameContext();
    frames->hideAllFrame();
    if (frames->root()) frames->root()->setFilter({});
    for (const auto& [key, container] : _containers) {
        container->removeFromParent();
        while (container->childCount() > 0) {
            // This reference keeps the effect alive while it is taken out of its container, so
            // that it can still be stored as a spare.
            Ref<DisplayObject> effect(container->child(size_t(0)));
            Qel::uiManager()->closeInstance(*effect);
            if (effect->name().starts_with("reelSymbol"))
                _symbols[effect->name()].push_back(effect);
            else
                effect->dispose();
        }
    }
    // Brings back the reel symbols that showCells hid.
    _machine.reelsContext()->showAllSymbol();
}

void ReelsEffectContext::stop() {
    // in free spins the winning wilds stay in sight over the turning reels
    if (_machine.isFreeSpin())
        keepWinningWilds();
    else
        closeWildSymbol();
    _showing.end();
    clearEffects();
    // Dropped last, because keepWinningWilds reads the wins and icons from it.
    _result = nullptr;
}

// --- scatters

void ReelsEffectContext::showScatterSymbolEffect(int index, int symbolId, bool isPlay) {
    if (!Qel::hasDataRow("ui_slot", "scatterSymbolEffect")) return;
    Sprite* container = getIconEffectContainer(index);
    if (!container) return;
    // Put at the bottom of the layer, so that effects already there stay in front.
    root()->insert(0, container);
    if (auto action = Qel::uiManager()->createInstance<BaseAction>("ui_slot", "scatterSymbolEffect")) {
        // This name doesn't begin with "reelSymbol", so clearEffects disposes of the action and
        // doesn't keep it as a spare.
        action->setName("actionEffect");
        container->add(action);
        action->start();
    }
    Ref<DisplayObject> effect = getSymbolEffect(symbolId);
    if (!effect) return;
    container->add(effect);
    // getSymbolEffect has already started the symbol, so a still one must be stopped again.
    if (isPlay) return;
    if (auto* pulse = dynamic_cast<viproom::IconEffect*>(effect.get()))
        pulse->close();
    else
        Qel::uiManager()->stopActionBuilder(*effect);
}

// --- wilds that stay

void ReelsEffectContext::keepWild(int cell, bool isBig) {
    auto same = [&](const Wild& wild) { return wild.isBig && wild.cell == cell; };
    // showWins comes back to the same wins again and again, and without this test each pass would
    // lay another large picture on the column.
    if (isBig && std::ranges::any_of(_wilds, same)) return;
    DisplayObject* symbol = _machine.reelsContext()->getReelSymbol(cell);
    Ref<DisplayObject> clip =
        build("ui_slot_common", (isBig ? names::columnClip : names::symbolClip)(payTable().wildId()));
    if (!symbol || !clip || !root()) return;
    clip->setPosition(root()->globalToLocal(symbol->localToGlobal({0, 0})));
    root()->add(clip);
    start(*clip);
    _wilds.push_back({cell, isBig, clip});
}

void ReelsEffectContext::keepWinningWilds() {
    if (!_result) return;
    std::vector<int> wilds;
    for (int cell : cellsOf(_result->bingos())) {
        if (isWild(cell)) wilds.push_back(cell);
    }
    auto has = [&](int cell) { return std::ranges::find(wilds, cell) != wilds.end(); };
    // With 5 columns, wilds in cells 1, 6 and 11 fill column 1: cell 1 brings the large picture,
    // and 6 and 11 add nothing. With wilds in 1 and 6 alone, each gets a small picture.
    for (int cell : wilds) {
        const int column = cell % IconFramesContext::COLUMNS;
        const bool isWhole = has(column) && has(column + IconFramesContext::COLUMNS) &&
                             has(column + 2 * IconFramesContext::COLUMNS);
        if (!isWhole)
            keepWild(cell, false);
        else if (cell < IconFramesContext::COLUMNS)
            keepWild(cell, true);
    }
}

// The list is emptied as well, so that keepWild can place a large picture on the same column
// again.
void ReelsEffectContext::closeWildSymbol() {
    for (const Wild& wild : std::exchange(_wilds, {})) Qel::uiManager()->disposeInstance(wild.clip);
}

}
