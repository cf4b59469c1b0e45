// What the machines of a content pack give back, played offline:  odds FOLDER [SPINS]
#include "simulation/FreeSpinWilds.h"
#include "simulation/OfflineSpins.h"
#include "tests/game_data/TestServices.h"
#include "utils/BingoHandler.h"

#include <fstream>
#include <iterator>

using namespace dunmire;

static Value table(const std::string& file) {
    std::ifstream in(file);
    auto value = parseJson(std::string(std::istreambuf_iterator<char>(in), {}));
    if (!value) throw std::runtime_error(file + ": " + value.error());
    return *value;
}

static void play(Ref<SlotSetting> slot, int count) {
    OfflineSpins spins;
    spins.setSlotSetting(slot);
    spins.setTestMode(TestDefaultSpinResult::FAST_TEST);
    spins.setDebugData(nullptr, 100);
    Value request = Value::object({{"bet", 1}, {"line", slot->lines()}, {"slot", 1}});
    double paid = 0, lines = 0, bonuses = 0, free = 0, biggest = 0;
    auto evaluator = make<BingoHandler>(*slot);
    Value wilds;
    int hits = 0, bonusGames = 0, freeSeries = 0, jackpots = 0;
    for (int i = 0; i < count; ++i) {
        Value reply = spins.getDebugData(request)["data"];
        if (!reply.has("test")) {
            ++jackpots;
            continue;
        }
        // what stays on the reels, or walks over them, counts in the free spins
        const bool wasFree = reply.has("isScatter");
        const bool hasWilds = wasFree && FreeSpinWilds::lay(*slot, wilds, reply["result"]);
        const auto result = evaluator->createSpinResult(1, slot->lines(), reply, wasFree);
        if (hasWilds && !reply.has("bonus")) {
            double sum = 0;
            for (const auto& line : result->bingos()) {
                if (line->type == BingoData::TYPE_LINE || line->type == BingoData::TYPE_TABLE)
                    sum += double(line->payout);
            }
            reply.set("win", sum);
        }
        if (wasFree)
            FreeSpinWilds::next(*slot, wilds, *result);
        else if (reply.has("scatter"))
            wilds = FreeSpinWilds::begin(*slot, *result);
        double win = reply.get<double>("win") / slot->lines();
        bool isFree = reply.has("isScatter"), isBonus = reply.has("bonus");
        paid += !isFree;
        (isFree ? free : isBonus ? bonuses : lines) += win;
        hits += win > 0;
        bonusGames += isBonus;
        freeSeries += reply.has("scatter") && !isFree;
        biggest = std::max(biggest, win);
    }
    auto every = [&](int times) {
        return times ? fmt::format("1 in {:.0f}", paid / times) : std::string("never");
    };
    fmt::print("{} {:16} gives back {:5.1f}%: lines {:.1f}, bonus {:.1f} ({}), free spins {:.1f} ({}); wins on "
               "{:.0f}% of "
               "spins, at most {:.0f} bets; jackpots {}\n",
               slot->id(), slot->name(), 100 * (lines + bonuses + free) / paid, 100 * lines / paid,
               100 * bonuses / paid, every(bonusGames), 100 * free / paid, every(freeSeries),
               100.0 * hits / count, biggest, every(jackpots));
}

int main(int count, char** arguments) {
    if (count < 2) return fmt::print(stderr, "odds FOLDER [SPINS]\n"), 2;
    std::string folder = std::string(arguments[1]) + "/7.26.0/bundle/";
    TestServices services(R"({"slot_resource": {"android": {}}})");
    for (std::string hall : {"online", "quest", "vip", "classic"})
        services.tables.set("slotlist_" + hall, table(folder + "preload/slotlist_" + hall + ".json"));
    for (std::string name : {"paytable_list", "symbolConfig", "bingo_lines"})
        services.tables.set(name, table(folder + "slots/online_slots/" + name + ".json"));
    for (const auto& slot : services.slots().getAll()) {
        const bool isAnnounced = slot->payouts().empty(); // and not there yet
        if (!isAnnounced) play(slot, count > 2 ? std::stoi(arguments[2]) : 300'000);
    }
}
