#pragma once
#include "base/Value.h"
#include "definition/MachineNames.h"

#include <map>
#include <string>
#include <vector>

namespace dunmire {

class GameServices;
class PayTableData;
class SymbolConfig;

/// The configuration of a machine: a view of its row in the slot lists. All views share the row, so a change of
/// lobby state, lock or jackpot is seen by all of them until the tables are loaded again.
class SlotSetting : public Object {
public:
    /// Values of lobbyType(), from the column "type".
    static constexpr int HIDE = 0, OPEN = 1, NEW_OPEN = 2, FEATURED = 3, COMMING_SOON = 4,
                         COMMING_SOON_NO_ICON = 5, HIDDEN = 6;

    /// Id 0 creates an empty setting. Throws if no slot list contains another id.
    SlotSetting(GameServices& services, int id);
    ~SlotSetting() override;

    GameServices& services() const { return _services; }

    int id() const { return _row.get<int>("id"); }
    int index() const { return _row.get<int>("index"); }
    std::string name() const { return _row["name"].text(); }
    std::string bunlde() const { return _row["bundle"].text(); }
    /// Values of mode(). Smaller values are ordinary machines, greater ones are rooms.
    static constexpr int QUEST = 4, VIP_ROOM = 7, BINGO_HALL = 8;
    int mode() const { return _row.get<int>("mode"); }
    bool isQuest() const { return mode() == QUEST; }
    bool isVipRoom() const { return mode() == VIP_ROOM; }
    bool isRoom() const { return mode() >= VIP_ROOM; } ///< several machines play at one bet
    int lobbyType() const { return _row.get<int>("type"); }
    /// Sets the state that the server sent; the table's own value is kept as well.
    void setLobbyType(int value);
    int tableType() const { return _row.get<int>(_row.has(TABLE_TYPE) ? TABLE_TYPE : "type"); }
    int level() const { return _row.get<int>("level"); }
    int vip_level() const { return _row.get<int>("vip_level"); }
    int slot() const; ///< number of machines that play at once
    int lines() const { return _row.get<int>("lines"); }
    int round_bet() const { return _row.get<int>("round_bet"); }
    Value bet_level() const { return _row["bet_level"]; }
    double betMultiplier() const { return _row.get<double>("betMultiplier"); }
    Value payouts() const { return _row["payouts"]; } ///< a list for each symbol, by position (symbol - 1)
    /// Settings of the bonus game, or payouts of the bonus symbol. Some themes change them during play.
    Value bonusPayout();
    Value scatterPayout(); ///< free spins by number of scatters; none if the machine has no scatters
    Value scatterBonus() const { return _row["scatter_bonus"]; }
    Value winWeight() const;
    Value jp_items() const { return _row["jp_items"]; }
    Value jp_count() const { return _row["jp_count"]; }
    Value quest() const; ///< always a list, possibly empty
    int parentSlot() const { return _row.get<int>("parent_slot"); }
    int nextSlot() const; ///< the machine whose parentSlot() is this one, or 0
    bool isLock() { return flag("is_lock"); }
    void setIsLock(bool value) { _row.set("is_lock", value); }
    bool unlocked() { return flag("unlocked"); }
    void setUnlocked(bool value) { _row.set("unlocked", value); }

    // --- the machine's jackpot, as the server last sent it to the lobby
    Value jpData() const { return _row["__jpData__"]; }
    void setJpData(Value value) { _row.set("__jpData__", std::move(value)); }
    bool isJackpotReady() const { return jpData().has("jp_id"); }
    double jp() const { return jpData().get<double>("jp"); } ///< in hundredths of a coin
    /// Growth per second, in hundredths of a coin.
    double jpRise() const { return jpData().get<double>("jp_rise"); }

    // --- columns that no code reads at present
    Value modes() const { return _row["modes"]; }
    Value normal() const { return _row["normal"]; }
    Value jp_modes() const;
    Value jp_mode1() const { return _row["jp_mode1"]; }
    Value jp_mode2() const { return _row["jp_mode2"]; }
    Value jp_mode3() const { return _row["jp_mode3"]; }
    Value canStop() const { return _row["canStop"]; }

