#pragma once
#include <fmt/format.h>
#include <string>

/// Names of sounds, layouts and pictures of machines and their symbols. The content pack's check requires all
/// of them, apart from the optional ones, which are in no list of this file.
namespace dunmire::names {

/// Suffixes of the sounds that every machine has; the machine's name stands before them.
inline constexpr const char *MUSIC = "_bg", *FEAST = "_bonus", *SMALL_WIN = "_soso",
                            *SMALL_SCATTER_WIN = "_scatter_soso", *WILD = "_wild_icon",
                            *SCATTER = "_scatter_icon", *BONUS = "_bonus_icon", *LUCKY = "_lucky_icon",
                            *JACKPOT = "_jackpot_icon", *FREE_SPINS_START = "_freespin_start",
                            *FREE_SPINS_END = "_freespin_end", *FEATURE = "_feature_popui";
inline constexpr const char* MACHINE_SOUNDS[] = {
    MUSIC, FEAST, SMALL_WIN, SMALL_SCATTER_WIN, WILD,           SCATTER,
    BONUS, LUCKY, JACKPOT,   FREE_SPINS_START,  FREE_SPINS_END, FEATURE};
/// Suffixes of the sounds of rooms.
inline constexpr const char *SPIN = "_spin", *STOP = "_stop", *CHANCE = "_chance",
                            *CHANCE_STOP = "_chance_stop";
inline constexpr const char* ROOM_SOUNDS[] = {SPIN, STOP, CHANCE, CHANCE_STOP};

inline std::string symbolSound(int symbol) { return fmt::format("_{}_icon", symbol); }
/// Suffix of a symbol's sound in bingo halls, whose machines have belts.
inline std::string bingoHallSymbolSound(int symbol) { return fmt::format("_symbol_{}", symbol); }
/// The layout of a winning symbol.
inline std::string symbolClip(int symbol) { return fmt::format("reelSymbol{}", symbol); }
/// The layout of a column of wilds in VIP rooms.
inline std::string columnClip(int symbol) { return symbolClip(symbol) + "_big"; }
inline std::string symbolPicture(int symbol) { return fmt::format("slottexture::symbol{:02}_00", symbol); }

}
