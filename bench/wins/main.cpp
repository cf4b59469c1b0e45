// Measures how long BingoHandler needs for a window, and OfflineSpins for a whole spin. The windows are random.
#include "simulation/OfflineSpins.h"
#include "tests/rules/TestMachine.h"

#include <benchmark/benchmark.h>

using namespace dunmire;

static std::vector<std::vector<int>> windows() {
    Random random(7);
    std::vector<std::vector<int>> all(1000);
    for (auto& window : all) {
        for (int cell = 0; cell < 15; ++cell) window.push_back(1 + int(random.index(10)));
    }
    return all;
}

static void evaluate(benchmark::State& state, const char* slot, const char* payTable) {
    TestMachine machine(slot, payTable);
    // The machine and the windows are made before the timed loop, so drawing 15,000 cells does not
    // count towards the result.
    auto all = windows();
    size_t next = 0, wins = 0;
    for (auto _ : state) {
        // After the last window the index starts again: with counting from 0, iteration 1000 takes
        // window 0.
        const auto& window = all[next++ % all.size()];
        // Adding up the sizes keeps the result in use, so the call cannot be optimized away; the
        // sum also feeds the counter below.
        wins += machine.handler->checkBingo(machine.setting->lines(), window, {.isFullCheck = true}).size();
        benchmark::DoNotOptimize(machine.handler->checkBigBingoChance(machine.setting->lines(), window));
    }
    // Dividing by the iterations gives the mean number of wins per window, so runs of different
    // length can be compared.
    state.counters["wins"] = double(wins) / double(state.iterations());
}
BENCHMARK_CAPTURE(evaluate, 25_lines, R"({"lines": 25})", "{}");
// The windows hold ids 1 to 10, and each has an entry here. Ids 9 and 10 share the symbols of 1
// and 2, so ten icons give eight symbols.
BENCHMARK_CAPTURE(
    evaluate, 25_lines_with_factors_and_icons, R"({"lines": 25, "bonus_payout": {"multiplier": {"4": 2}}})",
    R"({"iconId2symbolId": {"1": 1, "2": 2, "3": 3, "4": 4, "5": 5, "6": 6, "7": 7, "8": 8, "9": 1, "10": 2}})");
BENCHMARK_CAPTURE(evaluate, 243_ways, R"({"lines": 243})", "{}");

/// The window with the most wins: the same symbol in all cells.
static void everyWay(benchmark::State& state) {
    TestMachine machine(R"({"lines": 243})");
    // With five reels of three cells, equal symbols complete all 3 * 3 * 3 * 3 * 3 = 243 ways.
    std::vector<int> window(15, 1);
    for (auto _ : state)
        benchmark::DoNotOptimize(machine.handler->checkBingo(243, window, {.isFullCheck = true}));
}
BENCHMARK(everyWay);

/// The aim is a million spins in ten seconds.
static void offlineSpin(benchmark::State& state, const char* slot, const char* payTable) {
    TestMachine machine(slot, payTable);
    machine.services.add(R"({"symbolConfig": {"105": {"height": [1, 1, 1, 1, 1, 1, 1, 1, 0, 1],
        "appear": [[9, 9, 9, 3, 2, 2, 2, 2, 0, 1], [9, 9, 9, 3, 2, 2, 2, 2, 0, 1], [9, 9, 9, 3, 2, 2, 2, 2, 0, 1],
                   [9, 9, 9, 3, 2, 2, 2, 2, 0, 1], [9, 9, 9, 3, 2, 2, 2, 2, 0, 1]],
        "overlap": [[[20, 10]], [[20, 10]], [[20, 10]], [[20, 10]], [[20, 10]]]}}})");
    OfflineSpins spins;
    spins.setSlotSetting(machine.setting);
    spins.setDebugData(nullptr, 100);
    // The request is built once, outside the timed loop, and takes its line count from the
    // setting, so both agree in each case.
    Value request = Value::object({{"bet", 100}, {"line", machine.setting->lines()}, {"slot", 1}});
    // A million spins in ten seconds leave 10 microseconds for each spin.
    for (auto _ : state) benchmark::DoNotOptimize(spins.getDebugData(request));
}
BENCHMARK_CAPTURE(offlineSpin, 25_lines, R"({"lines": 25})", "{}");
BENCHMARK_CAPTURE(offlineSpin, 25_lines_with_strips, R"({"lines": 25})",
                  R"({"reel_symbols": [[1, 2, 3, 4, 5, 1, 2, 3], [1, 2, 3, 6, 1, 2, 3], [1, 2, 3, 7, 2, 2],
                                       [1, 2, 3, 8, 4, 1], [1, 2, 3, 1, 2, 3, 5]]})");
BENCHMARK_CAPTURE(offlineSpin, 243_ways, R"({"lines": 243})", "{}");

BENCHMARK_MAIN();
