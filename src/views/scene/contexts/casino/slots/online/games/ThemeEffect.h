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

/// What a theme does to its machine outside the bonus game: prizes in sight, popups for certain wins, pictures
/// that stay over the reels, another scenery for free spins. A theme overrides what it needs:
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
        std::string text; ///< name of the text on the machine's screen
        double value;     ///< in bets
    };
    /// Prizes whose texts on the machine's screen change with the bet.
    virtual std::vector<Prize> prizes() const { return {}; }
    /// An entry of the machine's settings of the bonus, such as a list of prizes.
    static Value payout(std::string_view key);
    /// Pairs these texts with the numbers from index `first` on.
    static std::vector<Prize> prizeList(std::initializer_list<const char*> texts, const Value& numbers,
                                        size_t first = 0);

    /// Frames the wins of the table, or all if there are none, then shows the popups one after another. A
    /// result with a jackpot gets the jackpot's own show instead.
    Script celebrate(Ref<SpinResult> result, std::vector<Ref<PopUpCommand>> windows);
    /// Frames all wins, for five seconds at most.
    Done frameWins(Ref<SpinResult> result);
    /// What was promised for free spins of an earlier visit, from the argument of open(); none if no spin is
    /// left.
    static Value promisedBefore(const Value& args);
    /// True from the end of a bonus game until its round is complete. Free spins that it has won begin after
    /// that round, when the present ones have ended.
    bool isPromised() const { return _isPromised; }
    /// Line wins that cover all reels, sorted by their payouts as texts ("1000" before "200").
    static SpinResult::Wins fullLines(const SpinResult& result);

    // --- parts of the machine's screen and of its scenery; null if a part is missing
    DisplayObject* onScreen(std::string_view name) const;
    DisplayObject* inScenery(std::string_view name) const;
    Sprite* scenery() const;
    void write(std::string_view name, const std::string& text) const;
    void appear(DisplayObject* part, double seconds = 1); ///< fades it in and starts its animations
    static void animate(DisplayObject& picture);          ///< starts its animations
    void vanish(DisplayObject* part, double seconds = 1); ///< fades it out, hides it and stops its animations

    // --- pictures over the reels, which the theme removes again. `row` is a row of "ui_slot", or names its
    // table: "ui_slot_common::reelSymbol10". Without a row, as in "ui_badge::", it is the whole table.
    /// Adds a picture over a cell's symbol. It can't be a part of the machine's own screen, which lies below
    /// the reels.
    Ref<DisplayObject> cover(int cell, const std::string& row);
    Ref<DisplayObject> add(const std::string& row, Sprite& to);
    /// Covers a cell while free spins last. Returns null if hold() has already covered the cell.
    Ref<DisplayObject> hold(int cell, const std::string& row);
    /// From now on, scatters that win free spins stay as wilds until the free spins are over. The same goes for
    /// scatters that win more spins during them.
    void keepScatters();
    /// Plays the clips that hold() has laid on these cells once; then they rest on their first frame.
    void playHeld(const std::vector<int>& cells);
    void removeAll();
    const std::vector<Ref<DisplayObject>>& added() const { return _added; }
    /// Like cover(), but above the symbols that have won.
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
    std::map<int, Ref<DisplayObject>> _held; ///< pictures of hold(), by cell
    static Script playOnce(Ref<Clip> clip);
    bool _isPromised = false;
};

}
