#include "ExternalAPI.h"
#include "Qel.h"
#include "datas/UserData.h"
#include "playthrough/Player.h"
#include "scene/Texture.h"
#include "tests/playthrough/Folder.h"

#include <fstream>
#include <iterator>

namespace dunmire {

/// The player shares a new level. The picture for friends must arrive at the image service.
TEST(Share, UploadsAPicture) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path, .level = 0, .window = true});
    player.signIn();
    player.open("standIn share completed");
    Qel::userData().setExp(40000); // enough experience for a new level
    player.play(8);
    player.tap("shareButton");
    std::vector<Bitmap> pictures;
    for (const auto& file : std::filesystem::directory_iterator(folder.path + "/server/images")) {
        std::ifstream in(file.path(), std::ios::binary);
        const std::string bytes(std::istreambuf_iterator<char>(in), {});
        auto picture = decodePicture(std::as_bytes(std::span(bytes)));
        ASSERT_TRUE(picture) << picture.error();
        pictures.push_back(*std::move(picture));
    }
    ASSERT_EQ(pictures.size(), 1u);
    EXPECT_EQ(pictures[0].width, 1200);
    // samples of the golden frame around the small picture, and of the green strip below it
    auto pixel = [&](int x, int y) { return &pictures[0].pixels[size_t(y * 1200 + x) * 4]; };
    EXPECT_GT(pixel(178, 300)[0], 150);
    EXPECT_LT(pixel(178, 300)[2], 120);
    EXPECT_GT(pixel(300, 568)[1], pixel(300, 568)[0]);
}

/// A picture takes its time to reach the image service. The device's window for sharing must not open when the
/// player does something else by then.
TEST(Share, OpensItsWindowOnlyWhereThePlayerExpectsIt) {
    Folder folder;
    Player player({.pack = "build/check/content", .data = folder.path});
    player.signIn();
    const auto photo = encodeJpeg({.width = 1, .height = 1, .pixels = {0, 0, 0, 255}}, 90);
    const auto isShownAfter = [&](double seconds, bool staysThere) {
        player.enter(107);
        player.open("standIn share ask"); // from here on, windows stay open
        player.network().plan(TroubledHttp::Trouble::late, seconds);
        Qel::externalAPI().uploadPhoto(*photo);
        player.play(1);
        if (!staysThere) player.leave();
        player.open("standIn share ask");
        player.play(seconds);
        const bool isShown = player.engine().platform().alerts->current();
        if (isShown) player.tap("Completed");
        return isShown;
    };
    EXPECT_TRUE(isShownAfter(5, true));
    EXPECT_FALSE(isShownAfter(20, true));
    EXPECT_FALSE(isShownAfter(5, false));
}

}
