/*
 * Keeps settings in a JSON file but diverts the token to the key store, in both setData() and
 * getData(), so callers use one interface for both. The constructor converts older data before
 * anyone can read it.
 */
#include "resource/PreferencesSetting.h"

#include "base/Loose.h"
#include "platform/KeyStore.h"

namespace dunmire {

PreferencesSetting::PreferencesSetting(Files& files, KeyStore& keys)
    : RecordData(
          files, "preferences.json",
          Value::object(
              {{"backgroundVolume", true}, {"effectVolume", true}, {"isRate", false}, {"announcement", true}})),
      _keys(keys) {
    bringUpToDate();
}

/// Converts files of earlier versions, which contain the session token, and the login mode as a word.
void PreferencesSetting::bringUpToDate() {
    // The token goes to the key store before it is removed from the file; an empty one is just
    // dropped.
    if (_data.has(TOKEN)) {
        if (!_data[TOKEN].text().empty()) _keys.put(TOKEN, _data[TOKEN].text());
        _data.remove(TOKEN);
        writeJSON();
    }
    if (_data[LOGINMODE] == Value("facebook")) setData(LOGINMODE, 2);
    if (_data[LOGINMODE] == Value("guest")) {
        setData(LOGINMODE, 8);
        // A guest's user id also becomes the device id.
        setData(DEVICE_ID, _data[USER_ID]);
    }
    if (!_data.has("announcement")) setAnnouncement(true);
}

void PreferencesSetting::setData(std::string_view name, Value data) {
    if (name != TOKEN)
        RecordData::setData(name, std::move(data));
    else if (data.text().empty())
        _keys.remove(TOKEN);
    else
        _keys.put(TOKEN, data.text());
}

Value PreferencesSetting::getData(std::string_view name) const {
    if (name != TOKEN) return RecordData::getData(name);
    auto token = _keys.get(TOKEN);
    return token ? Value(*token) : Value();
}

int PreferencesSetting::loginMode() const { return toInt32(getData(LOGINMODE)); }

bool PreferencesSetting::flag(std::string_view name) const { return truthy(getData(name)); }

}
