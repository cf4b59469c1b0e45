/*
 * Renders notes to stereo samples with FluidSynth. `play` takes a player from a shared pool or
 * creates one, gives each note a channel, and turns the notes into sorted strike and release
 * events. It renders the stretches between events into its own buffers, mixes these into the
 * caller's, and then resets the player and returns it to the pool. One mutex guards the pool and
 * another the loading of instruments, so pieces can be rendered in parallel.
 */
#include "content/Orchestra.h"

#include <fluidsynth.h>
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <map>
#include <memory>
#include <mutex>
#include <stdexcept>
#include <tuple>

namespace dunmire::content {

namespace {

constexpr const char* INSTRUMENTS = "/usr/share/sounds/sf3/MuseScore_General_Lite.sf3";
constexpr int CHANNELS = 64;

std::mutex reading;

/// One synthesizer, which plays all instruments.
class Player {
public:
    // The settings must be complete before the synthesizer is created, because it reads them at
    // that moment. With dynamic loading, samples are read only when `channel` selects an
    // instrument, not here.
    Player() : _settings(new_fluid_settings(), delete_fluid_settings) {
        std::scoped_lock lock(reading);
        fluid_settings_setint(_settings.get(), "synth.dynamic-sample-loading", 1);
        fluid_settings_setint(_settings.get(), "synth.midi-channels", CHANNELS);
        fluid_settings_setint(_settings.get(), "synth.chorus.active", 0);
        fluid_settings_setnum(_settings.get(), "synth.sample-rate", Sound::RATE);
        fluid_settings_setnum(_settings.get(), "synth.gain", 0.5);
        fluid_settings_setnum(_settings.get(), "synth.reverb.room-size", 0.7);
        fluid_settings_setnum(_settings.get(), "synth.reverb.level", 0.7);
        _synth = {new_fluid_synth(_settings.get()), delete_fluid_synth};
        _font = fluid_synth_sfload(_synth.get(), INSTRUMENTS, 1);
        if (_font == FLUID_FAILED)
            throw std::runtime_error(std::string("no sound font could be loaded from ") + INSTRUMENTS);
    }

