/*
 * Runs the program build/check/pack on a small content folder and checks how it rejects a faulty
 * machine. Each case makes one replacement in a correct description, writes the result as
 * mine.json beside a copy of shark.json, and starts the program through the shell. The exit
 * status, the error output and the absence of a pack folder decide the result. The paths are
 * relative, so the working directory must be the one that holds build, content and src.
 */
#include "tests/playthrough/Folder.h"

#include <fstream>
#include <sstream>

namespace dunmire {

/// The pack's program ends with a message in one line that names the file, before anything is painted.
TEST(Pack, TellsMistakesInMachines) {
    constexpr const char* MACHINE = R"({
        "id": 999, "name": "mine", "title": "The Mine", "hall": "online", "index": 999, "hero": "🗼", "friend": "🐋",
        "scene": "deck", "music": {"style": "accordion hymn", "key": "D dorian", "motif": "1--3--5- 6--5--3-"},
        "row": {"effectClass": "views.scene.contexts.casino.slots.online.games.shark.SharkEffect"},
        "tables": {"ui_slot": {"lamp": {}}}, "symbols": [{"letter": "A", "pays": [9, 28, 106]}]})";
    // "right" is a piece of the text above, "wrong" takes its place, and "message" must occur in
    // the output. Cases about duplicates rely on the id 262, the index 31 and the music of the
    // real shark.json.
    const struct {
        const char *right, *wrong, *message;
    } mistakes[] = {
        {"106]}]", "106]}", "mine.json, line 5: "},
        {"999, \"name\"", "\"999\", \"name\"", "mine.json: \"id\" must be a number"},
        {"\"row\"", "\"paytable\": {\"cols\": 4}, \"row\"", "mine.json: \"cols\" of \"paytable\" is 4"},
        {"\"row\"", "\"paytable\": {\"reel_symbols\": [[1], [1], [1], [1]]}, \"row\"",
         "has 4 strips for 5 reels"},
        {"\"friend\"", "\"freind\"", "mine.json: unknown key \"freind\""},
        {"\"mine\"", "\"shark\"", "mine.json: its name is \"shark\", but must be the file's, \"mine\""},
        {"999", "262", "shark.json: has the same \"id\" 262 as mine.json"},
        {"\"index\": 999", "\"index\": 31",
         "shark.json: has the same \"index\" 31 in the hall \"online\" as mine.json"},
        {"accordion hymn", "steel ritual", "shark.json: has the same music \"steel ritual\" as mine.json"},
        {", \"pays\": [9, 28, 106]", "", "mine.json: the symbol \"A\" needs \"pays\""},
        {"\"lamp\"", "\"reelSymbol1\"", "mine.json: its row \"reelSymbol1\" replaces the clip of symbol 1"},
        {"effectClass", "efectClass", "mine.json: unknown key \"efectClass\" of \"row\""},
        {"SharkEffect", "SharkEfect", "shark.SharkEfect is not registered in src/RegisterClass.cpp"},
    };
    const Folder folder;
    const std::filesystem::path root = folder.path, machines = root / "content/machines";
    std::filesystem::create_directories(machines);
    // The target must be absolute, because a relative "src" would be resolved inside the temporary
    // folder and point to the link itself.
    std::filesystem::create_symlink(std::filesystem::absolute("src"), root / "src");
    std::filesystem::copy("content/machines/shark.json", machines);
    for (const auto& mistake : mistakes) {
        std::string text = MACHINE;
        // Only the first occurrence changes: "999" becomes "262" in "id", while "index" keeps 999.
        // A piece that isn't found would make replace() throw.
        text.replace(text.find(mistake.right), std::string_view(mistake.right).size(), mistake.wrong);
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before the program reads it.
        std::ofstream(machines / "mine.json") << text;
        const std::string output = root / "output";
        // Only the error output is captured, and each run overwrites the last one's. A program
        // that hangs is ended after 60 seconds.
        const std::string command =
            fmt::format("timeout 60 build/check/pack {0}/content {0}/pack 2>{1}", folder.path, output);
        EXPECT_NE(std::system(command.c_str()), 0) << mistake.message;
        std::stringstream told;
        told << std::ifstream(output).rdbuf();
        EXPECT_NE(told.str().find(mistake.message), std::string::npos) << told.str();
        EXPECT_EQ(std::ranges::count(told.str(), '\n'), 1) << told.str();
        // No case may create this folder, so nothing has to be cleared between rounds.
        EXPECT_FALSE(std::filesystem::exists(root / "pack")) << "painted before " << mistake.message;
    }
}

}
