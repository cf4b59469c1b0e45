/*
 * Makes the files of a game in memory, without touching the disk. The entries depend on each other
 * by name: the layout's texture "smoke_atlas::cherry" needs the bundle's entry "smoke_atlas" as
 * well as the atlas's region "cherry".
 */
#pragma once
#include "scene/Texture.h"
#include "tests/support/zip.h"

#include <map>

namespace dunmire {

/// The files of a small game by path: a bundle and one resource of each kind.
inline std::map<std::string, std::string> smokeContent() {
    const int width = 64, height = 32;
    // Four bytes per pixel, 64 * 32 * 4 = 8192 in all; the two regions of 32 x 32 cover the sheet
    // exactly.
    Bitmap sheet{width, height, std::vector<uint8_t>(size_t(width * height * 4), 180)};
    const std::string atlas =
        "<TextureAtlas imagePath='x'><SubTexture name='cherry' x='0' y='0' width='32' height='32'/>"
        "<SubTexture name='lemon' x='32' y='0' width='32' height='32'/></TextureAtlas>";
    // "none.tsv" has no entry here, so a lookup that takes "default" instead of "en" finds no
    // file.
    return {
        {"smoke.bundle",
         R"({"smoke_atlas":"atlas.ta","smoke_table":"table.csv","smoke_words":{"en":"words.tsv","default":"none.tsv"},)"
         R"("ui_smoke":"layout.json","smoke_xml":"list.xml","smoke_bg":"bg.png"})"},
        {"atlas.ta", zipped({{"atlas.xml", atlas}, {"atlas.png", *encodePng(sheet)}})},
        {"bg.png", *encodePng(sheet)},
        {"table.csv", "id,name,price\nint,string,number\n1,cherry,0.5\n2,lemon,2"},
        {"words.tsv", "id\ttext\nstring\tstring\n1\thello"},
        {"list.xml", "<list><item id='a'/><item id='b'/></list>"},
        {"layout.json",
         R"({"screen":{"_class":"scene.display.Sprite","_child":[)"
         R"({"_class":"scene.display.Image","_texture":"smoke_atlas::cherry","name":"picture","x":5}]}})"},
    };
}

}
