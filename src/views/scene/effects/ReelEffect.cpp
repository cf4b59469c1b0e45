/*
 * Plays the wins of one spin result as a loop on the reels. initialize() picks the wins and must
 * come before play(), which starts cycle() in _showing. For each win, show() raises frame, line
 * and clips, and clear() takes the clips off again and brings back the symbols that placeClips()
 * hid. setStep() counts the shown wins and calls complete() at the last one. Popups and timers
 * live in _ending instead, so they go on after stop(), until the next initialize() or play(), or
 * dispose().
 */
#include "views/scene/effects/ReelEffect.h"

#include "Qel.h"
#include "SoundManager.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "datas/BingoLineData.h"
#include "datas/PayTableData.h"
#include "datas/SymbolConfig.h"
#include "definition/MachineNames.h"
#include "events/SlotEvent.h"
#include "orvo/scene/events/UIEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "views/scene/contexts/ISlotGame.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/LinesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/effects/IconEffect.h"

namespace dunmire {

namespace {

constexpr const char* CLIP = "reelSymbol";

/// The length of a clip in seconds.
double playTime(const DisplayObject& clip) {
    auto* movie = dynamic_cast<const Clip*>(&clip);
    if (!movie) return Qel::uiManager()->getActionTime(clip);
    // A movie with a single frame counts as 0.7 seconds, whatever its own length.
    return movie->frameCount() > 1 ? movie->seconds() : 0.7;
}

void startClip(DisplayObject& clip) {
    auto* movie = dynamic_cast<Clip*>(&clip);
    if (!movie) return Qel::uiManager()->startActionBuilder(clip);
    // Clips are used again, so a movie must be rewound.
    movie->setCurrentFrame(0);
    movie->play();
    Qel::scheduler().add(movie);
}

}

// Remembers whether slotGame was given, not whether one was found, because only a given machine
// receives the events in dispatch().
ReelEffect::ReelEffect(SlotSetting& setting, ISlotGame* slotGame)
    : _slotSetting(&setting), _slotGame(slotGame ? slotGame : Qel::slotGame()), _showing(Qel::scheduler()),
      _ending(Qel::scheduler()), _isDispatchFromSlot(slotGame) {}

ReelEffect::~ReelEffect() = default;

// --- a play

void ReelEffect::initialize(Ref<SpinResult> result, int type, std::function<void()> onComplete) {
    if (_isPlay) stop();
    _ending.end();
    _step = _complete_step = 0;
    _isComplete = false;
    _result = std::move(result);
    _onComplete = std::move(onComplete);
    _bingos = _result->findBingosByType(type);
    if (_bingos.empty()) _bingos = _result->bingos();
}

void ReelEffect::play() {
    _showing.end();
    _ending.end();
    ++_plays;
    _firstOpen = _isPlay = true;
    _isComplete = false;
    _step = 0;
    _complete_step = _bingos.size();
    playEffect();
}

// Leaves _ending and _onComplete alone: a popup or timer that is still running can report the end
// after the reels have stopped.
void ReelEffect::stop() {
    _showing.end();
    ++_plays;
    _complete_step = 0;
    _isPlay = false;
    clear();
    hideFramesAndLines();
}

void ReelEffect::dispose() {
    _showing.end();
    _ending.end();
    ++_plays;
    _isPlay = false;
    _onComplete = nullptr;
    for (const auto& [cell, container] : std::exchange(_containers, {})) container->dispose();
    for (const auto& [name, clips] : std::exchange(_clips, {})) {
        for (const auto& clip : clips) clip->dispose();
    }
    _slotGame = nullptr;
}

void ReelEffect::complete() {
    if (std::exchange(_isComplete, true)) return;
    // Moved out before the call, because the callback may initialize this effect again and set a
    // new one.
    if (auto call = std::exchange(_onComplete, nullptr)) call();
}

void ReelEffect::setStep(size_t step) {
    _step = step;
    if (!_isComplete && _step >= _complete_step) complete();
}

void ReelEffect::playReels() {
    if (_bingos.empty()) return complete();
    _showing.run(cycle());
}

// Each turn waits 0.1 seconds, then twice the time from show(), then 1.5 without frames: a clip of
// 0.7 seconds is visible for 1.4. With three wins the index runs 0, 1, 2, 0, while _step stops at
// 3, so the end is reported only in the first pass.
Script ReelEffect::cycle() {
    for (size_t index = 0;; index = (index + 1) % _bingos.size()) {
        co_await seconds(0.1);
        co_await seconds(2 * show(_bingos[index]));
        clear();
        if (_step < _bingos.size()) {
            // a listener may play something else with this effect, or leave the machine
            Ref<ReelEffect> self(this);
            const unsigned play = _plays;
            setStep(_step + 1);
            // A changed _plays means that the effect was started or stopped meanwhile, and hiding
            // the frames now would hit the new play.
            if (play != _plays) co_return;
        }
        hideFramesAndLines();
        co_await seconds(1.5);
    }
}

double ReelEffect::show(Ref<BingoData> win) {
    dispatch(SlotEvent::SHOW_REEL_EFFECT, win);
    // The win's own symbol decides on frame and line here; placeClips() goes by the symbol of each
    // cell, which may be another one, such as a wild.
    if (toInt32(_slotSetting->payTable().iconId2EffectType()[std::to_string(win->winId)]) != ONLY_PLAY_CLIP) {
        if (frameContext()) frameContext()->showBingoFrame(*win);
        auto* line = dynamic_cast<BingoLineData*>(win.get());
        if (line && lineContext())
            lineContext()->showBingoLine(line->lineIndex,
                                         frameContext() ? frameContext()->frameMask() : nullptr, true);
    }
    return placeClips(*win);
}

void ReelEffect::showAllFrameAndSymbol() {
    // Stops the loop over the wins, which would clear the clips shown here.
    _showing.end();
    if (!frameContext() || _result->bingos().empty()) return showAllFrameAndSymbol_onComplete();
    _showing.run(showAll());
}

Script ReelEffect::showAll() {
    double time = 0;
    for (const Ref<BingoData>& win : _result->bingos()) {
        frameContext()->showFrameByBingoData(*win);
        time = placeClips(*win);
    }
    co_await seconds(time);
    showAllFrameAndSymbol_onComplete();
}

// --- the clips

/// The cell and symbol whose clip is shown for this cell. For a piece of a tall symbol, it is the symbol's top,
/// which may lie above the window.
ReelEffect::Cell ReelEffect::rootOf(int cell) const {
    const std::vector<int> window = _result->reels();
    Cell root{size_t(cell) < window.size() ? window[size_t(cell)] : 0, cell};
    const SymbolConfig* symbols = _slotSetting->symbolConfig();
    if (!symbols) return root;
    auto of = [&](const auto& list) {
        // Symbols count from 1 and the lists from 0. Symbol 0 turns into a huge size_t, fails the
        // check and gives 0.
        return size_t(root.symbol - 1) < list.size() ? int(list[size_t(root.symbol - 1)]) : 0;
    };
    // Climbs row by row until a piece has a height or nothing is above it. With five columns, cell
    // 7 leads to 2 and then to -3, a cell above the window; the number of rows limits the climb.
    for (int pieces = 0; pieces < _slotSetting->rows(); ++pieces) {
        if (size_t(root.symbol - 1) >= symbols->height().size() ||
            symbols->height()[size_t(root.symbol - 1)] > 0)
            break;
        const int above = of(symbols->previousSymbol());
        if (!above) break;
        root = {above, root.index - _slotSetting->cols()};
    }
    return root;
}

/// Shows the clips of a win. Returns for how many seconds the win should be visible.
double ReelEffect::placeClips(const BingoData& win) {
    // A win without a playing clip counts as one second, so cycle() shows it for two.
    double time = 1;
    bool hasWild = false;
    ReelsContext* reels = _slotGame ? _slotGame->reelsContext() : nullptr;
    for (int cell : win.winLine) {
        const Cell root = rootOf(cell);
        DisplayObject* symbol = reels ? reels->getReelSymbol(root.index) : nullptr;
        if (!symbol || !this->root()) continue;
        hasWild = hasWild || (root.symbol && root.symbol == _slotSetting->payTable().wildId());
        symbol->setVisible(false);
        const int type = toInt32(_slotSetting->payTable().iconId2EffectType()[std::to_string(root.symbol)]);
        const bool plays = type == LINE_AND_PLAY_CLIP || type == ONLY_PLAY_CLIP || type == FRAME_AND_PLAY_CLIP;
        // Frames are numbered from 1. The cell itself is meant here, not its root, which may lie
        // above the window.
        if (plays && frameContext()) frameContext()->hideFrame(cell + 1);
        if (!plays && type != DEFAULT_EFFECT && type != ONLY_FRAME && type != FRAME_AND_ROTATION) continue;
        if (auto shown = _containers.find(root.index); shown != _containers.end()) {
            // another piece of the symbol, or another win, has added the clip
            if (plays) time = playTime(*shown->second->child(size_t(0)));
            continue;
        }
        Ref<DisplayObject> clip = createReelClip(root.symbol, plays);
        // The symbol was hidden above and is shown again, as no clip takes its place.
        if (!clip) {
            symbol->setVisible(true);
            continue;
        }
        if (plays) time = playTime(*clip);
        auto container = _containers[root.index] = make<Sprite>();
        container->setTouchable(false);
        // Goes through global coordinates, because the symbol and the container hang in different
        // layers.
        container->setPosition(this->root()->globalToLocal(symbol->localToGlobal({0, 0})));
        container->add(type == FRAME_AND_ROTATION ? Ref<DisplayObject>(make<IconEffect>(clip)) : clip);
        this->root()->add(container);
    }
    // Only the first win of a play is heard; play() sets the flag again.
    if (std::exchange(_firstOpen, false)) playSymbolSound(win, hasWild);
    return _reelPlayTime = time;
}

// Each later match overrides the one before: a lucky win with a wild in it gets the lucky sound,
// not the wild one. A name without a sound stays silent.
void ReelEffect::playSymbolSound(const BingoData& win, bool hasWild) const {
    SoundManager& sounds = Qel::soundManager();
    const PayTableData& symbols = _slotSetting->payTable();
    std::string name = _slotSetting->getSoundIcon(win.winId);
    if (hasWild && sounds.hasSound(_slotSetting->sound_wild_icon())) name = _slotSetting->sound_wild_icon();
    if (win.winId == symbols.luckyId()) name = _slotSetting->sound_lucky_icon();
    if (win.winId == symbols.bonusId()) name = _slotSetting->sound_bonus_icon();
    if (win.winId == symbols.jackpotId()) name = _slotSetting->sound_jackpot_icon();
    if (win.winId == symbols.scatterId()) name = _slotSetting->sound_scatter_icon();
    if (sounds.hasSound(name)) sounds.play(name);
}

Ref<DisplayObject> ReelEffect::createReelClip(int symbol, bool play) {
    const std::string name = names::symbolClip(symbol);
    std::vector<Ref<DisplayObject>>& unused = _clips[name];
    Ref<DisplayObject> clip;
    if (unused.empty()) {
        clip = buildClip(name);
        if (!clip) return {};
        // takeBack() files the clip under this name, and clear() knows it by its beginning.
        clip->setName(name);
    } else {
        clip = unused.back();
        unused.pop_back();
    }
    if (play) startClip(*clip);
    Qel::eventBus().dispatch(SlotEvent::CREATE_SYMBOL_EFFECT,
                             Value::object({{"symbol", clip}, {"symbolId", symbol}}));
    return clip;
}

// Looks for a layout of its own first, then for a row in ui_slot and last in ui_slot_common.
// Failures are logged and give null, so a missing clip does not end the script.
Ref<DisplayObject> ReelEffect::buildClip(const std::string& name) const {
    try {
        if (Qel::hasData("ui_" + name)) return Qel::uiManager()->createInstance("ui_" + name);
        for (const char* table : {"ui_slot", "ui_slot_common"}) {
            if (Qel::hasDataRow(table, name)) return Qel::uiManager()->createInstance(table, name);
        }
        logError(fmt::format("the layout {} of {} is missing", name, _slotSetting->name()));
    } catch (const std::exception& error) {
        logError(name + " , " + error.what());
    }
    return {};
}

void ReelEffect::takeBack(Ref<DisplayObject> clip) {
    Qel::uiManager()->closeInstance(*clip);
    _clips[clip->name()].push_back(clip);
}

void ReelEffect::clear() {
    dispatch(SlotEvent::REEL_EFFECT_COMPLETE);
    for (const auto& [cell, container] : std::exchange(_containers, {})) {
        while (Ref<DisplayObject> child = container->removeAt(0)) {
            auto* turning = dynamic_cast<IconEffect*>(child.get());
            // An IconEffect gives up its clip before it is disposed, so that the clip can be used
            // again.
            Ref<DisplayObject> clip = turning ? turning->removeAt(0) : child;
            if (clip && clip->name().starts_with(CLIP)) takeBack(clip);
            // Spares just a clip that lay in the container directly and is now in _clips; a
            // wrapper or a foreign child is disposed.
            if (clip != child || !child->name().starts_with(CLIP)) child->dispose();
        }
        container->dispose();
    }
    if (_slotGame && _slotGame->reelsContext()) _slotGame->reelsContext()->showAllSymbol();
}

// --- the machine

LinesContext* ReelEffect::lineContext() const { return _slotGame ? _slotGame->lineContext() : nullptr; }
IconFramesContext* ReelEffect::frameContext() const { return _slotGame ? _slotGame->frameContext() : nullptr; }
Sprite* ReelEffect::root() const { return frameContext() ? frameContext()->root() : nullptr; }

std::string ReelEffect::music() const {
    const std::string own = _slotGame ? _slotGame->music() : std::string();
    return own.empty() ? _slotSetting->music_bg() : own;
}

void ReelEffect::hideFramesAndLines() {
    if (frameContext()) frameContext()->hideAllFrame();
    if (lineContext()) lineContext()->hideAllLine();
}

void ReelEffect::push(Ref<PopUpCommand> popup, std::function<void()> onGone) {
    PopUpManager& queue = Qel::popupManager();
    queue.push(popup);
    // when the game ends, the popup queue may be gone before this scope
    _ending.defer([popup, queue = WeakRef<PopUpManager>(&queue)] {
        if (queue) queue->remove(*popup);
    });
    if (!onGone) return;
    // The event can concern another popup, so the pointer is compared. It stays valid, because the
    // function deferred above holds the popup.
    _ending.on(queue, UIEvent::DISPOSE_COMPLETED, [gone = popup.get(), onGone](Event& event) {
        if (event.data().handle<PopUpCommand>() == gone) onGone();
    });
}

// After dispose() _slotGame is null, and events go to the bus.
void ReelEffect::dispatch(const char* event, const Value& data) {
    (_isDispatchFromSlot && _slotGame ? _slotGame->context() : Qel::eventBus()).dispatch(event, data);
}

}
