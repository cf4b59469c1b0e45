/*
 * Turns a parsed file into a SkeletonData whose parts refer to each other by index, with angles in
 * radians and times in seconds. readFigure() and readSkeleton() differ in the time unit and in
 * where textures come from; both give a Reader a function that finds a texture by region name. The
 * Reader checks names, numbers and key order while it reads, so that playback can index without
 * further checks. Its exceptions end in readAll(), which turns them into an Error. During
 * playback, Timeline::at() computes the values for a moment.
 */
#include "orvo/scene/skeleton/SkeletonData.h"

#include "base/Loose.h"

#include <numbers>

namespace dunmire {

namespace {

using Pose = SkeletonData::Pose;
using Timeline = SkeletonData::Timeline;

/// Limit for the number of bones, slots, pictures, animations and keys; far more than a figure needs
constexpr size_t MOST = 10000;

/// Reads a figure. It throws a text if the data is invalid; readFigure() and readSkeleton() return it as an
/// error.
class Reader {
public:
    /// `unit` is the length of the file's time unit in seconds.
    Reader(const Value& file, double unit) : _file(file), _unit(unit), _figure(make<SkeletonData>()) {}

    // The order of the lists matters: slots look up bones and pictures, and animations look up
    // bones and slots, so these must have been read before. The result is moved out at the end, so
    // a Reader can read once.
    template <typename FindTexture>
    Ref<SkeletonData> read(FindTexture findTexture) {
        for (const Value& bone : list(_file, "bones")) {
            // The search covers just the bones read so far. A parent listed after its child is
            // therefore an error, and a parent's index is lower than the child's, which
            // Skeleton::show() needs to compute the matrices in one pass.
            int parent = bone.has("parent") ? named(_figure->bones, bone["parent"], "bone") : -1;
            _figure->bones.push_back({.name = toText(bone["name"]), .parent = parent, .pose = pose(bone)});
        }
        if (_figure->bones.empty()) fail("has no bones");
        for (const Value& picture : list(_file, "pictures")) {
            std::string name = toText(picture["name"]);
            std::string region = picture.get<std::string>("region", name);
            Ref<Texture> texture = findTexture(region);
            // findTexture reports an unknown region by a null reference. One missing texture
            // rejects the whole figure, so the pictures that remain can be drawn without a check
            // for null.
            if (!texture) fail("has no texture region " + region);
            _figure->pictures.push_back({std::move(name), std::move(texture), pose(picture)});
        }
        for (const Value& slot : list(_file, "slots")) {
            SkeletonData::Slot made{.name = toText(slot["name"]),
                                    .bone = named(_figure->bones, slot["bone"], "bone"),
                                    .picture = picture(slot["picture"])};
            if (slot.has("color")) made.color = color(slot["color"], slot["alpha"]);
            // The opacity counts even if the slot has no colour of its own and stays white.
            made.color[3] = number(slot["alpha"], 1);
            _figure->slots.push_back(std::move(made));
        }
        for (const Value& animation : list(_file, "animations")) readAnimation(animation);
        return std::move(_figure);
    }

private:
    [[noreturn]] static void fail(const std::string& what) { throw std::runtime_error("skeleton " + what); }

    static std::span<const Value> list(const Value& from, const char* key) {
        auto items = from[key].items();
        if (items.size() > MOST) fail(std::string("has too many ") + key);
        return items;
    }
    static float number(const Value& value, double fallback = 0) {
        double read = value.isNone() ? fallback : toNumber(value);
        // Rejects text that isn't a number as well as infinite and huge values. The limit also
        // keeps the conversion of `times` to int in range.
        if (!std::isfinite(read) || std::abs(read) > 1e7) fail("has the invalid number " + toText(value));
        return float(read);
    }
    static float radians(const Value& degrees) { return number(degrees) * std::numbers::pi_v<float> / 180; }
    static Pose pose(const Value& from) {
        return {number(from["x"]), number(from["y"]), radians(from["rotation"]), number(from["scaleX"], 1),
                number(from["scaleY"], 1)};
    }
    static std::array<float, 4> color(const Value& rgb, const Value& alpha) {
        // 0xFF8000 gives 1, about 0.502 and 0.
        uint32_t bits = toUint32(rgb);
        return {float(bits >> 16 & 255) / 255, float(bits >> 8 & 255) / 255, float(bits & 255) / 255,
                number(alpha, 1)};
    }
    template <typename T>
    static int named(const std::vector<T>& all, const Value& name, const char* kind) {
        for (size_t i = 0; i < all.size(); ++i) {
            if (all[i].name == name.text()) return int(i);
        }
        fail("has no " + std::string(kind) + " " + toText(name));
    }
    int picture(const Value& name) const {
        // An empty or absent name means that no picture is shown; a name that is given must exist.
        return truthy(name) ? named(_figure->pictures, name, "picture") : -1;
    }

