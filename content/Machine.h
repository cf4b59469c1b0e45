#pragma once
#include "content/Pack.h"

#include <string>
#include <vector>

namespace dunmire::content {

/// One themed machine, read from its short file in machines/: name, theme, symbols, colours, pay table.
/// What all machines have in common (rows of the slot lists, reel strips, pictures, sounds) is made from that.
/// Without symbols it is only announced: the lobby has its tile, and nobody can enter.
class Machine {
public:
    explicit Machine(const Value& source);

    int id() const { return _source.get<int>("id"); }
    std::string name() const { return _source.get<std::string>("name"); }
    std::string title() const { return _source.get<std::string>("title"); }
    std::string hall() const { return _source.get<std::string>("hall", "online"); }
    int lines() const { return _source.get<int>("lines", 25); }
    int place() const { return _source.get<int>("index"); } ///< in its hall
    void askForLevel(int level) {
        if (!_source.has("level")) _source.set("level", level);
    }

    /// Rows of "slotlist_...", "paytable_list" and "symbolConfig".
    Value listRow() const;
    Value payTableRow() const;
    Value symbolConfigRow() const;
    Value jackpotItems() const;
    int payTableId() const { return id(); }
    std::string folder() const { return Pack::LOAD_PATH + ("machines/" + name() + "/"); }
    std::string bundlePath() const { return "machines/" + name() + "/" + name() + ".bundle"; }

    /// The machine's own rows of "ui_slot".
    Value layouts() const;
    /// The window that starts free spins, with a line on what is special about them.
    static Value freeSpinsStarting(const std::string& rule);

    Picture symbol(size_t index, int size) const;
    size_t symbolCount() const { return _source["symbols"].size(); }
    /// Has a role of its own, besides standing in lines.
    bool isSpecial(size_t index) const;
    /// Pays most for a line: it is larger than the others and stands free.
    bool isBest(size_t index) const;
    bool isPiece(size_t index) const { return symbols()[index].has("piece"); }
    bool isLetter(size_t index) const { return !symbols()[index]["letter"].text().empty(); }
    /// Where the machine stands, or one of its "places", which may have a scene and colours of their own.
    Picture background(const Value& place = {}) const;
    /// A part of that, around a place between the left edge, 0, and the right one.
    Picture view(int width, int height, double middle) const;
    static constexpr double LANDMARK = 0.86; ///< where the largest thing stands: no panel covers it
    Picture tile(int width, int height) const; ///< its sign
    Picture cabinet() const;                   ///< how it stands in a hall of the lobby; see Cabinet.cpp
    static constexpr int CABINET_WIDTH = 318, CABINET_HEIGHT = 690; ///< shown at 159 by 345 units
    const Value& music() const { return _source["music"]; }
    /// The theme's own sounds: their names behind the machine's, and the common ones that they are, or
    /// "feast", its music of bonus games and free spins.
    const Value& sounds() const { return _source["sounds"]; }
    /// The text of its file.
    std::string source() const;
    /// Everything that belongs to this machine alone, as one bundle; of one without symbols only its signs.
    void write(Pack& pack) const;

private:
    std::string material() const { return _source.get<std::string>("cabinet", "gold"); }
    const Value& symbols() const { return _source["symbols"]; }
    uint32_t color(std::string_view name, uint32_t fallback, const Value& place = {}) const;
    std::vector<std::string> treasures() const;
    void writeCollection(Pack& pack) const;
    /// The machines of a room of mode 8 have reels of their own, whose cells hold all symbols.
    bool hasBeltReels() const { return _source["row"].get<int>("mode") == 8; }
    Value reelSymbols() const;
    Value symbolPage() const;
    Value specialPage() const;
    void addPrizePage(Value& rows) const;
    static int explanation(const std::string& role);
    int prizeCount(size_t index) const; ///< so many of a symbol anywhere win its first prize
    Picture figure(const std::string& icon) const;
    void addRoom(Value row) const;
    Atlas jackpotShow() const;
    Atlas emblem() const;
    Value _source;
};

/// Rows of "ui_slot_common" that would be long by hand.
void addCommonLayouts(Value& rows);

/// The paylines of a window of five columns and three rows: cells counted row by row.
Value paylines(int count);

}
