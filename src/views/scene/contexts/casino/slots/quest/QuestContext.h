#pragma once
#include "base/Random.h"
#include "orvo/autoplay/ITest.h"
#include "views/scene/contexts/casino/slots/online/games/Picks.h"
#include "views/scene/contexts/menu/MenuScreen.h"

#include <array>
#include <vector>

namespace dunmire {

class QuestData;

/// The quest screen of a quest machine. It describes the present quest, or celebrates a completed one: the
/// player turns one of three cards, whose factor the server has drawn, and gets the quest's coins times this
/// factor. Then the next quest is shown, and after the last one the next machine.
class QuestContext : public MenuScreen, public ITest {
public:
    static constexpr const char *INFORMATION = "information", *COMPLETE = "complete";
    static constexpr int TOP_SCORE = 1000; ///< the highest factor; its cards have golden frames and fire
    /// The cards' factors, in the order of the card clip's frames.
    static constexpr std::array MULTIPLY_SETTING = {3, 5, 10, 25, 50, 100, 1000};
    /// Factors for the two other cards, as positions in MULTIPLY_SETTING: one of them is the best that is left.
    static std::array<int, 2> getOtherMultiply(int multiplyIndex, Random& random);

    QuestContext();
    ~QuestContext() override;
    void open(const Value& args = {}) override;
    void onOpened() override;
    void onClosed() override;
    /// Null during a celebration.
    DisplayObject* closeButton() const override;
    /// Presses what can be pressed and turns a card, until the window is closed.
    void test(std::function<void()> onComplete = {}) override;

    double permanentReward() const { return _reward; }
    void setPermanentReward(double value);

private:
    Script celebrateToTheEnd();
    Script celebrate();
    Script press(std::string button);
    Script exchange(Ref<Sprite> old, Ref<Sprite> next);
    Script pickCard();
    Script showQuestPrize(Ref<Sprite> picked);
    Script collect();

    Ref<Sprite> build(const std::string& row, Sprite* into);
    Ref<Sprite> getQuestInformation();
    /// The machine that the last quest has opened; null while there are more quests.
    Ref<Sprite> getUnlockSlot();
    std::vector<Ref<Sprite>> cards() const;
    struct Turn {
        double delay = 0, close = 0, open = 0, alpha = 1;
    };
    void flip(Sprite& card, const Turn& turn);
    void addFire(Sprite& card);

    std::string _type;
    Ref<QuestData> _quest; ///< a copy, because the player's record goes on to the next quest
    Ref<Sprite> _information, _cards;
    Ref<Picks> _picks = make<Picks>();
    double _reward = 0;
    bool _isCollected = false; ///< true as soon as the reward is asked for
};

}
