#pragma once
// Moves numbers of a component along curves: "alpha", "floatValue", or a part of a vector or colour,
// "localPosition.y", "color.a". Curves count seconds from the begin of the clip.

#include "engine/director/sequence_item.h"

namespace engine {

struct FieldCurve {
    static void Describe(TypeBuilder<FieldCurve>& type);
    std::string field;
    Curve curve;
};

class CurveClip : public ActorAction {
    TARN_TYPE(CurveClip, ActorAction, "CurveClip")
  public:
    static void Describe(TypeBuilder<CurveClip>& type);
    std::string
        component;  // its class, on the actor or below; empty: the clip itself, which then needs no actor
    std::vector<FieldCurve> curves;

    void Initialize() override;
    void Trigger(SceneObject* actor) override;
    void UpdateTime(SceneObject*, float time, float) override { Move(time); }
    void SetTime(SceneObject* actor, float time, float deltaTime) override;

  private:
    bool NeedsActor() const override { return !component.empty(); }
    Component* FindTarget(SceneObject* actor);
    void Move(float time);

    Ref<Component> target_;
    std::vector<float*> values_;  // of the target, one for each curve; null: it has no such number
};

}  // namespace engine
