#pragma once

namespace dunmire {

/// The events by which machines, reels, effects and themes talk about a spin. Misspelt names are names.
///
/// A single machine talks on the application's bus, a machine of a room on itself; "screen" stands for the
/// machine's own context.
struct SlotEvent {
    static constexpr const char *
        CHANGE_LOBBY = "change_lobby",
       *OPEN_SLOT = "slot_open",        ///< {"mode", "data"}, or none when it opens again
           *INIT_SLOT = "init_slot",    ///< the SpinResult of the entry
               *QUERY = "slot_query",   ///< the jackpot as the server has it now
                   *SPIN = "slot_spin", ///< total bet: all reels start
                       *SLOT_SPIN_BUTTON_ON_TRIGGERED = "slot_spin_button_on_triggered", //
                           *SPIN_START = "slot_spin_start",
       *SPIN_COMPLETE = "slot_spin_complete",                //
           *CHANGE_REELS = "slot_change_reels",              ///< the strips, or none
               *CREATE_SYMBOL_EFFECT = "slot_symbol_effect", ///< {"symbol", "symbolId"}
                   *SOTP_REEL = "slot_stop_reel",            ///< {"index", "result", "delay", "slowFactor"}
                       *RESET_REEL_DELAY = "slot_reset_reel_delay", ///< {"index", "delay", "slowFactor"}
                           *STOP_BUTTON_ENABLED = "slot_stop_button_Enabled", //
                               *STOP_REELS_FORCE = "slot_stop_force",         //
                                   *STOP_REEL_COMPLETE =
                                       "slot_stop_reel_complete", ///< the reel's number, from 1
                                       *ALL_REEL_COMPLETE =
                                           "slot_all_reel_complete", ///< all that were told to stop
                                           *ALL_SLOT_REEL_COMPLETE =
                                               "all_slot_reel_complete",                  ///< the SpinResult
                                               *SPIN_RESULT = "slot_spin_result",         ///< the SpinResult
                                                   *ROLL_COMPLETE = "slot_roll_complete", ///< the round is over
                                                       *CHANCE =
                                                           "slot_change", ///< the BingoChance: suspense begins
                                                           *SHOW_BINGO_EFFECT = "slot_show_bingo_effect", ///< the effect that plays
                                                               *SHOW_REEL_EFFECT =
                                                                   "show_reel_effect", ///< the BingoData that
                                                                                       ///< is shown
                                                                                           *REEL_EFFECT_COMPLETE = "reel_effect_complete", //
                                                                                               *SHOW_SLOT_BINGO_EFFECT =
                                                                                                   "show_slot_"
                                                                                                   "bingo_"
                                                                                                   "effect", //
                                                                                                       *BINGO_EFFECT_COMPLETE =
                                                                                                           "slo"
                                                                                                           "t_"
                                                                                                           "bin"
                                                                                                           "go_"
                                                                                                           "eff"
                                                                                                           "ect"
                                                                                                           "_co"
                                                                                                           "mpl"
                                                                                                           "et"
                                                                                                           "e", ///< on the screen: the round goes on
                                                                                                               *SHOW_WIN =
                                                                                                                   "show_win", ///< the SpinResult
                                                                                                                   *SHOW_TOTAL_WIN =
                                                                                                                       "show_totalwin",
       *AUTO_CHANGE = "slot_auto",          //
           *BET_CHANGE = "slot_bet_change", ///< the new bet per line
               *TOTAL_BET_CHANGE = "slot_total_bet_change", *LINE_CHANGE = "slot_line_change",
       *SLOT_COUNT_CHANGE = "slot_count_change",
       *DISPOSE = "slot_dispose",                            //
           *OPEN_BONUS_GAME = "slot_open_bonus",             ///< one is about to open
               *ENTER_BONUS_GAME = "slot_enter_bonus",       ///< the bonus list
                   *BONUS_COMPLETE = "slot_bonus_win",       ///< {"win", "idle", "spinResult"}
                       *EXIT_BONUS_GAME = "exit_bonus_game", //
                           *BONUS_START_UI_OPEN = "slot_bonus_start_ui_open",
       *BONUS_CLEAR_UI_OPEN = "slot_bonus_clear_ui_open",
       *LUCKY_SPIN_START_UI_OPEN = "slot_lucky_spin_start_ui_open",     ///< the popup
           *LUCKY_SPIN_CLEAR_UI_OPEN = "slot_lucky_spin_clear_ui_open", //
               *ENTER_LUCKY_SPIN = "slot_enter_lucky",                  ///< spins of the first grant
                   *END_LUCKY_SPIN = "slot_end_lucky", *LUKCY_SPIN_COMPLETE = "slot_lucky_complete",
       *JACKPOT_INIT = "slot_jackpot_init", *JACKPOT_CHANCE = "slot_jackpot_chance",
       *JACKPOT_ID_CHANGED = "slot_jackpot_id_change", *MONEY_NOT_ENOUGH = "slot_money_not_enough",
       *PERMANENT_QUEST_REWARD = "permanent_quest_reward", ///< the coins
           *TOURNAMENT_RESULT = "slot_tournament_result";  ///< the RankData
};

struct WinEffectEvent {
    static constexpr const char *BIG_WIN_COMPLETED = "big_win_completed",
                                *JACKPOT_COMPLETED = "jackpot_completed";
};

}
