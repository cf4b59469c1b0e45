/*
 * Gives a theme's effect its tools around the spins: prize texts that follow the bet, shows for
 * wins, fades for parts of the machine, and pictures over the reels. Every picture goes through
 * add() into _added, and removeAll() disposes of them together; _held also maps those laid by
 * hold() to their cells. When a bonus game starts, setAside() hides what is visible, and
 * bringBack() restores just that. Work in `shown` belongs to one opening of the machine, so what
 * must outlast its closing goes elsewhere.
 */
#include "views/scene/contexts/casino/slots/online/games/ThemeEffect.h"

#include "GameManager.h"
#include "Qel.h"
#include "datas/SlotSetting.h"
#include "events/SlotEvent.h"
#include "orvo/scene/ui/PopUpManager.h"
#include "orvo/scene/ui/UIManager.h"
#include "scene/Clip.h"
#include "scene/Text.h"
#include "utils/NumberUtil.h"
#include "views/scene/contexts/casino/slots/games/IconFramesContext.h"
#include "views/scene/contexts/casino/slots/games/ReelsContext.h"
#include "views/scene/contexts/casino/slots/games/SlotGame.h"

namespace dunmire {

void ThemeEffect::onCreated() {
    DefaultEffect::onCreated();
    // The flag spans two events: the end of the bonus game sets it, and the end of the round in
    // which the game was won clears it.
    alive.on(Qel::eventBus(), SlotEvent::BONUS_COMPLETE, [this](Event&) { _isPromised = true; });
    alive.on(Qel::eventBus(), SlotEvent::ROLL_COMPLETE, [this](Event&) { _isPromised = false; });
}

void ThemeEffect::onOpened() {
    DefaultEffect::onOpened();
    EventDispatcher& bus = Qel::eventBus();
    shown.on(bus, SlotEvent::BET_CHANGE, [this](Event&) { showPrizes(); });
    // pictures that stay for free spins would cover a bonus game that is won in them and uses the machine's
    // reels
    shown.on(bus, SlotEvent::ENTER_BONUS_GAME, [this](Event&) { setAside(); });
    shown.on(bus, SlotEvent::BONUS_COMPLETE, [this](Event&) { bringBack(); });
    // If the machine was closed during a bonus game, the listener above has missed its end, and
    // the root would still be hidden.
    bringBack();
}

void ThemeEffect::onDisposed() {
    // Pictures of mark() can lie in a layer of the machine rather than under this effect's root,
    // so they have to be removed one by one.
    removeAll();
    DefaultEffect::onDisposed();
}

// --- prizes and popups

void ThemeEffect::showPrizes() {
    const SlotGame* machine = slotGame();
    for (const Prize& prize : prizes())
        write(prize.text, NumberUtil::toCurrency(machine ? prize.value * machine->bet() : 0));
}

Value ThemeEffect::payout(std::string_view key) { return Qel::helperSetting().bonusPayout()[key]; }

std::vector<ThemeEffect::Prize> ThemeEffect::prizeList(std::initializer_list<const char*> texts,
                                                       const Value& numbers, size_t first) {
    std::vector<Prize> prizes;
    // `first` moves on with each text: two texts with `first` at 2 get numbers[2] and numbers[3].
    // The list must have an entry for each text.
    for (const char* text : texts) prizes.push_back({text, numbers[first++].number()});
    return prizes;
}

Script ThemeEffect::celebrate(Ref<SpinResult> result, std::vector<Ref<PopUpCommand>> windows) {
    // a jackpot has a show of its own
    if (!result->findBingosByType(BingoData::TYPE_JP).empty()) co_return co_await playAll(result);
    co_await playEffect(result, BingoData::TYPE_TABLE);
    if (windows.empty()) co_return;
    // Only the last window completes `closed`, so the script goes on when the whole row of popups
    // is over. The callback is set before any window is pushed, so that no completion can be
    // missed.
    Done closed;
    windows.back()->setOnComplete(closed);
    for (const auto& window : windows) Qel::popupManager().push(window);
    co_await closed;
}

Done ThemeEffect::frameWins(Ref<SpinResult> result) {
    constexpr int ALL = -1;
    // This local hides the member `shown`. The effect and the timer complete the same Done, so a
    // waiting script goes on at whichever comes first.
    Done shown = playEffect(result, ALL);
    alive.after(5, shown);
    return shown;
}

Value ThemeEffect::promisedBefore(const Value& args) {
    const Value& entry = args["data"];
    return entry.get<int>("scatter") > 0 ? entry["args2"] : Value();
}

SpinResult::Wins ThemeEffect::fullLines(const SpinResult& result) {
    SpinResult::Wins wins = result.findBingosByType(BingoData::TYPE_LINE);
    std::erase_if(wins, [](const auto& win) { return win->count() != Qel::helperSetting().cols(); });
    // The sort is stable: lines with equal payouts keep the order in which the result lists them.
    std::ranges::stable_sort(wins, {}, [](const auto& win) { return std::to_string(win->payout); });
    return wins;
}

// --- the machine's screen and scenery

DisplayObject* ThemeEffect::onScreen(std::string_view name) const {
    const SlotGame* machine = slotGame();
    return machine && machine->root() ? machine->root()->child(name) : nullptr;
}

Sprite* ThemeEffect::scenery() const {
    const Context* background = slotGame() ? slotGame()->background() : nullptr;
    return background ? background->root() : nullptr;
}

DisplayObject* ThemeEffect::inScenery(std::string_view name) const {
    return scenery() ? scenery()->child(name) : nullptr;
}

void ThemeEffect::write(std::string_view name, const std::string& text) const {
    if (auto* field = dynamic_cast<TextField*>(onScreen(name))) field->setText(text);
}

void ThemeEffect::appear(DisplayObject* part, double seconds) {
    if (!part) return;
    // Only a hidden part starts from zero. One that is already visible goes on from its present
    // alpha, say from 0.4 to 1, and doesn't flicker.
    if (!part->visible()) part->setAlpha(0);
    part->setVisible(true);
    animate(*part);
    shown.tween(part, {{"alpha", 1}}, {.seconds = seconds});
}

void ThemeEffect::animate(DisplayObject& picture) {
    Qel::uiManager()->startActionBuilder(picture, {UIBaseManager::TWEEN, UIBaseManager::CLIP});
}

void ThemeEffect::vanish(DisplayObject* part, double seconds) {
    if (!part) return;
    // tween on the scheduler, not in `shown`, so that the part is hidden even if the machine closes meanwhile
    Qel::scheduler().tween(part, {{"alpha", 0}},
                           {.seconds = seconds, .onComplete = [part = WeakRef<DisplayObject>(part)] {
                                // The scheduler doesn't keep the part alive, so it may be gone by
                                // now. Otherwise it ends up hidden with an alpha of 0, from which
                                // appear() raises it again.
                                if (!part) return;
                                Qel::uiManager()->stopActionBuilder(*part.get());
                                part->setVisible(false);
                            }});
}

// --- over the reels

static Ref<DisplayObject> build(const std::string& row) {
    // In "ui_badge::" the colons are at 8, so the table is "ui_badge" and the row is what follows
    // index 10: an empty text, which stands for the whole table.
    const size_t colons = row.find("::");
    if (colons == row.npos) return Qel::uiManager()->createInstance("ui_slot", row);
    return Qel::uiManager()->createInstance(row.substr(0, colons), row.substr(colons + 2));
}

Ref<DisplayObject> ThemeEffect::add(const std::string& row, Sprite& to) {
    Ref<DisplayObject> picture = build(row);
    picture->setTouchable(false);
    to.add(picture);
    _added.push_back(picture);
    return picture;
}

Sprite& ThemeEffect::overWins() const {
    // The layer that holds the win frames lies above the winning symbols. Without it, pictures go
    // to the effect's own root.
    IconFramesContext* frames = slotGame() ? slotGame()->frameContext() : nullptr;
    Sprite* layer = frames && frames->root() ? frames->root()->parent() : nullptr;
    return layer ? *layer : *root();
}

Rect ThemeEffect::placeOf(int cell, const Sprite& space) const {
    // The bounds are given in the coordinates of `space`, which must be the container that the
    // picture is added to. Without a symbol the Rect is empty, and the picture lands at the
    // container's origin.
    const DisplayObject* symbol = slotGame() ? slotGame()->reelsContext()->getReelSymbol(cell) : nullptr;
    return symbol ? symbol->bounds(&space) : Rect{};
}

Ref<DisplayObject> ThemeEffect::cover(int cell, const std::string& row) {
    Ref<DisplayObject> picture = add(row, *root());
    const Rect place = placeOf(cell, *root());
    picture->setPosition(place.x, place.y);
    return picture;
}

Ref<DisplayObject> ThemeEffect::mark(int cell, const std::string& row) {
    Ref<DisplayObject> picture = add(row, overWins());
    const Rect place = placeOf(cell, overWins());
    picture->setPosition(place.x, place.y);
    return picture;
}

Ref<DisplayObject> ThemeEffect::hold(int cell, const std::string& row) {
    // A second picture on the cell would only lie over the first, so the caller gets null and has
    // to check for it.
    if (_held.contains(cell)) return {};
    return _held[cell] = cover(cell, row);
}

void ThemeEffect::playHeld(const std::vector<int>& cells) {
    for (int cell : cells) {
        const auto held = _held.find(cell);
        if (held == _held.end()) continue;
        if (auto* clip = dynamic_cast<Clip*>(held->second.get())) shown.run(playOnce(Ref(clip)));
    }
}

Script ThemeEffect::playOnce(Ref<Clip> clip) {
    // Without this a looping clip would start over instead of coming to an end. The Ref is a
    // parameter by value, so the clip stays alive while the script waits.
    clip->setLoop(false);
    clip->setCurrentFrame(0);
    clip->play();
    Qel::scheduler().add(clip.get());
    co_await event(*clip, SceneEvent::COMPLETE);
    clip->stop();
}

void ThemeEffect::keepScatters() {
    shown.on(Qel::eventBus(), SlotEvent::LUKCY_SPIN_COMPLETE, [this](Event&) { removeAll(); });
    // Each call adds its listeners anew, so a theme should call this once per opening. Wins other
    // than scatters only play the clips already held on their cells.
    shown.on(*slotGame(), SlotEvent::SHOW_REEL_EFFECT, [this](Event& event) {
        const auto& win = *event.data().handle<BingoData>();
        if (win.type != BingoData::TYPE_SCATTER) return playHeld(win.winLine);
        for (int cell : win.winLine) {
            // The cell is captured by value, since the event and its win are gone when the timer
            // fires. hold() returns null if an earlier win has covered the cell, and that wild
            // stays as it is.
            shown.after(2.5, [this, cell] {
                Ref<DisplayObject> wild = hold(cell, "ui_slot_common::reelSymbol10");
                if (!wild) return;
                wild->setAlpha(0);
                shown.tween(wild.get(), {{"alpha", 1}}, {.seconds = 1});
            });
            if (win.count() == 1)
                shown.after(1, [this, cell] { shown.run(rise(cell, "ui_slot::addfreespinEffect")); });
        }
    });
}

void ThemeEffect::setAside() {
    if (root()) root()->setVisible(false);
    for (const auto& picture : _added) {
        // Pictures that the theme itself has hidden are left out, so bringBack() doesn't reveal
        // them. For the same reason a second call adds nothing twice.
        if (!picture->visible()) continue;
        picture->setVisible(false);
        _aside.push_back(picture);
    }
}

void ThemeEffect::bringBack() {
    if (root()) root()->setVisible(true);
    for (const auto& picture : std::exchange(_aside, {})) picture->setVisible(true);
}

void ThemeEffect::removeAll() {
    // With its entry gone, a cell can be covered by hold() again in the next free spins.
    _held.clear();
    for (const auto& picture : std::exchange(_added, {})) Qel::uiManager()->disposeInstance(picture);
}

Script ThemeEffect::rise(int cell, std::string row) {
    Ref<DisplayObject> sign = mark(cell, row);
    const Rect place = placeOf(cell, overWins());
    // mark() places the sign at the cell's corner; this moves it to the middle. For a cell at
    // (200, 150) of 100 by 80 that is (250, 190), and the sign then rises to a y of 90. `row` is
    // passed by value because the coroutine may outlive the caller's string.
    sign->setPosition(place.x + place.width / 2, place.y + place.height / 2);
    co_await tween(sign, {{"y", sign->y() - 100}}, {.seconds = 1});
    co_await tween(sign, {{"alpha", 0}}, {.seconds = 0.5});
    sign->dispose();
}

}
