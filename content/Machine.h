#pragma once
#include "content/Pack.h"

#include <string>
#include <vector>

namespace dunmire::content {

/// A themed machine, read from its file in machines/: name, theme, symbols, colours, pay table. Rows of the
/// slot lists, reel strips, pictures and sounds are generated from it. A machine without symbols is only
/// announced: the lobby shows its tile, but it can't be opened.
class Machine {
public:
    explicit Machine(const Value& source);

    int id() const { return _source.get<int>("id"); }
    std::string name() const { return _source.get<std::string>("name"); }
    std::string title() const { return _source.get<std::string>("title"); }
    std::string hall() const { return _source.get<std::string>("hall", "online"); }
    int lines() const { return _source.get<int>("lines", 25); }
    int place() const { return _source.get<int>("index"); } ///< position in its hall
    void askForLevel(int level) {
        if (!_source.has("level")) _source.set("level", level);
    }

    /// The machine's rows of "slotlist_...", "paytable_list" and "symbolConfig".
    Value listRow() const;
    Value payTableRow() const;
    Value symbolConfigRow() const;
    Value jackpotItems() const;
    int payTableId() const { return id(); }
    std::string folder() const { return Pack::LOAD_PATH + ("machines/" + name() + "/"); }
    std::string bundlePath() const { return "machines/" + name() + "/" + name() + ".bundle"; }

    /// What the pay table says of a special symbol: a text of the table "string", and the number of these
    /// symbols anywhere in the window that win, by the rules that BingoHandler reads.
    struct Explanation {
        int text, symbols;
        /// The row of the text in which the number is written out.
        int row() const { return 100 * text + symbols; }
    };
    Explanation explanation(size_t index) const;

    /// The machine's own rows of "ui_slot".
    Value layouts() const;
    /// The window at the start of free spins, with a line that explains their special rule.
    static Value freeSpinsStarting(const std::string& rule);

    Picture symbol(size_t index, int size) const;
    size_t symbolCount() const { return _source["symbols"].size(); }
    /// True if the symbol has a role besides winning on lines.
    bool isSpecial(size_t index) const;
    /// True for the symbols with the highest line wins, which are drawn larger and without a tile.
    bool isBest(size_t index) const;
    bool isPiece(size_t index) const { return symbols()[index].has("piece"); }
    bool isLetter(size_t index) const { return !symbols()[index]["letter"].text().empty(); }
    /// The machine's background, or one of its "places", which can have a scene and colours of their own.
    Picture background(const Value& place = {}) const;
    /// A section of the background around `middle`, from 0, the left edge, to 1, the right edge.
    Picture view(int width, int height, double middle) const;
    static constexpr double LANDMARK = 0.86;   ///< position of the largest object, where no panel covers it
    Picture tile(int width, int height) const; ///< the machine's sign
    /// The machine's picture in a hall of the lobby; see Cabinet.cpp.
    Picture cabinet() const;
    static constexpr int CABINET_WIDTH = 318, CABINET_HEIGHT = 690; ///< twice the size in which it is shown
    const Value& music() const { return _source["music"]; }
    /// The theme's own sounds: the part of the name after the machine's name -> a common sound, or "feast" for
    /// the music of bonus games and free spins.
    const Value& sounds() const { return _source["sounds"]; }
    /// The text of the machine's file.
    std::string source() const;
    /// Writes the machine's own bundle. For a machine without symbols it contains only its signs.
    void write(Pack& pack) const;

private:
    std::string material() const { return _source.get<std::string>("cabinet", "gold"); }
    const Value& symbols() const { return _source["symbols"]; }
    uint32_t color(std::string_view name, uint32_t fallback, const Value& place = {}) const;
    std::vector<std::string> treasures() const;
    void writeCollection(Pack& pack) const;
    /// True for machines of bingo halls (mode 8), which have their own kind of reels, whose cells hold all
    /// symbols.
    bool hasBeltReels() const { return _source["row"].get<int>("mode") == 8; }
    Value reelSymbols() const;
    Value window() const;
    Value symbolPage() const;
    Value specialPage() const;
    void addPrizePage(Value& rows) const;
    Picture figure(const std::string& icon) const;
    void addRoom(Value row) const;
    Atlas jackpotShow() const;
    Atlas emblem() const;
    Value _source;
};

/// Adds rows of "ui_slot_common" that would be long if they were written by hand.
void addCommonLayouts(Value& rows);

/// The paylines of a window with five columns and three rows, as cells counted row by row.
Value paylines(int count);

}
