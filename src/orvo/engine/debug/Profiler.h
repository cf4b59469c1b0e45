#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace dunmire {

/// Measures the duration of named, nested sections of work and prints them to the log.
class Profiler {
public:
    Profiler() = delete;
    static void enter(const std::string& name);
    static void exit(const std::string& name); ///< throws if it isn't the latest open section
    /// Closes all sections inside an open one, because one of them has failed without calling exit().
    static void returnTo(const std::string& name);
    static void report();
};

/// The measured times. Sections with the same name inside the same section are added up.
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
