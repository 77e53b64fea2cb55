#pragma once
// Effects that are fastened to a socket.

#include "effects/base_effect.h"

namespace TarnGame {

class AttachEffect : public BaseEffect {
  public:
    void OnResetImp() override;
    void OnUpdate() override;
    void DeleteEffect(bool force) override;  // without force one with a duration lives on until its end
    void OnTraceTargetDestroy() override;

  protected:
    virtual engine::Transform* FindSocket(EntityProxy& on) const = 0;
    engine::Ref<engine::Transform> attachTransform;

  private:
    void FollowModel(EntityProxy& on);
};

class AttachSponsorEffect : public AttachEffect {
  public:
    void OnInit() override;

  protected:
    engine::Transform* FindSocket(EntityProxy& on) const override;
};

class AttachTargetEffect : public AttachEffect {
  public:
    void OnInit() override;

  protected:
    engine::Transform* FindSocket(EntityProxy& on) const override;
};

}  // namespace TarnGame
