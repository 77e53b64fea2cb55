/*
 * Keeps the state of an entity's temporary drawing effects between updates and declares the calls
 * that start, switch and advance them. The actor comes in as an argument to the calls that need
 * one, and none of the fields here holds it. What stays behind is timings, strengths, directions
 * and the assets in use, with separate fields for the after-images, rim, dissolve, armour break
 * and shake.
 */
#pragma once
// Changes how an entity's model is drawn without changing its parts: armour glow and its break, outline,
// after-images, corpses, a shake. Driven by the actor's update.

#include "appearance/assembly/appearance_types.h"
#include "data/env_var.h"
#include "engine/reflect/enum.h"
#include "entity/model/entity_com.h"

class Actor;
class BaseActor;
class CorpseItem;
class Doodad;
namespace engine {
class MeshRenderer;
}

TARN_ENUM(EntityMaterialType, int32_t, None, Normal, Soul, SoulBreak, Outline, Dissolve)

class AppearanceModifyCom : public EntityCom {
  public:
    int ghostOn = 0;  // open requests for after-images
    float genGhostCycle = 0;
    float ghostLife = 0;
    // Shared ownership keeps the material alive for as long as this field refers to it, even when
    // the caller that supplied it lets go.
    std::shared_ptr<engine::Material> ghostMaterial;

    void SwitchSoulMaterial(BaseActor* actor);
    void SwitchSoulBreakMaterial(BaseActor* actor);
    void UpdateSoulColor(BaseActor* actor);
    void SwitchNormalMaterial(BaseActor* actor);
    // Const, like GetSoulBreakProgress, so asking for the value cannot move the timers below.
    float GetBatiPower(BaseActor* actor) const;
    void SwitchOutline(BaseActor* actor, bool on);
    // Left out, the index arrives as -1, which is no position in a list.
    void TriggerDissolve(BaseActor* actor, bool on, int dissolveSettingIndex = -1);
    void SwitchDissolveMaterial(BaseActor* actor);
    void ChangeBati(BaseActor* actor, bool isNew, engine::Vec3 breakDirection);
    void BatiUpdate(BaseActor* actor);
    void UpdateRoleSoulBreak(BaseActor* actor);
    float GetSoulBreakProgress() const;
    void UpdateSoulBreak(BaseActor* actor);
    void SwitchGhostShape(bool on, float cycle, float shapeLife,
                          const std::shared_ptr<engine::Material>& material);
    void Update(BaseActor* actor);
    void MakeCorpse(Actor* actor, float duration);
    void MakeCorpse(Doodad* doodad, float duration);
    void MakeCorpseByShapshot(const std::vector<SnapShotData>& snaps, int index);
    void ApplyDissolve(CorpseItem* item, engine::MeshRenderer* meshRen,
                       const std::shared_ptr<engine::Mesh>& mesh, const EnvVar& env, int index);
    void TriggerShake(BaseActor* actor, engine::Vec3 direction);
    void ShakeInUpdate(BaseActor* actor);
    void TriggerHitRim(float rimDuration, const engine::Curve& rimCurve);
    void SwitchPetMountSoulMaterial(BaseActor* actor);

    EntityComType ComType() const override { return EntityComType::AppearanceModifier; }
    void OnResetImp() override;

  private:
    void ShowSoul(BaseActor* actor, bool isNormal);

    float nextGhostGenTime = 0;
    float rimTimeOut = 0;
    float hitRimDuration = 0;
    engine::Curve hitRimCurve;
    float dissolveTimeOut = 0;
    // Borrowed and not owned: the settings it points into must outlive it. It is null until a
    // configuration has been chosen.
    const EnvVar::DissolveConfig* dissolveConfig = nullptr;
    bool isBatiFading = false;  // from a change of the armour until it has settled
    float batiBreakTime = 0;
    float batiBreakDuration = 1;
    engine::Vec3 batiBreakVec{0};
    float batiPower = 1;
    float soulBreakUpdateTime = 0;
    float shakeV = 0;
    float shakeDuration = 0;
    float shakeMagnitude = 0;
    bool shakeFlg = false;
    float shakeOffset = 0;
    float duration = 0;
    engine::Vec3 dir{0, 0, 1};
};