    /// The MIDI channel for notes with the same instrument, pan and room.
    int channel(const Sound::Note& note) {
        // Pan becomes 1 to 127 with the centre at 64: -1 gives 1, 0 gives 64, 1 gives 127.
        // Rounding before the lookup lets notes with nearly equal values share a channel.
        const int pan = int(std::lround(64 + 63 * std::clamp(note.pan, -1.0, 1.0)));
        const int room = int(std::lround(127 * std::clamp(note.room, 0.0, 1.0)));
        // Channels are numbered from 0 in order of first use, as the map's size is taken before
        // the insertion.
        const auto [found, isNew] = _channels.try_emplace({note.voice, pan, room}, int(_channels.size()));
        const int channel = found->second;
        if (channel >= CHANNELS) throw std::runtime_error("a piece needs more than 16 MIDI channels");
        if (isNew) {
            // MIDI reserves channel 9, counted from 0, for drums by default. Any instrument can
            // land there, so the type is set explicitly.
            const int type = note.voice.bank == Sound::Voice::DRUMS ? CHANNEL_TYPE_DRUM : CHANNEL_TYPE_MELODIC;
            fluid_synth_set_channel_type(_synth.get(), channel, type);
            // all players share the loaded sound font, and the library is not thread-safe while loading
            std::scoped_lock lock(reading);
            // Pinning keeps the samples in memory when `rest` resets the channels, so a reused
            // player need not load them again.
            fluid_synth_pin_preset(_synth.get(), _font, note.voice.bank, note.voice.program);
            if (fluid_synth_program_select(_synth.get(), channel, _font, note.voice.bank, note.voice.program) ==
                FLUID_FAILED)
                throw std::runtime_error(
                    fmt::format("no instrument {} in bank {}", note.voice.program, note.voice.bank));
            fluid_synth_cc(_synth.get(), channel, 10, pan);
            fluid_synth_cc(_synth.get(), channel, 91, room);
        }
        return channel;
    }
    fluid_synth_t* synth() { return _synth.get(); }
    // Prepares the player for another piece. The map must be cleared along with the reset, or
    // `channel` would take old entries for channels that are still set up.
    void rest() {
        std::scoped_lock lock(reading);
        fluid_synth_system_reset(_synth.get());
        _channels.clear();
    }

private:
    // Declared before `_synth` so that it is destroyed after it, because the synthesizer uses the
    // settings until its end.
    std::unique_ptr<fluid_settings_t, void (*)(fluid_settings_t*)> _settings;
    std::unique_ptr<fluid_synth_t, void (*)(fluid_synth_t*)> _synth{nullptr, delete_fluid_synth};
    int _font;
    std::map<std::tuple<Sound::Voice, int, int>, int> _channels;
};

/// Keeps players for reuse, because loading the instruments takes as long as playing a piece.
struct Room {
    std::mutex mutex;
    std::vector<std::unique_ptr<Player>> waiting;
};
Room& room() {
    static Room room;
    return room;
}
// A new player is created after the lock is released, so that slow loading does not hold up
// threads that take or return players.
std::unique_ptr<Player> takePlayer() {
    {
        std::scoped_lock lock(room().mutex);
        if (!room().waiting.empty()) {
            auto player = std::move(room().waiting.back());
            room().waiting.pop_back();
            return player;
        }
    }
    return std::make_unique<Player>();
}

// `at` counts samples from the start of the piece. A strike has a velocity of at least 1, because
// MIDI treats a strike with velocity 0 as a release.
struct Event {
    size_t at;
    bool on;
    int channel, key, velocity;
};

}

void Orchestra::play(std::vector<Sound::Note> notes, bool loop, std::vector<float>& left,
                     std::vector<float>& right) {
    constexpr double TAIL = 5; // seconds until the last note has faded out
    // If a note's instrument cannot be set up, the exception destroys this player instead of
    // returning it half prepared to the pool.
    std::unique_ptr<Player> player = takePlayer();
    std::vector<Event> events;
    for (const Sound::Note& note : notes) {
        const int channel = player->channel(note), key = int(std::lround(note.pitch));
        // loudness grows with the square of the MIDI velocity
        const int velocity = std::clamp(int(std::lround(127 * std::sqrt(note.volume))), 1, 127);
        // A note that starts before 0 is moved to 0 and keeps its full length.
        const double at = std::max(0.0, note.at) * Sound::RATE;
        events.push_back({size_t(at), true, channel, key, velocity});
        events.push_back({size_t(at + note.length * Sound::RATE), false, channel, key, 0});
    }
    // if a key is struck again at the same time, its release must come first
    std::ranges::stable_sort(events, {}, [](const Event& event) { return std::pair(event.at, event.on); });

    // Without a loop, rendering stops at the end of the buffers and cuts off what still sounds.
    const size_t size = left.size(), end = size + (loop ? size_t(TAIL * Sound::RATE) : 0);
    // The synthesizer overwrites its output, so it gets separate buffers and the caller's existing
    // sound is kept.
    std::vector<float> sides[2] = {std::vector<float>(end), std::vector<float>(end)};
    size_t now = 0;
    // Renders from `now` up to `until`. Events at the same sample follow each other with nothing
    // rendered between them, and events past `end` add no samples.
    auto playUntil = [&](size_t until) {
        until = std::min(until, end);
        if (until <= now) return;
        fluid_synth_write_float(player->synth(), int(until - now), sides[0].data(), int(now), 1,
                                sides[1].data(), int(now), 1);
        now = until;
    };
    for (const Event& event : events) {
        playUntil(event.at);
        if (event.on)
            fluid_synth_noteon(player->synth(), event.channel, event.key, event.velocity);
        else
            fluid_synth_noteoff(player->synth(), event.channel, event.key);
    }
    playUntil(end);
    // Wraps the tail of a loop around: with a size of 100, sample 230 is added to sample 30.
    // Without a loop, `i % size` is just `i`.
    for (size_t i = 0; i < end; ++i) {
        left[i % size] += sides[0][i];
        right[i % size] += sides[1][i];
    }
    player->rest();
    std::scoped_lock lock(room().mutex);
    room().waiting.push_back(std::move(player));
}

}
