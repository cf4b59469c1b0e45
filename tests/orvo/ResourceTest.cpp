/*
 * Tests loading from the request to the stored data: parsing by file type, the queue, bundles, the
 * disk cache and the plain data store. Most tests put content on a fake server, start a load,
 * attach a witness that writes down the loader's events, and let the frames run until the work is
 * done. The event text and the data stored under the name are then compared. Setting http.hold
 * keeps answers back, so that a test can look at loads while they are under way.
 */
#include "base/Json.h"
#include "orvo/engine/resource/LocalCacheManager.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/engine/resource/loader/BundleResourceLoader.h"
#include "orvo/utils/getFilenameExtension.h"
#include "tests/orvo/RuntimeTest.h"
#include "tests/support/ktx.h"
#include "tests/support/zip.h"

#include <filesystem>
#include <thread>

using namespace dunmire;

namespace {

/// Logs a loader's events.
struct Witness : Object {
    // Event types in order, each followed by a space, which is why the expected strings end with
    // one.
    std::string heard;
    // Attaching after load() misses nothing, because a loader doesn't open before the next turn.
    void watch(const Ref<ResourceLoader>& loader) {
        for (const char* type : {"open", "bundle", "complete", "error", "unload", "clear"})
            loader->on(type, this, &Witness::hear);
    }
    void hear(Event& event) { heard += event.type() + " "; }
};

std::string jsonOf(const Value& value) { return toJson(value); }

class ResourceTest : public RuntimeTest {
protected:
    /// Loads a file and returns what is stored; the events are in `witness`.
    Value loaded(const std::string& path, const std::string& content) {
        // The name is the same for every file, so a test that loads several clears "it" in
        // between; otherwise an old value could pass for a new one.
        serve(path, content);
        witness.heard.clear();
        witness.watch(resources().load("it", path));
        settle();
        return resources().getData("it");
    }
    std::string picture(int width = 2, int height = 2) {
        // Four bytes for each pixel, all 200, so the default 2 x 2 picture is made from 16 bytes.
        return *encodePng({width, height, std::vector<uint8_t>(size_t(width * height * 4), 200)});
    }
    Witness witness;
};

}

// Takes the text after the last point, skips leading characters that don't belong to a word and
// stops at the next such character. A point in a query or folder counts too: "bg.jpg?v=1.2" and
// "data/r1.2/table" both give "2". Upper case is kept.
TEST(FilenameExtension, IsTheFirstWordAfterTheLastPoint) {
    const std::pair<const char*, const char*> cases[] = {{"main.bundle?t=123", "bundle"},
                                                         {"bg.jpg?v=1", "jpg"},
                                                         {"bg.jpg?v=1.2", "2"},
                                                         {"data/r1.2/table", "2"},
                                                         {"readme", ""},
                                                         {"IMG.PNG", "PNG"},
                                                         {"a.-png", "png"},
                                                         {"end.", ""}};
    for (auto [name, extension] : cases) EXPECT_EQ(getFilenameExtension(name), extension) << name;
}

