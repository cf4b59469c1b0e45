/*
 * Tests how assets and sounds are made from stored or served resources and when they end.
 * AssetsTest stores small pictures with their XML through setData() and asks Assets for textures,
 * atlases and fonts, which are created on demand, kept, and disposed by name. SoundTest serves
 * generated sound files and moves the engine's clock by hand. Each sound that ends adds a letter
 * to a string, so one comparison shows which sounds ended and in which order.
 */
#include "orvo/scene/Assets.h"
#include "orvo/engine/resource/LocalCacheManager.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/engine/sound/BaseSound.h"
#include "orvo/engine/sound/BaseSoundManager.h"
#include "orvo/engine/sound/SoundData.h"
#include "tests/orvo/RuntimeTest.h"

using namespace dunmire;

namespace {

class AssetsTest : public RuntimeTest {
protected:
    static Ref<Picture> picture(int width) {
        // Four rows of width pixels with four bytes each make width * 16 bytes, all 255, which is
        // opaque white.
        return make<Picture>(Bitmap{width, 4, std::vector<uint8_t>(size_t(width) * 16, 255)});
    }
    /// Stores an atlas with these regions, each 2 by 4 pixels.
    void atlas(const std::string& name, const std::vector<std::string>& regions) {
        std::string xml = "<TextureAtlas>";
        for (size_t i = 0; i < regions.size(); ++i)
            xml += fmt::format("<SubTexture name='{}' x='{}' y='0' width='2' height='4'/>", regions[i], i * 2);
        // The regions lie side by side, two pixels each, so the picture is exactly as wide as they
        // are together.
        resources().setData(name, Value::object({{"bitmapData", picture(int(regions.size()) * 2)},
                                                 {"xml", *Xml::parse(xml + "</TextureAtlas>")}}));
    }
    // Stores a font with a single character, "A". It differs from an atlas by the key "fnt" in
    // place of "xml".
    void font(const std::string& name) {
        auto xml =
            Xml::parse("<font><info face='f' size='4'/><common lineHeight='4' base='4'/><chars>"
                       "<char id='65' x='0' y='0' width='2' height='4' xoffset='0' yoffset='0' xadvance='2'/>"
                       "</chars></font>");
        resources().setData(name, Value::object({{"bitmapData", picture(2)}, {"fnt", *xml}}));
    }
};

}

TEST_F(AssetsTest, CreatesEachTextureOnce) {
    // This lookup comes before the atlas is stored. The miss must not be remembered, or the
    // lookups below would fail too.
    EXPECT_FALSE(Assets::getTexture("atlas::b"));
    atlas("atlas", {"b1", "a", "B2"});
    atlas("lobbyatlas", {"x"});
    Ref<Texture> region = Assets::getTexture("atlas::b1");
    ASSERT_TRUE(region);
    EXPECT_EQ(region->width(), 2);
    EXPECT_EQ(Assets::getTexture("atlas::b1"), region);
    EXPECT_FALSE(Assets::hasTexture("atlas::missing"));
    EXPECT_FALSE(Assets::getBitmapFont("atlas")) << "a resource that is used as an atlas is no font";
    font("font");
    EXPECT_TRUE(Assets::getBitmapFont("font"));
    EXPECT_FALSE(Assets::getTextureAtlas("font"));
    resources().setData("single", picture(6));
    // A name that already has a texture can't be given another one.
    EXPECT_THROW(Assets::push("atlas::b1", region), std::runtime_error);

    using Names = std::vector<std::string>;
    // The names are sorted without regard to case, as "b1" comes before "B2", but the prefix is
    // compared with regard to it: "atlas::b" doesn't find "B2".
    EXPECT_EQ(Assets::getTextureNames("atlas::"), (Names{"atlas::a", "atlas::b1", "atlas::B2"}));
    EXPECT_EQ(Assets::getTextureNames("atlas::b"), Names{"atlas::b1"});
    EXPECT_EQ(Assets::getTextureNames("s"), Names{"single"});
    // A prefix without "::" is also compared with the bare names of regions, so "x" finds the one
    // in "lobbyatlas". A prefix that is a JSON list adds up its entries: "atlas::b" and "x" give 1
    // + 1 = 2. A broken list finds nothing.
    const std::pair<const char*, size_t> counts[] = {
        {"atlas::", 3}, {"a", 1}, {"si", 1}, {"", 6}, {R"(["atlas::b","x"])", 2}, {"none::", 0}, {"[bad", 0}};
    for (auto [prefix, count] : counts) EXPECT_EQ(Assets::getAllTextures(prefix).size(), count) << prefix;

    Ref<Texture> whole = Assets::getTexture("atlas");
    EXPECT_EQ(whole->width(), 6);
    Ref<Texture> other = Assets::getTexture("lobbyatlas::x");
    Assets::disposeTextureAtlas("atlas");
    EXPECT_TRUE(region->disposed()) << "a disposed texture shows nothing";
    EXPECT_FALSE(whole->disposed()) << "the name without region is another texture";
    EXPECT_FALSE(other->disposed()) << "disposing a region must not dispose its atlas";
    // The resource is still stored after its atlas was disposed, so the region is created anew.
    EXPECT_TRUE(Assets::getTexture("atlas::b1"));
    Assets::dispose("atlas");
    EXPECT_TRUE(whole->disposed());
}

