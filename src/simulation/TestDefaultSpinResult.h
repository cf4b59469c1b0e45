#pragma once
#include "base/Event.h"
#include "datas/GameServices.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"

#include <functional>
#include <optional>

namespace dunmire {

/// Draws the windows of a machine, also for the live server. Some modes begin with a script, so that a test
/// sees rare results soon. Then the windows are random, from the machine's strips or weights. Machines with
/// other scripts or windows derive from this class.
class TestDefaultSpinResult : public Object {
public:
    using Window = std::vector<int>;    ///< icons, row by row
    using Answer = std::vector<Window>; ///< one window for each machine that spins
    using Script = std::vector<Answer>;
    enum class Reels { BASE, FREE_SPIN };
    /// Goals of automatic tests.
    enum Mode { FULL_TEST = 1, FAST_TEST, BONUS_TEST, CUSTOM_TEST, FREE_SPIN_TEST, SPIN_TEST };

    explicit TestDefaultSpinResult(Ref<SlotSetting> setting);
    void setFreeSpinSource(std::function<bool()> isFreeSpin) { _isFreeSpin = std::move(isFreeSpin); }

    int mode() const { return _mode; }
    /// Has no effect after a script has begun.
    void setMode(int mode) { _mode = mode; }

    Answer nextResult(int slotCount);

    /// Lets free spins show scatters, which win more free spins. The live server uses this.
    void keepScatters() { _keepsScatters = true; }

    /// Sets fixed strips, one list for each reel, or none.
    void setReels(const Value& reelSymbols, const Value& freespinSymbols = {});
    void setDefaultReels(const Value& reels) { _defaultReels = strips(reels); }
    /// Discards the prepared icons of paid spins.
    void clearBuffer() { _queues.clear(); }

    // --- single windows; empty if the machine has none for the count
    virtual Window getResultByType(int type, Reels reels = Reels::BASE);
    virtual Window getJackpotResult();
    virtual Window getBonusResult(int bonusCount = 3);
    virtual Window getLuckyResult(int luckyCount = 3);
    Window getEmptyResult();
    /// A random window from prepared icons. In free spins it has no scatters, unless keepScatters() was called.
    virtual Window getRandomResult(Reels reels = Reels::BASE);
    /// A random window: each reel stops at a random place of its strip.
    Window getRealResult(Reels reels = Reels::BASE);

    // --- scripts; none if the machine has no script for that many machines
    virtual std::optional<Script> getFullTestResult(int slotCount);
    virtual Script getFastTestResult(int slotCount);
    virtual Script getBonusTestResult(int slotCount);
    virtual Script getCustomTestResult(int slotCount);

protected:
    bool keepsScatters() const { return _keepsScatters; }
    bool isFreespin() const { return _isFreeSpin && _isFreeSpin(); }
    Reels currentReels() const { return isFreespin() ? Reels::FREE_SPIN : Reels::BASE; }
    Window nextRandomResult();
    PayTableData& payTable() const { return _setting->payTable(); }
    Random& random() const { return _setting->services().random(); }
    /// Creates a script for a single machine.
    static Script each(std::vector<Window> windows);
    Script getResultArray(std::initializer_list<int> types);
    /// Icons of the symbols that win something rare; 1 if the machine has no such symbol.
    struct RareIcons {
        int jackpot, bonus, lucky; ///< "lucky" gives lucky or free spins
    };
    RareIcons rareIcons() const;
    bool hasFreeSpins() const { return payTable().scatterId() || payTable().luckyId(); }

    Ref<SlotSetting> _setting;

private:
    using Strips = std::vector<std::vector<int>>;
    static Strips strips(const Value& lists);
    void bus_onChangeReels(Event& event);
    bool fits(const Window& window) const;
    Window window(int type) const;
    Window wholeWindow(int type) const;
    int iconOf(int symbol) const;
    int take(int column, Reels reels);
    std::vector<int> draw(int column, Reels reels, int last);

    int _mode = FULL_TEST;
    bool _keepsScatters = false;
    std::optional<Script> _script;
    size_t _position = 0;
    std::function<bool()> _isFreeSpin;
    Strips _reelSymbols, _freespinSymbols, _defaultReels;
    /// Prepared icons of each reel; the last element is used first.
    Strips _queues, _freespinQueues;
};

}
