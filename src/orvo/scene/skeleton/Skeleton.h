#pragma once
#include "base/Scheduler.h"
#include "orvo/scene/skeleton/SkeletonData.h"
#include "scene/Sprite.h"

#include <deque>
#include <map>

namespace dunmire {

/// An animation that plays on a track, or waits there. Dispatches "complete" at the end of every pass.
class SkeletonTrackEntry : public EventDispatcher {
public:
    const std::string& name() const { return _name; }
    bool finished() const { return _times > 0 && _passes >= _times; }

private:
    friend class Skeleton;
    std::string _name;
    const SkeletonData::Animation* _animation = nullptr; ///< null: the setup pose
    double _elapsed = 0, _delay = 0;
    double _mix = -1; ///< seconds of cross-fade; negative: as the table says
    int _times = 0, _passes = 0;
    bool _due = false; ///< the pass before it has ended, its delay runs
};

/// How an animation plays.
struct SkeletonPlay {
    static constexpr int AS_DATA_SAYS = -1;
    int track = 0;
    int times = AS_DATA_SAYS; ///< 0 is for ever
    double from = 0;          ///< seconds into the animation
    double delay = 0;         ///< only for queue()
};

/// A figure on the screen. It moves while it is on the display's clock.
///
/// Each track plays one animation; higher tracks win over lower ones where both move the same thing.
/// Dispatches "loopComplete" at the end of every pass on any track.
class Skeleton : public Sprite, public Animatable {
public:
    static constexpr const char* LOOP_COMPLETE = "loopComplete";

    explicit Skeleton(Ref<SkeletonData> data);
    ~Skeleton() override;
    const SkeletonData& data() const { return *_data; }

    /// Replaces what the track plays and what waits there. Null when the figure has no such animation.
    SkeletonTrackEntry* play(std::string_view animation, const SkeletonPlay& play = {});
    /// Follows what the track plays, so many seconds after the end of its running pass.
    SkeletonTrackEntry* queue(std::string_view animation, const SkeletonPlay& play = {});
    /// The same for no animation at all: the track lets go in so many seconds.
    SkeletonTrackEntry* queueEmpty(int track, double mixSeconds, double delay);
    /// Stops all tracks; the figure stays as it stands.
    void clear() { _tracks.clear(); }
    bool playing() const;
    /// How long one animation fades into the other when they follow each other on a track.
    void setMix(std::string_view from, std::string_view to, double seconds);
    void setToSetupPose();

    /// Where a bone is, in the figure's own space; its origin for an unknown name.
    Point bonePosition(std::string_view name) const;

    void advanceTime(double seconds) override;
    void dispose() override;

private:
    struct Track {
        Ref<SkeletonTrackEntry> current, previous;
        double mixed = 0, mix = 0; ///< seconds of the cross-fade from the previous one
        std::deque<Ref<SkeletonTrackEntry>> next;
    };
    /// Everything that animations move.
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
    std::vector<Matrix> _matrices; ///< of the bones, in the figure's space
    std::map<int, Track> _tracks;
    std::map<std::pair<std::string, std::string>, double> _mixes;
};

}
