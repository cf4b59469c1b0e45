#include "content/Music.h"

#include "content/Styles.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <stdexcept>

namespace dunmire::content {

namespace {

/// A note of a melody. Times are in eighths; the pitch is in steps of the scale above the key's note.
struct Tone {
    double at = 0, length = 1;
    int degree = 0;
    double end() const { return at + length; }
};
using Melody = std::vector<Tone>;

std::pair<std::string, std::string> twoWords(const Value& song, const char* key) {
    const std::string text = song[key].text();
    const size_t space = text.find(' ');
    if (space == text.npos)
        throw std::runtime_error(fmt::format("music: \"{}\" needs two words, not \"{}\"", key, text));
    return {text.substr(0, space), text.substr(space + 1)};
}

/// Distance of two notes of a scale in steps, without octaves: 0 to 6.
int stepsAbove(int degree, int root) { return ((degree - root) % 7 + 7) % 7; }
bool isInChord(int degree, int root) {
    const int steps = stepsAbove(degree, root);
    return steps == 0 || steps == 2 || steps == 4;
}

class Composer {
public:
    Composer(const Value& song, Dress dress);
    Score score();

private:
    /// The phrases of a piece, in their order.
    enum class Phrase { opening, varied, contrast, full };

    Melody motif(const std::string& text) const;
    const char* chordsFor(const std::vector<const char*>& choice) const;
    double strain(const Melody& melody, int bar, int shift) const;
    bool isStrong(const Tone& tone) const;
    int chordBelow(int barOfMotif, int usual) const;
    Melody placed(const Melody& melody, int bar, int wish) const;
    Melody head() const;
    Melody mirrored() const;
    Melody ornamented(Melody melody) const;
    Melody cadence(int bar, bool isClosing) const;
    Melody theme(int bar, Phrase phrase) const;
    Melody contrast(int bar) const;
    Melody below(const Melody& melody) const;

    int chord(int bar) const { return _chords[size_t(bar)]; }
    double pitch(int degree, int bar) const;
    std::vector<double> chordPitches(int bar, double lowest) const;
    double time(double eighth) const;
    void play(const Part& part, double at, double length, double pitch, double volume, double pan);
    void sing(const Part& part, const Melody& melody, double volume, double pan);
    void accompany(int bar, Phrase phrase, int inPhrase, bool isLast);
    void drum(int bar, double volume, bool isFilled);

