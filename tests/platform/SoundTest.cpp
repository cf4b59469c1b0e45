/*
 * Checks decoding and playback of sounds by measuring samples instead of listening. Test tones are
 * generated in several formats, decoded, and reduced by Heard to volume, length and pitch. For
 * playback, the sound library is set up to write into a WAV file, which the tests decode and
 * measure in the same way. That setup has to be in place before the library is first used, and the
 * recording is read only after the desktop platform has been closed.
 */
#include "base/Random.h"
#include "base/Scheduler.h"
#include "platform/SoundFile.h"
#include "tests/support/TestServer.h"

#include <fstream>
#include <numbers>
#include <sndfile.h>
#include <unistd.h>

using namespace dunmire;

namespace {

/// Writes all sound of this program to a file that tests can check. The sound library reads its settings only
/// once, when it is first used.
struct Recorder : testing::Environment {
    // The process id keeps test programs that run at the same time from sharing these files.
    std::string settings = std::filesystem::temp_directory_path() / fmt::format("dunmire-sound-{}", getpid());
    std::string file = settings + ".wav";

    // The work is done in the constructor, not in SetUp, because the global below creates the
    // object before main starts and so before a test can open a sound device.
    Recorder() {
        std::ofstream(settings) << "[general]\ndrivers = wave\nchannels = stereo\nsample-type = int16\n"
                                   "frequency = 44100\n[wave]\nfile = "
                                << file << "\n";
        setenv("ALSOFT_CONF", settings.c_str(), 1);
        // This variable would take precedence over the drivers named in the settings file.
        unsetenv("ALSOFT_DRIVERS");
    }
    void TearDown() override {
        std::filesystem::remove(settings);
        std::filesystem::remove(file);
    }
};
// GoogleTest owns the environment and deletes it after the run; the reference only gives tests the
// path of the recording.
Recorder& recorder = *static_cast<Recorder*>(testing::AddGlobalTestEnvironment(new Recorder));

std::string readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::span<const std::byte> bytesOf(const std::string& text) { return std::as_bytes(std::span(text)); }

/// A sound file with a tone at half of the maximum volume.
std::string tone(int format, double seconds, int channels = 1, double hertz = 441) {
    const std::string path = std::filesystem::temp_directory_path() / fmt::format("dunmire-tone-{}", getpid());
    SF_INFO info{
        .frames = 0, .samplerate = 44100, .channels = channels, .format = format, .sections = 0, .seekable = 0};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    std::vector<float> values;
    for (int i = 0; i < int(seconds * 44100); ++i) {
        // At 441 Hz and 44100 frames per second one wave takes exactly 100 frames, and its
        // steepest step is 0.5 * 2 * pi / 100 of full volume, or 1029 in 16-bit samples.
        const double value = 0.5 * std::sin(2 * std::numbers::pi * hertz * i / 44100);
        values.insert(values.end(), size_t(channels), float(value));
    }
    // The library counts frames here, not values: half a second with 6 channels has 132300 values
    // but 22050 frames.
    sf_writef_float(file, values.data(), sf_count_t(values.size()) / channels);
    sf_close(file);
    std::string content = readFile(path);
    std::filesystem::remove(path);
    return content;
}

constexpr int WAV = SF_FORMAT_WAV | SF_FORMAT_PCM_16;
constexpr int OGG = SF_FORMAT_OGG | SF_FORMAT_VORBIS;
constexpr int MP3 = SF_FORMAT_MPEG | SF_FORMAT_MPEG_LAYER_III;

/// Measures the audible properties of some samples.
struct Heard {
    double loudest = 0, seconds = 0, hertz = 0;

