#pragma once
#include <cstdint>
#include <string_view>

namespace dunmire {

/// ETC2, the compressed texture format of phones: blocks of 4 x 4 pixels. The content pack's encoder uses the
/// same tables.
namespace blocks {

constexpr unsigned RGB = 0x9274, RGB_WITH_HOLES = 0x9276, RGBA = 0x9278; ///< OpenGL's names of the formats
constexpr size_t bytesOf(unsigned format) { return format == RGBA ? 16 : 8; }
constexpr size_t bytesOf(unsigned format, int width, int height) {
    return size_t((width + 3) / 4) * size_t((height + 3) / 4) * bytesOf(format);
}

/// By table index: a pixel differs from the colour of its half of the block by one of two steps, up or down.
constexpr int STEPS[8][2] = {{2, 8}, {5, 17}, {9, 29}, {13, 42}, {18, 60}, {24, 80}, {33, 106}, {47, 183}};
/// By table index: the steps in blocks with two independent colours.
constexpr int DISTANCES[8] = {3, 6, 11, 16, 23, 32, 41, 64};
constexpr int ALPHA_STEPS[16][8] = {
    {-3, -6, -9, -15, 2, 5, 8, 14}, {-3, -7, -10, -13, 2, 6, 9, 12}, {-2, -5, -8, -13, 1, 4, 7, 12},
    {-2, -4, -6, -13, 1, 3, 5, 12}, {-3, -6, -8, -12, 2, 5, 7, 11},  {-3, -7, -9, -11, 2, 6, 8, 10},
    {-4, -7, -8, -11, 3, 6, 7, 10}, {-3, -5, -8, -11, 2, 4, 7, 10},  {-2, -6, -8, -10, 1, 5, 7, 9},
    {-2, -5, -8, -10, 1, 4, 7, 9},  {-2, -4, -8, -10, 1, 3, 7, 9},   {-2, -5, -7, -10, 1, 4, 6, 9},
    {-3, -4, -7, -10, 2, 3, 6, 9},  {-1, -2, -3, -10, 0, 1, 2, 9},   {-4, -6, -8, -9, 3, 5, 7, 8},
    {-3, -5, -7, -9, 2, 4, 6, 8}};

/// Decompresses to RGBA. `data` must have the length that bytesOf() returns, and `pixels` 4 bytes per pixel.
void unpack(unsigned format, int width, int height, std::string_view data, uint8_t* pixels);

}

}
