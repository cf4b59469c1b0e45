#pragma once
#include "resource/RecordData.h"

namespace dunmire {

class KeyStore;

/// What the game remembers from one start to the next: the last login, the sound switches, the ticker.
/// The session token is the one secret among it; it lives in the device's key store and never in the file.
class PreferencesSetting : public RecordData {
public:
    static constexpr const char *LOGINMODE = "loginMode", *TOKEN = "token", *USER_ID = "userID",
                                *DEVICE_ID = "devicId", *EMAIL = "email", *SOUND = "sound";

    PreferencesSetting(Files& files, KeyStore& keys);

    void setData(std::string_view name, Value data) override;
    Value getData(std::string_view name) const override;

    /// 0 none, 1 user id, 2 social network, 3 Google, 8 device guest.
    int loginMode() const;
    std::string token() const { return getData(TOKEN).text(); } ///< empty for none
    std::string userID() const { return getData(USER_ID).text(); }
    std::string deviceId() const { return getData(DEVICE_ID).text(); } ///< older records have one

    bool backgroundMute() const { return flag("backgroundMute"); }
    void setBackgroundMute(bool value) { setData("backgroundMute", value); }
    bool effectMute() const { return flag("effectMute"); }
    void setEffectMute(bool value) { setData("effectMute", value); }
    bool isRate() const { return flag("isRate"); } ///< the player has been asked to rate the game
    void setIsRate(bool value) { setData("isRate", value); }
    bool announcement() const { return flag("announcement"); }
    void setAnnouncement(bool value) { setData("announcement", value); }

private:
    bool flag(std::string_view name) const;
    void bringUpToDate();
    KeyStore& _keys;
};

}