    explicit Heard(const Samples& samples, int channel = 0) {
        // The values of the channels are interleaved, so frame i of a channel is found at i *
        // channels + channel.
        const auto at = [&](size_t i) {
            return samples.values[i * size_t(samples.channels) + size_t(channel)];
        };
        // Starting behind the end keeps first above last when nothing is loud enough, and then
        // length and pitch stay 0.
        size_t first = samples.frames(), last = 0, crossings = 0;
        for (size_t i = 0; i < samples.frames(); ++i) {
            loudest = std::max(loudest, std::abs(double(at(i))) / 32768);
            // Values below about 1% of full volume count as silence, so the length covers only the
            // part where something can be heard.
            if (std::abs(at(i)) < 300) continue;
            first = std::min(first, i);
            last = i;
        }
        // Each wave rises through zero once. Half a second of the 441 Hz tone has 220 such places
        // after its first loud frame, which gives about 440 Hz, so callers must allow for an error
        // of about one wave.
        for (size_t i = first; i < last; ++i) crossings += at(i) < 0 && at(i + 1) >= 0;
        seconds = last > first ? double(last - first) / samples.rate : 0;
        hertz = seconds > 0 ? double(crossings) / seconds : 0;
    }
};

}

TEST(Sound, DecodesWavOggAndMp3) {
    for (auto [name, format] : {std::pair("wav", WAV), {"ogg", OGG}, {"mp3", MP3}}) {
        for (int channels : {1, 2, 6}) {
            if (format != WAV && channels > 2) continue;
            const auto samples = decodeSound(bytesOf(tone(format, 0.5, channels)));
            ASSERT_TRUE(samples) << name << samples.error();
            // Six channels must come out as two, and the checks below make sure that the volume
            // and pitch survive this.
            EXPECT_EQ(samples->channels, std::min(channels, 2)) << name;
            // Lossy formats may pad the sound at its ends, hence the wide tolerance.
            EXPECT_NEAR(samples->milliseconds(), 500, 60) << name;
            const Heard heard(*samples);
            EXPECT_NEAR(heard.loudest, 0.5, 0.05) << name;
            EXPECT_NEAR(heard.hertz, 441, 5) << name;
        }
    }
}

TEST(Sound, DamagedFilesFailOrEndEarly) {
    const std::string flac = tone(SF_FORMAT_FLAC | SF_FORMAT_PCM_16, 0.1);
    const std::string files[] = {tone(WAV, 0.1), tone(OGG, 0.1), tone(MP3, 0.1), flac};
    for (const std::string& good : files) {
        const double length = decodeSound(bytesOf(good))->milliseconds();
        // The cuts start with an empty file and grow by a seventeenth of the whole. A cut file may
        // fail or give a shorter sound, but never a longer one.
        for (size_t size = 0; size < good.size(); size += good.size() / 17) {
            const auto samples = decodeSound(bytesOf(good.substr(0, size)));
            if (samples) EXPECT_LE(samples->milliseconds(), length + 1);
        }
        // damage by a disk error or an attacker must not crash, hang or use up the memory
        Random random(7);
        for (int i = 0; i < 150; ++i) {
            std::string bad = good;
            // The first of the four bytes falls within the first 64, where the headers are; the
            // other three can fall anywhere.
            for (int k = 0; k < 4; ++k) bad[random.index(k ? bad.size() : 64)] = char(random.range(0, 255));
            if (auto samples = decodeSound(bytesOf(bad))) EXPECT_LE(samples->values.size(), size_t(32) << 20);
        }
    }

    // a download that was cut off must not be kept as a sound
    const std::string mp3 = tone(MP3, 3);
    EXPECT_FALSE(decodeSound(bytesOf(mp3.substr(0, mp3.size() / 2))));

    std::string promise = files[0];
    // In a WAV file with the usual 44-byte header these are the lengths of the whole file and of
    // its samples. Both now promise 2147483647 bytes, while the real samples last 100 ms.
    promise.replace(4, 4, "\xff\xff\xff\x7f").replace(40, 4, "\xff\xff\xff\x7f");
    const auto short_ = decodeSound(bytesOf(promise));
    EXPECT_TRUE(!short_ || short_->milliseconds() < 101);
    for (const std::string& none : {std::string(), std::string(5000, 'x'), std::string(5000, '\0')})
        EXPECT_FALSE(decodeSound(bytesOf(none)));
    // seven minutes of silence in a small file
    const std::string path = std::filesystem::temp_directory_path() / fmt::format("dunmire-long-{}", getpid());
    SF_INFO info{.frames = 0,
                 .samplerate = 44100,
                 .channels = 2,
                 .format = SF_FORMAT_FLAC | SF_FORMAT_PCM_16,
                 .sections = 0,
                 .seekable = 0};
    SNDFILE* file = sf_open(path.c_str(), SFM_WRITE, &info);
    // One minute of stereo has 5292000 values. Seven of them make 37044000, more than the 33554432
    // that the damaged files above may decode to.
    const std::vector<int16_t> minute(2 * 60 * 44100);
    for (int i = 0; i < 7; ++i) sf_writef_short(file, minute.data(), 60 * 44100);
    sf_close(file);
    const std::string silence = readFile(path);
    std::filesystem::remove(path);
    // The file has to be small, to show that the limit applies to the decoded length and not to
    // the size of the input.
    EXPECT_LT(silence.size(), 200000u);
    EXPECT_EQ(decodeSound(bytesOf(silence)).error(), "The sound is too long");
}

