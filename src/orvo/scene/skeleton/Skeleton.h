#pragma once
#include "base/Scheduler.h"
#include "orvo/scene/skeleton/SkeletonData.h"
#include "scene/Sprite.h"

#include <deque>
#include <map>

namespace dunmire {

/// An animation that plays or waits on a track. Dispatches "complete" at the end of every run.
class SkeletonTrackEntry : public EventDispatcher {
public:
    const std::string& name() const { return _name; }
    bool finished() const { return _times > 0 && _passes >= _times; }

private:
    friend class Skeleton;
    std::string _name;
    const SkeletonData::Animation* _animation = nullptr; ///< null for the setup pose
    double _elapsed = 0, _delay = 0;
    double _mix = -1; ///< seconds of the cross-fade; negative to use setMix()'s value
    int _times = 0, _passes = 0;
    bool _due = false; ///< the entry before it has ended a run, and the delay is running
};

/// Options for playing an animation.
struct SkeletonPlay {
    static constexpr int AS_DATA_SAYS = -1;
    int track = 0;
    int times = AS_DATA_SAYS; ///< number of runs; 0 repeats for ever
    double from = 0;          ///< start position in seconds
    double delay = 0;         ///< seconds; only used by queue()
};

/// Shows an animated figure. It moves only while it is on the display's clock.
///
/// Each track plays one animation. If several animations move the same bone or slot, the highest track wins.
/// Dispatches "loopComplete" at the end of every run on any track.
class Skeleton : public Sprite, public Animatable {
public:
    static constexpr const char* LOOP_COMPLETE = "loopComplete";

    explicit Skeleton(Ref<SkeletonData> data);
    ~Skeleton() override;
    const SkeletonData& data() const { return *_data; }

    /// Plays an animation and drops all others of its track. Null if the figure has no such animation.
    SkeletonTrackEntry* play(std::string_view animation, const SkeletonPlay& play = {});
    /// Queues an animation. It starts `delay` seconds after the end of the present animation's run.
    SkeletonTrackEntry* queue(std::string_view animation, const SkeletonPlay& play = {});
    /// Queues the end of the track's animation, which fades out within mixSeconds.
    SkeletonTrackEntry* queueEmpty(int track, double mixSeconds, double delay);
    /// Stops all tracks; the figure keeps its pose.
    void clear() { _tracks.clear(); }
    bool playing() const;
    /// Sets the duration of the cross-fade between two animations that follow each other on a track.
    void setMix(std::string_view from, std::string_view to, double seconds);
    void setToSetupPose();

    /// A bone's position in the figure's space; the origin for an unknown name.
    Point bonePosition(std::string_view name) const;

    void advanceTime(double seconds) override;
    void dispose() override;

private:
    struct Track {
        Ref<SkeletonTrackEntry> current, previous;
        double mixed = 0, mix = 0; ///< elapsed and total seconds of the cross-fade from `previous`
        std::deque<Ref<SkeletonTrackEntry>> next;
    };
    /// All values that animations can change.
    struct State {
        std::vector<SkeletonData::Pose> bones;
        std::vector<SkeletonData::Slot> slots;
    };

    Ref<SkeletonTrackEntry> entry(std::string_view animation, int times) const;
    static bool advance(SkeletonTrackEntry& entry, double seconds);
    void follow(Track& track);
    static void apply(const SkeletonTrackEntry& entry, State& state);
    static void blend(State& state, const State& other, float share);
    void pose();
    void show();

    Ref<SkeletonData> _data;
    State _setup, _state;
    std::vector<Matrix> _matrices; ///< matrices from each bone's space to the figure's
    std::map<int, Track> _tracks;
    std::map<std::pair<std::string, std::string>, double> _mixes;
};

}
