/*
 * Checks which cells hold wilds during free spins, machine by machine, on a grid of 15 cells
 * numbered row by row from 0. The window that wins the free spins yields a starting state, which
 * is then by turns laid over a window and moved on by the result just shown. That state is all
 * that passes from one free spin to the next.
 */
#include "simulation/FreeSpinWilds.h"

#include "datas/PayTableData.h"
#include "datas/SpinResult.h"
#include "definition/SlotId.h"
#include "tests/rules/TestMachine.h"

namespace dunmire {

/// The wilds in the first windows of free spins. They replace every symbol; all cells show scatters before.
TEST(FreeSpinWilds, StayOrMove) {
    struct Case {
        int machine;
        const char *won, *later; ///< the window that wins the free spins, and the windows of the free spins
        std::vector<std::string> expected;
        const char* settings = "{}";
    };
    // The three cells form the middle column. They stay as they are until a window shows a C on
    // one of them, here on cell 7, and are wild from the next free spin on.
    const char* const FEVER =
        R"({"scatter_bonus": {"feverIndex": 7, "feverId": 3, "feverPosition": [2, 7, 12]}})";
    const char* const ONES = "AAAAA AAAAA AAAAA";
    // NIGHT_OF_ZOMBIE keeps the cells 0, 7 and 14 of the scatters and adds cell 4, where the next
    // window shows another scatter; DOOR_OF_HELL ignores that one. The column of THE_WIZARD_OF_OZ
    // moves one to the right with each spin and is gone after the fifth.
    const Case CASES[] = {
        {SlotId::DOOR_OF_HELL, "SAAAA AASAA AAAAS", "AAAAS AAAAA AAAAA", {"0 7 14", "0 7 14", "0 7 14"}},
        {SlotId::NIGHT_OF_ZOMBIE, "SAAAA AASAA AAAAS", "AAAAS AAAAA AAAAA", {"0 7 14", "0 4 7 14", "0 4 7 14"}},
        {SlotId::MAGIC_LAMP, "SAAAA SAAAA AAAAS", ONES, {"0 4 5 9 10 14", "0 4 5 9 10 14"}},
        {SlotId::THE_WIZARD_OF_OZ, "SSSAA", ONES, {"0 5 10", "1 6 11", "2 7 12", "3 8 13", "4 9 14", ""}},
        {SlotId::ZOMBIE3, "SSSSA", ONES, {"4 9 14", "3 4 8 9 13 14", "2 3 7 8 12 13"}},
        {SlotId::SCARECROW, "SSSAA", "AWAAA AAAAA AAAAW", {"", "1 14", "1 14"}},
        {SlotId::SHARK, "SSSAA", ONES, {"", ""}, FEVER},
        {SlotId::SHARK, "SSSAA", "AAAAA AACAA AAAAA", {"", "2 7 12", "2 7 12"}, FEVER},
        {SlotId::MAYA, "SSSAA", ONES, {"", ""}}};
    for (const Case& one : CASES) {
        SCOPED_TRACE(one.machine);
        TestMachine machine(one.settings, "{}", one.machine);
        auto result = [&](const char* cells) {
            Value window = Value::list();
            for (int symbol : TestMachine::window(cells)) window.push(symbol);
            return machine.handler->createSpinResult(1, 4, Value::object({{"result", window}}), false);
        };
        Value wilds = FreeSpinWilds::begin(*machine.setting, *result(one.won));
        for (const std::string& expected : one.expected) {
            // A fresh window of scatters for each free spin, so the wilds found below can only
            // come from this call of lay.
            Value window = Value::list(std::vector<Value>(15, machine.setting->payTable().scatterId()));
            FreeSpinWilds::lay(*machine.setting, wilds, window);
            std::vector<int> cells;
            for (int cell = 0; cell < 15; ++cell) {
                if (window[cell] == Value(machine.setting->payTable().wildId())) cells.push_back(cell);
            }
            EXPECT_EQ(fmt::format("{}", fmt::join(cells, " ")), expected);
            FreeSpinWilds::next(*machine.setting, wilds, *result(one.later));
        }
    }
}

}
