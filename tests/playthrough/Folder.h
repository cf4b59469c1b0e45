#pragma once
#include <filesystem>

namespace dunmire {

/// For what a client and a server store; gone after the test.
struct Folder {
    std::string path = std::filesystem::temp_directory_path() / "dunmire-test-XXXXXX";
    Folder() { EXPECT_TRUE(mkdtemp(path.data())); }
    ~Folder() { std::filesystem::remove_all(path); }
};

}