TEST_F(AssetsTest, AnInvalidAtlasIsLoggedOnce) {
    // The region reaches from x 1 to 3, but the picture is only 2 wide.
    resources().setData(
        "atlas", Value::object({{"bitmapData", picture(2)},
                                {"xml", *Xml::parse("<TextureAtlas><SubTexture name='a' x='1' y='0' width='2' "
                                                    "height='4'/></TextureAtlas>")}}));
    // Reading the log also empties it, so the comparison below sees only what the two lookups
    // write. Both fail, yet each message may appear once.
    log();
    EXPECT_FALSE(Assets::getTexture("atlas::a"));
    EXPECT_FALSE(Assets::getTexture("atlas::a"));
    EXPECT_EQ(log(),
              (std::vector<std::string>{"[Error] atlas: atlas: the region \"a\" lies outside the picture",
                                        "[Error] missing texture: atlas::a"}));
}

TEST_F(AssetsTest, ResetRemovesTexturesResourcesAndUIs) {
    atlas("atlas", {"a"});
    Ref<Texture> region = Assets::getTexture("atlas::a");
    ORVO::reset();
    // The texture is disposed even though the test still holds a reference to it.
    EXPECT_TRUE(region->disposed());
    EXPECT_EQ(resources().getDataNames(), std::vector<std::string>{"null"});
    EXPECT_EQ(ORVO::locale(), "en");
    EXPECT_TRUE(ORVO::hasClass("scene.display.Sprite"));
    EXPECT_FALSE(ORVO::hasClass("scene.display.sprite"));
    EXPECT_THROW(ORVO::getClass("scene.display.sprite"), std::runtime_error);
}

namespace {

class SoundTest : public RuntimeTest {
protected:
    void SetUp() override {
        RuntimeTest::SetUp();
        serve("short.mp3", wave(1));
        serve("long.mp3", wave(10));
    }
    /// A sound file with some seconds of silence; decoders look at the content, not at the file name.
    static std::string wave(uint32_t seconds) {
        // One byte per sample and one channel make 8000 bytes a second. The header's first size
        // counts what follows it, 36 bytes of header and the samples.
        const uint32_t rate = 8000, size = seconds * rate;
        // Writes a number with its lowest byte first, as the format asks: 8000 is 0x1F40 and
        // becomes 40 1F 00 00.
        auto number = [](uint32_t value, int bytes) {
            std::string text;
            for (; bytes > 0; --bytes, value >>= 8) text += char(value & 0xFF);
            return text;
        };
        return "RIFF" + number(36 + size, 4) + "WAVEfmt " + number(16, 4) + number(1, 2) + number(1, 2) +
               number(rate, 4) + number(rate, 4) + number(1, 2) + number(8, 2) + "data" + number(size, 4) +
               std::string(size, char(128));
    }
    Ref<BaseSound> sound(const std::string& file, bool loop = false) {
        auto made = make<BaseSound>("t", file, loop);
        // Adds the first letter of the file, "s" for the short sound and "l" for the long one,
        // whether it ran out or was stopped.
        made->listen("soundComplete", [this, file](Event&) { ended += file.substr(0, 1); });
        return made;
    }
    BaseSoundManager player;
    std::string ended;
};

}

TEST_F(SoundTest, ATrackPlaysOneSoundAtATime) {
    auto first = sound("long.mp3"), second = sound("short.mp3");
    player.play(first, {.volume = 0.5, .track = "bg"});
    // The player starts with a volume of 0.8, and a sound gets the product of both: 0.5 * 0.8 =
    // 0.4. Changing the player's volume reaches sounds that already play.
    EXPECT_DOUBLE_EQ(first->volume(), 0.4);
    player.setVolume(1);
    EXPECT_DOUBLE_EQ(first->volume(), 0.5);
    engine.advance(0.5);
    player.play(second, {.track = "bg"});
    EXPECT_EQ(ended, "l");
    EXPECT_EQ(player.getSound("bg"), second.get());
    engine.advance(0.5);
    // Starting the sound again ends its first run on "bg", which gives one "s". From 0.8 it has
    // 0.2 seconds left, so the next 0.4 seconds bring the second.
    player.play(second, {.startTime = 0.8, .track = "other"});
    EXPECT_EQ(player.getSound("bg"), nullptr) << "a sound plays on one track only";
    EXPECT_EQ(player.getSound("other"), second.get());
    engine.advance(0.4);
    EXPECT_EQ(ended, "lss");
    EXPECT_EQ(player.getSound("other"), nullptr);
}