TEST(Sound, SilentSoundsAdvanceWithPoll) {
    Bench bench;
    SoundDevice& device = *bench.platform.sound;
    auto sound = device.decode(bytesOf(tone(WAV, 0.2)));
    ASSERT_TRUE(sound) << sound.error();
    std::vector<std::string> ended;
    const auto play = [&](const std::string& name, const SoundStart& start) {
        auto channel = device.play(**sound, start);
        // The name is copied into the listener because the parameter refers to a temporary string
        // that is gone when the sound ends.
        channel->listen("complete", [&ended, name](Event&) { ended.push_back(name); });
        return channel;
    };
    auto once = play("once", {});
    auto forever = play("forever", {.repeats = Scheduler::FOREVER, .volume = 0.25});
    auto stopped = play("stopped", {});
    // This position lies behind the end of the 200 ms sound, so the first poll completes it.
    auto late = play("late", {.position = 900});
    // The returned channel is dropped at once, yet the sound must play on and report its end after
    // 400 ms.
    play("nobody holds it", {.repeats = 2});
    EXPECT_EQ(forever->volume(), 0.25);
    device.poll(100);
    EXPECT_EQ(ended, std::vector<std::string>{"late"});
    EXPECT_EQ(once->position(), 100);
    stopped->stop();
    EXPECT_FALSE(stopped->playing());
    device.suspend(true);
    // Time that passes while the device is suspended must not count.
    device.poll(250);
    EXPECT_EQ(once->position(), 100);
    device.suspend(false);
    device.poll(150);
    EXPECT_EQ(ended, (std::vector<std::string>{"late", "once"}));
    // 100 + 150 ms played make one full round of 200 ms and 50 ms of the next.
    EXPECT_EQ(forever->position(), 50);
    device.poll(150);
    // The dropped channel has now reached 400 ms and is the third to end. The stopped one never
    // reports "complete".
    EXPECT_EQ(ended.size(), 3u);
    EXPECT_TRUE(forever->playing());
}

TEST(Sound, PlaysThroughTheSoundLibrary) {
    Bench bench;
    for (int channels : {1, 2}) {
        auto desktop = Platform::desktop({}, {.storage = bench.folder});
        ASSERT_TRUE(desktop) << desktop.error();
        SoundDevice& device = *desktop->sound;
        auto sound = device.decode(bytesOf(tone(WAV, 0.3, channels)));
        ASSERT_TRUE(sound) << sound.error();
        // The first round starts at 100 of 300 ms and the second plays in full, so 200 + 300 ms
        // are heard. A tone of volume 0.5 played at 0.5 gives the 0.25 expected below.
        auto channel = device.play(**sound, {.position = 100, .repeats = 2, .volume = 0.5});
        ASSERT_TRUE(channel);
        bool complete = false;
        channel->listen("complete", [&](Event&) { complete = true; });
        EXPECT_GE(channel->position(), 99);
        EXPECT_TRUE(until(*desktop, [&] { return complete; }));
        EXPECT_FALSE(channel->playing());

        // Assigning an error destroys the platform and its sound device, which completes the
        // recording before it is read.
        desktop = Error{"closed"};
        const auto recorded = decodeSound(bytesOf(readFile(recorder.file)));
        ASSERT_TRUE(recorded) << recorded.error();
        // The recording is always stereo, and a mono sound must be equally loud on both sides.
        for (int side : {0, 1}) {
            const Heard heard(*recorded, side);
            EXPECT_NEAR(heard.loudest, 0.25, 0.02);
            EXPECT_NEAR(heard.seconds, 0.5, 0.02);
            EXPECT_NEAR(heard.hertz, 441, 8);
        }
    }
}

