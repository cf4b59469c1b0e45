#include "simulation/TestSpinResult.h"

#include "datas/SymbolConfig.h"
#include "definition/SlotId.h"

namespace dunmire {

namespace {

using Base = TestDefaultSpinResult;

struct TestGhostMetroSpinResult : Base {
    using Base::Base;
    Window getJackpotResult() override { return {19, 18, 19, 19, 19, 1, 19, 7, 16, 17, 2, 16, 8, 17, 18}; }
    Window getBonusResult(int) override { return {1, 4, 7, 10, 13, 2, 5, 8, 11, 14, 3, 6, 9, 12, 15}; }
    Window getLuckyResult(int) override { return {20, 16, 20, 18, 16, 1, 17, 18, 16, 20, 2, 16, 16, 10, 17}; }
    Script getCustomTestResult(int) override {
        return each({getJackpotResult(),
                     getBonusResult(3),
                     {18, 18, 16, 18, 18, 19, 19, 19, 19, 18, 1, 16, 7, 16, 20},
                     {18, 18, 16, 18, 18, 19, 18, 18, 19, 18, 1, 18, 17, 16, 20}});
    }
};

struct TestFarmSpinResult : Base {
    using Base::Base;
    Window getBonusResult(int count) override {
        if (count == 3) return {15, 3, 15, 2, 2, 11, 1, 11, 15, 14, 12, 15, 12, 1, 8};
        return {3, 4, 16, 1, 2, 15, 15, 8, 3, 14, 11, 4, 9, 15, 8};
    }
    Script getBonusTestResult(int) override { return each({getBonusResult(3), getBonusResult(4)}); }
    Script getFastTestResult(int) override { return getResultArray({0, 0, 0, 0, 0, 0, 0}); }
    Script getCustomTestResult(int) override {
        std::vector<Window> windows(11, {6, 4, 2, 7, 4, 5, 4, 8, 7, 3, 5, 4, 5, 2, 4});
        windows[0] = {6, 4, 6, 1, 5, 6, 4, 10, 1, 5, 10, 4, 10, 6, 10};
        std::fill_n(&windows[1], 5, Window{4, 3, 9, 7, 3, 4, 9, 9, 2, 5, 4, 9, 1, 2, 7});
        return each(std::move(windows));
    }
};

struct TestDragonSpinResult : TestFarmSpinResult {
    using TestFarmSpinResult::TestFarmSpinResult;
    Window getLuckyResult(int) override { return {16, 16, 16, 1, 2, 3, 8, 8, 3, 14, 4, 9, 9, 15, 8}; }
    Window getJackpotResult() override { return {2, 7, 2, 2, 2, 14, 14, 14, 14, 14, 8, 4, 4, 8, 8}; }
    Window getResultByType(int, Reels reels) override { return getRealResult(reels); }
    Script getFastTestResult(int) override { return each({getRealResult()}); }
    Script getCustomTestResult(int) override { return each({getRealResult()}); }
};

struct TestWerewolfSpinResult : Base {
    using Base::Base;
    Window getLuckyResult(int) override { return {11, 11, 1, 1, 2, 3, 8, 8, 3, 11, 4, 9, 9, 4, 8}; }
    Window getResultByType(int, Reels reels) override { return getRandomResult(reels); }
    Script getFastTestResult(int) override { return getResultArray({0, 0, 0, 0, 0, 0, 0}); }
    Script getCustomTestResult(int) override {
        std::vector<Window> windows{
            {4, 3, 9, 7, 9, 4, 1, 10, 2, 5, 4, 9, 1, 2, 7},   getLuckyResult(3),
            {11, 3, 9, 7, 3, 4, 1, 2, 2, 5, 4, 9, 1, 2, 7},   {10, 11, 1, 7, 3, 4, 1, 9, 2, 5, 4, 9, 1, 2, 7},
            {10, 10, 11, 7, 3, 4, 9, 2, 2, 5, 4, 9, 1, 2, 7}, {10, 10, 10, 7, 3, 4, 9, 11, 2, 5, 4, 9, 1, 2, 7},
            {10, 10, 10, 7, 3, 4, 1, 10, 2, 5, 4, 1, 1, 2, 7}};
        windows.resize(12, {6, 4, 2, 7, 4, 5, 4, 8, 7, 3, 5, 4, 5, 2, 4});
        return each(std::move(windows));
    }
};

struct TestChineseZombie2SpinResult : Base {
    using Base::Base;
    Window getLuckyResult(int) override { return {13, 13, 13, 1, 4, 1, 4, 4, 3, 1, 2, 6, 5, 5, 6}; }
    Script getCustomTestResult(int) override {
        std::vector<Window> windows{getLuckyResult(3)};
        while (windows.size() < 16) windows.push_back(getRealResult(Reels::FREE_SPIN));
        return each(std::move(windows));
    }
};

struct TestDrPlagueSpinResult : Base {
    using Base::Base;
    Window getBonusResult(int) override { return {8, 4, 7, 9, 8, 9, 3, 9, 1, 9, 3, 9, 9, 3, 3}; }
};

/// In free spins the last column is all of one kind.
struct TestFrankensteinSpinResult : Base {
    using Base::Base;
    Window getLuckyResult(int) override { return {10, 10, 10, 1, 2, 3, 8, 8, 3, 2, 4, 9, 9, 1, 8}; }
    Window getJackpotResult() override { return {2, 7, 2, 2, 2, 1, 2, 3, 4, 5, 8, 4, 4, 8, 8}; }
    Window getBonusResult(int) override { return {9, 9, 9, 9, 9, 2, 3, 8, 3, 4, 5, 4, 9, 6, 8}; }
    Window getResultByType(int, Reels reels) override { return getRandomResult(reels); }
    Window getRandomResult(Reels reels) override {
        Window window = Base::getRandomResult(reels);
        if (reels == Reels::FREE_SPIN) window.at(4) = window.at(9) = window.at(14) = 9;
        return window;
    }
    Script getBonusTestResult(int) override { return each({getBonusResult(3), getBonusResult(3)}); }
    Script getFastTestResult(int) override { return getResultArray({0, 0, 0, 0, 0, 0, 0}); }
    Script getCustomTestResult(int) override {
        std::vector<Window> windows{{9, 9, 9, 9, 2, 2, 3, 8, 3, 4, 5, 4, 9, 6, 8}, getBonusResult(3)};
        while (windows.size() < 7) windows.push_back(getRandomResult(Reels::FREE_SPIN));
        return each(std::move(windows));
    }
};

/// In free spins there is one scatter at most, and seldom that.
struct TestWitchSpinResult : Base {
    using Base::Base;
    Window getRandomResult(Reels reels) override {
        Window window = Base::getRandomResult(reels);
        if (reels == Reels::BASE) return window;
        int scatter = payTable().scatterId();
        auto left = std::ranges::count(window, scatter);
        if (left == 0) return window;
        auto stays = random().next() <= 0.3 ? 1 : 0;
        for (int& icon : window) {
            if (icon == scatter && left-- > stays) icon = 1;
        }
        return window;
    }
};

/// A window of three by three with icons only in the middle.
TestDefaultSpinResult::Window middle(int left, int center, int right) {
    return {0, 0, 0, left, center, right, 0, 0, 0};
}

struct TestOnlineClassicSpinResult : Base {
    using Base::Base;
    Window getResultByType(int, Reels) override { return middle(1, 1, 1); }
    std::optional<Script> getFullTestResult(int) override {
        return each({{1, 7, 4, 0, 0, 0, 2, 2, 7},
                     middle(1, 2, 3),
                     middle(2, 3, 6),
                     middle(3, 4, 7),
                     middle(1, 1, 6),
                     middle(1, 1, 1),
                     middle(2, 2, 2),
                     middle(3, 3, 3),
                     middle(4, 4, 4),
                     middle(5, 5, 5),
                     middle(6, 6, 6),
                     middle(7, 7, 7),
                     middle(8, 8, 8)});
    }
    Script getFastTestResult(int) override { return each({middle(1, 1, 1)}); }
    Script getBonusTestResult(int) override { return each({middle(1, 1, 1)}); }
    Script getCustomTestResult(int slotCount) override { return *getFullTestResult(slotCount); }
};

/// Machines whose free-spin symbol may have no picture, and then never shows.
struct TallSymbols : Base {
    using Base::Base;
    bool showsFreeSpins() const {
        int symbol = payTable().scatterId() ? payTable().scatterId() : payTable().luckyId();
        SymbolConfig* config = _setting->symbolConfig();
        return symbol &&
               !(config && symbol <= int(config->height().size()) && config->height()[symbol - 1] == 0);
    }
};

struct TestJackAndTheBeanstalkSpinResult : TallSymbols {
    using TallSymbols::TallSymbols;
    std::optional<Script> getFullTestResult(int) override {
        std::vector<Window> windows;
        if (payTable().jackpotId()) windows.push_back(getJackpotResult());
        windows.push_back({1, 9, 9, 9, 1, 1, 9, 9, 9, 1, 1, 9, 9, 9, 1});
        windows.push_back({1, 2, 9, 2, 1, 1, 9, 9, 9, 1, 1, 9, 9, 9, 1});
        windows.push_back({1, 9, 9, 9, 1, 1, 2, 9, 2, 1, 1, 2, 9, 2, 1});
        if (showsFreeSpins()) windows.push_back(getLuckyResult(3));
        windows.push_back({1, 10, 10, 10, 1, 1, 10, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 10, 1, 1, 10, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 3, 1, 1, 10, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 3, 1, 1, 2, 10, 10, 1, 1, 10, 10, 10, 1});
        windows.push_back({1, 2, 10, 3, 1, 1, 2, 10, 3, 1, 1, 10, 10, 10, 1});
        return each(std::move(windows));
    }
};

struct TestBluebeardSpinResult : TallSymbols {
    using TallSymbols::TallSymbols;
    std::optional<Script> getFullTestResult(int) override {
        std::vector<Window> windows;
        if (payTable().jackpotId()) windows.push_back(getJackpotResult());
        windows.push_back({1, 9, 9, 9, 1, 2, 9, 1, 2, 3, 1, 3, 2, 9, 1});
        if (showsFreeSpins()) windows.push_back(getLuckyResult(3));
        windows.resize(windows.size() + 5, {1, 11, 11, 11, 1, 1, 11, 11, 11, 1, 1, 11, 11, 11, 1});
        return each(std::move(windows));
    }
};

/// Several machines; wilds stay where they are as long as free spins last.
class TestKrampusSpinResult : public Base {
public:
    using Base::Base;
    std::optional<Script> getFullTestResult(int slotCount) override {
        int W = payTable().wildId();
        Script script;
        if (payTable().jackpotId()) script.push_back({getJackpotResult()});
        if (hasFreeSpins()) {
            script.push_back({getLuckyResult(3)});
            script.push_back({{W, W, W, 6, 9, 4, 8, 3, 6, 5, 4, 8, 6, 5, 4}});
            if (slotCount > 1) script.back().push_back({W, W, W, 3, 4, 8, 7, 6, 2, 1, 8, 7, 6, 2, 8});
        }
        for (Answer& answer : script) {
            while (int(answer.size()) < slotCount) answer.push_back(getRandomResult());
        }
        return script;
    }
    Answer nextResult(int slotCount) override {
        int W = payTable().wildId();
        Answer answer = Base::nextResult(slotCount);
        for (size_t i = 0; isFreespin() && i < std::min(answer.size(), _previous.size()); ++i) {
            for (size_t cell = 0; cell < std::min(answer[i].size(), _previous[i].size()); ++cell) {
                if (_previous[i][cell] == W) answer[i][cell] = W;
            }
        }
        return _previous = answer;
    }

private:
    Answer _previous;
};

/// Up to four machines of three by three.
struct TestClassicSpinResult : Base {
    using Base::Base;
    std::optional<Script> getFullTestResult(int slotCount) override {
        const Window X{0, 1, 0, 6, 0, 6, 0, 2, 0},
            NONE = middle(3, 4, 2), ONE = middle(1, 1, 1), TWO = middle(2, 2, 2), THREE = middle(3, 3, 3),
            FOUR = middle(4, 4, 4), FIVE = middle(5, 5, 5), SIX = middle(6, 6, 6);
        switch (slotCount) {
        case 1: return each({NONE, ONE, TWO, THREE, FOUR, FIVE, SIX});
        case 2: return Script{{NONE, ONE}, {TWO, THREE}, {FOUR, FIVE}, {SIX, X}};
        case 3: return Script{{NONE, ONE, TWO}, {THREE, FOUR, FIVE}, {SIX, X, X}};
        case 4:
            return Script{{NONE, ONE, X, X}, {TWO, ONE, X, X},  {THREE, ONE, X, X},
                          {FOUR, ONE, X, X}, {FIVE, ONE, X, X}, {SIX, middle(1, 2, 1), X, X}};
        default: return {};
        }
    }
    Window getResultByType(int, Reels) override { return middle(1, 1, 1); }
    Script getFastTestResult(int slotCount) override { return {Answer(slotCount, middle(1, 1, 1))}; }
    Script getBonusTestResult(int slotCount) override { return getFastTestResult(slotCount); }
    Script getCustomTestResult(int slotCount) override {
        return getFullTestResult(slotCount).value_or(Script());
    }
};

template <typename T>
Ref<TestDefaultSpinResult> of(Ref<SlotSetting> setting) {
    return make<T>(std::move(setting));
}

const std::unordered_map<int, Ref<TestDefaultSpinResult> (*)(Ref<SlotSetting>)> MACHINES = {
    {SlotId::GHOST_METRO, of<TestGhostMetroSpinResult>},
    {SlotId::DRAGON, of<TestDragonSpinResult>},
    {SlotId::FARM, of<TestFarmSpinResult>},
    {SlotId::WEREWOLF, of<TestWerewolfSpinResult>},
    {SlotId::CHINESE_ZOMBIE2, of<TestChineseZombie2SpinResult>},
    {SlotId::DOCTOR_PLAGUE, of<TestDrPlagueSpinResult>},
    {SlotId::FRANKENSTEIN, of<TestFrankensteinSpinResult>},
    {SlotId::WITCH, of<TestWitchSpinResult>},
    {SlotId::ONLINE_CASSIC, of<TestOnlineClassicSpinResult>},
    {SlotId::JACK_AND_THE_BEANSTALK, of<TestJackAndTheBeanstalkSpinResult>},
    {SlotId::BLUEBEARD, of<TestBluebeardSpinResult>},
    {SlotId::KRAMPUS, of<TestKrampusSpinResult>},
    {SlotId::CLASSIC, of<TestClassicSpinResult>},
};

}

Ref<TestDefaultSpinResult> TestSpinResult::create(Ref<SlotSetting> setting, std::function<bool()> isFreeSpin) {
    auto machine = MACHINES.find(setting->id());
    auto source = machine == MACHINES.end() ? make<TestDefaultSpinResult>(setting) : machine->second(setting);
    source->setFreeSpinSource(std::move(isFreeSpin));
    return source;
}

}