TEST_F(SoundTest, MutingSilencesSoundsAndIgnoresNewOnes) {
    auto loop = sound("short.mp3", true), late = sound("long.mp3");
    player.play(loop, {.track = "bg"});
    engine.advance(3.5);
    player.setMute(true);
    EXPECT_EQ(loop->volume(), 0);
    player.play(late, {.track = "x"});
    engine.advance(2);
    player.setMute(false);
    EXPECT_DOUBLE_EQ(loop->volume(), 0.8);
    EXPECT_TRUE(loop->isPlaying());
    EXPECT_FALSE(late->isPlaying());
    player.stopAll();
    // The loop has gone round several times by now, but only stopAll() makes it dispatch its end.
    // The sound that was refused adds nothing.
    EXPECT_EQ(ended, "s");
}

TEST_F(SoundTest, StartsWhenLoadedAndResumesWherePaused) {
    auto asked = sound("short.mp3"), stopped = sound("long.mp3"), missing = sound("none.mp3");
    // None of the files is loaded yet. The wish to play is kept until then, along with the start
    // time, and stop() takes it back.
    asked->play(0.5);
    stopped->play();
    stopped->stop();
    missing->play();
    engine.advance(0.2);
    EXPECT_TRUE(asked->isPlaying());
    engine.advance(0.5);
    EXPECT_EQ(ended, "s") << "the sound started in the middle; a stop before its start dispatches nothing";
    EXPECT_EQ(log("Debug] sound").size(), 1u);

    // With a cache in place, the damaged file could be stored and found again on every later load.
    resources().cacheManager = make<LocalCacheManager>(*platform.files);
    serve("damaged.mp3", "garbage");
    auto damaged = sound("damaged.mp3");
    engine.advance(0.2);
    EXPECT_EQ(log("Debug] sound").size(), 1u);
    EXPECT_FALSE(resources().cacheManager->hasResource("http://cdn/damaged.mp3"))
        << "the damaged file must be removed from the cache";
    resources().cacheManager = nullptr;

    player.play(stopped, {.track = "a"});
    engine.advance(7);
    player.pause("a");
    engine.advance(7);
    EXPECT_EQ(player.getSound("a"), stopped.get());
    // Seven of ten seconds are played and the pause doesn't count, so 3 are left: 2.8 are not
    // enough, another 0.4 are.
    player.resume(stopped, 1, "a");
    engine.advance(2.8);
    EXPECT_EQ(ended, "s");
    engine.advance(0.4);
    EXPECT_EQ(ended, "sl");

    // The span below only views these bytes, so they need a variable that lives on.
    const std::string file = wave(1);
    auto free = sound("short.mp3");
    engine.advance(0.1);
    player.play(free, {});
    player.stopAll();
    EXPECT_TRUE(free->isPlaying()) << "playFree() can't be stopped";

    // the device has a limited number of channels, so free ones tell how many copies sound
    auto copies = [&](int frames) {
        // The sound lasts one second, so copies from an earlier call have ended after this wait.
        engine.advance(1.1);
        for (int i = 0; i < frames; ++i) {
            for (int k = 0; k < 15; ++k) player.play(free, {});
            engine.advance(1.0 / 60);
        }
        std::vector<Ref<SoundChannel>> others;
        auto quiet = platform.sound->decode(std::as_bytes(std::span(file)));
        while (auto channel = platform.sound->play(**quiet, {})) others.push_back(channel);
        for (auto& channel : others) channel->stop();
        // The loop above took every free channel of the 64; those it didn't get are the copies.
        // Over 16 frames of 16.7 milliseconds a copy can start in frames 0, 4, 8 and 12, which
        // makes 4.
        return 64 - int(others.size());
    };
    EXPECT_EQ(copies(1), 1);
    EXPECT_EQ(copies(16), 4) << "one in 60 milliseconds";
    // A volume of 0 in the data counts as not given and becomes 1.
    EXPECT_EQ(SoundData(Value::object({{"volume", 0}})).volume(), 1);
}
