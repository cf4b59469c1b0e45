#pragma once
#include <filesystem>

namespace dunmire {

/// A temporary folder for the files of client and server. The destructor removes it.
struct Folder {
    std::string path = std::filesystem::temp_directory_path() / "dunmire-test-XXXXXX";
    Folder() { EXPECT_TRUE(mkdtemp(path.data())); }
    ~Folder() { std::filesystem::remove_all(path); }
};

}
