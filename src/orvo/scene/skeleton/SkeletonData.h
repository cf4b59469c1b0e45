#pragma once
#include "base/Result.h"
#include "base/Value.h"
#include "scene/Texture.h"

#include <string>
#include <vector>

namespace dunmire {

/// A figure of bones that carry pictures, and its animations. Once read it never changes, and all sprites that
/// show the figure share it. FORMATS.md beside this file describes the two files that figures come in.
class SkeletonData : public Object {
public:
    struct Pose {
        float x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1; ///< radians
    };
    struct Bone {
        std::string name;
        int parent = -1; ///< always an earlier bone
        Pose pose = {};  ///< relative to the parent, as is everything below relative to its bone
    };
    struct Picture {
        std::string name;
        Ref<Texture> texture;
        Pose pose = {}; ///< of its middle
    };
    /// A place for one picture at a time. Later slots are drawn above earlier ones.
    struct Slot {
        std::string name;
        int bone = 0;
        int picture = -1;                          ///< none
        std::array<float, 4> color = {1, 1, 1, 1}; ///< and opacity
    };
    struct Key {
        double time = 0;
        std::array<float, 4> value = {};
        bool step = false; ///< holds its value until the next key
    };
    /// What one thing does in the course of an animation.
    struct Timeline {
        enum Kind { move, turn, scale, color, picture };
        Kind kind;
        int target; ///< a bone, or for the last two a slot
        std::vector<Key> keys;
        std::array<float, 4> at(double time) const;
    };
    struct Animation {
        std::string name;
        double seconds = 0;
        int times = 0; ///< how often it plays unless told otherwise; 0 is for ever
        std::vector<Timeline> timelines = {};
    };

    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<Picture> pictures;
    std::vector<Animation> animations;
    const Animation* animation(std::string_view name) const;

    /// A figure of the file with several ("ske"), by name; the first one without a name.
    static Result<Ref<SkeletonData>> readFigure(const Value& file, const TextureAtlas& atlas,
                                                std::string_view name = {});
    /// The single figure of a file ("json"), whose regions of the texture stand in a text beside it ("atlas").
    static Result<Ref<SkeletonData>> readSkeleton(const Value& file, std::string_view regions,
                                                  Ref<Texture> texture);
};

}