// The first row holds names, the second types, and the first column's raw text becomes the key:
// "0x10" stays the key while its int is 16. Ints are cut and wrap at 32 bits, so 3000000000
// becomes 3000000000 - 4294967296 = -1294967296. An empty number is 0, a missing or unreadable one
// is null, and the boolean "false" is true because it is a non-empty text. Columns of unknown type
// are left out, and the last of two equal ids wins. A table with the columns key and value maps
// keys straight to values.
TEST_F(ResourceTest, ReadsTables) {
    const struct {
        const char *file, *content, *stored;
    } cases[] = {
        {"t.csv", "id,name,rate,on,extra\nint,string,number,boolean,json\n7,Joe,2.5,false,[1]",
         R"({"7":{"id":7,"name":"Joe","rate":2.5,"on":true,"extra":[1]}})"},
        {"t.csv", "id,rate,x\nint,number,float\n0x10,,1\n2.9,a,1\n3000000000,1,1\n\n5",
         R"({"0x10":{"id":16,"rate":0},"2.9":{"id":2,"rate":null},"3000000000":{"id":-1294967296,"rate":1},"5":{"id":5,"rate":null}})"},
        // a carriage return becomes part of the last column's name and type, so that the type is unknown
        {"t.csv", "id,name\r\nstring,string\r\na,b\r\n\r\n", R"({"a":{"id":"a"},"\r":{"id":"\r"}})"},
        {"t.csv", "id,n\nstring,int\na,1\na,2", R"({"a":{"id":"a","n":2}})"},
        {"t.tsv", "key\tvalue\nstring\tint\na\t12\nb", R"({"a":12,"b":0})"},
        {"t.tsv", "key\tvalue\nstring\tString\na\t12", R"({"a":null})"},
        {"t.tsv", "id\tn\ts\nstring\tint\tstring\na\t1,5\tx y", R"({"a":{"id":"a","n":0,"s":"x y"}})"},
        {"t.json", "\xEF\xBB\xBF{\"a\":[1,2]}", R"({"a":[1,2]})"},
        {"t.json", std::string_view("\xFF\xFE[\0\"\0\xE9\0\"\0]\0", 12).data(), nullptr},
    };
    for (const auto& [file, content, stored] : cases) {
        // A const char* would end at the first zero byte of the UTF-16 text, so that case is
        // loaded below from a string with an explicit length.
        if (!stored) continue;
        EXPECT_EQ(jsonOf(loaded(file, content)), stored) << content;
        resources().setData("it", {});
    }
    // Two bytes of byte order mark and five characters of two bytes make 12; the result is stored
    // as UTF-8.
    EXPECT_EQ(jsonOf(loaded("t.json", std::string("\xFF\xFE[\0\"\0\xE9\0\"\0]\0", 12))), "[\"\xC3\xA9\"]");
    // The elements are stored under their id attributes.
    const Value byId =
        loaded("t.xml", "<?xml version='1.0'?><r><!-- no --><a id='x' n='1'/><b id='y'>text</b></r>");
    ASSERT_TRUE(byId["x"].handle<Xml>() && byId["y"].handle<Xml>());
    EXPECT_EQ(byId["x"].handle<Xml>()->attribute("n"), "1");
    EXPECT_EQ(byId["y"].handle<Xml>()->text(), "text");
}

TEST_F(ResourceTest, DamagedFilesFailAndStoreNothing) {
    // With a cache in place the test can also see that a damaged download isn't kept on disk.
    runtime.resourceManager->cacheManager = make<LocalCacheManager>(*platform.files);
    std::string manyColumns;
    // A small file whose three data rows would each need 100,000 columns.
    for (int i = 0; i < 100000; ++i) manyColumns += "c,";
    // 90 bytes keep the PNG signature and header, 33 bytes together, but not the whole picture, so
    // checking the header alone wouldn't notice the damage.
    const std::string cutPicture = picture(64, 64).substr(0, 90);
    std::string flipped = zipped({{"a.xml", std::string(500, 'x')}});
    // Changes a single bit inside the archive, which leaves its length as it was.
    flipped[flipped.size() / 3] ^= 1;
    // Cells are split at commas even inside JSON, so the cell for {"a":1,"b":2} holds {"a":1 and
    // fails the whole table. A missing json cell fails it as well. The bundle with a count of
    // 2000000000 has to be refused instead of being expanded into that many entries.
    const std::pair<const char*, std::string> cases[] = {
        {"a.json", "{\"a\":"},
        {"a.json", ""},
        {"a.json", std::string(5000, '[')},
        {"a.csv", "id,j\nstring,json\nx,{\"a\":1,\"b\":2}"},
        {"a.csv", "id,j\nstring,json\nx"},
        {"a.csv", manyColumns + "\n" + manyColumns + "\n1\n2\n3"},
        {"a.xml", "<a><b></a>"},
        {"a.xml", "garbage"},
        {"a.png", "garbage"},
        {"a.png", cutPicture},
        {"a.ctex", "garbage"},
        {"a.ta", "garbage"},
        {"a.ta", ""},
        {"a.ta", zipped({{"a.ctex", "garbage"}})},
        {"a.ta", flipped},
        {"a.ta", zipped({{"a.png", cutPicture}, {"a.xml", "<TextureAtlas/>"}})},
        {"a.ta", zipped({{"a.json", "{"}})},
        {"a.movie", "some.foreign.package"},
        {"a.bundle", "[1]"},
        {"a.bundle", R"({"a":7})"},
        {"a.bundle", R"({"a":{"path":"x","count":2000000000,"type":".png"}})"},
    };
    for (const auto& [file, content] : cases) {
        EXPECT_TRUE(loaded(file, content).isNone()) << file << " " << content.substr(0, 50);
        // A failed load reports "error" in place of "complete", and "clear" still follows.
        EXPECT_EQ(witness.heard, "open error clear ") << file << " " << content.substr(0, 50);
        EXPECT_FALSE(resources().cacheManager->hasResource("http://cdn/" + std::string(file)))
            << content.substr(0, 50);
        EXPECT_FALSE(log("Error").empty());
    }
}

