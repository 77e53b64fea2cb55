#pragma once
// A treasure that floats beside an actor. The appearance makes it with the actor's attachments; the server
// knows nothing of it. It attacks through a command queue of its own.

#include "entity/model/entity.h"

class AnimatorHelperCom;
class CommandCom;
class TreasureProxy;
class VoskStaticDataSpellEle;

class Treasure : public Entity {
  public:
    TreasureProxy* Proxy() const;
    void SetProxy(TreasureProxy* value);  // links both ways
    ::AnimatorHelperCom* AnimCom() const { return animCom; }
    int TemplateId() const { return templateId; }
    void SetTemplateId(int value);

    void ShowAppearance(TreasureProxy* proxy, AppearanceIdentity identity);
    using Entity::SyncAttackDamage;
    void SyncAttackDamage(const VoskStaticDataSpellEle* spellEle, uint32_t actor_uid, uint32_t series_id,
                          DamageInfo* damageInfo);
    void DoAction(std::string_view animName);
    void SetAnimatorSpeed(float speed);
    void OverrideAnimation(std::string_view animName, std::string_view clipName);
    void CrossFade(std::string_view stateName, float transitionDuration);

    void OnResetImp() override;
    ::EntityProxy* EntityProxy() override;
    void Update() override;
    void PushSkillRequest(BaseSkillRequest* request) override;

  private:
    engine::Ref<TreasureProxy> proxy;
    int templateId = 0;
    ::CommandCom* commandCom = nullptr;
    ::AnimatorHelperCom* animCom = nullptr;
};
