#pragma once
#include "base/Value.h"
#include "orvo/engine/sound/BaseSound.h"

#include <map>
#include <string>

namespace dunmire {

class BaseSoundManager;
class SoundData;

/// Plays sounds by name. The table "sound" assigns tracks: "bg" is the music; any other track plays one sound
/// at a time; sounds without a track can overlap. With prefer() a machine replaces shared sounds by its own.
class SoundManager : public Object {
public:
    explicit SoundManager(std::string path, std::string settingName = "sound");
    ~SoundManager() override;

    /// Plays a sound. Returns an empty handle for an unknown name. A negative volume means the volume in the
    /// sound's row.
    Ref<BaseSound> play(const std::string& name, double startTime = 0, double volume = -1);
    void stop(const std::string& name); ///< stops any sound on the track of the named sound
    void pause(const std::string& name, bool fadeOut = true);
    void resume(const std::string& name);
    void end(const Ref<BaseSound>& sound); ///< fades out the sound that play() has returned
    void stopAll();
    /// For the game's time in the background: every sound stands still. Music and other loops that are played
    /// meanwhile begin at resumeAll(); shorter sounds are left out.
    void pauseAll();
    void resumeAll();
    void clearCache();
    bool hasSound(const std::string& name) const;

    void prefer(const std::string& name, const std::string& preferName);
    void clearPrefer(const std::string& name);

    double backgroundVolume() const;
    double effectVolume() const;
    bool backgroundMute() const;
    bool effectMute() const;
    void setBackgroundVolume(double value);
    void setEffectVolume(double value);
    /// Mutes the music. Unmuting starts the music that was requested last, also if that happened while muted.
    void setBackgroundMute(bool value);
    void setEffectMute(bool value);
    const std::string& rootPath() const { return _rootPath; }
    void setRootPath(std::string path) { _rootPath = std::move(path); }
    /// Volume as a named property, so that a tween can fade the music ("backgroundVolume").
    const Class& type() const override;

private:
    const std::string& actual(const std::string& name) const;
    Value row(const std::string& name) const;
    BaseSoundManager& player(const SoundData& sound) const;
    void setAway(bool value);
    static bool isMusic(const SoundData& sound);

    std::string _rootPath, _settingName;
    std::map<std::string, Ref<BaseSound>> _cache;
    std::map<std::string, std::string> _preferred; ///< replaced sound -> the machine's own sound
    std::string _music;                            ///< the requested music, also while muted
    Ref<BaseSoundManager> _background, _effects;
    bool _isAway = false; ///< the game is in the background
};

namespace SoundName {
inline constexpr const char *LOBBY_BG = "lobby_bg", *LOBBY_PAGE = "lobby_page", *MONEY_ADD = "money_add",
                            *MONEY_ADD2 = "money_add2", *COIN = "coin", *LOADING = "loading", *LEAVE = "leave",
                            *SELECT = "select", *CLICK = "click", *SPIN = "spin", *CHANCE = "chance",
                            *CHANCE_STOP = "chance_stop", *STOP = "stop", *SOSO = "soso", *WIN = "win",
                            *YOU_WON = "you_won", *BIG_WIN = "big_win", *BONUS_GAME = "bonus_game",
                            *LUCKY_SPIN = "lucky_spin", *JACKPOT = "jackpot", *LEVELUP = "levelup",
                            *BUTTON_HOVER = "button_hover", *BUTTON_DOWN = "button_down",
                            *SELECT_HOVER = "select_hover", *SELECT_DOWN = "select_down";
}

}
