#pragma once
#include "base/Scope.h"
#include "orvo/scene/ui/PopUpCommand.h"

#include <vector>

namespace dunmire {

class BaseSound;
class ColorMatrixFilter;
class IProcess;

/// A jackpot was hit: the world turns grey, and only the win counts. It takes fifteen seconds until the amount
/// stands there, or a touch after the fifth; then the player collects the jackpot's item, or shares it first.
class JackpotPopUp : public PopUpCommand {
public:
    JackpotPopUp();
    ~JackpotPopUp() override;

    struct Data {
        double win = 0;
        Ref<DisplayObject> image = {}; ///< of the item, in the size in which it is shown
        std::string jackpotUrl = {};   ///< where that picture is
        int slotId = 0;
    };
    /// Also begins to prepare the share.
    JackpotPopUp& setData(Data data);

    double coin() const { return _coin; } ///< as shown
    void setCoin(double value);
    /// How grey the screen is beneath it, 0 to 1000.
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
    void flyToCollections();
    void grayBeneath();
    void colorBeneath();
    void fade(std::string_view name, float alpha, double seconds);

    Data _data;
    double _coin = 0;
    int _mainColorValue = 0;
    bool _isCounted = false, _isCollected = false;
    std::vector<Ref<BaseSound>> _clapping; ///< until the win is counted
    std::vector<WeakRef<DisplayObject>> _beneath;
    Ref<IProcess> _shareProcess;
    Scope _counting, _buttons;
};

}
