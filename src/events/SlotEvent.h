#pragma once

namespace dunmire {

/// Events of a spin between machines, reels, effects and themes. Some names are misspelt; they must stay,
/// because data files use them.
///
/// A single machine dispatches on the application's bus, a machine of a room on itself. "Screen" below means
/// the machine's own context.
struct SlotEvent {
    using Name = const char*;

    // --- opening and leaving a machine
    static constexpr Name CHANGE_LOBBY = "change_lobby"; ///< index of the lobby's page
    static constexpr Name ENTER_SLOT = "slot_enter";
    static constexpr Name OPEN_SLOT = "slot_open"; ///< {"mode", "data"}, or none if the screen opens again
    /// The SpinResult in the server's answer to entering the machine.
    static constexpr Name INIT_SLOT = "init_slot";
    static constexpr Name QUERY = "slot_query"; ///< the jackpot in the server's latest answer
    static constexpr Name CLOSE = "slot_close";
    static constexpr Name EXIT = "slot_exit";
    static constexpr Name DISPOSE = "slot_dispose";

    // --- a spin
    static constexpr Name SPIN = "slot_spin"; ///< total bet; all reels start to turn
    static constexpr Name SLOT_SPIN_BUTTON_ON_TRIGGERED = "slot_spin_button_on_triggered";
    static constexpr Name CANCEL_CHANCE = "cancel_chance";
    static constexpr Name SPIN_START = "slot_spin_start";
    static constexpr Name SPIN_COMPLETE = "slot_spin_complete";
    static constexpr Name CHANGE_REELS = "slot_change_reels"; ///< the new strips, or none for the machine's own
    static constexpr Name SOTP_REEL = "slot_stop_reel";       ///< {"index", "result", "delay", "slowFactor"}
    static constexpr Name RESET_REEL_DELAY = "slot_reset_reel_delay"; ///< {"index", "delay", "slowFactor"}
    static constexpr Name STOP_BUTTON_ENABLED = "slot_stop_button_Enabled";
    static constexpr Name STOP_REELS_FORCE = "slot_stop_force";
    static constexpr Name STOP_REEL_COMPLETE = "slot_stop_reel_complete"; ///< the reel's number, from 1
    /// All reels that were ordered to stop have stopped.
    static constexpr Name ALL_REEL_COMPLETE = "slot_all_reel_complete";
    static constexpr Name ALL_SLOT_REEL_COMPLETE = "all_slot_reel_complete"; ///< the SpinResult
    static constexpr Name SPIN_RESULT = "slot_spin_result";                  ///< the SpinResult
    static constexpr Name CHANCE = "slot_change";               ///< the BingoChance; a near win begins
    static constexpr Name ROLL_COMPLETE = "slot_roll_complete"; ///< the round is over
    static constexpr Name MONEY_NOT_ENOUGH = "slot_money_not_enough";

    // --- wins
    static constexpr Name BINGO = "slot_bingo";
    static constexpr Name SHOW_WIN = "show_win";                        ///< the SpinResult
    static constexpr Name SHOW_BINGO_EFFECT = "slot_show_bingo_effect"; ///< the effect that celebrates the win
    static constexpr Name SHOW_SLOT_BINGO_EFFECT = "show_slot_bingo_effect";
    static constexpr Name CREATE_SYMBOL_EFFECT = "slot_symbol_effect"; ///< {"symbol", "symbolId"}
    /// The BingoData of the win that is shown.
    static constexpr Name SHOW_REEL_EFFECT = "show_reel_effect";
    static constexpr Name REEL_EFFECT_COMPLETE = "reel_effect_complete";
    /// Dispatched on the screen when all wins have been shown, so the round goes on.
    static constexpr Name BINGO_EFFECT_COMPLETE = "slot_bingo_effect_complete";
    static constexpr Name SHOW_TOTAL_WIN = "show_totalwin";
    static constexpr Name SHOW_ALL_LINE = "show_all_line";

    // --- the control bar
    static constexpr Name AUTO_CHANGE = "slot_auto";
    static constexpr Name BET_CHANGE = "slot_bet_change"; ///< the new bet per line
    static constexpr Name TOTAL_BET_CHANGE = "slot_total_bet_change";
    static constexpr Name LINE_CHANGE = "slot_line_change";
    static constexpr Name SLOT_COUNT_CHANGE = "slot_count_change";

    // --- bonus games and free spins
    static constexpr Name OPEN_BONUS_GAME = "slot_open_bonus"; ///< a bonus game is about to open
    /// The list of prizes and values for the bonus game.
    static constexpr Name ENTER_BONUS_GAME = "slot_enter_bonus";
    static constexpr Name BONUS_COMPLETE = "slot_bonus_win"; ///< {"win", "idle", "spinResult"}
    static constexpr Name EXIT_BONUS_GAME = "exit_bonus_game";
    /// The popup that starts the bonus game.
    static constexpr Name BONUS_START_UI_OPEN = "slot_bonus_start_ui_open";
    static constexpr Name BONUS_CLEAR_UI_OPEN = "slot_bonus_clear_ui_open";
    /// The popup that starts the lucky spins.
    static constexpr Name LUCKY_SPIN_START_UI_OPEN = "slot_lucky_spin_start_ui_open";
    static constexpr Name LUCKY_SPIN_CLEAR_UI_OPEN = "slot_lucky_spin_clear_ui_open";
    static constexpr Name ENTER_LUCKY_SPIN = "slot_enter_lucky"; ///< number of spins in the first grant
    static constexpr Name END_LUCKY_SPIN = "slot_end_lucky";
    static constexpr Name LUKCY_SPIN_COMPLETE = "slot_lucky_complete";

    // --- jackpots, quests, tournaments
    static constexpr Name JACKPOT_INIT = "slot_jackpot_init";
    static constexpr Name JACKPOT_CHANCE = "slot_jackpot_chance";
    static constexpr Name JACKPOT_ID_CHANGED = "slot_jackpot_id_change";
    static constexpr Name JACKPOT_HIT = "slot_jackpot_hit";
    static constexpr Name PERMANENT_QUEST_REWARD = "permanent_quest_reward"; ///< reward in coins
    static constexpr Name TOURNAMENT_RESULT = "slot_tournament_result";      ///< the RankData
};

struct WinEffectEvent {
    static constexpr const char* BIG_WIN_COMPLETED = "big_win_completed";
    static constexpr const char* JACKPOT_COMPLETED = "jackpot_completed";
};

}
