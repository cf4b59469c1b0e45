#pragma once
#include <fmt/format.h>
#include <string>

/// What sounds, layouts and pictures of machines and their symbols are called. The content pack is not built
/// without them, apart from those that stand in no list here.
namespace dunmire::names {

/// Behind the machine's name: sounds that every machine has.
inline constexpr const char *MUSIC = "_bg", *FEAST = "_bonus", *SMALL_WIN = "_soso",
                            *SMALL_SCATTER_WIN = "_scatter_soso", *WILD = "_wild_icon",
                            *SCATTER = "_scatter_icon", *BONUS = "_bonus_icon", *LUCKY = "_lucky_icon",
                            *JACKPOT = "_jackpot_icon", *FREE_SPINS_START = "_freespin_start",
                            *FREE_SPINS_END = "_freespin_end", *FEATURE = "_feature_popui";
inline constexpr const char* MACHINE_SOUNDS[] = {
    MUSIC, FEAST, SMALL_WIN, SMALL_SCATTER_WIN, WILD,           SCATTER,
    BONUS, LUCKY, JACKPOT,   FREE_SPINS_START,  FREE_SPINS_END, FEATURE};
/// Those of rooms, whose machines have no sounds in common.
inline constexpr const char *SPIN = "_spin", *STOP = "_stop", *CHANCE = "_chance",
                            *CHANCE_STOP = "_chance_stop";
inline constexpr const char* ROOM_SOUNDS[] = {SPIN, STOP, CHANCE, CHANCE_STOP};

inline std::string symbolSound(int symbol) { return fmt::format("_{}_icon", symbol); }
/// In halls of machines with belts.
inline std::string bingoHallSymbolSound(int symbol) { return fmt::format("_symbol_{}", symbol); }
/// The layout of a symbol that has won.
inline std::string symbolClip(int symbol) { return fmt::format("reelSymbol{}", symbol); }
/// In VIP rooms, a column full of wilds.
inline std::string columnClip(int symbol) { return symbolClip(symbol) + "_big"; }
inline std::string symbolPicture(int symbol) { return fmt::format("slottexture::symbol{:02}_00", symbol); }

}
