/*
 * Decompresses ETC2 images to RGBA on the processor. unpack() goes through the blocks row by row,
 * lets color() decode each into a buffer of 4 x 4 pixels and copies from there what lies inside
 * the image. color() finds out which of five kinds the block is and leaves gradients to slope().
 * alpha() must run after color(), because it replaces only the top byte of pixels that are already
 * written.
 */
#include "scene/Blocks.h"

#include <algorithm>
#include <cstring>

namespace dunmire::blocks {

namespace {

uint8_t clamped(int value) { return uint8_t(std::clamp(value, 0, 255)); }

// Channels may lie outside 0 to 255 until brighter() clamps them. It puts red into the lowest byte
// and opaque alpha into the highest, which is the order R, G, B, A in a little-endian memory.
struct Rgb {
    int r, g, b;
    uint32_t brighter(int by) const {
        return uint32_t(clamped(r + by)) | uint32_t(clamped(g + by)) << 8 | uint32_t(clamped(b + by)) << 16 |
               0xFF000000;
    }
};

/// Returns `count` bits of a number, beginning with bit `lowest`.
int bits(uint64_t from, int lowest, int count) { return int(from >> lowest & ((1u << count) - 1)); }
// This and the next three functions widen a channel to 8 bits by repeating its upper bits, so that
// 0 stays 0 and the maximum becomes 255. With 5 bits, 16 becomes 128 | 4 = 132.
Rgb of4(int r, int g, int b) { return {r * 17, g * 17, b * 17}; }
int of5(int value) { return value << 3 | value >> 2; }
int of6(int value) { return value << 2 | value >> 4; }
int of7(int value) { return value << 1 | value >> 6; }

// Paints a gradient. `origin` is the colour of the top left pixel; `right` and `below` belong to
// points four pixels away from it, just outside the block. The bits left out here are the ones
// that make color() see red and green in range and blue out of range.
void slope(uint64_t block, uint32_t* out, size_t width) {
    const Rgb origin{of6(bits(block, 57, 6)), of7(bits(block, 56, 1) << 6 | bits(block, 49, 6)),
                     of6(bits(block, 48, 1) << 5 | bits(block, 43, 2) << 3 | bits(block, 39, 3))};
    const Rgb right{of6(bits(block, 34, 5) << 1 | bits(block, 32, 1)), of7(bits(block, 25, 7)),
                    of6(bits(block, 19, 6))};
    const Rgb below{of6(bits(block, 13, 6)), of7(bits(block, 6, 7)), of6(bits(block, 0, 6))};
    for (int y = 0; y < 4; ++y) {
        for (int x = 0; x < 4; ++x) {
            // Adding 2 before the shift rounds to the nearest value. From 0 to 255 on the right,
            // pixel x = 3, y = 0 gets (765 + 2) >> 2 = 191. Far corners can leave the range, which
            // brighter(0) clamps.
            auto at = [&](int o, int r, int b) { return (x * (r - o) + y * (b - o) + 4 * o + 2) >> 2; };
            out[size_t(y) * width + size_t(x)] =
                Rgb{at(origin.r, right.r, below.r), at(origin.g, right.g, below.g),
                    at(origin.b, right.b, below.b)}
                    .brighter(0);
        }
    }
}

void color(uint64_t block, bool withHoles, uint32_t* out, size_t width) {
    // Bit 33 has two meanings. Without holes it tells whether the second colour is stored as a
    // difference from the first; with holes it always is, and the bit says that the block has no
    // transparent pixels after all.
    const bool solid = !withHoles || bits(block, 33, 1), relative = withHoles || bits(block, 33, 1);
    uint32_t paints[2][4];
    bool upright = true; // the halves of the block are side by side, not one above the other
    // A pixel's two bits select the entry: steps {2, 8} give +2, +8, -2 and -8. In a block with
    // holes, entry 2 is transparent and entry 0 is the base colour itself.
    auto fill = [&](int half, const Rgb& base, const int(&steps)[2]) {
        paints[half][0] = base.brighter(solid ? steps[0] : 0);
        paints[half][1] = base.brighter(steps[1]);
        paints[half][2] = solid ? base.brighter(-steps[0]) : 0;
        paints[half][3] = base.brighter(-steps[1]);
    };
    // Blocks of these kinds have no halves, so both rows are equal and `upright` does not matter.
    auto fillBoth = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        for (auto& half : paints) {
            half[0] = a;
            half[1] = b;
            half[2] = solid ? c : 0;
            half[3] = d;
        }
    };
    // Adds a signed difference of 3 bits to a base of 5 bits; 4 to 7 mean -4 to -1. Base 30 with
    // difference 3 gives 33. Such a sum outside 0 to 31 is no colour but marks another kind of
    // block, tested in the order red, green, blue.
    auto sum = [&](int lowest) { return bits(block, lowest + 3, 5) + (bits(block, lowest, 3) ^ 4) - 4; };
    const int r = sum(56), g = sum(48), b = sum(40);
    if (!relative) {
        fill(0, of4(bits(block, 60, 4), bits(block, 52, 4), bits(block, 44, 4)), STEPS[bits(block, 37, 3)]);
        fill(1, of4(bits(block, 56, 4), bits(block, 48, 4), bits(block, 40, 4)), STEPS[bits(block, 34, 3)]);
        upright = !bits(block, 32, 1);
    } else if (r < 0 || r > 31) {
        // Bit 58 is skipped, because it is the sign of the red difference and helps to push the
        // sum out of range.
        const Rgb one =
            of4(bits(block, 59, 2) << 2 | bits(block, 56, 2), bits(block, 52, 4), bits(block, 48, 4));
        const Rgb other = of4(bits(block, 44, 4), bits(block, 40, 4), bits(block, 36, 4));
        const int distance = DISTANCES[bits(block, 34, 2) << 1 | bits(block, 32, 1)];
        fillBoth(one.brighter(0), other.brighter(distance), other.brighter(0), other.brighter(-distance));
    } else if (g < 0 || g > 31) {
        const int first[] = {bits(block, 59, 4), bits(block, 56, 3) << 1 | bits(block, 52, 1),
                             bits(block, 51, 1) << 3 | bits(block, 47, 3)};
        const int second[] = {bits(block, 43, 4), bits(block, 39, 4), bits(block, 35, 4)};
        // The order of the two colours supplies the lowest bit of the index, and equal colours
        // count as later. With bit 34 set, bit 32 clear and `first` the greater, the index is 5
        // and the distance 32.
        const bool isLater = !std::ranges::lexicographical_compare(first, second);
        const int distance = DISTANCES[bits(block, 34, 1) << 2 | bits(block, 32, 1) << 1 | int(isLater)];
        const Rgb one = of4(first[0], first[1], first[2]), other = of4(second[0], second[1], second[2]);
        fillBoth(one.brighter(distance), one.brighter(-distance), other.brighter(distance),
                 other.brighter(-distance));
    } else if (b < 0 || b > 31) {
        // Returns early, because the low 32 bits hold colours here, not the pixels' indices that
        // the loop below reads.
        return slope(block, out, width);
    } else {
        fill(0, {of5(bits(block, 59, 5)), of5(bits(block, 51, 5)), of5(bits(block, 43, 5))},
             STEPS[bits(block, 37, 3)]);
        fill(1, {of5(r), of5(g), of5(b)}, STEPS[bits(block, 34, 3)]);
        upright = !bits(block, 32, 1);
    }
    for (int y = 0; y < 4; ++y) {
        for (int x = 0; x < 4; ++x) {
            // Pixels are counted down the columns. Pixel x = 2, y = 1 is number 9: bits 25 and 9
            // form its index, and it belongs to half 1 if `upright`, otherwise to half 0.
            const int pixel = x * 4 + y;
            const int which = bits(block, 16 + pixel, 1) << 1 | bits(block, pixel, 1);
            out[size_t(y) * width + size_t(x)] = paints[(upright ? x : y) / 2][which];
        }
    }
}

void alpha(uint64_t block, uint32_t* out, size_t width) {
    const int base = bits(block, 56, 8), factor = bits(block, 52, 4);
    const auto& steps = ALPHA_STEPS[bits(block, 48, 4)];
    uint32_t levels[8];
    // Base 100, factor 2 and the first table give levels from 70 to 128.
    for (int i = 0; i < 8; ++i) levels[i] = uint32_t(clamped(base + steps[i] * factor)) << 24;
    for (int x = 0; x < 4; ++x) {
        for (int y = 0; y < 4; ++y) {
            uint32_t& pixel = out[size_t(y) * width + size_t(x)];
            // Counted down the columns as in color(), but from the top: the first pixel has bits
            // 45 to 47, the last one bits 0 to 2.
            pixel = (pixel & 0xFFFFFF) | levels[bits(block, 45 - (x * 4 + y) * 3, 3)];
        }
    }
}

// The format stores its numbers with the highest byte first, so the swap expects a little-endian
// processor. memcpy allows `data` to be unaligned.
uint64_t blockAt(const char* data) {
    uint64_t block;
    std::memcpy(&block, data, sizeof(block));
    return __builtin_bswap64(block);
}

}

void unpack(unsigned format, int width, int height, std::string_view data, uint8_t* pixels) {
    const char* at = data.data();
    for (int top = 0; top < height; top += 4) {
        for (int left = 0; left < width; left += 4, at += bytesOf(format)) {
            uint32_t block[16];
            // An RGBA block begins with 8 bytes of alpha, followed by 8 bytes of colour.
            color(blockAt(at + (format == RGBA ? 8 : 0)), format == RGB_WITH_HOLES, block, 4);
            if (format == RGBA) alpha(blockAt(at), block, 4);
            // the last blocks reach over the edge
            const size_t bytes = size_t(std::min(4, width - left)) * 4;
            for (int y = 0; y < std::min(4, height - top); ++y)
                std::memcpy(&pixels[(size_t(top + y) * size_t(width) + size_t(left)) * 4], block + y * 4,
                            bytes);
        }
    }
}

}
