#pragma once
#include "resource/RecordData.h"

namespace dunmire {

class KeyStore;

/// Settings that outlast the program: the last login, the sound switches, the ticker. The session token is
/// secret, so it is stored in the device's key store, never in the file.
class PreferencesSetting : public RecordData {
public:
    static constexpr const char *LOGINMODE = "loginMode", *TOKEN = "token", *USER_ID = "userID",
                                *DEVICE_ID = "devicId", *EMAIL = "email", *SOUND = "sound";

    PreferencesSetting(Files& files, KeyStore& keys);

    void setData(std::string_view name, Value data) override;
    Value getData(std::string_view name) const override;

    /// The last login: 0 none, 1 user id, 2 social network, 3 Google, 8 device guest.
    int loginMode() const;
    std::string token() const { return getData(TOKEN).text(); } ///< the session token; empty if there is none
    std::string userID() const { return getData(USER_ID).text(); }
    /// The device id in records of earlier versions.
    std::string deviceId() const { return getData(DEVICE_ID).text(); }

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