TEST(Sound, AStoppedSoundDoesNotTick) {
    Bench bench;
    auto desktop = Platform::desktop({}, {.storage = bench.folder});
    ASSERT_TRUE(desktop) << desktop.error();
    auto sound = desktop->sound->decode(bytesOf(tone(WAV, 5)));
    ASSERT_TRUE(sound) << sound.error();
    auto wait = [&](int frames) {
        // The thread really sleeps, since the library plays in real time, and the platform is told
        // of the same 16 ms.
        for (; frames > 0; --frames) usleep(16000), desktop->poll(16);
    };
    for (int i = 0; i < 4; ++i) {
        auto channel = desktop->sound->play(**sound, {});
        // Stopping after 5, 6, 7 and 8 steps cuts the tone at different points of its wave.
        wait(5 + i);
        channel->stop();
        wait(8);
    }
    desktop = Error{"closed"};
    const auto recorded = decodeSound(bytesOf(readFile(recorder.file)));
    ASSERT_TRUE(recorded) << recorded.error();
    // A silent recording would pass the check of the steps below, so the tone must be there first.
    EXPECT_GT(Heard(*recorded).loudest, 0.4);
    int steepest = 0;
    // The value two places back belongs to the same side of the stereo recording. A tone cut off
    // at its peak would jump by about 16384 here.
    for (size_t i = 2; i < recorded->values.size(); ++i)
        steepest = std::max(steepest, std::abs(recorded->values[i] - recorded->values[i - 2]));
    EXPECT_LT(steepest, 1500) << "the tone itself changes by 1029 from one sample to the next";
}

TEST(Sound, FinishedChannelsAreReused) {
    Bench bench;
    auto desktop = Platform::desktop({}, {.storage = bench.folder});
    ASSERT_TRUE(desktop) << desktop.error();
    SoundDevice& device = *desktop->sound;
    auto sound = device.decode(bytesOf(tone(WAV, 0.1)));
    ASSERT_TRUE(sound) << sound.error();
    auto forever = device.play(**sound, {.repeats = Scheduler::FOREVER});
    // a sound that its listener starts again at the end, like music
    int ends = 0;
    Ref<SoundChannel> again;
    // The function calls itself through the listener, which replaces the channel in the middle of
    // that channel's own event. Three sounds of 50 ms each play before the count stops it.
    const std::function<void()> start = [&] {
        again = device.play(**sound, {.position = 50});
        again->listen("complete", [&](Event&) {
            if (++ends < 3) start();
        });
    };
    device.suspend(true);
    start();
    const double before = forever->position();
    // Real time passes as well as polled time, so neither may move a suspended sound.
    usleep(150000);
    desktop->poll(150);
    EXPECT_EQ(forever->position(), before);
    EXPECT_EQ(ends, 0);
    device.suspend(false);
    EXPECT_TRUE(until(*desktop, [&] { return ends == 3; }));
    EXPECT_TRUE(forever->playing());

    // Counting begins at 1 for the endless sound. The new ones last 10 seconds, so they keep their
    // channels although nobody holds them, and play returns nothing once 64 are in use. The three
    // that finished before must not count.
    int channels = 1;
    while (channels < 1000 && device.play(**sound, {.repeats = 100})) ++channels;
    EXPECT_EQ(channels, 64);
    forever->stop();
    forever = device.play(**sound, {});
    EXPECT_TRUE(forever) << "the channel must be free again";
    // channels and sounds may be released after the device
    desktop = Error{"closed"};
    EXPECT_FALSE(forever->playing());
}
