#pragma once
#include "base/Result.h"
#include "base/Value.h"
#include "scene/Texture.h"

#include <string>
#include <vector>

namespace dunmire {

/// A figure's bones, pictures and animations. The data never changes after it was read, so all sprites of the
/// figure share it. FORMATS.md in this folder describes the two file formats.
class SkeletonData : public Object {
public:
    struct Pose {
        float x = 0, y = 0, rotation = 0, scaleX = 1, scaleY = 1; ///< rotation in radians
    };
    struct Bone {
        std::string name;
        int parent = -1; ///< index; always lower than the bone's own
        Pose pose = {}; ///< relative to the parent bone; poses of slots and pictures are relative to their bone
    };
    struct Picture {
        std::string name;
        Ref<Texture> texture;
        Pose pose = {}; ///< position of the picture's centre
    };
    /// Shows one picture at a time on a bone. Later slots are drawn above earlier ones.
    struct Slot {
        std::string name;
        int bone = 0;
        int picture = -1;                          ///< index of the shown picture, -1 for none
        std::array<float, 4> color = {1, 1, 1, 1}; ///< red, green, blue, opacity
    };
    struct Key {
        double time = 0;
        std::array<float, 4> value = {};
        bool step = false; ///< keeps its value until the next key, instead of interpolating
    };
    /// The values of one bone or slot in the course of an animation.
    struct Timeline {
        enum Kind { move, turn, scale, color, picture };
        Kind kind;
        int target; ///< index of a bone; for color and picture, of a slot
        std::vector<Key> keys;
        std::array<float, 4> at(double time) const;
    };
    struct Animation {
        std::string name;
        double seconds = 0;
        int times = 0; ///< default number of runs; 0 repeats for ever
        std::vector<Timeline> timelines = {};
    };

    std::vector<Bone> bones;
    std::vector<Slot> slots;
    std::vector<Picture> pictures;
    std::vector<Animation> animations;
    const Animation* animation(std::string_view name) const;

    /// Reads one figure of a file that can contain several ("ske"); without a name the first one.
    static Result<Ref<SkeletonData>> readFigure(const Value& file, const TextureAtlas& atlas,
                                                std::string_view name = {});
    /// Reads a file with a single figure ("json"). `regions` is the text file ("atlas") with the texture's
    /// regions.
    static Result<Ref<SkeletonData>> readSkeleton(const Value& file, std::string_view regions,
                                                  Ref<Texture> texture);
};

}
