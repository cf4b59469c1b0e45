/*
 * Composes the sound effects and the music as notes, and builds the table that maps each sound
 * name to its track, volume, path and loop flag. A recipe fills a `Sound`, which is transposed and
 * encoded; music goes from a style, key and motif through `compose` to a `Score` and then to a
 * `Sound`. `writeSounds` hands the writing of files to `Pack::play` as jobs and fills the table
 * beside them, so a job and its row must agree on the path. The general rows come first, because
 * the rows of the machines take their track and loop flag from them.
 */
#include "content/sounds.h"

#include "base/Json.h"
#include "content/Music.h"
#include "content/Sound.h"

#include <algorithm>
#include <cmath>
#include <fmt/format.h>
#include <functional>
#include <set>
#include <stdexcept>

namespace dunmire::content {

namespace {

using Voice = Sound::Voice;

// Adds one note for each pitch, `step` seconds apart. The start moves on by `step` whatever the
// length is, so notes longer than the step ring into each other, and a step of 0 gives a chord.
// For example, {72, 79} with step 0.03 and `at` 0.5 starts at 0.5 and 0.53.
void run(Sound& sound, std::initializer_list<double> pitches, double step, double length, Voice voice,
         double volume = 0.5, double at = 0) {
    for (double pitch : pitches) {
        sound.add({.at = at, .pitch = pitch, .length = length, .volume = volume, .voice = voice});
        at += step;
    }
}

// One sound effect. `writeSounds` makes a file and a table row from each recipe, and
// `writeFanfares` makes further copies in the keys of the machines for those listed in IN_KEY.
struct Recipe {
    // Serves as row name, file name and job name at once, so it has to be unique.
    const char* name;
    /// "bg" is the music; a new sound replaces the last one of its track; sounds without a track can overlap.
    const char* track;
    // `seconds` is the length of the whole sound, and for loops also the period after which it
    // repeats, so the notes of a loop have to be laid out to fit it. `loudness` goes to the
    // encoder and is separate from the volume column of the table.
    double seconds, loudness;
    // Used twice: for encoding the file and for the row in the table.
    bool loop;
    // Gets a new `Sound` of the given length and adds to it; transposing and encoding follow in
    // `played`.
    std::function<void(Sound&)> compose;
};

/// Thunder: a crack, then a long rumble.
void thunder(Sound& sound, double near, double pitch) {
    // `near` sets the volume of the crack and of the drum, while the rumble stays at 0.5. So at
    // 0.95 the crack stands out, and at 0.4 the rumble is louder than it.
    sound.noise(0, 0.18, near, 0.9);
    sound.noise(0.08, 1.1, 0.5, 0.12, 0.1);
    sound.drum(0.04, pitch, 0.8, near);
    sound.hall(0.5);
}

/// A knock on wood. Small loudspeakers play it, too; a low drum alone would be silent there.
void knock(Sound& sound, double pitch, double at = 0, double volume = 0.7) {
    sound.drum(at, pitch, 0.07, volume);
    // A shorter second drum at half the volume, 7.5 higher and so between two semitones, which
    // sounds like wood and not like an interval. A knock at 62 with volume 0.35 gets a second one
    // at 69.5 with 0.175.
    sound.drum(at, pitch + 7.5, 0.04, 0.5 * volume);
    sound.noise(at, 0.03, volume, 0.8);
}

void applause(Sound& sound, int hands, double brightness) {
    // Steps of the golden ratio spread the claps over the loop without a rhythm that one could
    // hear, and give the same result in every build. The first claps are at 0, 3.71 and 1.52
    // seconds. The remainder by 5.9 lets the last clap end before the six seconds are over.
    for (int i = 0; i < hands; ++i)
        sound.noise(std::fmod(i * 6 * 0.618034, 5.9), 0.035, 0.3 + 0.3 * (i % 3) / 3, brightness);
    // Every looping recipe that uses `hall` passes true here, and those that play once leave it
    // out. Keep this in step with the loop flag of the recipe.
    sound.hall(0.4, true);
}

/// A fanfare for a prize; for larger prizes it rises more often.
void prize(Sound& sound, double key, int times) {
    // Each rise takes 0.55 seconds, and the chord and the bells enter where the last one ends.
    // With two rises that is at 1.1, so the chord ends at 2.6; with four it ends at 3.7. More
    // rises need a longer recipe.
    for (int i = 0; i < times; ++i)
        run(sound, {60 + key, 64 + key, 67 + key, 72 + key}, 0.09, 0.3, Voice::brass, 0.45, i * 0.55);
    run(sound, {60 + key, 67 + key, 72 + key, 76 + key}, 0, 1.5, Voice::brass, 0.3, times * 0.55);
    run(sound, {84 + key, 88 + key, 91 + key, 96 + key}, 0.1, 0.4, Voice::bell, 0.35, times * 0.55);
    sound.hall(0.6);
}

/// The ticking of a wheel, with a short tune.
void ratchet(Sound& sound, double key) {
    // 40 ticks of 0.0512 and 8 notes of 0.256 both take 2.048 seconds, so there are exactly five
    // ticks to a note. Change one spacing and the other has to follow.
    for (int i = 0; i < 40; ++i) sound.noise(i * 0.0512, 0.02, 0.4, 0.7);
    const double tune[] = {60, 67, 64, 67, 72, 67, 64, 67};
    for (int i = 0; i < 8; ++i)
        sound.add(
            {.at = i * 0.256, .pitch = tune[i] + key, .length = 0.2, .volume = 0.3, .voice = Voice::pluck});
}

// Pitches count in semitones, and tunes are written around 60 as the home note, which
// `writeFanfares` relies on when it moves them to another key. The order of the rows has no
// effect, since recipes are looked up by name.
const Recipe RECIPES[] = {
    {"click", "", 0.15, 0.5, false, [](Sound& s) { run(s, {84}, 0, 0.04, Voice::pluck); }},
    {"casino_click", "", 0.2, 0.5, false, [](Sound& s) { run(s, {72, 79}, 0.03, 0.05, Voice::pluck); }},
    {"button_down", "", 0.12, 0.4, false, [](Sound& s) { run(s, {76}, 0, 0.03, Voice::pluck); }},
    {"spin", "reels", 0.5, 0.5, false,
     [](Sound& s) {
         s.noise(0, 0.45, 0.5, 0.2, 0.5);
         run(s, {60, 67, 72}, 0.05, 0.1, Voice::pluck);
     }},
    {"stop", "", 0.3, 0.5, false,
     [](Sound& s) {
         knock(s, 74, 0, 0.55);
         s.drum(0, 42, 0.2, 0.6);
     }},
    {"chance", "chance", 3, 0.5, true,
     [](Sound& s) {
         // 24 notes of 0.125 seconds fill the three seconds exactly, so the loop has no gap. The
         // pitch climbs from 60 to 70.5 in eight steps and starts again each second.
         for (int i = 0; i < 24; ++i)
             s.add({.at = i * 0.125,
                    .pitch = 60.0 + (i % 8) * 1.5,
                    .length = 0.1,
                    .volume = 0.4,
                    .voice = Voice::pluck});
         s.hall(0.4, true);
     }},
    {"chance_stop", "chance", 0.8, 0.65, false,
     [](Sound& s) {
         // Being on the track "chance", this also ends the loop of that name.
         knock(s, 69, 0, 0.5);
         s.drum(0, 38, 0.3, 0.5);
         run(s, {72, 79}, 0.06, 0.4, Voice::bell);
     }},
    {"soso", "win", 1.2, 0.6, false,
     [](Sound& s) { run(s, {72, 79, 84, 91}, 0.08, 0.4, Voice::bell); }},
    {"scatter_soso", "win", 1.8, 0.6, false,
     [](Sound& s) {
         run(s, {67, 72, 79, 84}, 0.07, 0.4, Voice::pluck);
         // The bells enter at 0.25, just after the last plucked note has started at 0.21.
         run(s, {84, 86, 91, 96}, 0.09, 0.5, Voice::bell, 0.5, 0.25);
     }},
    {"freespin_start", "win", 3, 0.7, false,
     [](Sound& s) {
         s.add({.at = 0, .pitch = 36, .length = 0.8, .volume = 0.8, .voice = Voice::drums});
         // Four notes of 0.14 seconds end at 0.56, which is where the held chord begins.
         run(s, {60, 60, 67, 72}, 0.14, 0.14, Voice::brass);
         run(s, {67, 72, 79, 84}, 0, 1.4, Voice::brass, 0.4, 0.56);
         run(s, {84, 91, 96, 98, 103}, 0.08, 0.5, Voice::bell, 0.4, 0.7);
     }},
    {"freespin_end", "win", 3, 0.65, false,
     [](Sound& s) {
         // Falls where the start of the free spins rises; the chord enters at 0.5, just after the
         // four steps of 0.12.
         run(s, {79, 76, 72, 67}, 0.12, 0.3, Voice::pluck, 0.6);
         run(s, {60, 67, 72, 76}, 0, 1.6, Voice::brass, 0.35, 0.5);
         run(s, {84, 88, 91}, 0.1, 0.6, Voice::bell, 0.4, 0.6);
     }},
    {"feature_popui", "win", 2.2, 0.6, false,
     [](Sound& s) {
         run(s, {60, 67, 74, 79, 86}, 0.07, 0.6, Voice::pluck, 0.6);
         run(s, {72, 79}, 0, 1, Voice::brass, 0.3, 0.4);
     }},
    {"win", "win", 1.8, 0.65, false,
     [](Sound& s) {
         run(s, {67, 72, 76, 79, 84, 88}, 0.09, 0.3, Voice::bell);
         s.hall(0.5);
     }},
    // these two sound while a win is counted up, and until its window closes
    {"you_won", "win", 4.5, 0.6, false,
     [](Sound& s) {
         // The rise takes 0.48 seconds and leads into the chord at 0.5. Each chord ends shortly
         // before the next one starts, at 1.4 and 1.9, and the last one lasts until 3.9 with the
         // bells above it.
         run(s, {60, 64, 67, 72}, 0.12, 0.3, Voice::brass);
         run(s, {72, 76, 79}, 0, 0.9, Voice::brass, 0.35, 0.5);
         run(s, {69, 72, 77}, 0, 0.4, Voice::brass, 0.3, 1.5);
         run(s, {72, 76, 79, 84}, 0, 1.9, Voice::brass, 0.3, 2);
         run(s, {84, 88, 91, 96, 91, 88, 91, 96}, 0.2, 0.4, Voice::bell, 0.25, 2.1);
         s.hall(0.5);
     }},
    {"big_win", "win", 9, 0.5, false,
     [](Sound& s) {
         // Six notes of 0.16 seconds lead into the chord at 1. The four chords follow each other
         // with gaps of 0.1 seconds, and the pad holds the last harmony until 8.2 of the 9
         // seconds.
         run(s, {60, 60, 60, 64, 67, 72}, 0.16, 0.25, Voice::brass);
         run(s, {72, 76, 79, 84}, 0, 1.6, Voice::brass, 0.3, 1);
         run(s, {69, 72, 77, 81}, 0, 0.9, Voice::brass, 0.25, 2.7);
         run(s, {71, 74, 79, 83}, 0, 0.9, Voice::brass, 0.25, 3.7);
         run(s, {72, 76, 79, 84}, 0, 2.2, Voice::brass, 0.25, 4.7);
         run(s, {60, 64, 67, 72}, 0, 2.5, Voice::pad, 0.3, 5.7);
         // 0.32 is twice the step of the fanfare, so the first three knocks fall on every second
         // note of it.
         for (int i = 0; i < 8; ++i) knock(s, 62, i * 0.32, 0.35);
         for (int i = 0; i < 44; ++i) {
             // bells over the first and the last chord
             constexpr double CHORD[] = {84, 88, 91, 96, 100, 103};
             // 13 bells run from 1.1 to 2.6 and the other 31 from 4.7 to 8.45. The chords between
             // are left out because the tones of CHORD do not belong to them. The volume falls
             // with time, from 0.23 to about 0.08; it would reach 0 at 12.5 seconds.
             const double at = i < 13 ? 1.1 + i * 0.125 : 4.7 + (i - 13) * 0.125;
             s.add({.at = at, .pitch = CHORD[i % 6], .length = 0.3, .volume = 0.25 - 0.02 * at});
         }
         s.hall(0.6);
     }},
    {"bonus_game", "win", 2.5, 0.7, false,
     [](Sound& s) {
         run(s, {60, 63, 67, 70, 74, 79, 82, 86}, 0.11, 0.4, Voice::bell);
         s.hall(0.7);
     }},
    {"bonus_start", "win", 1, 0.7, false,
     [](Sound& s) {
         // The slide arrives at 86 after 0.7 seconds, and the bell takes over that same pitch a
         // little earlier, at 0.65.
         s.slide(0, 50, 86, 0.7, 0.4);
         run(s, {86}, 0, 0.3, Voice::bell, 0.5, 0.65);
     }},
    {"lucky_spin", "win", 2.2, 0.7, false,
     [](Sound& s) {
         run(s, {72, 79, 76, 84, 81, 88}, 0.13, 0.4, Voice::bell);
         s.hall(0.6);
     }},
    {"jackpot", "win", 6, 0.85, false,
     [](Sound& s) {
         // Three rises, 0.8 seconds apart, lead to the chord at 2.5. The sparkle above runs from 1
         // to 5.29; as 7 and 17 have no common factor, it visits 17 different pitches before it
         // repeats, which sounds random but stays the same in every build.
         for (int i = 0; i < 3; ++i) run(s, {60, 64, 67, 72, 76, 79}, 0.1, 0.3, Voice::brass, 0.45, i * 0.8);
         run(s, {60, 67, 72, 76, 84}, 0, 2.5, Voice::brass, 0.3, 2.5);
         for (int i = 0; i < 40; ++i)
             s.add({.at = 1 + i * 0.11,
                    .pitch = 84.0 + (i * 7) % 17,
                    .length = 0.25,
                    .volume = 0.2,
                    .voice = Voice::bell});
         s.hall(0.7);
     }},
    {"money_add", "money", 1, 0.4, true,
     [](Sound& s) {
         // 16 notes fill the second exactly, so the loop has no gap. `money_add2` is on the same
         // track and thereby ends it.
         for (int i = 0; i < 16; ++i)
             s.add({.at = i / 16.0,
                    .pitch = 91.0 + (i % 3) * 2,
                    .length = 0.05,
                    .volume = 0.4,
                    .voice = Voice::bell});
     }},
    {"money_add2", "money", 0.7, 0.5, false, [](Sound& s) { run(s, {88, 93, 96}, 0.07, 0.2, Voice::bell); }},
    {"coin", "", 0.5, 0.5, false, [](Sound& s) { run(s, {95, 100}, 0.06, 0.2, Voice::bell); }},
    {"levelup", "win", 3, 0.75, false,
     [](Sound& s) {
         run(s, {67, 72, 76, 79, 84}, 0.1, 0.25, Voice::brass);
         run(s, {72, 79, 84, 88}, 0, 1.3, Voice::brass, 0.3, 0.55);
         run(s, {96, 100, 103, 108}, 0.12, 0.5, Voice::bell, 0.3, 0.8);
         s.hall(0.6);
     }},
    {"loading", "bg", 8, 0.35, true,
     [](Sound& s) {
         // Four chords of two seconds fill the eight seconds, alternating between the roots 48 and
         // 51. The pitches are written with a decimal point because a braced list of doubles does
         // not accept integers computed at run time.
         for (int i = 0; i < 4; ++i)
             run(s, {48.0 + (i % 2) * 3, 55.0 + (i % 2) * 3, 60.0 + (i % 2) * 3}, 0, 2, Voice::pad, 0.3, i * 2);
         s.hall(0.5, true);
     }},
    {"leave", "", 0.6, 0.5, false, [](Sound& s) { s.slide(0, 79, 55, 0.4, 0.4); }},
    {"lobby_page", "", 0.35, 0.35, false, [](Sound& s) { s.noise(0, 0.3, 0.6, 0.15, 0.4); }},
    {"light_1", "light", 0.8, 0.6, false, [](Sound& s) { run(s, {72, 76}, 0.08, 0.4, Voice::bell); }},
    {"light_2", "light", 0.8, 0.6, false, [](Sound& s) { run(s, {74, 79}, 0.08, 0.4, Voice::bell); }},
    {"light_3", "light", 0.8, 0.6, false, [](Sound& s) { run(s, {76, 83}, 0.08, 0.4, Voice::bell); }},
    {"light_4", "light", 1, 0.6, false, [](Sound& s) { run(s, {79, 84, 88}, 0.08, 0.5, Voice::bell); }},
    {"weekly_quest_completed", "win", 2.4, 0.7, false,
     [](Sound& s) {
         run(s, {67, 71, 74, 79}, 0.12, 0.3, Voice::brass, 0.45);
         run(s, {79, 83, 86, 91}, 0.08, 0.6, Voice::bell, 0.4, 0.5);
         s.hall(0.6);
     }},
    {"weekly_quest_ticket_spin", "ticket", 0.25, 0.4, false,
     [](Sound& s) {
         s.noise(0, 0.14, 0.35, 0.5);
         run(s, {74}, 0, 0.05, Voice::pluck, 0.4);
     }},
    {"weekly_quest_ticket_end", "ticket", 1.6, 0.65, false,
     [](Sound& s) {
         // On the same track as the short spin sound, so it cuts that off when the ticket stops.
         s.drum(0, 50, 0.2, 0.5);
         run(s, {72, 76, 79, 84, 88}, 0.07, 0.5, Voice::bell, 0.45, 0.05);
         s.hall(0.5);
     }},
    {"frankenstein_minor_prize", "win", 3, 0.75, false, [](Sound& s) { prize(s, 0, 2); }},
    {"frankenstein_major_prize", "win", 4, 0.8, false, [](Sound& s) { prize(s, 3, 3); }},
    {"frankenstein_mega_prize", "win", 5, 0.85, false, [](Sound& s) { prize(s, 5, 4); }},
    {"rotaryTable_touch", "", 0.3, 0.5, false, [](Sound& s) { run(s, {72, 84}, 0.04, 0.1, Voice::pluck); }},
    {"rotaryTable_spin", "wheel", 1.5, 0.5, false,
     [](Sound& s) {
         // The square root lets the ticks come faster, like a wheel gathering speed: the first gap
         // is 0.35 seconds, the last 0.04. The slide rises with them.
         for (int i = 0; i < 18; ++i) s.noise(1.5 * std::sqrt(i / 18.0), 0.03, 0.5, 0.7);
         s.slide(0, 45, 69, 1.4, 0.25);
     }},
    {"rotaryTable_run1", "wheel", 2.1, 0.4, false, [](Sound& s) { ratchet(s, 0); }},
    {"rotaryTable_run2", "wheel", 2.1, 0.4, false, [](Sound& s) { ratchet(s, 2); }},
    {"rotaryTable_stop", "wheel", 4, 0.5, false,
     [](Sound& s) {
         // The counterpart of the spin: a power above 1 makes the gaps grow, from about 0.006
         // seconds to 0.22, so that the wheel seems to run out. The last tick is at about 3.5
         // seconds.
         for (int i = 0; i < 30; ++i) s.noise(3.7 * std::pow(i / 30.0, 1.9), 0.03, 0.5, 0.7);
         s.slide(0, 69, 45, 2.4, 0.2);
     }},
    {"rotaryTable_coins", "", 1, 0.6, false,
     [](Sound& s) {
         // 5 and 13 have no common factor, so all twelve coins have different pitches.
         for (int i = 0; i < 12; ++i)
             s.add({.at = i * 0.06, .pitch = 88.0 + (i * 5) % 13, .length = 0.2, .volume = 0.35});
         s.hall(0.4);
     }},
    {"crow", "", 0.7, 0.4, false,
     [](Sound& s) {
         s.slide(0, 70, 62, 0.25, 0.4);
         s.slide(0.3, 69, 60, 0.3, 0.4);
     }},
    {"collection_completed", "win", 3, 0.7, false,
     [](Sound& s) {
         run(s, {60, 67, 72, 76, 79, 84, 91}, 0.12, 0.6, Voice::bell);
         s.hall(0.6);
     }},
    {"modern_collection_click", "", 0.2, 0.45, false,
     [](Sound& s) { run(s, {81, 88}, 0.04, 0.06, Voice::pluck); }},

    // --- big wins
    // the machine's fanfare follows when the counting starts
    {"win_effect_bloody", "", 1.2, 0.75, false,
     [](Sound& s) {
         // Five hits 0.1 seconds apart, each drum 2 lower than the one before, from 44 down to 36.
         for (int i = 0; i < 5; ++i) {
             s.drum(0.1 * (i + 1), 44 - 2 * i, 0.16, 0.7);
             s.noise(0.1 * (i + 1), 0.14, 0.5, 0.25 + 0.1 * (i % 2));
         }
         s.hall(0.5);
     }},
    {"win_effect_eyes_open", "", 3.6, 0.65, false,
     [](Sound& s) {
         run(s, {50, 53, 57}, 0, 2.8, Voice::pad, 0.3);
         // Each slide gets a pair of plucked notes 0.1 seconds after it, so the two stay together
         // if a time is changed.
         for (double at : {0.5, 1.1, 2.1}) {
             s.slide(at, 62, 69, 0.35, 0.25);
             run(s, {81, 80}, 0.12, 0.2, Voice::pluck, 0.3, at + 0.1);
         }
         s.hall(0.6);
     }},
    {"win_effect_eyes_close", "", 1.4, 0.5, false,
     [](Sound& s) {
         s.slide(0, 74, 55, 0.8, 0.3);
         run(s, {69, 62}, 0.2, 0.4, Voice::pluck, 0.3, 0.2);
         s.hall(0.5);
     }},
    {"win_effect_fog_open", "", 3.6, 0.65, false,
     [](Sound& s) {
         s.noise(0, 3.4, 0.4, 0.06, 1.8);
         // The notes enter 0.3 seconds apart but last 1.8, so they build up into a chord.
         run(s, {45, 52, 57}, 0.3, 1.8, Voice::organ, 0.22);
         s.hall(0.7);
     }},
    {"win_effect_fog_close", "", 3, 0.4, false,
     [](Sound& s) {
         s.noise(0, 2.8, 0.4, 0.08, 0.4);
         s.hall(0.6);
     }},
    {"win_effect_fulmination1", "", 1.6, 0.325, false, [](Sound& s) { thunder(s, 0.85, 36); }},
    {"win_effect_fulmination2", "", 1.6, 0.3, false, [](Sound& s) { thunder(s, 0.6, 32); }},
    {"win_effect_fulmination3", "", 1.8, 0.325, false, [](Sound& s) { thunder(s, 0.95, 40); }},
    {"win_effect_fulmination4", "", 2, 0.275, false, [](Sound& s) { thunder(s, 0.4, 30); }},
    {"win_effect_hand_open", "", 0.8, 0.75, false,
     [](Sound& s) {
         // The slide takes 0.22 seconds and the drum strikes at 0.2, as it arrives.
         s.slide(0, 48, 76, 0.22, 0.5);
         s.drum(0.2, 40, 0.3, 0.9);
         s.hall(0.5);
     }},
    {"win_effect_hand_close", "", 0.7, 0.55, false,
     [](Sound& s) {
         s.slide(0, 79, 48, 0.35, 0.45);
         s.noise(0, 0.4, 0.4, 0.2, 0.1);
     }},

    // --- the jackpot's celebration
    {"jackpot_effect_background", "jackpot_bg", 8, 0.6, true,
     [](Sound& s) {
         // One root for each bar of two seconds; four bars fill the loop.
         // `jackpot_effect_background2` uses the same roots 24 higher with the same timing, on a
         // track of its own, so both fit together. Change the roots in both places.
         const double roots[4] = {45, 41, 48, 43};
         for (int bar = 0; bar < 4; ++bar) {
             run(s, {roots[bar], roots[bar] + 12, roots[bar] + 16, roots[bar] + 19}, 0, 2, Voice::organ, 0.26,
                 bar * 2);
             // Four beats to the bar, with the first and third twice as loud.
             for (int beat = 0; beat < 4; ++beat) s.drum(bar * 2 + beat * 0.5, 36, 0.25, beat % 2 ? 0.35 : 0.7);
         }
         s.hall(0.5, true);
     }},
    {"jackpot_effect_background2", "jackpot_bg2", 8, 0.45, true,
     [](Sound& s) {
         // 64 notes of 0.125 seconds, 16 for each root. The index (i * 3) % 4 takes the steps in
         // the order 0, 12, 7, 4, and neighbouring notes go to opposite sides.
         for (int i = 0; i < 64; ++i) {
             const double roots[4] = {69, 65, 72, 67};
             const int steps[4] = {0, 4, 7, 12};
             s.add({.at = i * 0.125,
                    .pitch = roots[i / 16] + steps[(i * 3) % 4],
                    .length = 0.3,
                    .volume = 0.3,
                    .voice = Voice::bell,
                    .pan = i % 2 ? 0.5 : -0.5});
         }
         s.hall(0.6, true);
     }},
    {"jackpot_effect_laughter", "laughter", 2.6, 0.5, false,
     [](Sound& s) {
         // Each syllable lies one semitone lower than the last, and every second one starts 3
         // higher, which keeps the row from sounding like a scale.
         for (int i = 0; i < 8; ++i) s.slide(i * 0.24, 60 - i + (i % 2) * 3, 54 - i, 0.17, 0.45);
         s.hall(0.7);
     }},
    {"jackpot_effect_bon", "", 4, 0.8, false,
     [](Sound& s) {
         s.drum(0, 30, 0.9, 1);
         // 57.3 lies between two semitones, so the tones sound like one struck bell and not like a
         // plain chord.
         run(s, {33, 45, 52, 57.3, 64}, 0, 3.2, Voice::bell, 0.4);
         s.hall(0.8);
     }},
    {"jackpot_effect_clap_hands", "clapping", 6, 0.5, true, [](Sound& s) { applause(s, 70, 0.5); }},
    {"jackpot_effect_clap_hands2", "clapping2", 6, 0.5, true, [](Sound& s) { applause(s, 110, 0.75); }},

    // --- sounds for themes
    {"wind", "", 4, 0.4, false,
     [](Sound& s) {
         s.noise(0, 3.6, 0.5, 0.05, 1.6);
         s.noise(0.6, 2.4, 0.3, 0.12, 1);
         s.hall(0.6);
     }},
    {"laugh", "", 2, 0.5, false,
     [](Sound& s) {
         for (int i = 0; i < 6; ++i) s.slide(i * 0.22, 64 - i, 56 - i, 0.16, 0.5);
         s.hall(0.6);
     }},
    {"roar", "", 1.6, 0.65, false,
     [](Sound& s) {
         s.slide(0, 46, 33, 1.1, 0.6);
         s.noise(0, 1, 0.5, 0.1, 0.15);
         s.hall(0.5);
     }},
    {"shot", "", 0.7, 0.6, false,
     [](Sound& s) {
         s.noise(0, 0.09, 0.9, 0.8);
         s.drum(0, 44, 0.2, 0.9);
         s.noise(0.06, 0.5, 0.25, 0.2);
     }},
    {"step", "", 0.3, 0.2, false,
     [](Sound& s) {
         s.drum(0, 40, 0.12, 0.6);
         s.noise(0.02, 0.12, 0.3, 0.15);
     }},
    {"buzz", "", 0.25, 0.1, false,
     [](Sound& s) {
         for (int i = 0; i < 5; ++i) s.slide(i * 0.04, 47, 47.5, 0.03, 0.3);
     }},
    {"creak", "", 1.1, 0.4, false,
     [](Sound& s) {
         // The slides grow steeper: the first rises by 4 semitones, the ninth by 8, from 58 to 66.
         for (int i = 0; i < 9; ++i) s.slide(i * 0.09, 50 + i, 54 + i * 1.5, 0.08, 0.3);
         s.noise(0, 0.8, 0.15, 0.3);
     }},
    {"thud", "", 0.6, 0.6, false,
     [](Sound& s) {
         s.drum(0, 36, 0.35, 0.9);
         s.noise(0, 0.12, 0.4, 0.3);
     }},
    {"whoosh", "", 0.9, 0.45, false, [](Sound& s) { s.noise(0, 0.75, 0.7, 0.25, 0.35); }},
    {"chime", "", 1.6, 0.55, false,
     [](Sound& s) {
         run(s, {79, 84, 91}, 0.07, 0.6, Voice::bell);
         s.hall(0.5);
     }},
    {"fanfare", "", 2, 0.6, false,
     [](Sound& s) {
         run(s, {67, 72, 76}, 0.09, 0.2, Voice::brass);
         run(s, {72, 79, 84}, 0, 1, Voice::brass, 0.32, 0.3);
         s.hall(0.5);
     }},
    {"gloom", "", 2.6, 0.55, false,
     [](Sound& s) {
         run(s, {57, 56, 53, 50}, 0.28, 0.9, Voice::organ, 0.3);
         s.hall(0.7);
     }},
    {"bite", "", 0.35, 0.5, false,
     [](Sound& s) {
         s.noise(0, 0.07, 0.7, 0.6);
         s.drum(0.02, 52, 0.08, 0.5);
         s.noise(0.13, 0.09, 0.4, 0.35);
     }},
    {"hiss", "", 1.6, 0.35, false, [](Sound& s) { s.noise(0, 1.4, 0.5, 0.85, 0.2); }},
    {"flutter", "", 1.6, 0.4, false,
     [](Sound& s) {
         for (int i = 0; i < 22; ++i) s.noise(i * 0.065, 0.04, 0.4, 0.4 + 0.2 * (i % 2));
     }},
    {"bubbles", "", 1.6, 0.4, false,
     [](Sound& s) {
         // The remainders scatter the pitches. The start is at most 74 and the end at least 76, so
         // each bubble rises.
         for (int i = 0; i < 11; ++i) s.slide(i * 0.13, 66 + (i * 5) % 9, 76 + (i * 7) % 11, 0.09, 0.35);
     }},
    {"blade", "", 1.2, 0.5, false,
     [](Sound& s) {
         s.noise(0, 0.25, 0.6, 0.7, 0.1);
         run(s, {98, 101.4, 105}, 0, 0.8, Voice::bell, 0.3, 0.18);
     }},
    {"owl", "", 1.4, 0.4, false,
     [](Sound& s) {
         for (double at : {0.0, 0.35, 0.6}) s.slide(at, 64, 61, 0.22, 0.4);
         s.hall(0.6);
     }},

    // --- background sounds of places, as loops
    {"gale", "scene", 12, 0.07, true,
     [](Sound& s) {
         // Gusts start every 2.5 seconds and last 4.5, so they overlap by two, and the last ends
         // exactly with the loop at 12.
         for (int i = 0; i < 4; ++i) s.noise(i * 2.5, 4.5, 0.5, 0.03 + 0.02 * (i % 2), 0.3);
         s.hall(0.6, true);
     }},
    {"rain", "scene", 8, 0.07, true,
     [](Sound& s) {
         // Spread by the golden ratio, as in `applause`. Lengths repeat after 3 drops and volumes
         // after 4, so a combination returns only after 12.
         for (int i = 0; i < 700; ++i)
             s.noise(std::fmod(i * 8 * 0.618034, 7.95), 0.02 + 0.02 * (i % 3), 0.2 + 0.1 * (i % 4), 0.5);
         s.hall(0.5, true);
     }},
    {"fire", "scene", 8, 0.07, true,
     [](Sound& s) {
         // The beds of noise overlap by 0.8 seconds, and the last ends with the loop at 8. The
         // crackles take squares of `i` where the rain takes multiples, which makes their spacing
         // less even.
         for (int i = 0; i < 4; ++i) s.noise(i * 1.8, 2.6, 0.25, 0.05);
         for (int i = 0; i < 60; ++i)
             s.noise(std::fmod(i * i * 0.618034, 7.9), 0.012, 0.3 + 0.2 * (i % 3), 0.8);
         s.hall(0.2, true);
     }},
    {"drips", "scene", 11, 0.06, true,
     [](Sound& s) {
         // The pitches are derived from the time, so each drop differs: the one at 0.4 goes from
         // 78.8 to 90. Starts stay below 85 and ends are 88 or more, so each drop rises.
         for (const double at : {0.4, 1.9, 2.3, 4.6, 6.1, 7.7, 8.0, 9.8})
             s.slide(at, 76 + std::fmod(at * 7, 9), 88 + std::fmod(at * 5, 7), 0.06, 0.5);
         s.hall(0.9, true);
     }},
    {"deep", "scene", 12, 0.07, true,
     [](Sound& s) {
         for (int i = 0; i < 4; ++i) s.noise(i * 2.5, 4.5, 0.6, 0.015, 0.02);
         for (const double at : {1.2, 1.4, 1.55, 6.8, 7.0, 7.1, 7.3}) s.slide(at, 64, 75, 0.08, 0.1);
         s.hall(0.7, true);
     }},
    {"crickets", "scene", 8, 0.05, true,
     [](Sound& s) {
         // Chirps of four short pulses, 0.57 seconds apart; every second one is 1.5 higher, as if
         // two insects answered each other. The last ends at about 7.6 of the 8 seconds.
         for (int chirp = 0; chirp < 14; ++chirp)
             for (int i = 0; i < 4; ++i)
                 s.slide(chirp * 0.57 + i * 0.045, 108 + chirp % 2 * 1.5, 108.4 + chirp % 2 * 1.5, 0.035, 0.3);
         s.hall(0.4, true);
     }},
    {"birds", "scene", 12, 0.05, true,
     [](Sound& s) {
         // Each call is its time, the pitch where it starts and the pitch where it ends; it is
         // sung four times, 0.13 seconds apart.
         constexpr double CALLS[][3] = {{0.3, 98, 103}, {2.1, 101, 96}, {5.2, 96, 100}, {7.4, 103, 99}, {9.9, 99, 104}};
         for (const auto& [at, from, to] : CALLS)
             for (int i = 0; i < 4; ++i) s.slide(at + i * 0.13, from + i % 2, to, 0.09, 0.4);
         s.hall(0.8, true);
     }},
    {"sea", "scene", 16, 0.08, true,
     [](Sound& s) {
         // Each wave lasts half a second longer than the distance to the next, so there is no
         // silence between them. The pitch alternates between 58 and 61.
         for (int i = 0; i < 4; ++i)
             s.add({.at = i * 4.0, .pitch = 58.0 + i % 2 * 3, .length = 4.5, .volume = 0.7, .voice = {122}});
     }},
    {"crowd", "scene", 12, 0.06, true,
     [](Sound& s) {
         // 260 short murmurs, spread like the claps in `applause`. Each bends by -2 to 2
         // semitones, and the longest lasts 0.18 seconds, so with the remainder by 11.8 all end
         // within the loop.
         for (int i = 0; i < 260; ++i) {
             const double pitch = 48 + i * 7 % 17;
             s.slide(std::fmod(i * 12 * 0.618034, 11.8), pitch, pitch + i % 5 - 2, 0.12 + 0.02 * (i % 4), 0.2);
         }
         s.hall(0.9, true);
     }},

    {"crow1", "", 0.9, 0.35, false,
     [](Sound& s) {
         for (double at : {0.0, 0.25, 0.5}) s.slide(at, 67, 59, 0.18, 0.4);
     }},
};

/// Sounds of winning symbols for all machines; each machine has rows of its own for them. They are played over
/// the music, so they leave out the third, which differs between major and minor keys.
struct SymbolSound {
    // An empty `ending` means that no row is made from the entry itself; such a file is reached
    // through the numbered symbols at the end of `writeSounds`. `file` is a name inside the folder
    // of a key.
    const char *ending, *file;
    double seconds;
    // An initializer list does not own its elements: a copy of the struct still refers to the
    // array of the original, which here lasts as long as the constant table.
    std::initializer_list<double> pitches;
};
const SymbolSound SYMBOL_SOUNDS[] = {
    {"_wild_icon", "icon_wild", 1.4, {72, 79, 84, 91}},
    {"_scatter_icon", "icon_scatter", 1.5, {74, 79, 84, 86, 91}},
    {"_bonus_icon", "icon_bonus", 1.5, {67, 72, 74, 79, 86}},
    {"_lucky_icon", "icon_lucky", 1.5, {79, 84, 86, 91}},
    {"_jackpot_icon", "icon_jackpot", 1.8, {60, 67, 72, 79, 84, 91}},
    {"", "icon_high", 1.1, {67, 72, 79}},
    {"", "icon_low", 0.9, {67, 72}},
};

/// Sounds that a machine plays in the key of its music.
constexpr std::string_view IN_KEY[] = {
    "soso",        "scatter_soso", "win",          "you_won",        "big_win",       "bonus_game", "spin",
    "chance_stop", "lucky_spin",   "freespin_end", "freespin_start", "feature_popui", "chime",      "fanfare"};

/// Music that belongs to no machine, composed like the machines' music.
struct Piece {
    // The last three are passed to `compose` under the same names, as "style", "key" and "motif".
    const char *name, *style, *key, *motif;
};
// "lobby_bg" is also the file behind the row "casino_bg", so a new name has to be changed there,
// too.
const Piece PIECES[] = {
    {"lobby_bg", "vibes swing", "F major", "5--6 8-6- 3--5 2---"},
    {"collections_bg", "piano bossa", "D major", "3--5 6-5- 2--3 1---"},
};

// Common last step for all music: both the pieces above and the two versions of each machine's
// music pass through it.
std::string written(const Score& score) {
    Sound sound(score.seconds);
    for (const Sound::Note& note : score.notes) sound.add(note);
    return sound.music();
}

// The result is used both for writing the file and for the path in the table. `name` may contain a
// folder: "62/win" becomes "sound/62/win.mp3" below the load path.
std::string soundFile(const std::string& name) { return Pack::LOAD_PATH + ("sound/" + name + ".mp3"); }
/// Path of a sound in the machine's key; each key has a folder.
std::string soundFile(const std::string& name, const Machine& machine) {
    // The folder is the number from `keyNote`; `writeFanfares` has to write to the same one, or
    // the rows point to files that do not exist.
    return soundFile(fmt::format("{}/{}", keyNote(machine.music()), name));
}

// All symbol sounds share one style and loudness and differ only in pitches and length. Notes
// start 0.08 seconds apart, so the six of "icon_jackpot" have all started after 0.4 seconds.
std::string played(const SymbolSound& symbol, int key) {
    Sound sound(symbol.seconds);
    run(sound, symbol.pitches, 0.08, 0.35, Voice::bell);
    sound.transpose(key);
    return sound.mp3(0.55);
}
// `key` is a shift in semitones, not a note; 0 leaves the recipe as written. The notes have to be
// in place before the shift, and the shift before the encoding.
std::string played(const Recipe& recipe, int key) {
    Sound sound(recipe.seconds);
    recipe.compose(sound);
    sound.transpose(key);
    return sound.mp3(recipe.loudness, recipe.loop);
}

// The name has to be one of RECIPES, as is the case for all entries of IN_KEY; for any other, the
// search would end behind the array and the reference would be invalid. A new entry in IN_KEY
// therefore needs a recipe.
const Recipe& recipe(std::string_view name) { return *std::ranges::find(RECIPES, name, &Recipe::name); }

void writeFanfares(Pack& pack, const std::vector<Machine>& machines) {
    // A set, so that machines in the same key share one folder and its files are made once.
    std::set<int> keys;
    for (const Machine& machine : machines) keys.insert(keyNote(machine.music()));
    for (const int key : keys) {
        // The key is part of the job's name, which keeps the jobs apart. It is captured by value
        // because the loop variable ends with each pass.
        pack.play(fmt::format("fanfares {}", key), "", [&pack, key] {
            const std::string folder = fmt::format("{}/", key);
            // Recipes have 60 as home note, so the difference to 60 is the shift: for key 65 the
            // first note of "soso" moves from 72 to 77.
            for (const std::string_view name : IN_KEY)
                pack.write(soundFile(folder + std::string(name)), played(recipe(name), key - 60));
            for (const SymbolSound& symbol : SYMBOL_SOUNDS)
                pack.write(soundFile(folder + symbol.file), played(symbol, key - 60));
        });
    }
}

}

// Returns the complete table. Later rows build on earlier ones, so the order is: recipes, pieces,
// copies for the keys, then the machines. Throws a `std::runtime_error` if a theme asks for a
// sound that has no row. The jobs refer to `pack` and to the elements of `machines`, so both have
// to live until the jobs have run.
Value writeSounds(Pack& pack, const std::vector<Machine>& machines) {
    Value table = Value::object();
    // Used for all rows, so that the volume follows from the track alone: 0.6 for "bg" and 0.8 for
    // the rest.
    auto row = [&](const std::string& name, const std::string& track, const std::string& path, bool loop) {
        // any text in "loop" counts as true, so the column is left out for sounds that play once
        // volumes are low enough that several sounds together do not clip; music is softer than all others
        const double volume = track == "bg" ? 0.6 : 0.8;
        table.set(name, Value::object({{"track", track}, {"volume", volume}, {"path", path}, {"loop", loop}}));
    };
    for (const Recipe& recipe : RECIPES) {
        const std::string path = soundFile(recipe.name);
        // The recipe can be captured by reference because RECIPES lasts as long as the program;
        // the path is local and has to be copied.
        pack.play(recipe.name, "", [&pack, &recipe, path] { pack.write(path, played(recipe, 0)); });
        row(recipe.name, recipe.track, path, recipe.loop);
    }
    for (const Piece& piece : PIECES) {
        const std::string path = soundFile(piece.name);
        pack.play(piece.name, "", [&pack, &piece, path] {
            // Gives the piece the same form as the music of a machine, so that `compose` can treat
            // both alike.
            const Value song = Value::object({{"style", piece.style}, {"key", piece.key}, {"motif", piece.motif}});
            pack.write(path, written(compose(song, Dress::everyday)));
        });
        row(piece.name, "bg", path, true);
    }
    // A second name for the music of the lobby, without a file of its own.
    row("casino_bg", "bg", soundFile("lobby_bg"), true);
    writeFanfares(pack, machines);
    // one row for each celebration in rooms
    row("bingo_win_effect_1", "win", soundFile("big_win"), false);
    // These two reuse files that the recipes have already produced.
    row("bingo_win_effect_2", "win", soundFile("you_won"), false);

    for (const Machine& machine : machines) {
        const std::string name = machine.name(), feast = machine.folder() + "feast.mp3";
        // One job makes two files from the same music, in everyday and in feast dress. The path of
        // the feast is needed for several rows below and is copied into the job.
        pack.play(name + " music", toJson(machine.music()), [&pack, &machine, feast] {
            pack.write(machine.folder() + "music.mp3", written(compose(machine.music(), Dress::everyday)));
            pack.write(feast, written(compose(machine.music(), Dress::feast)));
        });
        // Both are on the track "bg", so the feast replaces the everyday music and the other way
        // round.
        row(name + "_bg", "bg", machine.folder() + "music.mp3", true);
        row(name + "_bonus", "bg", feast, true);
        // Gives a machine a row of its own for a common sound, with the track and loop flag of
        // that sound's row, which therefore has to exist. If the sound is in IN_KEY, the path
        // leads to the folder of the machine's key: with key 62, "win" gets "sound/62/win.mp3",
        // while "stop" keeps "sound/stop.mp3".
        auto shared = [&](const std::string& ending, const std::string& sound) {
            const bool isInKey = std::ranges::find(IN_KEY, sound) != std::end(IN_KEY);
            row(name + ending, table[sound]["track"].text(), isInKey ? soundFile(sound, machine) : soundFile(sound),
                table[sound].get<bool>("loop"));
        };
        for (const char* sound :
             {"soso", "scatter_soso", "win", "you_won", "big_win", "bonus_game", "lucky_spin", "freespin_start",
              "freespin_end", "feature_popui", "spin", "chance_stop"})
            shared(std::string("_") + sound, sound);
        for (const SymbolSound& symbol : SYMBOL_SOUNDS) {
            // Entries without an ending would yield a row with the bare name of the machine; the
            // numbered symbols below use their files.
            if (*symbol.ending) row(name + symbol.ending, "", soundFile(symbol.file, machine), false);
        }
        // the machines of a room spin at the same time, and each has sounds of its own
        for (const char* sound : {"stop", "chance", "jackpot"}) {
            if (machine.hall() == "vip") shared(std::string("_") + sound, sound);
        }
        // the music of the feast starts with the free spins, unless the theme starts it
        bool startsFeast = true;
        // Comes after the standard rows, so that an entry of the theme with the same ending takes
        // their place: "win" sets the same row as the shared "win" above.
        for (const auto& [ending, recipe] : machine.sounds().entries()) {
            // Here `recipe` is the theme's entry and hides the function of that name; its text is
            // the name of a sound.
            const std::string sound = recipe.text();
            // "feast" is no sound from RECIPES but stands for the machine's own feast music, so it
            // has to be handled before the check below.
            if (sound == "feast") {
                row(name + "_" + ending, "bg", feast, true);
                startsFeast = false;
                continue;
            }
            // Has to come before `shared`, which reads the row of the sound. The table holds all
            // rows made so far, so names of pieces and earlier rows are accepted as well.
            if (!table.has(sound))
                throw std::runtime_error(
                    fmt::format("content/machines/{}.json: there is no sound \"{}\"", name, sound));
            shared("_" + ending, sound);
            // The row that `shared` has just made. Changes to it have to come after that call,
            // because `row` writes track and volume afresh.
            Value own = table[name + "_" + ending];
            // the track "scene" plays beside the music, and a celebration ends its fanfare; all other sounds of
            // a theme can overlap
            if (own["track"].text() != "scene" && ending != "win_effect") own.set("track", "");
            if (ending.starts_with("scene_sound")) own.set("volume", 0.25);
        }
        // Skipped as soon as the theme has named "feast" for any ending, so that the theme alone
        // decides when that music starts.
        if (startsFeast) row(name + "_freespin", "bg", feast, true);
        // Rows count symbols from 1 while `isLetter` counts from 0: symbol 0 gets the row
        // "_1_icon" after the machine's name. Letters share the two notes of "icon_low", the
        // others the three of "icon_high".
        for (size_t i = 0; i < machine.symbolCount(); ++i)
            row(fmt::format("{}_{}_icon", name, i + 1), "",
                soundFile(machine.isLetter(i) ? "icon_low" : "icon_high", machine), false);
    }
    return table;
}

}
