#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <vector>

namespace dunmire {

class BaseSound;
class ColorMatrixFilter;
class IProcess;

/// Celebrates a jackpot: the screen turns grey, and the win is counted up. After fifteen seconds, or a touch
/// after the fifth, the player collects the jackpot's item, or shares it first.
class JackpotPopUp : public PopUpCommand {
public:
    JackpotPopUp();
    ~JackpotPopUp() override;

    struct Data {
        double win = 0;
        Ref<DisplayObject> image = {}; ///< the item's picture, in the size in which it is shown
        std::string jackpotUrl = {};   ///< URL of the item's picture
        int slotId = 0;
    };
    /// Also begins to prepare the share.
    JackpotPopUp& setData(Data data);

    double coin() const { return _coin; } ///< the number on the screen, which counts up to the win
    void setCoin(double value);
    /// How grey the screen beneath this popup is, 0 to 1000.
    int mainColorValue() const { return _mainColorValue; }
    void setMainColorValue(int value);
    void test(std::function<void()> onComplete = {}) override;

protected:
    void onOpen() override;
    void onClose() override;
    void dispose() override;

private:
    Script show();
    void playSounds();
    void stopMusic();
    Ref<BaseSound> soundAt(const char* name, double second);
    void countUp_onComplete();
    void share_onPrepared();
    void share();
    void collect();
    void releaseButtons();
    void grayBeneath();
    void colorBeneath();
    void fade(std::string_view name, float alpha, double seconds);

    Data _data;
    double _coin = 0;
    int _mainColorValue = 0;
    bool _isCounted = false, _isCollected = false;
    std::vector<Ref<BaseSound>> _clapping; ///< sounds that end when the win is counted
    std::vector<WeakRef<DisplayObject>> _beneath;
    Ref<IProcess> _shareProcess;
    Scope _counting, _buttons;
};

}
