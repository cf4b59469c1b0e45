/*
 * Checks the way from files to pixels without drawing anything: PNG and JPEG pictures, block
 * compressed textures in KTX files, and atlases described in XML. Sound data is written, read back
 * and compared channel by channel, with a tolerance where the format loses detail. Damaged data is
 * made by cutting or patching sound files or by stating wrong sizes, and must lead to an error
 * result. The helpers at the top build the pictures and files that the tests start from.
 */
#include "content/Blocks.h"
#include "scene/Storage.h"
#include "tests/support/ktx.h"

namespace dunmire {

namespace {

// The span only refers to the text, which must outlive it.
std::span<const std::byte> bytes(const std::string& text) { return std::as_bytes(std::span(text)); }

Bitmap gradient(int width, int height) {
    Bitmap bitmap{width, height, {}};
    // Red grows with x, green with y, and the opacity falls with x, so swapped axes or channels
    // are noticed. Up to a width of 64 no value leaves the range of a byte.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            for (int channel : {x * 4, y * 4, 128, 255 - x * 3}) bitmap.pixels.push_back(uint8_t(channel));
    return bitmap;
}

/// A bitmap whose pixels don't matter.
std::string compressed(uint32_t format, uint32_t width, uint32_t height, uint32_t stated, size_t real) {
    // The stated and the real length are separate, so that a test can make them contradict each
    // other.
    return ktx(format, width, height, stated, std::string(real, '\0'));
}

}

TEST(Pictures, AreUnchangedAfterWritingAndReading) {
    Bitmap bitmap = gradient(60, 40);
    auto png = encodePng(bitmap);
    ASSERT_TRUE(png) << png.error();
    auto again = decodePicture(bytes(*png));
    ASSERT_TRUE(again) << again.error();
    EXPECT_EQ(again->pixels, bitmap.pixels);

    auto jpeg = encodeJpeg(bitmap, 95);
    ASSERT_TRUE(jpeg) << jpeg.error();
    again = decodePicture(bytes(*jpeg));
    ASSERT_TRUE(again) << again.error();
    for (size_t i = 0; i < bitmap.pixels.size(); i += 4) {
        ASSERT_NEAR(again->pixels[i], bitmap.pixels[i], 12);
        // JPEG stores no opacity: pixels come back opaque although the gradient falls to 255 - 59
        // * 3 = 78. For the same reason the pictures can't be compared as a whole.
        ASSERT_EQ(again->pixels[i + 3], 255);
    }
    // A bitmap without pixels can't be written.
    EXPECT_FALSE(encodePng({}));
}

TEST(Pictures, PackedTexturesLookLikeTheOriginal) {
    // 62 is 15 blocks of 4 and a half one, so the sixteenth block holds 2 columns or rows that
    // must be cut off again when unpacking.
    constexpr int SIZE = 62; // the last blocks reach over the edge
    constexpr uint32_t GOLD = 0xFFFFD25A, NIGHT = 0xFF150726;
    // Colours are packed with the opacity in the highest byte, then red, green and blue. The soft
    // edge multiplies by 0x01010101 to put one value into the four channels: x = 10 gives 40, or
    // 0x28282828. Hard borders between two colours may deviate more than slopes, because the
    // pixels of a block share few colours.
    const struct {
        const char* name;
        std::function<uint32_t(int x, int y)> paint;
        int off; ///< largest allowed difference of a channel, 0 to 255
    } cases[] = {
        {"nothing", [](int, int) { return 0u; }, 0},
        {"one colour", [](int, int) { return NIGHT; }, 2},
        {"a slope", [](int x, int y) { return 0xFF000000 | uint32_t(x * 4) << 16 | uint32_t(y * 4); }, 3},
        {"a rim", [](int x, int y) { return x + y < SIZE ? GOLD : NIGHT; }, 12},
        {"rows", [](int, int y) { return y % 4 < 2 ? GOLD : NIGHT; }, 12},
        {"a soft edge", [](int x, int) { return uint32_t(x * 4) * 0x01010101; }, 5},
    };
    for (const auto& [name, paint, off] : cases) {
        std::vector<uint32_t> pixels;
        for (int y = 0; y < SIZE; ++y)
            for (int x = 0; x < SIZE; ++x) pixels.push_back(paint(x, y));
        auto texture = Texture::createCompressed(content::packed(pixels.data(), SIZE, SIZE));
        ASSERT_TRUE(texture) << texture.error();
        const auto& unpacked = (*texture)->storage().pixels;
        ASSERT_EQ(unpacked.size(), pixels.size() * 4);
        int worst = 0;
        for (size_t i = 0; i < unpacked.size(); ++i) {
            // Unpacked bytes come as red, green, blue and opacity; these shifts fetch the channels
            // of a packed colour in that order.
            constexpr int SHIFTS[] = {16, 8, 0, 24};
            worst = std::max(worst, std::abs(int(pixels[i / 4] >> SHIFTS[i % 4] & 255) - int(unpacked[i])));
        }
        EXPECT_LE(worst, off) << name;
    }
}

TEST(Pictures, DamagedFilesAreErrors) {
    std::string png = *encodePng(gradient(60, 40)), jpeg = *encodeJpeg(gradient(60, 40), 90);
    // Works on a copy and overwrites as many bytes as it is given, so the length stays and only
    // the field at that place is wrong. In a PNG, the width is at byte 16 and the height at 20.
    auto patched = [](std::string file, size_t at, std::string_view with) {
        return file.replace(at, with.size(), with);
    };
    // The length is stated because the header contains zero bytes.
    std::string hugeBitmap("BM\0\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\0\0\1\0\0\0\1\0\1\0\x20\0", 30);
    for (const auto& [name, file] : std::map<std::string, std::string>{
             {"empty", ""},
             {"text", "<html>not found</html>"},
             {"PNG cut off", png.substr(0, png.size() / 2)},
             {"PNG header only", png.substr(0, 24)},
             {"PNG of four thousand million pixels",
              patched(png, 16, std::string_view("\0\0\xFF\xFF\0\0\xFF\xFF", 8))},
             {"PNG without width", patched(png, 16, std::string_view("\0\0\0\0", 4))},
             {"JPEG cut off", jpeg.substr(0, jpeg.size() / 2)},
             {"JPEG start only", jpeg.substr(0, 20)},
             {"BMP of 65536 by 65536", hugeBitmap + std::string(100, '\0')},
         })
        EXPECT_FALSE(decodePicture(bytes(file))) << name;

    // 8 by 8 pixels with opacity are four blocks of 16 bytes, 64 in total. One byte less, or a
    // stated length of 16, must be refused. Byte 60 of the header holds the length of the keys,
    // which is patched to reach far beyond the file.
    for (const auto& [name, file] : std::map<std::string, std::string>{
             {"KTX empty", ""},
             {"KTX of another format", compressed(0x8058, 4, 4, 16, 16)},
             {"KTX without size", compressed(ETC2_RGBA, 0, 4, 0, 16)},
             {"KTX larger than anything", compressed(ETC2_RGBA, 1 << 20, 1 << 20, 16, 16)},
             {"KTX cut off", compressed(ETC2_RGBA, 8, 8, 64, 63)},
             {"KTX with another length", compressed(ETC2_RGBA, 8, 8, 16, 64)},
             {"KTX with keys beyond its end",
              patched(compressed(ETC2_RGBA, 8, 8, 64, 64), 60, "\xF0\xFF\xFF\xFF")},
         })
        EXPECT_FALSE(Texture::createCompressed(file)) << name;
    // A width of 7 still takes two whole blocks, hence 64 bytes, while the texture reports its
    // real width.
    auto good = Texture::createCompressed(compressed(ETC2_RGBA, 7, 8, 64, 64));
    ASSERT_TRUE(good) << good.error();
    EXPECT_EQ((*good)->width(), 7);
}

TEST(Atlases, FindRegionsByName) {
    auto atlas = TextureAtlas::create(Texture::create(gradient(32, 32)), R"(<?xml version="1.0"?>
        <TextureAtlas imagePath="a.png">
            <SubTexture name="coin_2" x="0" y="0" width="8" height="8"/>
            <SubTexture name="Coin_1" x="8" y="0" width="8" height="8" frameX="-1" frameY="-2" frameWidth="12" frameHeight="14"/>
            <SubTexture name="coin_1" x="0" y="8" width="16" height="8" rotated="true"/>
            <SubTexture name="zombie" x="0" y="16" width="4" height="4"/>
        </TextureAtlas>)");
    ASSERT_TRUE(atlas) << atlas.error();
    // The beginning of a name is compared with regard to letter case, so "Coin_1" is missing here,
    // although the order ignores case.
    EXPECT_EQ((*atlas)->names("coin"), (std::vector<std::string>{"coin_1", "coin_2"}));
    EXPECT_EQ((*atlas)->names().front(), "Coin_1") << "sorted without regard to letter case";
    // The height comes from the frame, 14, not from the 8 stored rows. The rotated region below is
    // stored 16 by 8 and therefore 16 high.
    EXPECT_EQ((*atlas)->get("Coin_1")->height(), 14);
    EXPECT_EQ((*atlas)->get("coin_1")->height(), 16);
    // get() wants the full name; the beginning of one finds nothing.
    EXPECT_FALSE((*atlas)->get("coin"));
    (*atlas)->add("cut", {{4, 4, 2, 3}});
    EXPECT_EQ((*atlas)->get("cut")->height(), 3);

    // One bad region fails the whole atlas. The one at x = 30 would end at 38, beyond the 32
    // pixels of the texture.
    for (const char* damaged :
         {"", "<TextureAtlas><SubTexture", "<Other/>",
          "<TextureAtlas><SubTexture name='a' x='30' y='0' width='8' height='8'/></TextureAtlas>",
          "<TextureAtlas><SubTexture name='a' x='-1' y='0' width='8' height='8'/></TextureAtlas>",
          "<TextureAtlas><SubTexture name='a' x='nan' y='0' width='inf' height='8'/></TextureAtlas>",
          "<TextureAtlas><SubTexture name='a' width='8' height='8' frameWidth='1e30' "
          "frameHeight='8'/></TextureAtlas>"})
        EXPECT_FALSE(TextureAtlas::create(Texture::create(gradient(32, 32)), damaged)) << damaged;
}

}
