/*
 * Plays the server's part for a single spin or a room's round: a window is drawn, `outcomeOf`
 * evaluates it, and the result becomes the reply. `setSlotSetting` must come first, because the
 * random generator, the evaluator and the bonus draws all depend on the machine. A single machine
 * counts its free spins in `_freeSpins`, where `countFreeSpins` updates them after each outcome; a
 * room keeps only the wilds of its machines between rounds.
 */
#include "simulation/OfflineSpins.h"

#include "simulation/FreeSpinWilds.h"
#include "simulation/Outcome.h"
#include "simulation/TestSpinResult.h"
#include "utils/NumberUtil.h"

namespace dunmire {

static Value answer(Value data) { return Value::object({{"error", 0}, {"data", std::move(data)}}); }

OfflineSpins::OfflineSpins() = default;
OfflineSpins::~OfflineSpins() = default;

void OfflineSpins::setSlotSetting(Ref<SlotSetting> setting, std::function<bool()> isFreeSpin) {
    if (!isFreeSpin) isFreeSpin = [this] { return _freeSpins.running(); };
    // Copied before the function is moved into the generator below, so that both ask the same
    // question.
    _isFreeSpin = isFreeSpin;
    _setting = std::move(setting);
    _bingoHandler = {};
    _testBonusGameResult = make<TestBonusGameResult>(_setting);
    _testSpinResult = TestSpinResult::create(_setting, std::move(isFreeSpin));
}

// Call this after `setSlotSetting`, which drops the evaluator and supplies the machine used here.
void OfflineSpins::setDebugData(BingoHandler* bingoHandler, double maxbet) {
    _bingoHandler = bingoHandler;
    _jackpot = 29'674'727'004'600;
    // The gap equals 20 spins at `maxbet` on all lines, since each spin adds its bet times its
    // lines to `_jackpot`.
    _jackpotHit = _jackpot + maxbet * 20 * _setting->lines();
    _jackpotIndex = NumberUtil::getRandElement(_setting->jp_items(), random());
}

void OfflineSpins::setTestMode(int mode) {
    if (_testSpinResult) _testSpinResult->setMode(mode);
}

void OfflineSpins::clear() {
    _setting = {};
    _bingoHandler = {};
    _testSpinResult = {};
    _testBonusGameResult = {};
}

const BingoHandler& OfflineSpins::bingoHandler() {
    // Built on first use and kept until the machine is changed or cleared.
    if (!_bingoHandler) _bingoHandler = make<BingoHandler>(*_setting);
    return *_bingoHandler;
}

OfflineSpins::Values OfflineSpins::getBonusArgs(int count) const {
    return _testBonusGameResult ? _testBonusGameResult->getBonusArgs(count) : Values();
}

OfflineSpins::Values OfflineSpins::getBonusOtherArgs(int count, double myScore, int otherCount) const {
    return _testBonusGameResult ? _testBonusGameResult->getBonusOtherArgs(count, myScore, otherCount)
                                : Values();
}

double OfflineSpins::getRandomJackpot() { return 90'000'000'000'000 + random().next() * 179'100'000'000; }

void OfflineSpins::refreshJackpot() {
    _jackpotHit = getRandomJackpot();
    _jackpot = _jackpotHit - 100'000;
    _jackpotIndex = NumberUtil::getRandElement(_setting->jp_items(), random());
}

Value OfflineSpins::getDebugData(const Value& data) {
    if (!_setting) return {};
    return _setting->isRoom() ? getVipDebugResult(data) : getSlotDebugResult(data);
}

Value OfflineSpins::getSlotDebugResult(const Value& data) {
    // a player who has left the machine during free spins pays for the next spin
    if (!_isFreeSpin()) _freeSpins = FreeSpinSession();
    const MachineRules& rules = MachineRules::of(_setting->id());
    // The block is cloned because `countFreeSpins` changes the session while it still reads the
    // state before the spin from here.
    const RuledSpin spin{.machine = *_setting,
                         .random = random(),
                         .bet = data.get<double>("bet"),
                         .line = data.get<int>("line"),
                         .freeSpins = _freeSpins.block().clone(),
                         .isScatterMode = _freeSpins.running()};
    _jackpot += spin.bet * spin.line;
    // While no amount is drawn, each spin draws one with a chance of about two in five.
    if (_jackpotHit == 0 && random().next() > 0.6) refreshJackpot();

    const auto result =
        outcomeOf(spin, _testSpinResult->nextResult(1)[0], bingoHandler(), *_testBonusGameResult);
    countFreeSpins(spin, *result, _freeSpins);
    Value reply = result->data();
    reply.set("jp", _jackpot);
    reply.set("jp_id", _jackpotIndex);
    if (spin.isScatter()) reply.set("isScatter", true);
    // The session is already updated here: after the very last free spin, without a new win,
    // `isScatter` is still set but the count is left out.
    if (result->getScatterBingo() || _freeSpins.isScatter()) reply.set("scatter", _freeSpins.left());
    if (!result->findBingosByType(BingoData::TYPE_JP).empty()) {
        if (_jackpotHit == 0) refreshJackpot();
        reply.set("jp", _jackpotHit);
        // The amount is in hundredths: 12'345 adds 123 whole coins. The next amount may be drawn
        // only afterwards, because it overwrites this one.
        result->setWin(result->win() + std::floor(_jackpotHit / 100));
        refreshJackpot();
        reply.set("new_jp", _jackpot);
        if (!rules.hasMeter) reply.set("quest", checkQuest()); // the meter would show the quest's progress
        return answer(reply);
    }
    reply.set("test", true);
    if (rules.feature && reply.has("args2")) reply.set("scatterBonus", reply["args2"]);
    // no command reports the end of the bonus game, so the free spins that it gives are added now
    if (result->bonus().isList() && !result->getScatterBingo()) {
        Value won = worthOf(*_setting, result->bonus()).spins;
        won.set("bet", spin.bet);
        won.set("line", spin.line);
        _freeSpins.grant(won);
    }
    if (_setting->isQuest())
        reply.set("quest", checkQuest());
    else if (rules.hasMeter)
        reply.set("quest", checkHorsemanQuest(reply));
    return answer(reply);
}

Value OfflineSpins::checkQuest() {
    _quest.prize += 5;
    _quest.current += 5;
    // Built before the reset below, so the completing reply still shows the finished quest's index
    // and prize. Progress starts at 90: after 95 and 100, 105 completes the quest and is shown as
    // 100.
    Value quest = Value::object({{"type", 6},
                                 {"index", _questIndex},
                                 {"item", 7},
                                 {"current", _quest.current},
                                 {"complete", 100},
                                 {"bet", _quest.prize}});
    if (_quest.current > 100) {
        constexpr int MULTIPLY[] = {3, 5, 10, 25, 50, 100, 1000};
        ++_questIndex;
        _quest.prize = 1000;
        _quest.current = 0;
        quest.set("current", 100);
        quest.set("multiply", MULTIPLY[random().index(std::size(MULTIPLY))]);
    }
    return quest;
}

/// Fills the headless horseman's meter a little. When it is full, the bonus game starts at the meter's own bet,
/// but not during free spins.
Value OfflineSpins::checkHorsemanQuest(Value& reply) {
    _meter.prize += 50;
    _meter.current = std::min(_meter.current + 5, 100);
    Value quest =
        Value::object({{"bet", _meter.prize}, {"item", 9}, {"current", _meter.current}, {"complete", 100}});
    // During free spins the meter waits at 100 while its prize keeps growing. Spins won just now
    // count as running, because they were added before this call.
    if (_meter.current == 100 && !_freeSpins.running()) {
        reply.set("bonus", drawPrizes(*_testBonusGameResult, 3));
        _meter = {.current = 0};
    }
    return quest;
}

Value OfflineSpins::getVipDebugResult(const Value& data) {
    constexpr int MOST_MACHINES = 20;
    const int count = std::clamp(data.get<int>("slotCount"), 1, MOST_MACHINES);
    // `betLevel` counts from 1: level 1 is the first entry.
    const double bet = _setting->bet_level()[size_t(data.get<int>("betLevel")) - 1].number();
    const bool isFree = _isFreeSpin();
    if (!isFree) _roomWilds = {};
    std::vector<Ref<SpinResult>> round;
    Value windows = Value::list(), amounts = Value::list();
    for (const auto& window : _testSpinResult->nextResult(count)) {
        // `round` grows at the end of each pass, so its size is the index of the present machine.
        const Value wilds = _roomWilds[round.size()];
        const RuledSpin spin{.machine = *_setting,
                             .random = random(),
                             .bet = bet,
                             .line = _setting->lines(),
                             .freeSpins =
                                 isFree ? Value::object({{"scatter", true}, {"wilds", wilds}}) : Value()};
        const auto result = outcomeOf(spin, window, bingoHandler(), *_testBonusGameResult);
        const auto jackpots = result->findBingosByType(BingoData::TYPE_VIPJP);
        windows.push(result->data()["result"]);
        amounts.push(result->win() + 123'456'789'012 * double(jackpots.size()));
        round.push_back(result);
    }
    // Replaced only after the loop, because each machine's window needs the wilds from before the
    // round. After a paid round there are none yet, and the wilds begin with its results.
    _roomWilds = FreeSpinWilds::ofRoom(*_setting, _roomWilds, round);

    // offline, a room's jackpots have no amounts
    return answer(Value::object({{"result", windows}, {"win", amounts}, {"jp", Value::list()}}));
}

}
