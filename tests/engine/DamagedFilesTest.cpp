/*
 * Feeds the readers of picture, texture, sound, text, archive and figure files first a valid
 * sample, then damaged copies of it. A table pairs each sample with a function that reads it and
 * tells whether that worked. One loop takes each row through the intact sample, which must be
 * accepted, then cut copies, then copies with changed bytes. For damaged copies the answer is
 * ignored, since some may still be valid; only the changed ones are timed.
 */
#include "base/Json.h"
#include "base/Random.h"
#include "orvo/engine/resource/loader/ZipResourceLoader.h"
#include "orvo/scene/skeleton/Skeleton.h"
#include "platform/Platform.h"
#include "scene/Particles.h"
#include "scene/Text.h"
#include "tests/support/ktx.h"
#include "tests/support/zip.h"

#include <chrono>

using namespace dunmire;

namespace {

// A fixed pattern, so that each run encodes the same picture. The cast keeps the low 8 bits: i =
// 50 gives 2500 >> 3 = 312, stored as 56.
Bitmap noise(int width, int height) {
    Bitmap bitmap{width, height, {}};
    for (int i = 0; i < width * height * 4; ++i) bitmap.pixels.push_back(uint8_t(i * i >> 3));
    return bitmap;
}

std::span<const std::byte> bytes(std::string_view text) { return std::as_bytes(std::span(text)); }

}

/// Every reader of foreign files gets valid files with random damage. It must return soon, with an error or
/// with a usable object.
TEST(Readers, ReturnForDamagedFiles) {
    Platform platform = Platform::silent({});
    Ref<Texture> texture = Texture::create(noise(64, 64));
    // The length is passed because the header contains zero bytes, at which a plain C string would
    // end. Its data size, 0x400, matches the 1024 bytes appended below.
    std::string sound(
        "RIFF\x24\x04\0\0WAVEfmt \x10\0\0\0\1\0\1\0\x40\x1f\0\0\x80\x3e\0\0\2\0\x10\0data\0\4\0\0", 44);
    sound.append(1024, '\x55');
    std::string bitmap("BM\x76\0\0\0\0\0\0\0\x36\0\0\0\x28\0\0\0\4\0\0\0\4\0\0\0\1\0\x20\0\0\0\0\0\x40\0\0\0",
                       38);
    // 16 bytes complete the 54-byte header and 64 are 4 x 4 pixels of 4 bytes; 54 + 64 = 118 is
    // the 0x76 in the size field.
    bitmap.append(16 + 64, '\0');

    struct Reader {
        const char* name;
        std::string good;
        std::function<bool(const std::string&)> read;
    } readers[] = {
        {"PNG", *encodePng(noise(16, 16)),
         [](const std::string& file) { return bool(decodePicture(bytes(file))); }},
        {"JPEG", *encodeJpeg(noise(16, 16), 80),
         [](const std::string& file) { return bool(decodePicture(bytes(file))); }},
        {"BMP", bitmap, [](const std::string& file) { return bool(decodePicture(bytes(file))); }},
        {"KTX", ktx(ETC2_RGBA, 8, 8, 64, std::string(64, '\x33')),
         [](const std::string& file) { return bool(Texture::createCompressed(file)); }},
        {"sound", sound, [&](const std::string& file) { return bool(platform.sound->decode(bytes(file))); }},
        {"JSON", R"({"a":[1,-2.5e3,"\u00e9\n",{"b":null,"c":true}],"d":{}})",
         [](const std::string& file) { return bool(parseJson(file)); }},
        {"atlas",
         R"(<TextureAtlas><SubTexture name="a" x="1" y="2" width="8" height="9" frameX="-1" frameY="-1" frameWidth="12" frameHeight="12"/></TextureAtlas>)",
         [&](const std::string& file) { return bool(TextureAtlas::create(texture, file)); }},
        {"font",
         R"(<font><info face="a" size="20"/><common lineHeight="24" base="18"/><chars><char id="49" x="1" y="2" width="8" height="9" xoffset="1" yoffset="2" xadvance="9"/></chars><kernings><kerning first="49" second="49" amount="-1"/></kernings></font>)",
         [&](const std::string& file) { return bool(BitmapFont::create(texture, file)); }},
        {"particles",
         R"(<particleEmitterConfig><maxParticles value="500"/><particleLifeSpan value="1.5"/><startColor red="1" green="0.5" blue="0" alpha="1"/><gravity x="1" y="-20"/></particleEmitterConfig>)",
         [](const std::string& file) { return bool(ParticleSystem::Config::parse(file)); }},
        {"archive", zipped({{"a.json", std::string(300, 'x') + "{}"}, {"b/c.xml", "<a/>"}}),
         [](const std::string& file) { return bool(readZip(file)); }},
        {"figure",
         R"({"bones":[{"name":"a","x":10},{"name":"b","parent":"a","y":5}],"slots":[{"bone":"b","picture":"p"}],)"
         R"("pictures":[{"name":"p"}],"animations":[{"name":"go","length":1,)"
         R"("tracks":[{"bone":"b","turn":[[0,0],[0.5,90],[1,0]]}]}]})",
         [&](const std::string& file) {
             auto json = parseJson(file);
             auto data = json ? SkeletonData::readSkeleton(*json, "10 0 8 8 p", texture) : Error{json.error()};
             if (!data) return false;
             auto figure = make<Skeleton>(*data);
             if (!(*data)->animations.empty()) figure->play((*data)->animations[0].name, {});
             // Five steps of 0.3 make 1.5 seconds, past the sample animation's length of 1, so
             // damage that parsing lets through is met in playing too.
             for (int i = 0; i < 5; ++i) figure->advanceTime(0.3);
             return true;
         }},
    };
    // The rows draw from one generator in turn, so a new row changes the damage that later rows
    // get.
    Random random(5);
    for (const Reader& reader : readers) {
        EXPECT_TRUE(reader.read(reader.good)) << reader.name;
        // Starts with the empty file and tries at most 100 lengths: the sound's 1068 bytes are cut
        // in steps of 1 + 10 = 11.
        for (size_t size = 0; size < reader.good.size(); size += 1 + reader.good.size() / 100)
            reader.read(reader.good.substr(0, size));
        for (int i = 0; i < 200; ++i) {
            std::string bad = reader.good;
            // Replaces one to four bytes; i = 6 gives 1 + 6 % 4 = 3. A place may be drawn twice.
            for (int k = 1 + i % 4; k > 0; --k) bad[random.index(bad.size())] = char(random.range(0, 255));
            auto start = std::chrono::steady_clock::now();
            reader.read(bad);
            std::chrono::duration<double> took = std::chrono::steady_clock::now() - start;
            EXPECT_LT(took.count(), 2) << reader.name << ' ' << i;
        }
    }
}
