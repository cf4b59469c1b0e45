#include "simulation/OfflineSpins.h"

#include "simulation/MachineRules.h"
#include "simulation/TestSpinResult.h"
#include "utils/NumberUtil.h"

namespace dunmire {

namespace {

template <typename T>
Value toList(const std::vector<T>& items) {
    return Value::list(std::vector<Value>(items.begin(), items.end()));
}

Value answer(Value data) { return Value::object({{"error", 0}, {"data", std::move(data)}}); }

}

double lineWins(const BingoHandler::Wins& wins, double bet) {
    int64_t payout = 0;
    for (const auto& win : wins)
        if (win->type == BingoData::TYPE_LINE || win->type == BingoData::TYPE_TABLE) payout += win->payout;
    return double(payout) * bet;
}

OfflineSpins::OfflineSpins() = default;
OfflineSpins::~OfflineSpins() = default;

void OfflineSpins::setSlotSetting(Ref<SlotSetting> setting, std::function<bool()> isFreeSpin) {
    if (!isFreeSpin) isFreeSpin = [this] { return _freeSpins.running(); };
    _setting = std::move(setting);
    _bingoHandler = {};
    _testBonusGameResult = make<TestBonusGameResult>(_setting);
    _testSpinResult = TestSpinResult::create(_setting, std::move(isFreeSpin));
}

void OfflineSpins::setDebugData(BingoHandler* bingoHandler, double maxbet) {
    _bingoHandler = bingoHandler;
    _jackpot = 29'674'727'004'600;
    _jackpotHit = _jackpot + maxbet * 20 * _setting->lines();
    _jackpotIndex = NumberUtil::getRandElement(_setting->jp_items(), random());
}

void OfflineSpins::setTestMode(int mode) {
    if (_testSpinResult) _testSpinResult->setMode(mode);
}

void OfflineSpins::playLive() {
    _testSpinResult->setMode(TestDefaultSpinResult::FAST_TEST);
    _testSpinResult->keepScatters();
}

void OfflineSpins::setFreeSpins(int scatter) {
    _freeSpins = FreeSpinSession();
    _freeSpins.grant(Value::object({{"count", scatter}, {"scatter", true}}));
}

void OfflineSpins::clear() {
    _setting = {};
    _bingoHandler = {};
    _testSpinResult = {};
    _testBonusGameResult = {};
}

const BingoHandler& OfflineSpins::bingoHandler() {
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
    double bet = data.get<double>("bet");
    int line = data.get<int>("line");
    _jackpot += bet * line;
    if (_jackpotHit == 0 && random().next() > 0.6) refreshJackpot();
    int jackpotIndex = _jackpotIndex;

    const bool wasFree = _freeSpins.running(), wasScatter = _freeSpins.isScatter(),
               hasScatterBonus = TestBonusGameResult::hasScatterBonus(_setting->id());
    auto window = _testSpinResult->nextResult(1)[0];
    // the full check is needed, because line wins are also paid beside free spins, a bonus game or a jackpot
    auto wins = bingoHandler().checkBingo(line, window, {.isScatterMode = wasFree, .isFullCheck = true});
    const double win = lineWins(wins, bet);
    Value reply = Value::object(
        {{"result", toList(window)}, {"win", win}, {"jp", _jackpot}, {"jp_id", jackpotIndex}, {"test", true}});
    auto setScatterBonus = [&](int count) {
        if (!hasScatterBonus) return;
        Value bonus = _testBonusGameResult->getScatterArgs(count);
        reply.set("scatterBonus", bonus);
        reply.set("args2", bonus);
    };

    int scatter = 0, lucky = 0;
    for (const auto& bingo : wins) {
        switch (bingo->type) {
        case BingoData::TYPE_JP: {
            if (_jackpotHit == 0) refreshJackpot();
            double hit = _jackpotHit / 100;
            refreshJackpot();
            // "jp" is in coins in this answer only
            return answer(Value::object({{"result", toList(window)},
                                         {"win", hit + win},
                                         {"jp", hit},
                                         {"jp_id", jackpotIndex},
                                         {"new_jp", _jackpot},
                                         {"quest", checkQuest()}}));
        }
        case BingoData::TYPE_BONUS1: reply.set("bonus", toList(getBonusArgs(bingo->count()))); break;
        case BingoData::TYPE_LUCKY: lucky = int(bingo->payout); break;
        case BingoData::TYPE_SCATTER:
            scatter += int(bingo->payout);
            setScatterBonus(bingo->count());
            break;
        default: break;
        }
    }

    if (wasScatter) {
        reply.set("isScatter", true);
        setScatterBonus(3);
    }
    if (wasFree)
        _freeSpins.played(scatter);
    else
        _freeSpins.grant(Value::object({{"count", scatter}, {"bet", bet}, {"scatter", true}}));
    if (scatter > 0 || _freeSpins.isScatter()) reply.set("scatter", _freeSpins.left());
    _freeSpins.grant(Value::object({{"count", lucky}, {"bet", bet}}));

    if (_setting->isQuest())
        reply.set("quest", checkQuest());
    else if (MachineRules::of(_setting->id()).hasMeter)
        reply.set("quest", checkHorsemanQuest(reply));
    return answer(reply);
}

Value OfflineSpins::checkQuest() {
    _prize += 5;
    _progress += 5;
    Value quest = Value::object({{"type", 6},
                                 {"index", _questIndex},
                                 {"item", 7},
                                 {"current", _progress},
                                 {"complete", 100},
                                 {"bet", _prize}});
    if (_progress > 100) {
        constexpr int MULTIPLY[] = {3, 5, 10, 25, 50, 100, 1000};
        ++_questIndex;
        _prize = 1000;
        _progress = 0;
        quest.set("current", 100);
        quest.set("multiply", MULTIPLY[random().index(std::size(MULTIPLY))]);
    }
    return quest;
}

/// Fills the headless horseman's meter a little. When it is full, the bonus game starts at the meter's own bet,
/// but not during free spins.
Value OfflineSpins::checkHorsemanQuest(Value& reply) {
    _prize += 50;
    _progress = std::min(_progress + 5, 100);
    Value quest = Value::object({{"bet", _prize}, {"item", 9}, {"current", _progress}, {"complete", 100}});
    if (_progress == 100 && !_freeSpins.running()) {
        reply.set("bonus", toList(getBonusArgs(3)));
        _prize = _progress = 0;
    }
    return quest;
}

Value OfflineSpins::getVipDebugResult(const Value& data) {
    constexpr int MOST_MACHINES = 20;
    int count = std::clamp(data.get<int>("slotCount"), 1, MOST_MACHINES);
    int line = _setting->lines();
    double bet = _setting->bet_level()[size_t(data.get<int>("betLevel")) - 1].number();
    _jackpot += bet * line;
    if (_jackpotHit == 0 && random().next() > 0.6) {
        _jackpotHit = getRandomJackpot();
        _jackpotIndex = NumberUtil::getRandElement(_setting->jp_items(), random());
        _jackpot = _jackpotHit - 6500;
    }

    Value windows = Value::list(), amounts = Value::list();
    for (const auto& window : _testSpinResult->nextResult(count)) {
        const auto wins = bingoHandler().checkBingo(line, window, {.isFullCheck = true});
        double win = lineWins(wins, bet);
        for (const auto& bingo : wins) win += bingo->type == BingoData::TYPE_VIPJP ? 123'456'789'012 : 0;
        windows.push(toList(window));
        amounts.push(win);
    }

    // offline, a room's jackpots have no amounts
    return answer(Value::object({{"result", windows}, {"win", amounts}, {"jp", Value::list()}}));
}

}
