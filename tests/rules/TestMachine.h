#pragma once
#include "datas/SlotSetting.h"
#include "tests/rules/TestServices.h"
#include "utils/BingoHandler.h"

namespace dunmire {

/// A machine with five reels and three rows. Its symbols are letters:
/// A, B, C ordinary, W wild, J jackpot, N bonus, L lucky, S scatter, V VIP jackpot, Z a second wild.
///
/// Three equal symbols pay 10 times their number, and 2 more for each further symbol: A 10, 12, 14; B 20,
/// 22, 24.
struct TestMachine {
    static constexpr std::string_view LETTERS = ".ABCWJNLSVZXY";

    /// The arguments are JSON: columns for the machine's rows in "slotlist_online" and "paytable_list".
    explicit TestMachine(std::string_view slot = "{}", std::string_view payTable = "{}", int id = 105) {
        Value row = Value::object({{"id", id}, {"mode", 1}, {"lines", 4}, {"paytable", 7}});
        Value payouts = Value::list();
        for (int symbol = 1; symbol < int(LETTERS.size()); ++symbol)
            payouts.push(Value::list({symbol * 10, symbol * 10 + 2, symbol * 10 + 4}));
        row.set("payouts", payouts);
        Value table = *parseJson(R"({"symbol_type": [1, 1, 1, 6, 2, 3, 4, 5, 7, 6, 0, 0]})");
        put(row, slot);
        put(table, payTable);

        // paylines: top, middle and bottom row, and one with a dent
        services.add(R"({"slot_resource": {"android": {}}, "bingo_lines": {"rows": {"bingo_lines": [
            [0, 1, 2, 3, 4], [5, 6, 7, 8, 9], [10, 11, 12, 13, 14], [0, 6, 12, 8, 4]]},
            "133": {"bingo_lines": [[3, 4, 5]]}}})");
        Value lines = services.tables["bingo_lines"];
        for (const char* key : {"453", "2053"}) lines.set(key, lines["rows"]);
        // all ways through the window, and a selection of them
        Value all = Value::list(), some = Value::list();
        for (int way = 0; way < 243; ++way) {
            Value cells = Value::list();
            for (int col = 0, rest = way; col < 5; ++col, rest /= 3) cells.push(rest % 3 * 5 + col);
            all.push(cells);
            if (way % 10 == 0) some.push(cells);
        }
        lines.set("24353", Value::object({{"bingo_lines", all}}));
        lines.set("2553", Value::object({{"bingo_lines", some}}));
        services.tables.set("slotlist_online", Value::object({{std::to_string(id), row}}));
        services.tables.set("paytable_list",
                            Value::object({{row["paytable"].integer() == 1 ? "1" : "7", table}}));
        setting = make<SlotSetting>(services, id);
        handler = make<BingoHandler>(*setting);
    }

    static void put(Value& row, std::string_view json) {
        Value columns = *parseJson(json);
        for (const auto& [key, value] : columns.entries()) row.set(key, value);
    }

    /// Reads a window such as "AAAB. .....", row by row. Missing cells are blank.
    static std::vector<int> window(std::string_view text) {
        std::vector<int> cells;
        for (char letter : text) {
            if (letter != ' ') cells.push_back(int(LETTERS.find(letter)));
        }
        cells.resize(15);
        return cells;
    }
    /// Writes each win as "1 A 0,1,2 =10": type, symbol, cells, payout. "x3" is a factor; "+1" marks a run
    /// that begins one cell later on its line.
    static std::string told(const SpinResult::Wins& wins) {
        std::string text;
        for (const auto& win : wins) {
            if (!text.empty()) text += "; ";
            text += fmt::format("{} {} {} ={}", win->type, LETTERS[win->winId], fmt::join(win->winLine, ","),
                                win->payout);
            if (win->multiplier != 1) text += fmt::format(" x{}", win->multiplier);
            auto* line = dynamic_cast<BingoLineData*>(win.get());
            if (line && line->lineStart) text += fmt::format(" +{}", line->lineStart);
        }
        return text;
    }
    std::string check(std::string_view cells, int lines = 0, BingoCheck how = {.isFullCheck = true}) {
        return told(handler->checkBingo(lines ? lines : setting->lines(), window(cells), how));
    }

    TestServices services;
    Ref<SlotSetting> setting;
    Ref<BingoHandler> handler;
};

}
