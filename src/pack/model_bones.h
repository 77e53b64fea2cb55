#pragma once
// The bones of a glTF model, and what moves them. Bones are the joints of its skins with everything above
// them and whatever hangs below without a mesh; a model without skins brings motion for another one's
// skeleton, or for its own objects, and there every node counts.

#include <nlohmann/json.hpp>

#include "engine/animation/animation_clip.h"
#include "pack/model_accessors.h"

class ModelBones {
  public:
    ModelBones(const tinygltf::Model& model, const Accessors& accessors)
        : model_(model), accessors_(accessors) {}

    bool IsBone(int node);
    // As the data assets of these classes are written.
    nlohmann::ordered_json Skeleton();
    nlohmann::ordered_json Skin(const tinygltf::Skin& skin);
    // `extras` of the animation may hold "loop" and "events": [{ "time", "function", "text", "number" }].
    engine::ClipData Clip(const tinygltf::Animation& animation, std::string& error);

  private:
    struct Place {
        engine::Vec3 position{0, 0, 0};
        engine::Quat rotation{1, 0, 0, 0};
        engine::Vec3 scale{1, 1, 1};
    };
    struct Bone {
        int node, parent;
        std::string name;
        Place rest;
    };
    // The values of a channel at times that rise.
    struct Track {
        enum class Way { Linear, Step, Cubic } way = Way::Linear;
        int parts = 3;
        std::vector<float> times, values;
        engine::Vec4 At(float time) const;
    };
    struct Moved {
        size_t bone;
        char what;  // how its path begins: translation, rotation or scale
        Track track;
    };

    void Find();
    void Add(int node, int parent, int depth);
    static Place PlaceOf(const tinygltf::Node& node);
    std::optional<Track> Read(const tinygltf::AnimationSampler& sampler, const std::string& path) const;
    bool FindMoved(const tinygltf::Animation& animation, std::vector<Moved>& moved, std::string& error);
    std::vector<Place> PlacesAt(float time, const std::vector<Moved>& moved) const;  // bone by bone

    const tinygltf::Model& model_;
    const Accessors& accessors_;
    bool isReady_ = false;
    std::vector<int> boneOf_;  // by node; -1: it is none
    std::vector<Bone> bones_;
};
