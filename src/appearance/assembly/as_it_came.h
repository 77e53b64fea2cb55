#pragma once
// On each pooled instance that serves as part of a model: what it was like when it was made. Whoever has it may
// change its materials, hide what is in it and hang things on it; the next one gets it without a trace.

#include <memory>
#include <vector>

#include "engine/base/maths.h"
#include "engine/scene/component.h"

namespace engine {
class Material;
class Renderer;
}  // namespace engine

class AsItCame : public engine::Component {
    TARN_TYPE(AsItCame, engine::Component, "AsItCame")
  public:
    struct Drawn {
        engine::Ref<engine::Renderer> renderer;
        std::vector<std::shared_ptr<engine::Material>> materials;
    };

    static AsItCame& Of(engine::SceneObject& instance);  // made with the first call
    const std::vector<Drawn>& Renderers() const { return renderers_; }
    void RestoreMaterials();

    // Objects that somebody has hung on it. Take them off before it is restored.
    std::vector<engine::SceneObject*> Strangers() const;
    void Restore();  // also switches it off

  private:
    struct Part {
        engine::Ref<engine::SceneObject> object;
        bool isActive;
    };
    void Note(engine::SceneObject& object);
    void FindStrangers(const engine::SceneObject& object, std::vector<engine::SceneObject*>& strangers) const;

    std::vector<Part> parts_;  // all objects below it
    std::vector<Drawn> renderers_;
    engine::Vec3 position_{0};
    engine::Quat rotation_ = engine::noRotation;
};