TEST_F(ResourceTest, StoresArchivesAsObjects) {
    // Members get fixed names that depend on the file names, not the file names themselves. A
    // _tex.json atlas is turned into XML, "basket.xml", with "ske" inside its name, is stored as
    // ske, and "X.PNG" is ignored because of its upper case. Of two XML files the first is kept,
    // and a ctex takes precedence over a png.
    const struct {
        std::vector<std::pair<std::string, std::string>> files;
        std::string members;
    } cases[] = {
        {{{"x_ske.json", "{\"s\":1}"},
          {"x_tex.json", R"({"SubTexture":[{"name":"a'&<b>","x":1,"y":0,"width":1,"height":2,"frameX":9}]})"},
          {"x.png", picture()}},
         "ske xml bitmapData "},
        {{{"x.json", "{}"}, {"x.atlas", "x.png"}, {"x.png", picture()}}, "json atlas bitmapData "},
        {{{"x.fnt", "<font/>"}, {"x.png", picture()}}, "fnt bitmapData "},
        {{{"basket.xml", "<a/>"}, {"X.PNG", "ignored"}, {"read.me", "ignored"}}, "ske "},
        {{{"1.xml", "<first/>"},
          {"2.xml", "<second/>"},
          {"x.ctex", ktx(ETC2_RGB, 4, 4, 8, std::string(8, 'x'))},
          {"x.png", picture()}},
         "xml ctex "},
    };
    for (const auto& [files, members] : cases) {
        const Value record = loaded("x.ta", zipped(files));
        std::string found;
        for (const auto& [name, value] : record.entries()) found += name + " ";
        EXPECT_EQ(found, members);
        if (members.starts_with("ske xml")) {
            auto atlas = record["xml"].handle<Xml>();
            ASSERT_TRUE(atlas);
            // The name holds characters that have a meaning in XML, so it survives the conversion
            // from JSON only if they are escaped.
            EXPECT_EQ(atlas->child("SubTexture")->attribute("name"), "a'&<b>");
            EXPECT_EQ(record["bitmapData"].handle<Picture>()->width(), 2);
        }
        if (members.starts_with("xml")) EXPECT_EQ(record["xml"].handle<Xml>()->name(), "first");
        resources().setData("it", {});
    }
}

TEST_F(ResourceTest, ThreeLoadsRunAtOnceInTheOrderOfTheRequests) {
    http.hold = true;
    Witness loads[5];
    for (int i = 0; i < 5; ++i) {
        const std::string file = "f" + std::to_string(i) + ".json";
        serve(file, "{\"a\":1}");
        // The fourth request unloads f0 while f0 itself is still ahead of it in the queue.
        loads[i].watch(i == 3 ? resources().unload("f0") : resources().load("f" + std::to_string(i), file));
    }
    EXPECT_EQ(loads[0].heard, "") << "nothing may start within load()";
    turn();
    // Three slots are taken by f0, f1 and f2; the unload and f4 wait for one to become free.
    EXPECT_EQ(http.requests.size(), 3u);
    EXPECT_EQ(loads[3].heard, "") << "an unload waits in the same queue";
    http.hold = false;
    settle();
    EXPECT_EQ(loads[0].heard, "open complete clear ");
    EXPECT_EQ(loads[3].heard, "open clear ");
    EXPECT_EQ(loads[4].heard, "open complete clear ");
    // The load of f0 completes first and the unload then removes its data, which shows that the
    // order of the requests was kept.
    EXPECT_FALSE(resources().hasData("f0"));
    EXPECT_TRUE(resources().hasData("f4"));
}

TEST_F(ResourceTest, UnloadCancelsTheLoadOfItsName) {
    http.hold = true;
    serve("a.json", "{\"a\":1}");
    witness.watch(resources().load("a", "a.json"));
    // The request has to be under way before the unload, so that a running load is cancelled and
    // not a waiting one.
    turn();
    resources().unload("a", true);
    turn(2);
    // A cancelled load ends with "clear", without "complete" or "error". Its answer arrives later
    // and must not be stored.
    EXPECT_EQ(witness.heard, "open clear ");
    http.hold = false;
    settle();
    EXPECT_FALSE(resources().hasData("a"));
    // Unloading with true also forgets the address.
    EXPECT_FALSE(resources().hasResourceUrl("a"));
}

TEST_F(ResourceTest, ClearDropsWaitingLoadsAndKeepsRunningOnes) {
    http.hold = true;
    Witness running, waiting;
    for (const char* name : {"a", "b", "c", "d"}) serve(std::string(name) + ".json", "[1]");
    running.watch(resources().load("a", "a.json"));
    resources().load("b", "b.json");
    resources().load("c", "c.json");
    turn();
    waiting.watch(resources().load("d", "d.json"));
    resources().clear();
    // The waiting load never opened, so "clear" is its one event, and it comes within clear()
    // itself.
    EXPECT_EQ(waiting.heard, "clear ");
    // The dropped name can be requested again at once, but has to wait for a slot like a new
    // request.
    resources().load("d", "d.json");
    turn(2);
    EXPECT_TRUE(resources().isBusy());
    EXPECT_EQ(http.requests.size(), 3u) << "the three running loads keep their slots";
    http.hold = false;
    settle();
    EXPECT_EQ(running.heard, "open complete clear ");
    EXPECT_TRUE(resources().hasData("a") && resources().hasData("d"));
}

TEST_F(ResourceTest, ABundleWithDroppedEntriesDoesNotComplete) {
    serve("outer.bundle", R"({"inner":"inner.bundle"})");
    serve("inner.bundle", R"({"a":"a.json","b":"b.json","c":"c.json","d":"d.json"})");
    witness.watch(resources().load("outer", "outer.bundle"));
    // The json requests stay unanswered. With four entries and three slots, at least one entry of
    // the inner bundle is still waiting when clear() drops it.
    http.server = [](const HttpRequest& request, int) -> std::optional<HttpAnswer> {
        if (request.url.ends_with(".json")) return {};
        return HttpAnswer{};
    };
    turn(10);
    // A bundle's own data is stored before its entries have arrived.
    ASSERT_TRUE(resources().hasData("inner"));
    resources().clear();
    // The outer bundle has lost entries further down, so it must end without "complete".
    EXPECT_EQ(witness.heard, "open bundle clear ");
    // Lets the loads that are still running finish before the fixture goes away.
    http.server = nullptr;
    settle();
}

TEST_F(ResourceTest, FailuresOutsideBundlesAreReported) {
    std::string failed;
    resources().onFailed = [&](const std::string& url) { failed += url + " "; };
    resources().load("a", "a.json");
    // The flag can be set after load() because nothing fails before the next turn.
    resources().load("b", "b.json")->throwErrorOnFailed = false;
    serve("c.bundle", R"({"in":"in.json"})");
    resources().load("c", "c.bundle");
    settle();
    // b is silenced by its flag. The failed entry in.json isn't reported itself; the bundle that
    // needed it is.
    EXPECT_EQ(failed, "http://cdn/a.json http://cdn/c.bundle ");
}

TEST_F(ResourceTest, ABundleLoadsItsEntries) {
    // "bg" picks its address by locale, and since bg.json isn't served a wrong choice would fail
    // the bundle. "glow" stands for 12 files, with names from glow00 to glow11 and numbers padded
    // to two digits. "m" has the bundle's own name and isn't loaded again.
    serve("m.bundle", R"({"logo":"logo.json","bg":{"en":"bg_en.json","default":"bg.json"},)"
                      R"("glow":{"path":"fx/glow_","count":12,"type":".json"},"m":"other.json"})");
    for (const char* name : {"dir/logo", "dir/bg_en"}) serve(std::string(name) + ".json", "[1]");
    for (int i = 0; i < 12; ++i) serve(fmt::format("dir/fx/glow_{:02}.json", i), "[1]");
    Ref<ResourceLoader> loader = resources().load("m", "m.bundle?t=1");
    http.files["http://cdn/m.bundle?t=1"] = http.files["http://cdn/m.bundle"];
    auto& bundle = static_cast<BundleResourceLoader&>(*loader);
    // Goes in front of the entries' addresses but not of the bundle's own, which is served outside
    // "dir/".
    bundle.host = "dir/";
    witness.watch(loader);
    int requests = 0;
    double lastLoaded = 0, total = 0;
    auto id = loader->listen("bundle", [&](Event&) { requests = bundle.requestCount(); });
    loader->listen("progress", [&](Event& event) {
        auto& progress = static_cast<ProgressEvent&>(event);
        EXPECT_GE(progress.loaded, lastLoaded);
        lastLoaded = progress.loaded;
        total = progress.total;
    });
    (void)id;
    settle();
    EXPECT_EQ(witness.heard, "open bundle complete clear ");
    // One for the bundle, one each for logo and bg, and 12 for glow: 1 + 2 + 12 = 15.
    EXPECT_EQ(requests, 15) << "a bundle that contains itself is loaded once";
    // The last progress event still stands at 14 of 15, so "complete" marks the end of a load, not
    // loaded reaching total.
    EXPECT_DOUBLE_EQ(lastLoaded, 14);
    EXPECT_DOUBLE_EQ(total, 15);
    EXPECT_TRUE(resources().hasData("glow00") && resources().hasData("glow11") && resources().hasData("bg"));
    // Counts the entries as written in the file: the 12 glow files are one of the four.
    EXPECT_EQ(resources().getData("m").size(), 4u);

    // Unloading a bundle takes the data of its entries along.
    resources().unload("m");
    settle();
    for (const char* name : {"m", "logo", "bg", "glow00", "glow11"})
        EXPECT_FALSE(resources().hasData(name)) << name;
}

TEST_F(ResourceTest, BundlesThatContainThemselvesEnd) {
    // The entry differs from its bundle in name and query, but is still recognised as the same
    // file and skipped, so no "bundle" event comes.
    serve("self.bundle", R"({"me":"self.bundle?v=2"})");
    witness.watch(resources().load("self", "self.bundle"));
    settle();
    EXPECT_EQ(witness.heard, "open complete clear ");
    witness.heard.clear();
    serve("a.bundle", R"({"b":"b.bundle"})");
    serve("b.bundle", R"({"a":"a.bundle"})");
    witness.watch(resources().load("a", "a.bundle"));
    settle();
    // Two bundles that contain each other would wait for one another forever; the load fails
    // instead.
    EXPECT_EQ(witness.heard, "open bundle error clear ");
}

TEST_F(ResourceTest, DownloadsAreCached) {
    resources().cacheManager = make<LocalCacheManager>(*platform.files);
    EXPECT_EQ(jsonOf(loaded("a.json", "[1]")), "[1]");
    const std::string copy = *resources().cacheManager->getResourcePath("http://cdn/a.json");
    // Cache and server now hold different content, so the address of the last request shows which
    // one was asked.
    http.files[copy] = "[2]";
    loaded("a.json", "[3]");
    EXPECT_EQ(http.requests.back().url, copy);
    EXPECT_EQ(log("Debug] loaded").back(), "[Debug] loaded url = " + copy + " (from cache)");

    // a damaged or unreadable copy is replaced within the same load
    for (const bool isReadable : {true, false}) {
        resources().setData("it", {});
        http.files[copy] = "{";
        // The cache still lists the copy, but reading it fails.
        if (!isReadable) http.files.erase(copy);
        EXPECT_EQ(jsonOf(loaded("a.json", "[4]")), "[4]");
        // The second attempt stays hidden from listeners: there is no "error" and no second
        // "open".
        EXPECT_EQ(witness.heard, "open complete clear ");
        EXPECT_TRUE(resources().cacheManager->hasResource("http://cdn/a.json"));
    }
}

TEST_F(ResourceTest, OldContentIsRemovedFromTheCacheAfterSomeDays) {
    Files& files = *platform.files;
    const auto cache = make<LocalCacheManager>(files, files.cache());
    // Sets a file's time of change five days back, so that the test needn't wait for it to grow
    // old.
    const auto age = [](const std::string& path) {
        std::filesystem::last_write_time(path, std::filesystem::file_time_type::clock::now() -
                                                   std::chrono::hours(24 * 5));
    };
    for (const char* name : {"https://cdn/new/a.png", "https://cdn/new/a.bundle?t=1", "https://cdn/old/a.png",
                             "https://cdn/old/\xFF\xFF\xFF/deep/a.png", "https://cdn/old/used.png"}) {
        ASSERT_TRUE(cache->writeResource(name, "x"));
        // The path is asked for before the file is aged, since asking counts as use. The file
        // system needs it without its five-character prefix.
        age(cache->getResourcePath(name)->substr(5));
    }
    // Stands for the remains of an unfinished write, which have to go as well.
    const std::string part = files.cache() + "/resource/.1-1.part";
    ASSERT_TRUE(files.write(part, "x"));
    age(part);
    cache->writeResource("https://cdn/old/fresh.png", "x");
    // Looking up the path is enough to keep this old file.
    cache->getResourcePath("https://cdn/old/used.png");
    // Old files below the given address stay, except the bundle with a query; elsewhere just the
    // fresh and the used file remain.
    cache->removeOldEditions("https://cdn/new/", {});
    // The removal runs in the background. Waits up to 1000 x 5 ms for the part file to go, and
    // then a little longer for the rest.
    for (int i = 0; i < 1000 && files.exists(part); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    const std::pair<const char*, bool> cases[] = {
        {"https://cdn/new/a.png", true},     {"https://cdn/new/a.bundle?t=1", false},
        {"https://cdn/old/a.png", false},    {"https://cdn/old/\xFF\xFF\xFF/deep/a.png", false},
        {"https://cdn/old/fresh.png", true}, {"https://cdn/old/used.png", true}};
    for (const auto& [name, stays] : cases) EXPECT_EQ(cache->hasResource(name), stays) << name;
    EXPECT_FALSE(files.exists(part));
}

TEST_F(ResourceTest, StoresDataAndAddresses) {
    ResourceManager& store = resources();
    store.setData("t", Value::object({{"zero", 0}, {"row", 5}}));
    EXPECT_EQ(store.getDataRow("t", "row"), Value(5));
    // Drops earlier messages, so that the comparison below sees one warning alone.
    log();
    // A row holding 0 reads as missing and logs a warning, although hasDataRow() finds it. Callers
    // that need to tell 0 from nothing must ask hasDataRow().
    EXPECT_TRUE(store.getDataRow("t", "zero").isNone());
    EXPECT_TRUE(store.hasDataRow("t", "zero"));
    EXPECT_EQ(log(), std::vector<std::string>{"[warning] no data: t::zero"});
    store.setData("t", 0);
    EXPECT_FALSE(store.hasData("t"));

    // The full locale is tried first, then its part before the underscore, then "default". An
    // empty address counts as missing, so "en" falls back to "b". It doesn't work the other way
    // round: "fr" never takes "fr_ca".
    const struct {
        const char *locale, *entry, *url;
    } cases[] = {{"zh_tw", R"({"zh":"a","default":"b"})", "a"},
                 {"zh_tw", R"({"zh_tw":"c","zh":"a"})", "c"},
                 {"en", R"({"en":"","default":"b"})", "b"},
                 {"fr", R"({"fr_ca":"a"})", ""},
                 {"fr", R"("plain")", "plain"},
                 {"fr", "null", ""}};
    for (const auto& [locale, entry, url] : cases) {
        runtime.locale = locale;
        EXPECT_EQ(ResourceManager::parseUrl(*parseJson(entry)), url) << locale << entry;
    }
    store.load("same", "first.json");
    store.load("same", "second.json");
    // The first address of a name stays when the name is requested again.
    EXPECT_EQ(store.getResourceUrl("same"), "first.json");
    // "t" is absent because it was set to 0, and "same" because no turn has run since its load was
    // requested.
    EXPECT_EQ(store.getDataNames(), (std::vector<std::string>{"__resource", "null"}));
}
