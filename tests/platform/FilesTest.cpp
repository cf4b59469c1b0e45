/*
 * Tests that a write replaces a file as a whole or not at all, that remove() stays within the
 * game's folders, and that Files::inside() lets no path out of its folder. The failures are real
 * ones, made with pipes, links, a limit on the file size and a killed child process. Each test
 * works in the folder of its own Bench, and counting a folder's entries shows whether a write left
 * a temporary file behind.
 */
#include "tests/support/TestServer.h"

#include <csignal>
#include <fstream>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace dunmire;
namespace fs = std::filesystem;

namespace {

// Counts direct entries only, hidden ones included, and throws if the folder doesn't exist.
size_t entriesOf(const std::string& folder) {
    return size_t(std::distance(fs::directory_iterator(folder), fs::directory_iterator()));
}

}

TEST(Files, WriteReadRemove) {
    Bench bench;
    Files& files = *bench.platform.files;
    const std::string path = files.storage() + "/a/b/preferences.json";
    EXPECT_FALSE(files.read(path));
    // The length 3 is needed because a plain literal would end at the zero byte. Empty content
    // must come back as an empty file, not as an error.
    for (const std::string& content : {std::string("old"), std::string("n\0w", 3), std::string()}) {
        ASSERT_TRUE(files.write(path, content));
        EXPECT_EQ(*files.read(path), content);
    }
    EXPECT_EQ(entriesOf(files.storage() + "/a/b"), 1u) << "no temporary file may remain";
    EXPECT_TRUE(files.exists(path));
    EXPECT_FALSE(files.read(files.storage())) << "a folder can't be read";
    ASSERT_EQ(mkfifo((files.storage() + "/pipe").c_str(), 0600), 0);
    EXPECT_FALSE(files.read(files.storage() + "/pipe")) << "reading a pipe must not wait for a writer";
    EXPECT_FALSE(files.write(path + "/below-a-file", "x"));
    // A name of 300 characters is longer than the 255 that common file systems allow.
    EXPECT_FALSE(files.write(files.storage() + "/" + std::string(300, 'n'), "x"));
    // The folder doesn't exist yet, so the answer has to come from one above it.
    EXPECT_GT(files.freeSpace(files.cache() + "/not/there/yet"), 0u);

    // a link is removed, but not its target; files outside the game's folders are kept
    ASSERT_TRUE(files.write(bench.folder + "/mine/photo", "x"));
    fs::create_symlink(bench.folder + "/mine", files.storage() + "/link");
    const LogSink sink = setLogSink([](std::string_view, std::string_view) {});
    // Paths through a link or "..", the storage folder itself, the root, and empty or relative
    // paths are all refused.
    for (std::string target :
         {files.storage() + "/link/photo", files.storage() + "/../mine", bench.folder + "/mine",
          files.storage(), std::string(), std::string("/"), std::string("mine")})
        files.remove(target);
    setLogSink(sink);
    EXPECT_TRUE(files.exists(bench.folder + "/mine/photo"));
    EXPECT_TRUE(files.exists(path));
    files.remove(files.storage() + "/link");
    EXPECT_FALSE(files.exists(files.storage() + "/link"));
    files.remove(files.storage() + "/a/");
    EXPECT_FALSE(files.exists(files.storage() + "/a"));
    EXPECT_TRUE(files.exists(bench.folder + "/mine/photo"));
}

TEST(Files, AnInterruptedWriteKeepsTheOldFile) {
    Bench bench;
    Files& files = *bench.platform.files;
    const std::string path = files.storage() + "/records/one";
    const std::string first(100000, '1'), second(200000, '2');
    ASSERT_TRUE(files.write(path, first));
    // the disk becomes full during the write
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // A write beyond the limit raises SIGXFSZ, which would end the test program. When ignored, the
    // write just fails, here after 50000 of 200000 bytes.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    const rlimit small{.rlim_cur = 50000, .rlim_max = before.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    const Status status = files.write(path, second);
    // The limit holds for the whole process, so it is lifted before anything else is written.
    setrlimit(RLIMIT_FSIZE, &before);
    std::signal(SIGXFSZ, handler);
    EXPECT_FALSE(status);
    EXPECT_EQ(*files.read(path), first);
    EXPECT_EQ(entriesOf(files.storage() + "/records"), 1u);

    // the program is killed during the write
    for (int i = 0; i < 10; ++i) {
        const pid_t child = fork();
        // The child never leaves this loop, so it can't go on with the tests. Both contents are
        // whole files, and either may be found afterwards.
        if (child == 0) {
            while (true) (void)files.write(path, second), (void)files.write(path, first);
        }
        // The ten delays run from 2 to 8.3 milliseconds, so that the kill hits different moments
        // of a write.
        usleep(useconds_t(2000 + 700 * i));
        kill(child, SIGKILL);
        // Only when the child is gone can it no longer change the file that is read next.
        waitpid(child, nullptr, 0);
        const std::string content = *files.read(path);
        EXPECT_TRUE(content == first || content == second) << content.size();
    }
}

TEST(Files, InsideRefusesPathsOutsideTheFolder) {
    Bench bench;
    const std::string folder = bench.folder + "/box";
    fs::create_directories(folder + "/sub");
    // "box2" begins like "box", so a mere comparison of the text's beginning would let "../box2/a"
    // pass.
    fs::create_directories(bench.folder + "/box2");
    fs::create_symlink("/etc", folder + "/out");
    // A link is judged by its target: "in/a" stays in the folder, "out/passwd" doesn't. A ".."
    // part is refused even where the path would end inside, as in "sub/../a", but "..a" is an
    // ordinary name.
    fs::create_symlink("sub", folder + "/in");
    for (std::string good :
         {"a", "sub/a.png", "./sub//a", "in/a", "not/there/yet", "..a", "a..", "~", "a b\\c"}) {
        const auto path = Files::inside(folder, good);
        ASSERT_TRUE(path) << good;
        EXPECT_TRUE(path->starts_with(folder + "/")) << *path;
    }
    for (std::string bad :
         {"", ".", "..", "../box2/a", "sub/../../box2", "sub/../a", "/etc/passwd", "out/passwd", "out"})
        EXPECT_FALSE(Files::inside(folder, bad)) << bad;
    // The view has 8 characters, but a system call would stop at the zero byte and see only "a".
    EXPECT_FALSE(Files::inside(folder, std::string_view("a\0/../..", 8)));
}
