#pragma once
#include "scene/Sprite.h"
#include "views/scene/contexts/casino/slots/games/DefaultEffect.h"
#include "views/scene/contexts/casino/slots/online/games/Theme.h"

#include <map>
#include <string>
#include <vector>

namespace dunmire {

class Clip;
class PopUpCommand;

/// What a theme does to its machine outside the bonus game: prizes in sight, windows for certain wins, pictures
/// that stay over the reels, another scenery for free spins. A theme says when:
///
///     class FrankensteinEffect : public ThemeEffect {
///         std::vector<Prize> prizes() const override { return {{"prizeText", 500}}; }
///         Script onShowWin(Ref<SpinResult> result) override {
///             if (!isGreat(*result)) co_return co_await playAll(result);
///             co_await celebrate(result, {make<GreatPopup>(result->win())});
///         }
///     };
class ThemeEffect : public DefaultEffect {
public:
    using DefaultEffect::DefaultEffect;
    void onCreated() override;
    void onOpened() override;
    void onDisposed() override;

protected:
    struct Prize {
        std::string text; ///< its name on the machine's screen
        double value;     ///< in bets
    };
    /// Texts on the machine's screen that follow the bet.
    virtual std::vector<Prize> prizes() const { return {}; }
    /// The numbers of such a list in the machine's settings of the bonus.
    static Value payout(std::string_view key);
    /// The same texts and numbers, one after the other.
    static std::vector<Prize> prizeList(std::initializer_list<const char*> texts, const Value& numbers,
                                        size_t first = 0);

    /// Frames the wins of the table, or all when there are none; then one window after the other. A jackpot has
    /// its own show instead.
    Script celebrate(Ref<SpinResult> result, std::vector<Ref<PopUpCommand>> windows);
    /// Frames all wins, for five seconds at most.
    Done frameWins(Ref<SpinResult> result);
    /// What free spins of an earlier visit were promised, from the argument of open(); none when no spin is
    /// left.
    static Value promisedBefore(const Value& args);
    /// The free spins that a bonus game has won begin after its round, when the present ones have ended.
    bool isPromised() const { return _isPromised; }
    /// Wins of a line as long as the machine is wide, by the first digit of their payouts.
    static SpinResult::Wins fullLines(const SpinResult& result);

    // --- parts of the machine's screen and of its scenery; null where there are none
    DisplayObject* onScreen(std::string_view name) const;
    DisplayObject* inScenery(std::string_view name) const;
    Sprite* scenery() const;
    void write(std::string_view name, const std::string& text) const;
    void appear(DisplayObject* part, double seconds = 1); ///< with its animation running
    static void animate(DisplayObject& picture);          ///< runs what moves in it
    void vanish(DisplayObject* part, double seconds = 1); ///< and rests, hidden

    // --- pictures over the reels, which the theme takes away again. They are rows of "ui_slot", or of the
    // table that they name: "ui_slot_common::reelSymbol10"; without a row, as "ui_badge::", it is the whole
    // table.
    /// Over that cell's symbol. The machine's own screen lies below the reels.
    Ref<DisplayObject> cover(int cell, const std::string& row);
    Ref<DisplayObject> add(const std::string& row, Sprite& to);
    /// Covers it as long as free spins last; once, so an empty result says that something lies there already.
    Ref<DisplayObject> hold(int cell, const std::string& row);
    /// From now on scatters that win free spins, before or during them, stay as wilds until those are over.
    void keepScatters();
    /// Clips that hold() has laid on these cells play once, and rest on their first frame again.
    void playHeld(const std::vector<int>& cells);
    void removeAll();
    const std::vector<Ref<DisplayObject>>& added() const { return _added; }
    /// The same above the symbols that have won.
    Ref<DisplayObject> mark(int cell, const std::string& row);
    /// A sign that rises from the middle of a cell and fades.
    Script rise(int cell, std::string row);

private:
    Sprite& overWins() const;
    Rect placeOf(int cell, const Sprite& space) const;
    void showPrizes();
    void setAside();
    void bringBack();
    std::vector<Ref<DisplayObject>> _added, _aside;
    std::map<int, Ref<DisplayObject>> _held; ///< by cell
    static Script playOnce(Ref<Clip> clip);
    bool _isPromised = false;
};

}