    const Scale& _scale;
    const Band& _band;
    const Dance& _dance;
    const int _key;
    double _eighth; ///< length of an eighth in seconds
    int _bars;      ///< bars in a phrase
    Melody _motif;
    std::vector<Phrase> _form;
    std::vector<int> _chords; ///< root of the chord in each bar
    Score _score;
};

const Band& bandOf(const Value& song, Dress dress) {
    const Band& own = band(twoWords(song, "style").first);
    return dress == Dress::feast ? band(own.feast) : own;
}
const Dance& danceOf(const Value& song, Dress dress) {
    const Dance& own = dance(twoWords(song, "style").second);
    return dress == Dress::feast ? dance(own.feast) : own;
}

Composer::Composer(const Value& song, Dress dress)
    : _scale(scale(twoWords(song, "key").second)), _band(bandOf(song, dress)), _dance(danceOf(song, dress)),
      _key(keyNote(song)) {
    const Dance& own = danceOf(song, Dress::everyday);
    double pace = _dance.pace * song.get<double>("pace", own.pace) / own.pace;
    if (dress == Dress::feast && &own == &_dance) pace *= 1.2;
    _eighth = 60 / pace / _dance.beat;
    _motif = motif(song["motif"].text());

    // number of phrases that fill the time; in a slow dance the phrases are shorter
    const double bar = _dance.eighths * _eighth, seconds = dress == Dress::feast ? 22 : 44;
    _bars = bar > (dress == Dress::feast ? 1.7 : 2.3) ? 4 : 8;
    const int phrases = std::clamp(int(std::lround(seconds / bar / _bars)), 2, 5);
    using enum Phrase;
    const std::vector<Phrase> everyday[] = {{opening, full},
                                            {opening, contrast, full},
                                            {opening, varied, contrast, full},
                                            {opening, varied, contrast, varied, full}};
    const std::vector<Phrase> feast[] = {{varied, full},
                                         {varied, contrast, full},
                                         {full, varied, contrast, full},
                                         {full, varied, contrast, varied, full}};
    _form = (dress == Dress::feast ? feast : everyday)[phrases - 2];
    const char *theme = chordsFor(_scale.theme), *other = chordsFor(_scale.contrast);
    for (const Phrase phrase : _form) {
        // a short phrase uses the second half of the chords, which leads back to the key's chord
        const char* chords = (phrase == contrast ? other : theme) + (8 - _bars);
        for (int i = 0; i < _bars; ++i) _chords.push_back(chords[i] - '1');
        // the theme begins with the unchanged motif, so here the chords follow the notes
        if (phrase == contrast) continue;
        int* first = &_chords[_chords.size() - size_t(_bars)];
        first[0] = 0;
        first[1] = chordBelow(1, first[1]);
    }
}

/// Reads a motif. Digits are notes of the scale: 1 is the key's note, 8 the octave above, 0 the note below it.
/// "-" holds a note,
Melody Composer::motif(const std::string& text) const {
    Melody melody;
    double at = 0;
    bool isHeld = false;
    for (const char sign : text) {
        if (sign == ' ') continue;
        if (sign >= '0' && sign <= '9')
            melody.push_back({at, 1, sign - '1'});
        else if (sign == '-' && isHeld)
            ++melody.back().length;
        else if (sign != '.')
            throw std::runtime_error(
                fmt::format("music: unknown character \"{}\" in the motif \"{}\"", sign, text));
        isHeld = sign != '.';
        ++at;
    }
    if (at != 2 * _dance.eighths || melody.empty())
        throw std::runtime_error(
            fmt::format("music: two bars of \"{}\" have {} signs, and the motif \"{}\" has {}", _dance.name,
                        2 * _dance.eighths, text, at));
    return melody;
}

/// The chord sequence that fits the motif best. If several fit equally well, the motif's notes select one, so
/// that machines differ.
const char* Composer::chordsFor(const std::vector<const char*>& choice) const {
    size_t seed = 0;
    for (const Tone& tone : _motif) seed = seed * 31 + size_t(tone.degree + 2) * 7 + size_t(tone.length);
    const char* best = nullptr;
    double least = 1e9;
    for (size_t i = 0; i < choice.size(); ++i) {
        const char* chords = choice[(seed + i) % choice.size()];
        double strain = 0;
        for (const Tone& tone : _motif) {
            const int root = chords[(8 - _bars) + (tone.at < _dance.eighths ? 0 : 1)] - '1';
            if (isStrong(tone) && !isInChord(tone.degree, root)) strain += tone.length;
        }
        if (strain < least - 1) {
            least = strain;
            best = chords;
        }
    }
    return best;
}

bool Composer::isStrong(const Tone& tone) const {
    return std::fmod(tone.at, _dance.beat) < 0.01 &&
           (tone.length >= _dance.beat || std::fmod(tone.at, _dance.eighths) < 0.01);
}

double Composer::strain(const Melody& melody, int bar, int shift) const {
    double sum = 0;
    for (const Tone& tone : melody) {
        const int degree = tone.degree + shift;
        if (isStrong(tone) && !isInChord(degree, chord(bar + int(tone.at / _dance.eighths))))
            sum += tone.length;
        if (degree < -2 || degree > 10) sum += 3;
    }
    return sum;
}

/// The chord with the fewest dissonances for a bar of the motif.
int Composer::chordBelow(int barOfMotif, int usual) const {
    auto rub = [&](int root) {
        double sum = root == usual ? 0 : 0.5;
        for (const Tone& tone : _motif)
            if (int(tone.at / _dance.eighths) == barOfMotif && isStrong(tone) && !isInChord(tone.degree, root))
                sum += tone.length;
        return sum;
    };
    int best = usual;
    for (const char* chords : _scale.theme)
        for (; *chords; ++chords)
            if (rub(*chords - '1') < rub(best)) best = *chords - '1';
    return best;
}

/// Moves a melody to a chord and as near as possible to the pitch `wish`. Strong notes that are still dissonant
/// are changed.
Melody Composer::placed(const Melody& melody, int bar, int wish) const {
    int best = wish;
    double least = 1e9;
    for (int shift = -4; shift <= 5; ++shift) {
        const double sum = strain(melody, bar, shift) + 0.7 * std::abs(shift - wish);
        if (sum < least) {
            least = sum;
            best = shift;
        }
    }
    Melody result = melody;
    for (Tone& tone : result) {
        tone.degree += best;
        const int root = chord(bar + int(tone.at / _dance.eighths));
        if (isStrong(tone) && !isInChord(tone.degree, root))
            tone.degree += isInChord(tone.degree - 1, root) ? -1 : 1;
        tone.at += bar * _dance.eighths;
    }
    return result;
}

Melody Composer::head() const {
    Melody result;
    for (Tone tone : _motif) {
        tone.length = std::min(tone.length, _dance.eighths - tone.at);
        if (tone.length > 0) result.push_back(tone);
    }
    return result;
}

Melody Composer::mirrored() const {
    Melody result = _motif;
    for (Tone& tone : result) tone.degree = 2 * _motif.front().degree - tone.degree;
    return result;
}

/// Fills large intervals with short notes.
Melody Composer::ornamented(Melody melody) const {
    Melody result;
    for (size_t i = 0; i < melody.size(); ++i) {
        Tone tone = melody[i];
        const int leap = i + 1 < melody.size() ? melody[i + 1].degree - tone.degree : 0;
        const bool isNext = i + 1 < melody.size() && melody[i + 1].at == tone.end();
        if (tone.length < 2 || !isNext || std::abs(leap) > 3 || leap == 0) {
            result.push_back(tone);
            continue;
        }
        tone.length -= 1;
        result.push_back(tone);
        result.push_back({tone.end(), 1, tone.degree + (std::abs(leap) == 1 ? -leap : leap / 2)});
    }
    return result;
}

/// The end of a phrase: the motif's first bar, then a long note. In the last phrase it is the key's note.
Melody Composer::cadence(int bar, bool isClosing) const {
    Melody result = placed(head(), bar, 0);
    const int last = result.back().degree, root = chord(bar + 1);
    int target = last;
    for (int distance = 0; distance < 7; ++distance) {
        if (const int near = last - distance;
            stepsAbove(near, root) == 0 || (!isClosing && isInChord(near, root))) {
            target = near;
            break;
        }
        if (const int near = last + distance;
            stepsAbove(near, root) == 0 || (!isClosing && isInChord(near, root))) {
            target = near;
            break;
        }
    }
    result.push_back({double((bar + 1) * _dance.eighths), double(_dance.eighths - _dance.beat), target});
    return result;
}

Melody joined(std::initializer_list<Melody> parts) {
    Melody all;
    for (const Melody& part : parts) all.insert(all.end(), part.begin(), part.end());
    return all;
}

Melody Composer::theme(int bar, Phrase phrase) const {
    const bool isPlain = phrase == Phrase::opening;
    const Melody again = isPlain ? _motif : ornamented(_motif);
    Melody written = _bars == 4 ? again : _motif;
    for (Tone& tone : written) tone.at += bar * _dance.eighths;
    if (_bars == 4) return joined({written, cadence(bar + 2, true)});
    return joined(
        {written, placed(again, bar + 2, isPlain ? 1 : 2), placed(again, bar + 4, 0), cadence(bar + 6, true)});
}

/// A contrasting phrase from parts of the motif, lowered step by step and inverted, with an open end.
Melody Composer::contrast(int bar) const {
    const Melody steps = joined({placed(head(), bar, 3), placed(head(), bar + 1, 2)});
    if (_bars == 4) return joined({steps, cadence(bar + 2, false)});
    return joined({steps, placed(mirrored(), bar + 2, 2), placed(head(), bar + 4, 2),
                   placed(head(), bar + 5, 3), cadence(bar + 6, false)});
}

/// A second voice, a third or a sixth below.
Melody Composer::below(const Melody& melody) const {
    Melody result = melody;
    for (Tone& tone : result) {
        const int root = chord(int(tone.at / _dance.eighths));
        tone.degree -= 2;
        for (int i = 0; i < 4 && isStrong(tone) && !isInChord(tone.degree, root); ++i) --tone.degree;
    }
    return result;
}

double Composer::pitch(int degree, int bar) const {
    for (const char* avoid = _scale.avoid; *avoid; ++avoid)
        if (stepsAbove(degree, *avoid - '1') == 0) degree += *avoid == '7' ? 1 : -1;
    const int step = stepsAbove(degree, 0), octave = (degree - step) / 7;
    // in minor keys the seventh note is raised in the chord before the key's chord
    const bool isLeading = std::string_view(_scale.name) == "minor" && step == 6 && chord(bar) == 4;
    return _key + 12 * octave + _scale.steps[step] + (isLeading ? 1 : 0);
}

/// Three notes of the bar's chord, all above `lowest`, so that neighbouring chords share notes.
std::vector<double> Composer::chordPitches(int bar, double lowest) const {
    std::vector<double> pitches;
    for (const int above : {0, 2, 4}) {
        // skip notes that the scale avoids, because they would clash with the chord's root
        const int degree = chord(bar) + above;
        if (std::string_view(_scale.avoid).find(char('1' + degree % 7)) != std::string_view::npos) continue;
        double height = pitch(degree, bar);
        while (height >= lowest + 12) height -= 12;
        while (height < lowest) height += 12;
        pitches.push_back(height);
    }
    std::ranges::sort(pitches);
    return pitches;
}

/// The time of a position in eighths. With swing the first half of a beat is longer.
double Composer::time(double eighth) const {
    if (_dance.swing == 0.5) return eighth * _eighth;
    const double beat = std::floor(eighth / 2), part = eighth / 2 - beat;
    const double swung =
        part < 0.5 ? part * 2 * _dance.swing : _dance.swing + (part - 0.5) * 2 * (1 - _dance.swing);
    return (beat + swung) * 2 * _eighth;
}

void Composer::play(const Part& part, double at, double length, double pitch, double volume, double pan) {
    if (part.volume == 0) return;
    // accents: the first note of a bar is the loudest, notes between the beats are the softest
    const double inBar = std::fmod(at, _dance.eighths);
    const double weight = inBar < 0.01 ? 1 : std::fmod(at, _dance.beat) < 0.01 ? 0.88 : 0.76;
    const double from = time(at);
    _score.notes.push_back({.at = from,
                            .pitch = pitch + 12 * part.octave,
                            .length = time(at + length) - from,
                            .volume = part.volume * volume * weight,
                            .voice = part.voice,
                            .pan = pan});
}

void Composer::sing(const Part& part, const Melody& melody, double volume, double pan) {
    for (const Tone& tone : melody)
        play(part, tone.at, tone.length * 0.96, pitch(tone.degree, int(tone.at / _dance.eighths)), volume, pan);
}

/// Calls the function with start, length and character of each note in a pattern, in eighths.
void eachStep(const char* pattern, double eighths, const std::function<void(double, double, char)>& call) {
    const std::string steps = pattern;
    const double step = steps.empty() ? 0 : eighths / double(steps.size());
    for (size_t i = 0; i < steps.size(); ++i) {
        if (steps[i] == '.' || steps[i] == '-') continue;
        const size_t end = std::min(steps.find_first_not_of('-', i + 1), steps.size());
        call(double(i) * step, double(end - i) * step, steps[i]);
    }
}

void Composer::accompany(int bar, Phrase phrase, int inPhrase, bool isLast) {
    const double start = bar * _dance.eighths;
    const bool isQuiet = phrase == Phrase::opening, isFull = phrase == Phrase::full;
    const double volume = isQuiet ? 0.7 + 0.2 * inPhrase / _bars : isFull ? 1 : 0.9;
    const std::vector<double> chord = chordPitches(bar, 51);

    for (const double pitch : chord) play(_band.pad, start, _dance.eighths * 0.98, pitch, volume, -0.3);
    if (isLast) {
        // the last bar holds one chord, from which the loop starts again
        play(_band.bass, start, _dance.eighths * 0.9, chordPitches(bar, 36).front(), volume, 0);
        for (const double pitch : chord) play(_band.chords, start, _dance.eighths * 0.5, pitch, volume, 0.3);
        return;
    }
    const bool hasArpeggio = *_dance.arpeggio;
    eachStep(_dance.arpeggio, _dance.eighths, [&](double at, double length, char sign) {
        const auto index = size_t(sign - '0');
        play(_band.chords, start + at, length, chord[index % chord.size()] + 12 * double(index / chord.size()),
             0.8 * volume, 0.4);
    });
    if (!hasArpeggio || isFull)
        eachStep(_dance.chords, _dance.eighths, [&](double at, double length, char) {
            for (const double pitch : chord) play(_band.chords, start + at, length * 0.8, pitch, volume, 0.3);
        });
    // the bass starts after the first theme
    if (isQuiet && inPhrase < _bars / 4) return;
    const int root = this->chord(bar);
    eachStep(_dance.bass, _dance.eighths, [&](double at, double length, char sign) {
        const int above = sign == 't' ? 2 : sign == 'f' ? 4 : 0;
        double height = pitch(root, bar);
        while (height >= 48) height -= 12;
        double note = pitch(root + above, bar);
        while (note >= height + 12) note -= 12;
        while (note < height) note += 12;
        if (note > 50) note -= 12;
        play(_band.bass, start + at, length * 0.9, note + (sign == 'o' ? 12 : 0), volume, 0);
    });
    const bool hasDrums = isQuiet ? inPhrase >= _bars / 2 : phrase != Phrase::contrast || inPhrase >= _bars / 2;
    if (hasDrums) drum(bar, volume * (isQuiet ? 0.7 : 1), inPhrase == _bars - 1);
}

void Composer::drum(int bar, double volume, bool isFilled) {
    const double start = bar * _dance.eighths;
    // bands without a drum kit play tuned drums: low on the beat, higher between
    const bool isKit = _band.drums.bank == Sound::Voice::DRUMS;
    auto strike = [&](int key, double at, double loudness) {
        if (!isKit && key != 36 && key != 38 && key != 43 && key != 47 && key != 50) return;
        const double pitch = isKit ? key : key == 36 || key == 43 ? 43 : key == 50 ? 55 : 50;
        play({_band.drums, _band.drumVolume}, start + at, 0.5, pitch, loudness * volume, key % 3 * 0.25 - 0.25);
    };
    for (const Dance::Drum& part : _dance.drums) {
        eachStep(part.pattern, _dance.eighths, [&](double at, double, char sign) {
            if (isFilled && at >= _dance.eighths - _dance.beat) return;
            strike(part.key, at, sign == 'X' ? 1.3 : sign == 'x' ? 0.9 : 0.45);
        });
    }
    if (!isFilled || _dance.drums.empty()) return;
    constexpr int ROLL[] = {50, 47, 43};
    for (int i = 0; i < 3; ++i)
        strike(ROLL[i], _dance.eighths - _dance.beat + i * _dance.beat / 3.0, 0.7 + 0.2 * i);
}

Score Composer::score() {
    const int bars = int(_chords.size());
    for (size_t i = 0; i < _form.size(); ++i) {
        const int bar = int(i) * _bars;
        const Phrase phrase = _form[i];
        const bool isContrast = phrase == Phrase::contrast;
        const Melody melody = isContrast ? contrast(bar) : theme(bar, phrase);
        if (isContrast) {
            sing(_band.second, melody, 1, 0.15);
        } else {
            sing(_band.lead, melody, phrase == Phrase::opening ? 0.85 : 1, -0.1);
            if (phrase == Phrase::full) sing(_band.second, below(melody), 0.6, 0.3);
        }
        for (int k = 0; k < _bars; ++k) accompany(bar + k, phrase, k, bar + k == bars - 1);
    }
    _score.seconds = time(bars * _dance.eighths);
    return std::move(_score);
}

}

int keyNote(const Value& song) {
    const std::string name = twoWords(song, "key").first;
    constexpr std::string_view NOTES = "C.D.EF.G.A.B";
    const size_t note = NOTES.find(name[0]);
    const int change = name.size() == 1                    ? 0
                       : name == std::string{name[0], '#'} ? 1
                       : name == std::string{name[0], 'b'} ? -1
                                                           : 99;
    if (note == NOTES.npos || name[0] == '.' || change == 99)
        throw std::runtime_error("music: unknown key \"" + name + "\"");
    const int above = (int(note) + change + 12) % 12;
    return above > 8 ? 48 + above : 60 + above;
}

Score compose(const Value& song, Dress dress) { return Composer(song, dress).score(); }

}
