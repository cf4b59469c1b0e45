/*
 * Decodes a sound file held in memory to 16-bit samples with one or two channels. libsndfile reads
 * the bytes through the memory functions below, which share a Memory as their read position.
 * decodeSound() then converts block by block and returns an error for empty, unsupported, overlong
 * or cut-off files.
 */
#include "platform/SoundFile.h"

#include <sndfile.h>

namespace dunmire {

namespace {

/// Six minutes in stereo. Decoded samples are counted, because the length in a file's header may be wrong.
constexpr size_t MOST_VALUES = size_t(32) << 20;

struct Memory {
    std::span<const std::byte> file;
    sf_count_t position = 0;
};

sf_count_t memoryLength(void* user) { return sf_count_t(static_cast<Memory*>(user)->file.size()); }
sf_count_t memoryTell(void* user) { return static_cast<Memory*>(user)->position; }
sf_count_t memoryWrite(const void*, sf_count_t, void*) { return 0; }
// The bounds are compared without adding the offset first, since that sum could overflow. With 100
// bytes and position 40, SEEK_CUR accepts offsets from -40 to 60.
sf_count_t memorySeek(sf_count_t offset, int from, void* user) {
    Memory& memory = *static_cast<Memory*>(user);
    const sf_count_t size = memoryLength(user);
    const sf_count_t base = from == SEEK_SET ? 0 : from == SEEK_CUR ? memory.position : size;
    // a damaged file may contain any offset
    if (offset < -base || offset > size - base) return -1;
    return memory.position = base + offset;
}
sf_count_t memoryRead(void* target, sf_count_t count, void* user) {
    Memory& memory = *static_cast<Memory*>(user);
    // memorySeek() keeps the position between 0 and the size, so the upper bound is never
    // negative. At the end of the file the count becomes 0.
    count = std::clamp<sf_count_t>(count, 0, memoryLength(user) - memory.position);
    std::memcpy(target, memory.file.data() + memory.position, size_t(count));
    memory.position += count;
    return count;
}

}

Result<Samples> decodeSound(std::span<const std::byte> file) {
    if (file.empty()) return Error{"The sound file is empty"};
    Memory memory{file};
    SF_VIRTUAL_IO io{memoryLength, memorySeek, memoryRead, memoryWrite, memoryTell};
    SF_INFO info{};
    // Declared after the memory it reads from, so that it is closed first.
    const std::unique_ptr<SNDFILE, decltype(&sf_close)> sound(sf_open_virtual(&io, SFM_READ, &info, &memory),
                                                              sf_close);
    if (!sound) return Error{fmt::format("Not a sound file: {}", sf_strerror(nullptr))};
    if (info.channels < 1 || info.channels > 8 || info.samplerate < 4000 || info.samplerate > 192000)
        return Error{
            fmt::format("Unsupported sound format: {} channels at {} Hz", info.channels, info.samplerate)};

    // Of more than two channels, only the first two are kept; the block below still needs room for
    // all of them.
    Samples samples{.channels = std::min(info.channels, 2), .rate = info.samplerate};
    constexpr sf_count_t BLOCK = 16384;
    std::vector<float> block(size_t(info.channels * BLOCK));
    while (true) {
        const sf_count_t frames = sf_readf_float(sound.get(), block.data(), BLOCK);
        if (frames <= 0) break;
        if (samples.values.size() + size_t(frames * samples.channels) > MOST_VALUES)
            return Error{"The sound is too long"};
        for (sf_count_t frame = 0; frame < frames; ++frame) {
            for (int channel = 0; channel < samples.channels; ++channel) {
                // clamped, because a compressed sound may exceed 16 bits, and a damaged one may contain any
                // number
                const float value = block[size_t(frame * info.channels + channel)];
                // Written as value > -1 so that NaN, which fails every comparison, becomes -32768
                // instead of reaching the integer conversion. 0.5 becomes 16384, and 1.0 is
                // limited to 32767.
                samples.values.push_back(value > -1 ? int16_t(std::min(value * 32768, 32767.0f)) : -32768);
            }
        }
    }
    if (samples.values.empty()) return Error{"The sound file contains no samples"};
    // a tenth of a second may be missing, because some encoders count what they have added at the ends
    if (sf_count_t(samples.frames()) + info.samplerate / 10 < info.frames)
        return Error{"The end of the sound file is missing"};
    samples.values.shrink_to_fit();
    return samples;
}

}
