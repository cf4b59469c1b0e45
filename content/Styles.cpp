/*
 * Holds the fixed tables from which music is put together, scales with chord sequences, bands and
 * dances, and finds their entries by name. The tables are independent of each other: "blues" names
 * both a scale and a dance. Bands and dances are linked within their own table through feast,
 * which is plain text, so a misspelt link shows only when its lookup throws.
 */
#include "content/Styles.h"

#include <algorithm>
#include <span>
#include <stdexcept>

namespace dunmire::content {

namespace {

using Voice = Sound::Voice;

// Steps rise from 0 and stay below 12; a degree is the index plus 1, so degree 6 in minor is 8
// semitones. Every theme begins and ends on 1, and no contrast does either, which leaves its
// phrase open until the theme returns. The avoided degrees still count in steps and chords: "37"
// in japanese leaves melodies 0, 1, 5, 7 and 8, while its chords are still numbered over all
// seven. The number of sequences differs between scales, from three to six themes and two to four
// contrasts, so take it from the vectors.
const Scale SCALES[] = {
    {"major",
     {0, 2, 4, 5, 7, 9, 11},
     "",
     {"15641451", "11415151", "16451651", "13456451", "14151251", "15125641"},
     {"63414125", "45362515", "65456255", "41416255"}},
    {"minor",
     {0, 2, 3, 5, 7, 8, 10},
     "",
     {"11451651", "16371451", "17651751", "14736451", "15141651", "14161451"},
     {"37156345", "67116755", "41514355", "63744155"}},
    {"dorian",
     {0, 2, 3, 5, 7, 9, 10},
     "",
     {"14141341", "17411741", "11774411", "13741371"},
     {"34113744", "71713455", "44117755"}},
    {"phrygian",
     {0, 1, 3, 5, 7, 8, 10},
     "",
     {"12121721", "11226721", "17621721", "16121621"},
     {"67116422", "41423722", "64726122"}},
    // scales with an augmented second between the second and the third note
    {"hijaz",
     {0, 1, 4, 5, 7, 8, 10},
     "",
     {"11214121", "12174421", "11772211", "14211721"},
     {"44114722", "21214272", "47417122"}},
    {"gypsy", {0, 2, 3, 6, 7, 8, 11}, "", {"11651651", "15166151", "16151651"}, {"66116155", "56516655"}},
    {"lydian", {0, 2, 4, 6, 7, 9, 11}, "", {"12126521", "11225521", "15621521"}, {"62516232", "35626255"}},
    {"mixolydian",
     {0, 2, 4, 5, 7, 9, 10},
     "",
     {"17411741", "14171471", "15417471", "11774411"},
     {"41417455", "27412477", "74417755"}},
    // five notes, without a leading note
    {"japanese", {0, 1, 3, 5, 7, 8, 10}, "37", {"11214421", "14216421", "16411421"}, {"44116622", "64416422"}},
    {"chinese", {0, 2, 4, 5, 7, 9, 11}, "47", {"11665251", "15612651", "16251621"}, {"66552255", "26625655"}},
    {"blues", {0, 2, 3, 5, 7, 9, 10}, "2", {"11441541", "14115411", "11114151"}, {"44114455", "47417155"}},
};

// Each of these can stand as the drums of a band. TAIKO is the one without Voice::DRUMS, so code
// that plays a band's drums must not assume that the flag is set.
constexpr Voice STANDARD{0, Voice::DRUMS}, ROOM{8, Voice::DRUMS}, POWER{16, Voice::DRUMS},
    ELECTRONIC{24, Voice::DRUMS}, MACHINE{25, Voice::DRUMS}, JAZZ{32, Voice::DRUMS}, BRUSH{40, Voice::DRUMS},
    ORCHESTRA{48, Voice::DRUMS}, TAIKO{116};

// A part is written as voice, volume and octave, and a missing octave means 0: the lead of
// musicbox is voice 10 at volume 0.6, one octave up, and its chords stay in the middle. In each
// band the pad is the quietest of the five parts, between 0.05 and 0.16, so that it stays behind
// the others. Every feast is the name of another band in this table. The links run in circles, as
// from fairground to parade and back, so follow one link from the normal band instead of looking
// for an end.
const Band BANDS[] = {
    // name, lead, second, chords, pad, bass, drums, feast
    {"musicbox", {{10}, 0.6, 1}, {{8}, 0.5, 1}, {{46}, 0.3}, {{49}, 0.12}, {{45}, 0.4}, BRUSH, 0.1, "toys"},
    {"toys", {{9}, 0.4, 1}, {{74}, 0.45, 1}, {{24, 8}, 0.35}, {{71}, 0.1}, {{45}, 0.5}, STANDARD, 0.25, "fairground"},
    {"fairground", {{82}, 0.4, 1}, {{72}, 0.4, 1}, {{21}, 0.28}, {{20}, 0.12}, {{58}, 0.5}, STANDARD, 0.3, "parade"},
    {"parade", {{56}, 0.45}, {{72}, 0.45, 1}, {{57}, 0.3}, {{60}, 0.15}, {{58}, 0.55}, ORCHESTRA, 0.4, "fairground"},
    {"choir", {{53}, 0.6}, {{69}, 0.45}, {{52}, 0.32}, {{19}, 0.1}, {{43}, 0.4}, ORCHESTRA, 0.35, "bells"},
    {"bells", {{14}, 0.5}, {{52}, 0.45}, {{48}, 0.3}, {{52}, 0.15}, {{43}, 0.5}, ORCHESTRA, 0.4, "choir"},
    {"organ", {{19}, 0.45}, {{68}, 0.45}, {{19, 8}, 0.2}, {{52}, 0.14}, {{19}, 0.35}, ORCHESTRA, 0.3, "bells"},
    {"harpsichord", {{6}, 0.55}, {{68}, 0.45}, {{6, 8}, 0.3}, {{49}, 0.14}, {{42}, 0.45}, ORCHESTRA, 0.25, "strings"},
    {"strings", {{40}, 0.5}, {{42}, 0.5}, {{45}, 0.5}, {{49}, 0.16}, {{43}, 0.5}, ORCHESTRA, 0.35, "horns"},
    {"horns", {{60}, 0.6}, {{56}, 0.4}, {{48}, 0.3}, {{61}, 0.12}, {{58}, 0.5}, ORCHESTRA, 0.45, "strings"},
    {"winds", {{71}, 0.5}, {{70}, 0.5}, {{45}, 0.5}, {{60}, 0.12}, {{70}, 0.4, 0}, ORCHESTRA, 0.25, "parade"},
    {"bones", {{13}, 0.55, 1}, {{70}, 0.5}, {{45}, 0.5}, {{44}, 0.12}, {{43}, 0.55}, ORCHESTRA, 0.35, "harpsichord"},
    {"shamisen", {{106}, 0.65}, {{77}, 0.5}, {{107}, 0.45}, {{77}, 0.08}, {{107}, 0.5}, TAIKO, 0.6, "taiko"},
    {"taiko", {{77}, 0.55}, {{106}, 0.6}, {{107}, 0.4}, {{49}, 0.14}, {{43}, 0.45}, TAIKO, 0.8, "shamisen"},
    {"koto", {{107}, 0.6}, {{73}, 0.45}, {{107, 8}, 0.4}, {{49}, 0.1}, {{107}, 0.5}, TAIKO, 0.4, "taiko"},
    {"lantern", {{110}, 0.5}, {{73}, 0.45, 1}, {{15}, 0.4}, {{49}, 0.1}, {{32}, 0.5}, TAIKO, 0.5, "koto"},
    {"banjo", {{105}, 0.6}, {{22}, 0.45}, {{25}, 0.35}, {{110}, 0.06}, {{32}, 0.6}, BRUSH, 0.4, "fiddle"},
    {"fiddle", {{110}, 0.5}, {{78}, 0.35, 1}, {{105}, 0.4}, {{20}, 0.1}, {{32}, 0.6}, STANDARD, 0.3, "banjo"},
    {"accordion", {{21}, 0.45}, {{71}, 0.45}, {{24}, 0.45}, {{49}, 0.08}, {{32}, 0.6}, BRUSH, 0.35, "fiddle"},
    {"oud", {{15}, 0.55}, {{111}, 0.35}, {{24}, 0.45}, {{49}, 0.12}, {{35}, 0.5}, ROOM, 0.35, "sitar"},
    {"sitar", {{104}, 0.55}, {{73}, 0.45}, {{15}, 0.4}, {{52}, 0.12}, {{35}, 0.5}, ROOM, 0.4, "oud"},
    {"temple", {{68}, 0.5}, {{46}, 0.6}, {{46}, 0.45}, {{52}, 0.15}, {{43}, 0.45}, ORCHESTRA, 0.4, "oud"},
    {"mariachi", {{56}, 0.45}, {{40}, 0.45}, {{24}, 0.5}, {{49}, 0.08}, {{32}, 0.6}, STANDARD, 0.3, "accordion"},
    {"jungle", {{75}, 0.55}, {{12}, 0.6}, {{108}, 0.5}, {{89}, 0.08}, {{32}, 0.55}, ROOM, 0.45, "marimba"},
    {"marimba", {{12}, 0.6}, {{79}, 0.45}, {{12}, 0.35}, {{89}, 0.08}, {{33}, 0.5}, ROOM, 0.45, "jungle"},
    {"steel", {{114}, 0.5}, {{75}, 0.45}, {{24}, 0.4}, {{89}, 0.1}, {{33}, 0.55}, ROOM, 0.35, "marimba"},
    {"north", {{41}, 0.55}, {{60}, 0.5}, {{15}, 0.35}, {{52}, 0.16}, {{43}, 0.5}, TAIKO, 0.7, "horns"},
    {"saucer", {{80, 8}, 0.35, 1}, {{85}, 0.45}, {{5}, 0.35}, {{91}, 0.14}, {{38}, 0.4}, ELECTRONIC, 0.3, "neon"},
    {"neon", {{81}, 0.25}, {{4}, 0.5}, {{90}, 0.2}, {{89}, 0.14}, {{38}, 0.45}, MACHINE, 0.4, "saucer"},
    {"piano", {{0}, 0.6}, {{42}, 0.45}, {{0}, 0.35}, {{49}, 0.12}, {{0}, 0.4}, BRUSH, 0.25, "strings"},
    {"saloon", {{3}, 0.55}, {{71}, 0.45}, {{3}, 0.35}, {{49}, 0.05}, {{58}, 0.45}, STANDARD, 0.25, "banjo"},
    {"vibes", {{11}, 0.6}, {{66}, 0.4}, {{26}, 0.4}, {{49}, 0.08}, {{32}, 0.65}, JAZZ, 0.35, "club"},
    {"club", {{66}, 0.45}, {{59}, 0.4}, {{0}, 0.4}, {{4}, 0.1}, {{32}, 0.65}, JAZZ, 0.4, "vibes"},
    {"trumpet", {{59}, 0.5}, {{0}, 0.5}, {{26}, 0.35}, {{49}, 0.12}, {{32}, 0.6}, BRUSH, 0.4, "club"},
    {"sleigh", {{8}, 0.55, 1}, {{60}, 0.45}, {{45}, 0.5}, {{49}, 0.15}, {{43}, 0.45}, ORCHESTRA, 0.3, "parade"},
    {"harp", {{73}, 0.5}, {{46}, 0.6}, {{46}, 0.45}, {{49}, 0.14}, {{43}, 0.4}, ORCHESTRA, 0.25, "winds"},
    {"glass", {{98}, 0.4}, {{73}, 0.45}, {{11}, 0.4}, {{92}, 0.12}, {{35}, 0.45}, ELECTRONIC, 0.2, "steel"},
    {"guitars", {{30}, 0.25}, {{29}, 0.25}, {{28}, 0.4}, {{18}, 0.1}, {{34}, 0.55}, POWER, 0.45, "neon"},
    {"lute", {{24}, 0.6}, {{74}, 0.45, 1}, {{24}, 0.35}, {{49}, 0.1}, {{42}, 0.4}, ROOM, 0.25, "fiddle"},
    {"pipes", {{109}, 0.25}, {{78}, 0.35, 1}, {{15}, 0.35}, {{20}, 0.1}, {{43}, 0.45}, ROOM, 0.4, "fiddle"},
};

// drums that all kits contain
constexpr int KICK = 36, STICK = 37, SNARE = 38, LOW = 43, MIDDLE = 47, HAT = 42, OPEN = 46, RIDE = 51,
              TAMBOURINE = 54, SHAKER = 70, BLOCK = 76, TRIANGLE = 81, SLEIGH = 83, CONGA = 63,
              MUTED = 62, CASTANETS = 85;

const Dance DANCES[] = {
    // name, eighths, beat, pace, swing, bass, chords, arpeggio, drums, feast
    {"waltz", 6, 2, 144, 0.5, "r-----", "..c.c.", "", {{KICK, "x....."}, {STICK, "..o.o."}}, "carousel"},
    {"carousel", 6, 2, 176, 0.5, "r-..f.", "..c.c.", "024543", {{KICK, "X....."}, {SNARE, "..o.x."}, {TRIANGLE, "o....."}}, "waltz"},
    {"minuet", 6, 2, 116, 0.5, "r-t-f-", "c-..c.", "", {{TRIANGLE, "o....."}}, "carousel"},
    {"sarabande", 6, 2, 72, 0.5, "r-f---", "c-c---", "012321", {{LOW, "x.o..."}}, "bolero"},
    {"bolero", 6, 2, 92, 0.5, "r-..f.", "..c.c.", "", {{SNARE, "x.oxx.o.x.oxxoox"}, {LOW, "x....."}}, "waltz"},
    {"lullaby", 6, 3, 54, 0.5, "r-----", "c-----", "012321", {}, "jig"},
    {"barcarole", 6, 3, 60, 0.5, "r--f--", "..c..c", "024320", {{TRIANGLE, "o....."}, {SHAKER, "o..o.."}}, "jig"},
    {"jig", 6, 3, 108, 0.5, "r-.f-.", "..c..c", "", {{KICK, "x....."}, {TAMBOURINE, "o.oX.o"}}, "jig"},
    {"march", 8, 2, 108, 0.5, "r-..f-..", "..c...c.", "", {{KICK, "X...x..."}, {SNARE, "....x.......x.xo"}}, "gallop"},
    {"polka", 8, 2, 126, 0.5, "r.f.r.f.", ".c.c.c.c", "", {{KICK, "x...x..."}, {SNARE, ".o.o.o.x"}}, "gallop"},
    {"gallop", 8, 2, 150, 0.5, "r.rrf.rr", "c..cc..c", "", {{KICK, "X...x..."}, {SNARE, "..o...x."}, {HAT, "oooooooo"}}, "chase"},
    {"chase", 8, 2, 138, 0.5, "rrorrrof", "c.....c.", "0242024202420242", {{KICK, "X..x.x.."}, {SNARE, "..x...x."}}, "gallop"},
    {"procession", 8, 2, 72, 0.5, "r-------", "c---c---", "", {{LOW, "X.....x."}, {MIDDLE, "....o..."}}, "ritual"},
    {"hymn", 8, 2, 76, 0.5, "r---f---", "c---c---", "", {{LOW, "o......."}}, "march"},
    {"ritual", 8, 2, 104, 0.5, "r--r--f-", "c--...c-", "", {{LOW, "X..x..x."}, {MIDDLE, "..o..o.x"}, {SHAKER, "oooooooo"}}, "chase"},
    {"tango", 8, 2, 116, 0.5, "r--rf-f-", "c.c.c.cc", "", {{KICK, "x..xx.x."}, {SNARE, "o......x"}}, "polka"},
    {"habanera", 8, 2, 92, 0.5, "r--fo-f-", "..c..cc.", "", {{CONGA, "x..xx.x."}, {CASTANETS, "o.ooo.o."}}, "samba"},
    {"bossa", 8, 2, 126, 0.5, "r--ff--r", "c..c..c.", "", {{STICK, "x..x..x."}, {SHAKER, "oooooooo"}, {KICK, "x..ox..o"}}, "samba"},
    {"samba", 8, 2, 144, 0.5, "r--ff--f", "c.cc.cc.", "", {{KICK, "x..xX..x"}, {TAMBOURINE, "xooxxoox"}, {MUTED, "..x..x.x"}}, "bossa"},
    {"swing", 8, 2, 132, 0.64, "r-t-f-o-", ".c...c..", "", {{RIDE, "x.xox.xo"}, {STICK, "..x...x."}, {KICK, "o...o..."}}, "shuffle"},
    {"shuffle", 8, 2, 148, 0.66, "r-r-f-o-", "..c...cc", "", {{KICK, "X...x..x"}, {SNARE, "..x...x."}, {HAT, "xoxoxoxo"}}, "swing"},
    {"nocturne", 8, 2, 80, 0.5, "r---f---", "c-------", "02432342", {{STICK, "..o...o."}}, "tango"},
    {"drift", 8, 2, 88, 0.5, "r-----f-", "c-------", "0213243542312010", {{SHAKER, "o..o..o."}}, "bossa"},
    {"reel", 8, 2, 152, 0.5, "r-..f-..", "..c...c.", "0212021202120212", {{KICK, "x...x..."}, {SNARE, "..x...x."}}, "polka"},
    {"beat", 8, 2, 120, 0.5, "r.ro.rfr", "..c..c..", "0123012301230123", {{KICK, "X.x.X.x."}, {SNARE, "..X...X."}, {OPEN, ".o.o.o.o"}}, "chase"},
    {"stomp", 8, 2, 96, 0.5, "r-r-f-r-", "c...c...", "", {{KICK, "X.x.X.x."}, {SNARE, "..X...X."}}, "gallop"},
    {"sleighride", 8, 2, 132, 0.5, "r-..f-..", "..c...c.", "", {{SLEIGH, "xoxoxoxo"}, {BLOCK, "x..ox..o"}}, "gallop"},
    {"five", 10, 2, 132, 0.5, "r--r--f-f-", "c--c--c.c.", "", {{KICK, "X..x..x.x."}, {STICK, "..o..o.o.o"}}, "hunt"},
    {"hunt", 10, 2, 168, 0.5, "r-rr-rf-f-", "c..c..c.c.", "0240240202", {{KICK, "X..x..x.x."}, {SNARE, "..x..x.x.x"}}, "five"},
    {"seven", 7, 2, 150, 0.5, "r-f-r--", "c.c.c.c", "", {{KICK, "X.x.x.."}, {TAMBOURINE, "o.o.oox"}}, "spin"},
    {"spin", 7, 2, 190, 0.5, "r.f.rrf", "c.c.c.c", "0202024", {{KICK, "X.x.x.."}, {SNARE, "..o.o.x"}, {SHAKER, "ooooooo"}}, "seven"},
    {"blues", 12, 3, 76, 0.5, "r--t--f--t--", "..c..c..c..c", "", {{RIDE, "x.ox.ox.ox.o"}, {SNARE, "...x.....x.."}, {KICK, "x.....x..o.."}}, "boogie"},
    {"boogie", 12, 3, 112, 0.5, "r-rt-tf-fo-f", "...c.....c..", "", {{KICK, "X.....x....x"}, {SNARE, "...X.....X.."}, {HAT, "x.ox.ox.ox.o"}}, "blues"},
    {"dirge", 12, 3, 46, 0.5, "r-----f-----", "c-----c-----", "012321012321", {{LOW, "x.....o....."}}, "boogie"},
};

// Goes through the table from the start, so of two entries with the same name only the first would
// be found. The type has to be given in the call, because an array does not let the compiler
// deduce the span's element type.
template <typename Style> const Style& named(std::span<const Style> all, std::string_view name, const char* kind) {
    // Comparing with a string_view compares the text, not the pointers. Upper and lower case
    // count, so "Waltz" does not find "waltz".
    const auto found = std::ranges::find(all, name, &Style::name);
    // The kind serves only this message: scale("waltz") reports unknown scale "waltz". An empty
    // name ends here too, since no entry has one.
    if (found == all.end())
        throw std::runtime_error("unknown " + std::string(kind) + " \"" + std::string(name) + "\"");
    // Refers to the entry inside the table, not to a copy. The span may go away, but the table
    // behind it must outlive the reference.
    return *found;
}

}

// The reference stays valid until the program ends, so callers may keep it. The table holds
// vectors and is filled at program start; initializers of global objects in other source files
// must not rely on it yet.
const Scale& scale(std::string_view name) { return named<Scale>(SCALES, name, "scale"); }
// The band for a bonus game takes a second call with the feast of the first result: "musicbox"
// leads to "toys". Doing this again from "toys" would move on to "fairground", so start from the
// normal band each time.
const Band& band(std::string_view name) { return named<Band>(BANDS, name, "band"); }
// Used in the same way for feasts: "waltz" leads to "carousel", also 6 eighths in beats of 2, so
// bars keep their division while the pace rises from 144 to 176. The pace can also fall, as on the
// way back.
const Dance& dance(std::string_view name) { return named<Dance>(DANCES, name, "dance"); }

}
