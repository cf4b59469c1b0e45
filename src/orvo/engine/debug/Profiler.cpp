/*
 * Measures nested sections of work by keeping a tree of them and a pointer to the one that is
 * open. enter() moves the pointer down to a child, exit() adds the elapsed time and moves it up
 * again, so the two must be paired like brackets. returnTo() moves up without recording anything.
 * The static functions at the end forward to the tree of the current Runtime and take the time
 * from the engine's timers.
 */
#include "orvo/engine/debug/Profiler.h"

#include "orvo/engine/Runtime.h"
#include "orvo/engine/debug/Console.h"

#include <limits>
#include <stdexcept>

namespace dunmire {

struct ProfilerTree::Section {
    std::string name;
    Section* parent = nullptr;
    int64_t total = 0, start = 0, count = 0;
    // A section that was entered but has no exit yet is still printed with these two limits.
    int64_t minTime = std::numeric_limits<int32_t>::max(), maxTime = std::numeric_limits<int32_t>::min();
    std::vector<std::unique_ptr<Section>> children = {};

    // Children are held by pointer, so _current stays valid when the vector grows.
    Section& child(const std::string& childName) {
        for (auto& known : children) {
            if (known->name == childName) return *known;
        }
        return *children.emplace_back(std::make_unique<Section>(childName, this));
    }

    void print(const std::string& above) const {
        const std::string path = above + name + "/";
        Console::println(path);
        // Dividing as double makes a count of 0 harmless: 0 / 0 gives NaN and 5 / 0 gives
        // infinity, which are printed as words below.
        const double average = double(total) / double(count);
        Console::println(fmt::format("count = {} , total = {} , max = {} , min = {} , avg = {}", count, total,
                                     maxTime, minTime,
                                     std::isnan(average)   ? "NaN"
                                     : std::isinf(average) ? "Infinity"
                                                           : fmt::format("{:.3f}", average)));
        for (const auto& inner : children) inner->print(path);
    }
};

ProfilerTree::ProfilerTree() = default;
ProfilerTree::~ProfilerTree() = default;

void ProfilerTree::enter(const std::string& name, double now) {
    if (!_root) {
        _root = std::make_unique<Section>("root");
        // The root isn't timed itself, so it shows 0 instead of the limits.
        _root->minTime = _root->maxTime = 0;
        _current = _root.get();
    }
    _current = &_current->child(name);
    _current->start = int64_t(now);
}

void ProfilerTree::exit(const std::string& name, double now) {
    const std::string open = _current ? _current->name : "";
    if (!_current || open != name) throw std::runtime_error("錯誤的程式碼區塊 = " + name + " , 應該是" + open);
    const int64_t time = int64_t(now) - _current->start;
    _current->total += time;
    _current->minTime = std::min(_current->minTime, time);
    _current->maxTime = std::max(_current->maxTime, time);
    ++_current->count;
    // The root has no parent, so _current never becomes null again after the first enter().
    if (_current->parent) _current = _current->parent;
}

void ProfilerTree::returnTo(const std::string& name) {
    Section* section = _current;
    while (section && section->name != name) section = section->parent;
    // The named section itself stays open and still needs its exit(). An unknown name changes
    // nothing.
    if (section) _current = section;
}

void ProfilerTree::report() const {
    if (!_root) return Console::println("no report");
    Console::println(std::string(67, '='));
    Console::println(std::string(27, '=') + "profiler report" + std::string(25, '='));
    // Summed anew for each report, so that a second report doesn't count the sections twice.
    _root->total = 0;
    for (const auto& section : _root->children) _root->total += section->total;
    _root->print({});
    Console::println(std::string(67, '='));
    Console::println(std::string(67, '='));
}

void Profiler::enter(const std::string& name) {
    Runtime::current().profiler->enter(name, Runtime::current().engine.timers().now());
}
void Profiler::exit(const std::string& name) {
    Runtime::current().profiler->exit(name, Runtime::current().engine.timers().now());
}
void Profiler::returnTo(const std::string& name) { Runtime::current().profiler->returnTo(name); }
void Profiler::report() { Runtime::current().profiler->report(); }

}
