#pragma once
#include "base/Value.h"

#include <set>
#include <string>
#include <vector>

namespace dunmire {

class SlotSetting;

/// Texts and picture of a win that the player may share, and gift tokens from links that wait to be
/// redeemed.
class SNSData {
public:
    SNSData();
    ~SNSData();

    using Tokens = std::vector<std::string>;
    Tokens fanGift, shareGift, notification_gift; ///< gifts that wait for the player
    std::set<std::string> takenTokens; ///< all tokens so far, because a player can use each token once
    /// Sets the signed-in player. A new player can use the tokens that the former player has used.
    void setPlayer(const std::string& uid);
    std::string url; ///< the first part of all app links

    void setSlot(Ref<SlotSetting> setting); ///< the open machine; it stays set after the player has left it
    void setSNS(int snsId);                 ///< one of SNSId

    int id() const { return _row.get<int>("id"); }
    std::string name() const { return _row["name"].text(); }
    int title() const { return _row.get<int>("title"); }             ///< id of its text
    int description() const { return _row.get<int>("description"); } ///< id of its text
    int reward() const { return _row.get<int>("reward"); }
    int slotId() const; ///< id of the machine's name
    std::string picture() const;
    std::string getTitleString() const;
    std::string getDescriptionString(const std::string& winString) const;

private:
    std::string _player;
    Ref<SlotSetting> _slot;
    Value _row;
};

}
