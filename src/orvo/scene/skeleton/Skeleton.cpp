/*
 * Plays animations on numbered tracks and shows the result through child images, one per slot.
 * Time enters through advanceTime(), which moves the entries of each track, starts waiting ones
 * through follow() and then calls pose(). That method starts from the setup pose, lets the tracks
 * write over it in ascending order of their numbers, and hands the state to show(), which computes
 * the bone matrices and updates the images.
 */
#include "orvo/scene/skeleton/Skeleton.h"

#include "scene/Engine.h"
#include "scene/Shapes.h"

#include <numbers>

namespace dunmire {

namespace {

using Pose = SkeletonData::Pose;
using Timeline = SkeletonData::Timeline;

// Scales first, then rotates, then moves. Without rotation, scales of 2 and 3 give a = 2, d = 3
// and zeros for b and c.
Matrix matrixOf(const Pose& pose) {
    float sine = std::sin(pose.rotation), cosine = std::cos(pose.rotation);
    return {
        pose.scaleX * cosine, pose.scaleX * sine, -pose.scaleY * sine, pose.scaleY * cosine, pose.x, pose.y};
}

/// Interpolates between two angles the shorter way round, so that a cross-fade doesn't spin the figure.
float turned(float from, float to, float share) {
    // remainder() brings the difference into the range from -pi to pi. From 3 to -3 it turns -6
    // into about 0.28, so half the way is 3.14 and not 0.
    return from + std::remainder(to - from, 2 * std::numbers::pi_v<float>) * share;
}

}

Skeleton::Skeleton(Ref<SkeletonData> data) : _data(std::move(data)) {
    for (const auto& bone : _data->bones) _setup.bones.push_back(bone.pose);
    _setup.slots = _data->slots;
    _matrices.resize(_data->bones.size());
    // show() casts child i to Image and fills it from slot i, so the images must exist before the
    // first pose and keep the order of the slots.
    for (size_t i = 0; i < _data->slots.size(); ++i) add<Image>();
    setToSetupPose();
}

Skeleton::~Skeleton() {
    if (Engine::exists()) Engine::current().scheduler().remove(this);
}

void Skeleton::dispose() {
    if (Engine::exists()) Engine::current().scheduler().remove(this);
    clear();
    Sprite::dispose();
}

// --- tracks

Ref<SkeletonTrackEntry> Skeleton::entry(std::string_view name, int times) const {
    const SkeletonData::Animation* animation = _data->animation(name);
    if (!animation) return {};
    auto made = make<SkeletonTrackEntry>();
    made->_name = name;
    made->_animation = animation;
    made->_times = times < 0 ? animation->times : times;
    return made;
}

SkeletonTrackEntry* Skeleton::play(std::string_view animation, const SkeletonPlay& play) {
    auto made = entry(animation, play.times);
    if (!made) return nullptr;
    made->_elapsed = std::max(0.0, play.from);
    Track& track = _tracks[play.track];
    track.next.clear();
    track.next.push_back(made);
    follow(track);
    pose();
    return made.get();
}

SkeletonTrackEntry* Skeleton::queue(std::string_view animation, const SkeletonPlay& play) {
    auto made = entry(animation, play.times);
    if (!made) return nullptr;
    made->_elapsed = std::max(0.0, play.from);
    made->_delay = std::max(0.0, play.delay);
    _tracks[play.track].next.push_back(made);
    return made.get();
}

SkeletonTrackEntry* Skeleton::queueEmpty(int track, double mixSeconds, double delay) {
    auto made = make<SkeletonTrackEntry>();
    // Without an animation the length is 0, so this entry ends at its first step. It writes no
    // values, and the track fades to what the setup pose and the lower tracks give.
    made->_times = 1;
    made->_delay = std::max(0.0, delay);
    made->_mix = std::max(0.0, mixSeconds);
    _tracks[track].next.push_back(made);
    return made.get();
}

/// Starts the next entry of the track, with a cross-fade if one is set.
void Skeleton::follow(Track& track) {
    track.previous = std::exchange(track.current, std::move(track.next.front()));
    track.next.pop_front();
    track.mixed = 0;
    track.mix = track.current->_mix;
    // A negative value means that the entry has no duration of its own. A pair that setMix()
    // doesn't know switches at once.
    if (track.mix < 0) {
        auto mix = _mixes.find({track.previous ? track.previous->_name : "", track.current->_name});
        track.mix = mix == _mixes.end() ? 0 : mix->second;
    }
    // pose() divides by `mix` whenever there is a previous entry, so none may stay without a
    // positive duration.
    if (track.mix <= 0) track.previous = nullptr;
}

bool Skeleton::playing() const {
    return std::any_of(_tracks.begin(), _tracks.end(), [](const auto& track) {
        return (track.second.current && !track.second.current->finished()) || !track.second.next.empty();
    });
}

void Skeleton::setMix(std::string_view from, std::string_view to, double seconds) {
    _mixes[{std::string(from), std::string(to)}] = seconds;
}

void Skeleton::setToSetupPose() {
    _state = _setup;
    show();
}

// --- time

/// Advances an entry. True if a run of the animation has ended.
bool Skeleton::advance(SkeletonTrackEntry& entry, double seconds) {
    double length = entry._animation ? entry._animation->seconds : 0;
    if (entry.finished()) return false;
    entry._elapsed += seconds;
    // tolerance for rounding errors: 30 steps of 1/30 s must count as one second
    if (entry._elapsed < length - 1e-9) return false;
    // One call counts at most one run, however long the step. With a length of 1, an elapsed time
    // of 3.4 leaves 0.4 and adds a single pass. max() is for runs that the tolerance ended
    // slightly early.
    ++entry._passes;
    if (entry.finished() || length <= 0)
        entry._elapsed = length;
    else
        entry._elapsed = std::fmod(std::max(0.0, entry._elapsed - length), length);
    return true;
}

void Skeleton::advanceTime(double seconds) {
    // this skeleton is kept alive, because listeners may stop or start tracks, or release it
    Ref<Skeleton> kept(this);
    // Listeners may change the map during the loop, so it walks over a copy of the numbers and
    // looks up each track anew.
    std::vector<int> numbers;
    for (const auto& [number, track] : _tracks) numbers.push_back(number);
    for (int number : numbers) {
        auto found = _tracks.find(number);
        if (found == _tracks.end()) continue;
        Track& track = found->second;
        track.mixed += seconds;
        if (track.previous) advance(*track.previous, seconds);
        if (track.mixed >= track.mix) track.previous = nullptr;

        Ref<SkeletonTrackEntry> current = track.current;
        bool passed = current && advance(*current, seconds);
        if (!track.next.empty()) {
            SkeletonTrackEntry& waiting = *track.next.front();
            // The delay starts to count in the step after the one that set _due. With steps of
            // 0.25 s and a delay of 0.5 s, the entry starts two steps after the run's end; without
            // a delay, in the same step.
            if (waiting._due) waiting._delay -= seconds;
            waiting._due |= passed || !current || current->finished();
            if (waiting._due && waiting._delay <= 1e-9) follow(track);
        }
        if (!passed || !current->_animation) continue;
        current->dispatch(SceneEvent::COMPLETE);
        dispatch(LOOP_COMPLETE);
        if (disposed()) return;
    }
    // Without tracks the pose stays as it is, which is how clear() freezes the figure.
    if (!_tracks.empty()) pose();
}

void Skeleton::apply(const SkeletonTrackEntry& entry, State& state) {
    if (!entry._animation) return;
    for (const Timeline& timeline : entry._animation->timelines) {
        auto value = timeline.at(entry._elapsed);
        auto target = size_t(timeline.target);
        switch (timeline.kind) {
        case Timeline::move:
            state.bones[target].x = value[0];
            state.bones[target].y = value[1];
            break;
        case Timeline::turn: state.bones[target].rotation = value[0]; break;
        case Timeline::scale:
            state.bones[target].scaleX = value[0];
            state.bones[target].scaleY = value[1];
            break;
        case Timeline::color: state.slots[target].color = value; break;
        case Timeline::picture: state.slots[target].picture = int(value[0]); break;
        }
    }
}

void Skeleton::blend(State& state, const State& other, float share) {
    for (size_t i = 0; i < state.bones.size(); ++i) {
        Pose& a = state.bones[i];
        const Pose& b = other.bones[i];
        a = {std::lerp(a.x, b.x, share), std::lerp(a.y, b.y, share), turned(a.rotation, b.rotation, share),
             std::lerp(a.scaleX, b.scaleX, share), std::lerp(a.scaleY, b.scaleY, share)};
    }
    for (size_t i = 0; i < state.slots.size(); ++i) {
        auto& color = state.slots[i].color;
        for (size_t part = 0; part < color.size(); ++part)
            color[part] = std::lerp(color[part], other.slots[i].color[part], share);
        // An index can't be mixed, so the new picture shows from the start of the cross-fade.
        state.slots[i].picture = other.slots[i].picture;
    }
}

/// Computes the pose from all tracks and shows it.
void Skeleton::pose() {
    _state = _setup;
    for (const auto& [number, track] : _tracks) {
        if (!track.current) continue;
        if (track.previous) {
            // Both sides start from the result of the lower tracks, so a value that only one of
            // the two animations sets fades from or to that result.
            State next = _state;
            apply(*track.previous, _state);
            apply(*track.current, next);
            blend(_state, next, float(track.mixed / track.mix));
        } else {
            apply(*track.current, _state);
        }
    }
    show();
}

// --- matrices and pictures

void Skeleton::show() {
    for (size_t i = 0; i < _matrices.size(); ++i) {
        int parent = _data->bones[i].parent;
        _matrices[i] = matrixOf(_state.bones[i]);
        // Parents have lower indexes, so their matrices are already finished here.
        if (parent >= 0) _matrices[i] = _matrices[size_t(parent)] * _matrices[i];
    }
    for (size_t i = 0; i < _state.slots.size() && i < childCount(); ++i) {
        auto& image = static_cast<Image&>(*child(i));
        const auto& slot = _state.slots[i];
        image.setVisible(slot.picture >= 0);
        if (slot.picture < 0) continue;

        const auto& picture = _data->pictures[size_t(slot.picture)];
        image.setTexture(picture.texture);
        image.setPivot(picture.texture->width() / 2, picture.texture->height() / 2);
        Matrix m = _matrices[size_t(slot.bone)] * matrixOf(picture.pose);
        image.setPosition(m.tx, m.ty);
        // Splits the matrix into scales and two skews. A plain rotation gives two equal skews; a
        // mirrored axis keeps a positive scale, and its skew is turned by half a circle.
        image.setScaleX(std::hypot(m.a, m.b));
        image.setScaleY(std::hypot(m.c, m.d));
        image.setSkewX(std::atan2(-m.c, m.d));
        image.setSkewY(std::atan2(m.b, m.a));
        auto level = [&](size_t part) { return uint32_t(std::clamp(slot.color[part], 0.f, 1.f) * 255 + 0.5f); };
        image.setColor(level(0) << 16 | level(1) << 8 | level(2));
        image.setAlpha(slot.color[3]);
    }
}

Point Skeleton::bonePosition(std::string_view name) const {
    // The values are those of the last show(); among equal names the first bone counts.
    for (size_t i = 0; i < _matrices.size(); ++i) {
        if (_data->bones[i].name == name) return {_matrices[i].tx, _matrices[i].ty};
    }
    return {};
}

}
