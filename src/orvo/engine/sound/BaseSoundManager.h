#pragma once
#include "base/Event.h"

#include <map>
#include <string>

namespace dunmire {

class BaseSound;

/// Plays one sound at a time on each named track. Its volume is the manager's volume times the track's. With an
/// empty track name, sounds overlap and can't be stopped.
class BaseSoundManager : public Object {
public:
    struct Play {
        double startTime = 0, volume = 1;
        std::string track = {};
    };
    /// Plays a sound. While muted it does nothing, and the sound isn't played later either.
    void play(Ref<BaseSound> sound, const Play& how);
    void stop(const std::string& track);
    void pause(const std::string& track); ///< the paused sound stays on its track
    void resume(Ref<BaseSound> sound, double volume, const std::string& track);
    BaseSound* getSound(const std::string& track) const;
    void stopAll();

    double volume() const { return _volume; }
    void setVolume(double value);
    bool mute() const { return _mute; }
    void setMute(bool value);

private:
    void sound_onComplete(Event& event);
    void apply();

    std::map<std::string, Ref<BaseSound>> _sounds;
    std::map<std::string, double> _volumes;
    double _volume = 0.8;
    bool _mute = false;
};

}
