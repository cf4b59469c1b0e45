#pragma once
#include "base/Event.h"
#include "datas/GameServices.h"
#include "datas/PayTableData.h"
#include "datas/SlotSetting.h"

#include <functional>
#include <optional>

namespace dunmire {

/// Draws the windows of a machine, for the live server too. First it plays a script, if the mode has one, so
/// that a test soon sees what is rare; then windows come at random, from the machine's strips or its weights.
/// Machines that show their rare windows otherwise derive from this.
class TestDefaultSpinResult : public Object {
public:
    using Window = std::vector<int>;    ///< icons, row by row
    using Answer = std::vector<Window>; ///< one for each machine that spins
    using Script = std::vector<Answer>;
    enum class Reels { BASE, FREE_SPIN };
    /// What an automatic test is after.
    enum Mode { FULL_TEST = 1, FAST_TEST, BONUS_TEST, CUSTOM_TEST, FREE_SPIN_TEST, SPIN_TEST };

    explicit TestDefaultSpinResult(Ref<SlotSetting> setting);
    void setFreeSpinSource(std::function<bool()> isFreeSpin) { _isFreeSpin = std::move(isFreeSpin); }

    int mode() const { return _mode; }
    /// Without effect on a script that has begun.
    void setMode(int mode) { _mode = mode; }

    virtual Answer nextResult(int slotCount);

    /// Free spins show scatters, too, and so win further ones. The live server asks for that.
    void keepScatters() { _keepsScatters = true; }

    /// Lists of strips, one a reel; or none.
    void setReels(const Value& reelSymbols, const Value& freespinSymbols = {});
    void setDefaultReels(const Value& reels) { _defaultReels = strips(reels); }
    /// Forgets what was drawn ahead for paid spins.
    void clearBuffer() { _queues.clear(); }

    // --- single windows; empty when there is none for the count
    virtual Window getResultByType(int type, Reels reels = Reels::BASE);
    virtual Window getJackpotResult();
    virtual Window getBonusResult(int bonusCount = 3);
    virtual Window getLuckyResult(int luckyCount = 3);
    Window getEmptyResult();
    /// Drawn ahead column by column, and without scatters during free spins unless they are kept.
    virtual Window getRandomResult(Reels reels = Reels::BASE);
    /// From random stops of whole strips.
    Window getRealResult(Reels reels = Reels::BASE);

    // --- scripts; none when the machine has none for so many at once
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
    /// A script for one machine.
    static Script each(std::vector<Window> windows);
    Script getResultArray(std::initializer_list<int> types);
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
    /// Icons drawn ahead, the next one last.
    Strips _queues, _freespinQueues;
};

}
