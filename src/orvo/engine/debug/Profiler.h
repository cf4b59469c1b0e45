#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// Measures how long named sections of work take, one inside the other, and prints them to the log.
class Profiler {
public:
    Profiler() = delete;
    static void enter(const std::string& name);
    static void exit(const std::string& name); ///< any other than the latest open one is an error
    /// Makes an open section the latest again, after something inside it has failed.
    static void returnTo(const std::string& name);
    static void report();
};

/// What the profiler has measured; sections of one name inside the same section count together.
class ProfilerTree {
public:
    ProfilerTree();
    ~ProfilerTree();
    void enter(const std::string& name, double now);
    void exit(const std::string& name, double now);
    void returnTo(const std::string& name);
    void report() const;

private:
    struct Section;
    std::unique_ptr<Section> _root;
    Section* _current = nullptr;
};

}
