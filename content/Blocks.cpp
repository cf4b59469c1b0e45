// A fast ETC2 encoder, because the whole pack has 300 million pixels. Each of the format's modes is tried once
// with averages of the block's pixels, and the mode with the smallest error is written.
#include "content/Blocks.h"

#include "scene/Blocks.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>

namespace dunmire::content {

namespace {

/// A block of 4 x 4 pixels, ordered by columns, as the format requires.
struct Block {
    std::array<float, 16> color[3], alpha;
};
using Group = std::array<float, 16>; ///< 1 for each pixel of the group, 0 for all others

struct Rgb {
    float channel[3];
};

struct Written {
    uint64_t bits = 0;
    float error = INFINITY; ///< sum of the squared errors of all pixels and channels
    void better(const Written& other) {
        if (other.error < error) *this = other;
    }
};

constexpr Group LEFT{1, 1, 1, 1, 1, 1, 1, 1}, TOP{1, 1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0, 1, 1, 0, 0};
constexpr Group opposite(Group group) {
    for (float& each : group) each = 1 - each;
    return group;
}

Rgb mean(const Block& block, const Group& group) {
    Rgb mean{};
    float count = 0;
    for (float each : group) count += each;
    for (int c = 0; c < 3; ++c) {
        for (size_t i = 0; i < 16; ++i) mean.channel[c] += block.color[c][i] * group[i];
        mean.channel[c] /= std::max(count, 1.f);
    }
    return mean;
}

/// The colour with `highest` + 1 levels per channel, as numbers of levels.
std::array<int, 3> rounded(const Rgb& color, int highest) {
    std::array<int, 3> levels;
    for (int c = 0; c < 3; ++c)
        levels[size_t(c)] = std::clamp(int(color.channel[c] * float(highest) / 255 + 0.5f), 0, highest);
    return levels;
}
Rgb full(const std::array<int, 3>& levels, int highest) {
    Rgb color;
    for (int c = 0; c < 3; ++c) {
        const int level = levels[size_t(c)];
        color.channel[c] = float(highest == 15 ? level * 17 : level << 3 | level >> 2);
    }
    return color;
}

/// Squared distance of each pixel from a colour, and the sum of the channels' differences.
struct Distances {
    Group squared, brighter;
    Distances(const Block& block, const Rgb& color) {
        for (size_t i = 0; i < 16; ++i) {
            const float r = block.color[0][i] - color.channel[0], g = block.color[1][i] - color.channel[1],
                        b = block.color[2][i] - color.channel[2];
            squared[i] = r * r + g * g + b * b;
            brighter[i] = r + g + b;
        }
    }
    /// The pixel's error after the colour is made brighter or darker by `step`. Values beyond 0 and 255 are not
    /// cut off here; cutting them off only makes the error smaller.
    float after(size_t pixel, float step) const {
        return squared[pixel] + 3 * step * step - 2 * step * std::fabs(brighter[pixel]);
    }
};

/// Half of a block: a colour, and an offset for each pixel.
struct Half {
    std::array<int, 3> levels;
    int table = 0;
    float error = INFINITY;
};

Half half(const Block& block, const Group& group, const std::array<int, 3>& levels, int highest) {
#pragma clang fp reassociate(on)
    const Distances distances(block, full(levels, highest));
    Half best{levels};
    for (int table = 0; table < 8; ++table) {
        const float small = float(blocks::STEPS[table][0]), large = float(blocks::STEPS[table][1]);
        float error = 0;
        for (size_t i = 0; i < 16; ++i)
            error += group[i] * std::min(distances.after(i, small), distances.after(i, large));
        if (error < best.error) best = {levels, table, error};
    }
    return best;
}

uint64_t steps(const Block& block, const Group& group, const Half& half, int highest) {
    const Distances distances(block, full(half.levels, highest));
    const float small = float(blocks::STEPS[half.table][0]), large = float(blocks::STEPS[half.table][1]);
    uint64_t bits = 0;
    for (size_t i = 0; i < 16; ++i) {
        if (group[i] == 0) continue;
        bits |= uint64_t(distances.after(i, large) < distances.after(i, small)) << i;
        bits |= uint64_t(distances.brighter[i] < 0) << (16 + i);
    }
    return bits;
}

/// Mode with two halves, side by side or one above the other, each with a colour of its own.
Written halves(const Block& block, const Group& first, bool isAbove) {
    const Group second = opposite(first);
    const Rgb means[] = {mean(block, first), mean(block, second)};
    std::array<int, 3> one = rounded(means[0], 31), other = rounded(means[1], 31);
    bool isNear = true;
    for (size_t c = 0; c < 3; ++c) isNear &= other[c] - one[c] >= -4 && other[c] - one[c] <= 3;
    const int highest = isNear ? 31 : 15;
    if (!isNear) one = rounded(means[0], 15), other = rounded(means[1], 15);
    const Half a = half(block, first, one, highest), b = half(block, second, other, highest);
    uint64_t bits =
        uint64_t(a.table) << 37 | uint64_t(b.table) << 34 | uint64_t(isNear) << 33 | uint64_t(isAbove) << 32;
    for (size_t c = 0; c < 3; ++c) {
        const size_t lowest = 56 - c * 8;
        bits |= isNear ? uint64_t(one[c]) << (lowest + 3) | uint64_t((other[c] - one[c]) & 7) << lowest
                       : uint64_t(one[c]) << (lowest + 4) | uint64_t(other[c]) << lowest;
    }
    return {bits | steps(block, first, a, highest) | steps(block, second, b, highest), a.error + b.error};
}

/// Planar mode: a gradient, given by the colours of three corners.
Written slope(const Block& block) {
    constexpr int BITS[] = {6, 7, 6};
    int corners[3][3];
    float error = 0;
    for (int c = 0; c < 3; ++c) {
        float sum = 0, right = 0, down = 0;
        for (int i = 0; i < 16; ++i) {
            const float value = block.color[c][size_t(i)];
            sum += value;
            right += value * (float(i / 4) - 1.5f);
            down += value * (float(i % 4) - 1.5f);
        }
        right /= 5; // the slope over four pixels
        down /= 5;
        const float origin = sum / 16 - (right + down) * 0.375f;
        const int highest = (1 << BITS[c]) - 1;
        int seen[3];
        for (int corner = 0; corner < 3; ++corner) {
            const float value = origin + (corner == 1 ? right : corner == 2 ? down : 0);
            const int level = std::clamp(int(value * float(highest) / 255 + 0.5f), 0, highest);
            corners[corner][c] = level;
            seen[corner] = BITS[c] == 6 ? level << 2 | level >> 4 : level << 1 | level >> 6;
        }
        for (int i = 0; i < 16; ++i) {
            const int value =
                (i / 4 * (seen[1] - seen[0]) + i % 4 * (seen[2] - seen[0]) + 4 * seen[0] + 2) >> 2;
            const float off = float(std::clamp(value, 0, 255)) - block.color[c][size_t(i)];
            error += off * off;
        }
    }
    const auto [r, g, b] = corners[0];
    uint64_t bits = uint64_t(r) << 57 | uint64_t(g >> 6) << 56 | uint64_t(g & 63) << 49 |
                    uint64_t(b >> 5) << 48 | uint64_t(b >> 3 & 3) << 43 | uint64_t(b & 7) << 39 |
                    uint64_t(corners[1][0] >> 1) << 34 | uint64_t(1) << 33 | uint64_t(corners[1][0] & 1) << 32 |
                    uint64_t(corners[1][1]) << 25 | uint64_t(corners[1][2]) << 19 |
                    uint64_t(corners[2][0]) << 13 | uint64_t(corners[2][1]) << 6 | uint64_t(corners[2][2]);
    // A block is planar if, read as two halves, only the second blue value leaves its range. The free bits are
    // set for that.
    auto sum = [&](int lowest) { return int(bits >> (lowest + 3) & 31) + (int(bits >> lowest & 7) ^ 4) - 4; };
    if (sum(56) < 0 || sum(56) > 31) bits |= uint64_t(1) << 63;
    if (sum(48) < 0 || sum(48) > 31) bits |= uint64_t(1) << 55;
    const int blue = int(bits >> 43 & 3), change = int(bits >> 40 & 3);
    bits |= blue + change >= 4 ? uint64_t(7) << 45 : uint64_t(1) << 42;
    return {bits, error};
}

/// Modes T and H: two colours in any arrangement, for example at the edge of a shape.
Written twoColors(const Block& block) {
    // split the pixels at the mean value of the channel that differs most
    const Rgb middle = mean(block, Group{1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1});
    size_t widest = 0;
    float range = -1;
    for (size_t c = 0; c < 3; ++c) {
        const auto [low, high] = std::ranges::minmax(block.color[c]);
        if (high - low > range) widest = c, range = high - low;
    }
    Group group;
    for (size_t i = 0; i < 16; ++i) group[i] = block.color[widest][i] > middle.channel[widest];
    Rgb means[2] = {mean(block, group), mean(block, opposite(group))};
    for (int turn = 0; turn < 2; ++turn) {
        const Distances one(block, means[0]), other(block, means[1]);
        for (size_t i = 0; i < 16; ++i) group[i] = one.squared[i] < other.squared[i];
        means[0] = mean(block, group);
        means[1] = mean(block, opposite(group));
    }
    const std::array<int, 3> levels[2] = {rounded(means[0], 15), rounded(means[1], 15)};
    if (levels[0] == levels[1]) return {};
    const Distances distances[2] = {{block, full(levels[0], 15)}, {block, full(levels[1], 15)}};

    // T: one colour without offsets, the other with them; H: both colours with an offset up and down
    int best = 0, way = 0;
    float error = INFINITY;
    for (int i = 0; i < 8; ++i) {
        const auto step = float(blocks::DISTANCES[i]);
        float errors[3] = {};
        for (size_t pixel = 0; pixel < 16; ++pixel) {
            const float plain[] = {distances[0].squared[pixel], distances[1].squared[pixel]};
            const float stepped[] = {distances[0].after(pixel, step), distances[1].after(pixel, step)};
            errors[0] += std::min({plain[0], plain[1], stepped[1]});
            errors[1] += std::min({plain[0], plain[1], stepped[0]});
            errors[2] += std::min(stepped[0], stepped[1]);
        }
        for (int each = 0; each < 3; ++each)
            if (errors[each] < error) error = errors[each], best = i, way = each;
    }
    const auto step = float(blocks::DISTANCES[best]);
    uint64_t bits = uint64_t(1) << 33;
    if (way == 2) {
        // in mode H the lowest bit of the distance is given by the order of the colours
        const size_t first = (levels[0] > levels[1]) == bool(best & 1) ? 0 : 1;
        const auto& one = levels[first];
        const auto& other = levels[1 - first];
        bits |= uint64_t(one[0]) << 59 | uint64_t(one[1] >> 1) << 56 | uint64_t(one[1] & 1) << 52 |
                uint64_t(one[2] >> 3) << 51 | uint64_t(one[2] & 7) << 47 | uint64_t(other[0]) << 43 |
                uint64_t(other[1]) << 39 | uint64_t(other[2]) << 35 | uint64_t(best >> 2) << 34 |
                uint64_t(best >> 1 & 1) << 32;
        // mode H: the red value must stay in its range, and the green value must leave it
        const int red = int(bits >> 59 & 15) + (int(bits >> 56 & 7) ^ 4) - 4;
        if (red < 0) bits |= uint64_t(1) << 63;
        const int green = int(bits >> 51 & 3), change = int(bits >> 48 & 3);
        bits |= green + change >= 4 ? uint64_t(7) << 53 : uint64_t(1) << 50;
        for (size_t i = 0; i < 16; ++i) {
            const bool isOther = distances[1 - first].after(i, step) < distances[first].after(i, step);
            const bool isDarker = distances[isOther ? 1 - first : first].brighter[i] < 0;
            bits |= uint64_t(isDarker) << i | uint64_t(isOther) << (16 + i);
        }
        return {bits, error};
    }
    const size_t plain = way == 0 ? 0 : 1;
    const auto& one = levels[plain];
    const auto& other = levels[1 - plain];
    bits |= uint64_t(one[0] >> 2) << 59 | uint64_t(one[0] & 3) << 56 | uint64_t(one[1]) << 52 |
            uint64_t(one[2]) << 48 | uint64_t(other[0]) << 44 | uint64_t(other[1]) << 40 |
            uint64_t(other[2]) << 36 | uint64_t(best >> 1) << 34 | uint64_t(best & 1) << 32;
    // mode T: the red value must leave its range
    bits |= (one[0] >> 2) + (one[0] & 3) >= 4 ? uint64_t(7) << 61 : uint64_t(1) << 58;
    for (size_t i = 0; i < 16; ++i) {
        const float stepped = distances[1 - plain].after(i, step), still = distances[1 - plain].squared[i];
        const float alone = distances[plain].squared[i];
        uint64_t which = 0;
        if (stepped < std::min(still, alone))
            which = distances[1 - plain].brighter[i] < 0 ? 3 : 1;
        else if (still < alone)
            which = 2;
        bits |= (which & 1) << i | (which >> 1) << (16 + i);
    }
    return {bits, error};
}

uint64_t colorOf(const Block& block) {
    constexpr float GOOD = 16 * 3 * 2 * 2; // an error of 2 in 255 for each channel, which is invisible
    Written best = slope(block);
    if (best.error <= GOOD) return best.bits;
    best.better(halves(block, LEFT, false));
    best.better(halves(block, TOP, true));
    if (best.error > 4 * GOOD) best.better(twoColors(block));
    return best.bits;
}

uint64_t alphaOf(const Block& block) {
    const auto [low, high] = std::ranges::minmax(block.alpha);
    uint64_t best = 0;
    if (low == high) {
        best = uint64_t(low) << 56 | uint64_t(1) << 52 | uint64_t(13) << 48;
        for (int i = 0; i < 16; ++i) best |= uint64_t(4) << (i * 3); // table index of the offset 0
        return best;
    }
    float error = INFINITY;
    for (int table = 0; table < 16; ++table) {
        const auto& steps = blocks::ALPHA_STEPS[table];
        const int factor = std::clamp(int((high - low) / float(steps[7] - steps[3]) + 0.5f), 1, 15);
        const int base =
            std::clamp(int((high + low - float((steps[7] + steps[3]) * factor)) / 2 + 0.5f), 0, 255);
        float levels[8], sum = 0;
        for (int i = 0; i < 8; ++i) levels[i] = float(std::clamp(base + steps[i] * factor, 0, 255));
        Group off;
        off.fill(INFINITY);
        for (float level : levels) {
            for (size_t i = 0; i < 16; ++i) off[i] = std::min(off[i], std::fabs(block.alpha[i] - level));
        }
        for (float each : off) sum += each * each;
        if (sum >= error) continue;
        error = sum;
        best = uint64_t(base) << 56 | uint64_t(factor) << 52 | uint64_t(table) << 48;
        for (size_t i = 0; i < 16; ++i) {
            uint64_t nearest = 0;
            while (std::fabs(block.alpha[i] - levels[nearest]) != off[i]) ++nearest;
            best |= nearest << (45 - i * 3);
        }
    }
    return best;
}

}

std::string packed(const uint32_t* pixels, int width, int height) {
    const bool isSolid = std::all_of(pixels, pixels + size_t(width) * size_t(height),
                                     [](uint32_t pixel) { return pixel >> 24 == 255; });
    const unsigned format = isSolid ? blocks::RGB : blocks::RGBA;
    std::string file("\xABKTX 11\xBB\r\n\x1A\n", 12);
    auto add = [&](const auto& number) { file.append(reinterpret_cast<const char*>(&number), sizeof(number)); };
    constexpr uint32_t RGB_OF_ANY_KIND = 0x1907, RGBA_OF_ANY_KIND = 0x1908;
    for (uint32_t number :
         {0x04030201u, 0u, 1u, 0u, format, isSolid ? RGB_OF_ANY_KIND : RGBA_OF_ANY_KIND, uint32_t(width),
          uint32_t(height), 0u, 0u, 1u, 1u, 0u, uint32_t(blocks::bytesOf(format, width, height))})
        add(number);
    for (int top = 0; top < height; top += 4) {
        for (int left = 0; left < width; left += 4) {
            Block block;
            uint32_t seen = 0;
            for (int i = 0; i < 16; ++i) {
                // blocks at the right and lower edge repeat the last pixels
                const int x = std::min(left + i / 4, width - 1), y = std::min(top + i % 4, height - 1);
                const uint32_t pixel = pixels[size_t(y) * size_t(width) + size_t(x)];
                seen |= pixel;
                for (int c = 0; c < 3; ++c) block.color[c][size_t(i)] = float(pixel >> (16 - c * 8) & 255);
                block.alpha[size_t(i)] = float(pixel >> 24);
            }
            constexpr uint64_t BLACK = 0xFFFF0000; // a black block: two halves with the darkest offset
            if (!isSolid) add(__builtin_bswap64(alphaOf(block)));
            add(__builtin_bswap64((seen & 0xFFFFFF) == 0 ? BLACK : colorOf(block)));
        }
    }
    return file;
}

}
