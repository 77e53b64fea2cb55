#pragma once
// An effect with its ties: who caused it, whom it aims at, the cast that it belongs to, the proxy that it
// follows and the owner that it tells when it goes. The kinds (effects/kinds) say how it moves and what ends
// it.

#include <optional>

#include "combat/skills/skill_contexts.h"
#include "effects/core_effect.h"

class BaseEffect : public TarnGame::CoreEffect {
  public:
    engine::Ref<IEffectBelong> belongTo;
    int TraceTargetFlag = 0;       // ProxyEventType bits that end its following
    bool ignoresSettings = false;  // shows on those, too, whose effects the player has hidden

    void Init(const SEffectItem* record, SkillPlayMode mode);
    void Init(const SEffectItem* record, engine::Vec3 position, SkillPlayMode mode);
    void Init(const SEffectItem* record, uint32_t sponsorId, uint32_t targetId, SkillPlayMode mode);
    void Init(const SEffectItem* record, SkillXContext* ctx, ::SpellContext* spellCtx,
              std::string_view prefabUrl);
    SkillXContext* SkillContex() const { return skillCtx.Get(); }
    void SetSkillContex(SkillXContext* value);
    ::SpellContext* SpellContext() const { return spellCtx.Get(); }
    void SetSpellContext(::SpellContext* value);
    EntityProxy* TraceTarget() const { return traceTarget.Get(); }
    void SetTraceTarget(EntityProxy* value);
    void AttachToUI() { attachedToUI = true; }
    EntityProxy* GetSponsorEntity(bool placeRelated) const;
    EntityProxy* GetTargetEntity() const;
    engine::Vec3 GetStartPosition() const;
    bool IsSkillEmpty() const;
    bool InitStartTransform();  // false: it has removed itself
    void UpdateEffectLayer();
    void RemoveBelongTo();
    void RemoveTraceTarget();

    void OnResetImp() override;
    void OnDeleteImp() override;
    void OnEnterEventTriggered() override;
    bool OnHitEventTriggered() override;
    void OnLeaveEventTriggered() override;
    void OnRemoveSelf() override;
    virtual void OnInit();
    virtual void OnReach() {}
    virtual void OnTraceTargetEvent(ProxyEventType eventType);
    virtual void OnTraceTargetDestroy() { RemoveTraceTarget(); }

  protected:
    std::optional<float> SpellDistance() const;  // how far the cast's spell reaches
    void EndByDuration();                        // a duration of 0 doesn't end it
    void LetGo();                                // lives on where it is, without its owner
    void HitGround();                            // the hit items run for nobody; then it ends
    void PlaceOn(EntityProxy& entity);           // where its record says

    SkillPlayMode playMode = SkillPlayMode::InGame;
    engine::Vec3 startPosition{0};
    uint32_t sponsorId = 0;
    uint32_t targetId = 0;
    Hold<SkillXContext> skillCtx;
    Hold<::SpellContext> spellCtx;
    engine::Ref<EntityProxy> traceTarget;
    bool attachedToUI = false;

  private:
    bool PlaceInWorld();
};
