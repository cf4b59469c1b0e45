#pragma once
#include "base/Json.h"

#include <filesystem>
#include <fstream>

namespace dunmire {

/// A content pack that consists of the tables in tables.json. Its machines show every feature within a
/// few minutes: symbols 1 to 4 are ordinary, 5 is wild, 6 the jackpot, 7 the bonus, 8 lucky spins, 9 a scatter.
class TestPack {
public:
    static constexpr int MACHINE = 402, TREASURY = 241, LOCKED = 240, CARNIVAL = 225, QUEST_MACHINE = 303,
                         VIP_ROOM = 401, HALL = 405;

    explicit TestPack(const std::filesystem::path& folder) {
        std::ifstream in("tests/server/tables.json");
        const Value all = *parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
        const std::filesystem::path bundle = folder / "7.26.0/bundle/preload";
        std::filesystem::create_directories(bundle);
        for (const auto& [name, content] : all.entries()) {
            Value table = content;
            for (const auto& [id, constRow] : content.entries()) {
                Value row = constRow;
                // copy the columns of the row that "like" names
                if (row.remove("like"))
                    for (const auto& [column, value] : all["machine"].entries())
                        if (!row.has(column)) row.set(column, value.clone());
                if (name == "paytable_list")
                    row.set("reel_symbols",
                            Value::list(std::vector<Value>(5, row["reel"].get<Value>(all["reel"]))));
            }
            tables.set(name, table);
        }
        Value levels;
        for (int level = 0; level <= 250; ++level)
            levels.set(std::to_string(level), Value::object({{"exp", 20'000.0 * level},
                                                             {"maxbet", 100 + 100 * level},
                                                             {"questbet", 100},
                                                             {"reward", 1000 + level},
                                                             {"vp_reward", 5}}));
        tables.set("level", levels);
        for (const auto& [name, table] : tables.entries())
            std::ofstream(bundle / (name + ".json")) << toJson(table);
    }

    Value tables; ///< all tables, as a client has them after loading
};

}
