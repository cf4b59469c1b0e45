#pragma once
#include "base/Value.h"

#include <set>
#include <string>

namespace dunmire {

class SlotSetting;

/// The moment that the player may share, with its texts and picture, and the gifts that came by link and wait
/// to be redeemed.
class SNSData {
public:
    SNSData();
    ~SNSData();

    std::string fanGift, shareGift, notification_gift; ///< tokens; empty for none
    std::set<std::string> takenTokens;                 ///< all that have been here: each counts once a player
    /// The player who is signed in now; another one may take the tokens that the former player took.
    void setPlayer(const std::string& uid);
    std::string url;                                   ///< what app links begin with

    void setSlot(Ref<SlotSetting> setting); ///< the machine the player is in; kept after leaving it
    void setSNS(int snsId);                 ///< one of SNSId

    int id() const { return _row.get<int>("id"); }
    std::string name() const { return _row["name"].text(); }
    int title() const { return _row.get<int>("title"); }             ///< id of its text
    int description() const { return _row.get<int>("description"); } ///< the same
    int reward() const { return _row.get<int>("reward"); }
    int slotId() const; ///< id of the text that names the machine
    std::string picture() const;
    std::string getTitleString() const;
    std::string getDescriptionString(const std::string& winString) const;

private:
    std::string _player;
    Ref<SlotSetting> _slot;
    Value _row;
};

}