    // --- addresses of the machine's files; empty if the row has none
    const std::string& slotPath() const { return _path; }
    const std::string& persistentPath() const { return _persistentPath; }
    std::string image() const { return address("image"); }
    std::string longImage() const { return address("longImage"); }
    std::string background() const { return address("background"); }
    std::string actionImage() const { return address("action_image"); }
    std::string jackpotIconImage() const;
    Value getJackpotCollection(int jackpotId) const;
    std::string getJackpotCollectionImage(int jackpotId) const;

    // --- symbols and size of the window
    PayTableData& payTable();
    int cols();
    int rows();
    int reelCount() { return cols() * rows(); } ///< number of cells in the window
    int fullLineCount();
    SymbolConfig* symbolConfig(); ///< null if the table "symbolConfig" has no row for the machine

    // --- names of the machine's classes; empty if the program does not contain the class
    std::string slotClass() const { return className("slotClass"); }
    std::string bonusClass() const { return className("bonusClass"); }
    std::string effectClass() const { return className("effectClass"); }

    // --- names of the machine's sounds
    std::string music_bg() const { return sound(names::MUSIC); }
    std::string sound_click() const { return sound("_click"); }
    std::string sound_chance() const { return sound(names::CHANCE); }
    std::string sound_chance_stop() const { return sound(names::CHANCE_STOP); }
    std::string sound_spin() const { return sound(names::SPIN); }
    std::string sound_stop() const { return sound(names::STOP); }
    std::string sound_free_spin() const { return sound("_freespin"); }
    std::string sound_free_spin_start() const { return sound(names::FREE_SPINS_START); }
    std::string sound_free_spin_end() const { return sound(names::FREE_SPINS_END); }
    std::string sound_free_spin_popui() const { return sound("_freespin_popui"); }
    std::string sound_bonus_popui() const { return sound("_bonus_popui"); }
    std::string sound_feature_game() const { return sound("_feature_game"); }
    std::string sound_feature_popui() const { return sound(names::FEATURE); }
    std::string sound_win() const { return sound("_win"); }
    std::string sound_you_won() const { return sound("_you_won"); }
    std::string sound_big_win() const { return sound("_big_win"); }
    std::string sound_jackpot() const { return sound("_jackpot"); }
    std::string sound_bonus_game() const { return sound("_bonus_game"); }
    std::string sound_lucky_spin() const { return sound("_lucky_spin"); }
    std::string sound_freespin_bg() const { return sound("_freespin_bg"); }
    std::string sound_scatter_bg() const { return sound("_scatter_bg"); }
    std::string sound_jackpot_effect() const { return sound("_jackpot_effect"); }
    std::string sound_lucky_icon() const { return sound(names::LUCKY); }
    std::string sound_scatter_icon() const { return sound(names::SCATTER); }
    std::string sound_bonus_icon() const { return sound(names::BONUS); }
    std::string sound_jackpot_icon() const { return sound(names::JACKPOT); }
    std::string sound_wild_icon() const { return sound(names::WILD); }
    std::string sound_levelup() const { return sound("_levelup"); }
    std::string getSoundIcon(int symbol) const;

private:
    static constexpr const char* TABLE_TYPE = "__type__";
    bool flag(std::string_view column);
    std::string address(std::string_view column) const;
    std::string className(std::string_view column) const;
    std::string sound(std::string_view suffix) const { return name().append(suffix); }

    GameServices& _services;
    Value _row;
    std::string _path, _persistentPath;
    Ref<PayTableData> _payTable;
    Ref<SymbolConfig> _symbolConfig;
};

/// All machines of the four slot lists. The catalogue is built on first use, so the lists must be loaded
/// before. Later rows are not included.
class SlotCatalogue {
public:
    explicit SlotCatalogue(GameServices& services) : _services(services) {}

    /// All machines in the order of the lobby.
    const std::vector<Ref<SlotSetting>>& getAll();
    /// The machines of one hall: "online", "quest", "vip" or "classic".
    std::vector<Ref<SlotSetting>> getAllByType(std::string_view type);
    bool isType(int id, std::string_view type);
    bool hasSlotById(int id) { return !row(id).isNone(); }

    Value row(int id); ///< none if no slot list contains the id
    Value resources(); ///< addresses of the machines' files

private:
    void merge();

    GameServices& _services;
    std::map<int, Value> _rows;
    std::vector<Ref<SlotSetting>> _sorted;
    Value _resources;
};

}
