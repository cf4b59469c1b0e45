#pragma once
#include <cstdint>
#include <string>

namespace dunmire {

constexpr uint32_t ETC2_RGB = 0x9274, ETC2_RGBA = 0x9278;

/// A compressed texture file. `stated` is the number of bytes that the header names, which can differ from the
/// blocks' size.
inline std::string ktx(uint32_t format, uint32_t width, uint32_t height, uint32_t stated,
                       const std::string& blocks) {
    std::string file("\xABKTX 11\xBB\r\n\x1A\n", 12);
    for (uint32_t number :
         {0x04030201u, 0u, 1u, 0u, format, 0x1908u, width, height, 0u, 0u, 1u, 1u, 0u, stated})
        file.append(reinterpret_cast<const char*>(&number), 4);
    return file + blocks;
}

}