    void readAnimation(const Value& from) {
        // At 30 frames per second the unit is 1/30, so a length of 45 becomes 1.5 seconds. A
        // negative `times` becomes 0 and so repeats for ever.
        SkeletonData::Animation animation{.name = toText(from["name"]),
                                          .seconds = number(from["length"]) * _unit,
                                          .times = int(std::max(0.f, number(from["times"])))};
        for (const Value& track : list(from, "tracks")) {
            static constexpr std::pair<const char*, Timeline::Kind> KINDS[] = {{"move", Timeline::move},
                                                                               {"turn", Timeline::turn},
                                                                               {"scale", Timeline::scale},
                                                                               {"color", Timeline::color},
                                                                               {"picture", Timeline::picture}};
            // One track can hold keys of several kinds, and each kind becomes a timeline of its
            // own.
            for (auto [name, kind] : KINDS) {
                if (!track.has(name)) continue;
                bool ofSlot = kind == Timeline::color || kind == Timeline::picture;
                Timeline timeline{kind, ofSlot ? named(_figure->slots, track["slot"], "slot")
                                               : named(_figure->bones, track["bone"], "bone")};
                for (const Value& key : list(track, name)) timeline.keys.push_back(readKey(kind, key));
                // at() does a binary search, which needs ascending times. Equal times are allowed
                // and make a jump.
                if (!std::is_sorted(timeline.keys.begin(), timeline.keys.end(),
                                    [](const auto& a, const auto& b) { return a.time < b.time; }))
                    fail("has keys out of order in " + animation.name);
                // at() reads the first key without a check, so a timeline without keys must not
                // get into the figure.
                if (!timeline.keys.empty()) animation.timelines.push_back(std::move(timeline));
            }
        }
        _figure->animations.push_back(std::move(animation));
    }

    /// [time, values ..., "step"]
    SkeletonData::Key readKey(Timeline::Kind kind, const Value& from) const {
        // For a turn at 30 frames per second, [15, 90, "step"] becomes time 0.5 and a rotation of
        // about 1.57 that holds until the next key.
        SkeletonData::Key key{.time = number(from[0]) * _unit,
                              .step = from.size() > 2 && from[from.size() - 1] == Value("step")};
        switch (kind) {
        case Timeline::move: key.value = {number(from[1]), number(from[2])}; break;
        case Timeline::turn: key.value = {radians(from[1])}; break;
        case Timeline::scale: key.value = {number(from[1], 1), number(from[2], 1)}; break;
        case Timeline::color: key.value = color(from[1], from[2]); break;
        case Timeline::picture:
            // The index travels as a float, which is exact for the at most MOST pictures. Values
            // between two indexes would select unrelated pictures, so these keys always step.
            key.value = {float(picture(from[1]))};
            key.step = true;
            break;
        }
        return key;
    }

    const Value& _file;
    double _unit;
    Ref<SkeletonData> _figure;
};

template <typename Read>
Result<Ref<SkeletonData>> readAll(Read read) {
    try {
        return read();
    } catch (const std::exception& fault) {
        return Error{fault.what()};
    }
}

}

std::array<float, 4> Timeline::at(double time) const {
    // Finds the first key after `time`. Before the first key its value holds, and after the last
    // key the last one's. Among keys of equal time the last one counts.
    auto next = std::upper_bound(keys.begin(), keys.end(), time,
                                 [](double moment, const SkeletonData::Key& key) { return moment < key.time; });
    if (next == keys.begin()) return next->value;
    const SkeletonData::Key& last = next[-1];
    if (next == keys.end() || last.step) return last.value;
    // The divisor is positive, since `next` is later than `time` and `last` isn't. Keys at 0 and 2
    // with the values 10 and 20 give 12.5 at 0.5. Angles are mixed directly too, so keys of 0 and
    // 360 degrees make a full turn.
    auto share = float((time - last.time) / (next->time - last.time));
    std::array<float, 4> value;
    for (size_t i = 0; i < value.size(); ++i) value[i] = std::lerp(last.value[i], next->value[i], share);
    return value;
}

const SkeletonData::Animation* SkeletonData::animation(std::string_view name) const {
    for (const Animation& known : animations) {
        if (known.name == name) return &known;
    }
    return nullptr;
}

Result<Ref<SkeletonData>> SkeletonData::readFigure(const Value& file, const TextureAtlas& atlas,
                                                   std::string_view name) {
    return readAll([&] {
        double rate = toNumber(file["framesPerSecond"]);
        // Written as a negation so that NaN, from a missing or unreadable rate, fails as well.
        if (!(rate >= 1 && rate <= 1000)) throw std::runtime_error("skeleton has no framesPerSecond");
        for (const Value& figure : file["figures"].items()) {
            if (!name.empty() && figure["name"].text() != name) continue;
            return Reader(figure, 1 / rate).read([&](const std::string& region) { return atlas.get(region); });
        }
        throw std::runtime_error("skeleton has no figure " + std::string(name));
    });
}

Result<Ref<SkeletonData>> SkeletonData::readSkeleton(const Value& file, std::string_view regions,
                                                     Ref<Texture> texture) {
    return readAll([&] {
        std::map<std::string, Ref<Texture>, std::less<>> known;
        while (texture && !regions.empty()) {
            std::string line(regions.substr(0, regions.find('\n')));
            // The last line may lack a line break, and then size() + 1 would reach beyond the
            // text.
            regions.remove_prefix(std::min(line.size() + 1, regions.size()));
            int x, y, width, height, name = 0;
            // %n isn't counted in the result, so `name` shows whether the scan came that far. "0 0
            // 64 32 arm" sets it to 10, where the region's name begins. Lines of another form are
            // skipped.
            if (std::sscanf(line.c_str(), "%d %d %d %d %n", &x, &y, &width, &height, &name) < 4 || !name)
                continue;
            while (!line.empty() && (line.back() == '\r' || line.back() == ' ')) line.pop_back();
            Rect area{float(x), float(y), float(width), float(height)};
            if (x < 0 || y < 0 || width <= 0 || height <= 0 || area.right() > texture->width() ||
                area.bottom() > texture->height())
                throw std::runtime_error("skeleton has a region outside its texture: " + line);
            known[line.substr(size_t(name))] = texture->region({.area = area});
        }
        return Reader(file, 1).read([&](const std::string& region) {
            auto found = known.find(region);
            return found == known.end() ? Ref<Texture>() : found->second;
        });
    });
}

}
