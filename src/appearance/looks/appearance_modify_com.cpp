/*
 * Changes how an actor's body looks, through material properties, layers and copies of its meshes.
 * The methods that trigger an effect store its settings and times; BatiUpdate, Update and
 * ShakeInUpdate then carry the glow, the after-images and the shake on by the frame's time. Soul
 * and normal looks are set at once, by a single call. After-images and corpses are separate
 * objects made from snapshots, with their own time to live. OnResetImp stops the effects that are
 * running.
 */
#include "appearance/looks/appearance_modify_com.h"

#include "appearance/animation/animator_helper.h"
#include "appearance/assembly/appearance_xx_com.h"
#include "core/game_const.h"
#include "core/log.h"
#include "core/wrap_add.h"
#include "effects/parts/small_effects.h"
#include "engine/animation/animator.h"
#include "engine/base/time.h"
#include "engine/gfx/renderer.h"
#include "engine/scene/scene_object.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/doodad.h"
#include "entity/model/role.h"
#include "entity/proxies/corpse_item.h"
#include "entity/proxies/entity_proxy.h"
#include "world/game.h"

using engine::Vec3;

namespace {

// Needs an actor that has its AppXXCom: the pointer is followed without a check.
AppearanceXXCom& Parts(BaseActor* actor) {
    return *actor->AppXXCom();
}

}  // namespace

void AppearanceModifyCom::OnResetImp() {
    ghostOn = 0;
    genGhostCycle = ghostLife = nextGhostGenTime = 0;
    ghostMaterial = nullptr;
    rimTimeOut = hitRimDuration = dissolveTimeOut = 0;
    hitRimCurve = {};
    dissolveConfig = nullptr;
    isBatiFading = false;
    batiBreakTime = 0;
    // A role's power stays at this 1, as ChangeBati sets it for others only.
    batiBreakDuration = batiPower = 1;
    batiBreakVec = engine::zero3;
    // A shake of the last use moves nobody else.
    shakeFlg = false;
    shakeOffset = duration = 0;
}

// --- As seen by the soul

void AppearanceModifyCom::UpdateSoulColor(BaseActor* actor) {
    if (!actor) return;
    Parts(actor).SetAllRendererPropColor("_SoulColor", actor->GetSoulColor());
}

void AppearanceModifyCom::ShowSoul(BaseActor* actor, bool isNormal) {
    const EnvVar& env = game::Env();
    if (actor->NeedSyncLayerOnSoul()) Parts(actor).SyncRendererLayer(GameConst::Layers::Soul);
    UpdateSoulColor(actor);
    Parts(actor).SetAllRendererProp("_Intensity", isNormal ? env.SoulNormalIntensity : env.SoulBatiIntensity);
    Parts(actor).SetAllRendererProp("_Alpha", isNormal ? env.SoulNormalAlpha : env.SoulBatiAlpha);
}

void AppearanceModifyCom::SwitchSoulMaterial(BaseActor* actor) {
    if (!actor) return;
    ShowSoul(actor, actor->IsSpEmptyState());
}

void AppearanceModifyCom::SwitchSoulBreakMaterial(BaseActor* actor) {
    if (!actor) return;
    // The opposite of SwitchSoulMaterial: here the normal values go to an actor whose sp isn't
    // empty, the bati ones to one whose sp is.
    ShowSoul(actor, !actor->IsSpEmptyState());
}

// --- The normal look, with the glow of super armour

float AppearanceModifyCom::GetBatiPower(BaseActor* actor) const {
    if (!actor) return 0;
    switch (actor->GetBatiHighlightType()) {
        case Bati_Highlight_Type::Gold:
            return game::Env().bati_gold_power;
        case Bati_Highlight_Type::Silver:
            return game::Env().bati_silver_power;
        default:
            return 0;
    }
}

void AppearanceModifyCom::SwitchNormalMaterial(BaseActor* actor) {
    if (!actor) return;
    if (actor->NeedSyncLayerOnSoul()) Parts(actor).SyncRendererLayer(GameConst::Layers::Creature);
    Parts(actor).SetAllRendererPropColor("_SoulColor", {0, 0, 0, 0});
    engine::Color color{0, 0, 0, 1};
    const Bati_Highlight_Type type = actor->GetBatiHighlightType();
    if (type == Bati_Highlight_Type::Gold) color = game::Env().bati_gold_color;
    if (type == Bati_Highlight_Type::Silver) color = game::Env().bati_silver_color;
    Parts(actor).SetAllRendererPropColor("_BatiColor", color);
    Parts(actor).SetAllRendererProp("_BatiPower", actor->IsSpEmptyState() ? 0 : GetBatiPower(actor));
}

void AppearanceModifyCom::SwitchOutline(BaseActor* actor, bool on) {
    if (!actor) return;
    if (on) {
        Parts(actor).SyncRendererLayer(GameConst::Layers::SpellVFX);
    } else {
        SwitchNormalMaterial(actor);
    }
}

void AppearanceModifyCom::TriggerDissolve(BaseActor* actor, bool on, int index) {
    if (!on) {
        SwitchNormalMaterial(actor);
        dissolveConfig = nullptr;
        return;
    }
    const EnvVar& env = game::Env();
    // An index outside the list keeps the config chosen before; if there is none, the duration
    // comes from env itself.
    if (index >= 0 && index < static_cast<int>(env.dissolveConfig.size())) {
        dissolveConfig = &env.dissolveConfig[static_cast<size_t>(index)];
    }
    dissolveTimeOut = dissolveConfig ? dissolveConfig->dissolveDura : env.dissolveDura;
}

void AppearanceModifyCom::SwitchDissolveMaterial(BaseActor* actor) {
    if (!actor) return LogMgr::LogError("SwitchDissolveMaterial is error : actor == null");
    if (actor->AppXXCom()) Parts(actor).ReplaceMaterialsWithLookupTable(game::Env().MaterialLookupTable);
}

void AppearanceModifyCom::SwitchPetMountSoulMaterial(BaseActor* actor) {
    if (!actor) return LogMgr::LogError("SwitchPetMountSoulMaterial is error : actor == null");
    if (!game::Env().MountSoulMaterial) LogMgr::LogError("没有随从坐骑透明材质球，替换失败！！！");
}

// --- Armour that breaks or comes back fades. That of a role is thrown off as a copy of the body.

void AppearanceModifyCom::ChangeBati(BaseActor* actor, bool isNew, Vec3 breakDirection) {
    if (!actor) return;
    const EnvVar& env = game::Env();
    const bool isRole = dynamic_cast<Role*>(actor) != nullptr, isBroken = actor->IsSpEmptyState();
    batiBreakDuration = isRole ? env.RoleBatiBreakDuration : env.BatiFadeDuration;
    if (!isRole) batiPower = GetBatiPower(actor);
    // isNew starts a fade, and BatiUpdate calls again with false to end it. batiBreakTime runs
    // from the full duration down to 0 when the armour breaks, and from 0 up when it comes back.
    isBatiFading = isNew;
    if (isNew) batiBreakTime = isBroken ? batiBreakDuration : 0;
    if (!isRole) {
        // Full at the start of a break and at the end of a return, 0 at the end of a break and at
        // the start of a return: the value from which the fade goes on or at which it rests.
        const bool isFull = isBroken == isNew;
        Parts(actor).SetAllRendererProp("_BatiPower", isFull ? batiPower : 0);
    } else if (isBroken && isNew) {
        soulBreakUpdateTime = 0;
        batiBreakVec = breakDirection;
        Parts(actor).StartDrawMesh();
    } else if (isBroken) {
        batiBreakVec = engine::zero3;
        Parts(actor).EndDrawMesh();
    }
}

void AppearanceModifyCom::BatiUpdate(BaseActor* actor) {
    if (!actor || !isBatiFading) return;
    const bool isBroken = actor->IsSpEmptyState();
    const float end = isBroken ? 0 : batiBreakDuration;
    batiBreakTime += isBroken ? -engine::Time::Delta() : engine::Time::Delta();
    // Time is put exactly on the end, so the last step doesn't overshoot. Leaving here also keeps
    // a duration of 0 from the division below: either way the first call is already at the end.
    if (isBroken ? batiBreakTime <= end : batiBreakTime >= end) {
        batiBreakTime = end;
        return ChangeBati(actor, false, engine::zero3);
    }
    if (isBroken && dynamic_cast<Role*>(actor)) UpdateRoleSoulBreak(actor);
    // With a power of 2, 0.1 seconds left of 0.5 give 2 * 0.1 / 0.5 = 0.4.
    Parts(actor).SetAllRendererProp("_BatiPower", batiPower * batiBreakTime / batiBreakDuration);
}

void AppearanceModifyCom::UpdateRoleSoulBreak(BaseActor* actor) {
    if (!actor) return;
    const engine::Transform* root = Parts(actor).RootTransform();
    if (!root || batiBreakVec == engine::zero3) return;
    soulBreakUpdateTime += engine::Time::Delta();
    if (soulBreakUpdateTime > 0.05f) {
        soulBreakUpdateTime = 0;
        Parts(actor).StartDrawMesh();
    }
    const EnvVar& env = game::Env();
    const Vec3 offset =
        batiBreakVec * env.RoleBatiBreakMoveLength * env.RoleBatiBreakCurve.Evaluate(GetSoulBreakProgress());
    // The shift stands left of the body's matrix, so it goes along the world's axes and isn't
    // turned or scaled with the body.
    Parts(actor).DrawMesh(glm::translate(engine::Matrix(1), offset) * root->LocalToWorld(),
                          env.CharacterSoulBreakMaterial);
}

float AppearanceModifyCom::GetSoulBreakProgress() const {
    // Made for a break, where the time runs down: 0.3 left of 0.4 is 0.25 of the way. A duration
    // of 0 counts as finished, without a division.
    return batiBreakDuration > 0 ? 1 - batiBreakTime / batiBreakDuration : 1;
}

void AppearanceModifyCom::UpdateSoulBreak(BaseActor* actor) {
    if (!actor) return;
    const EnvVar& env = game::Env();
    const float progress = GetSoulBreakProgress(), explode = env.BatiExplodePoint;
    const bool expands = progress <= explode;
    // Up to the explode point the curve is read from 0 to 1: with a point of 0.4, progress 0.2
    // reads it at 0.5. A point of 0 reads it at 1 instead of dividing by zero. Past the point
    // _Extrude stays 1.
    Parts(actor).SetAllRendererProp(
        "_Extrude", expands ? env.BatiExpandCurve.Evaluate(explode > 0 ? progress / explode : 1) : 1);
    Parts(actor).SetAllRendererProp(
        "_DissolveThreshold",
        expands || explode >= 1 ? 0 : env.BatiExplodeCurve.Evaluate(progress - explode) / (1 - explode));
}

// --- After-images

void AppearanceModifyCom::SwitchGhostShape(bool on, float cycle, float shapeLife,
                                           const std::shared_ptr<engine::Material>& material) {
    // A count, not a switch: with two effects on, one going off leaves 1 and the images go on.
    // Each on therefore needs its own off, and the settings of the latest on hold for all.
    ghostOn = WrapAdd(ghostOn, on ? 1 : -1);
    if (!on) return;
    ghostMaterial = material;
    genGhostCycle = cycle;
    ghostLife = shapeLife;
}

void AppearanceModifyCom::Update(BaseActor* actor) {
    if (ghostOn < 1) return;
    nextGhostGenTime -= engine::Time::Delta();
    // The next images come once no more than 0.05 seconds are left: a cycle of 0.2 makes them
    // after about 0.15.
    if (nextGhostGenTime > 0.05f) return;
    const auto snaps = Parts(actor).SnapShot();
    // The timer isn't set again here, so the next call tries once more.
    if (snaps.empty()) return;
    const EntityProxy* proxy = actor->EntityProxy();
    for (const SnapShotData& snap : snaps) {
        engine::SceneObject* object = engine::SceneObject::Create("Ghost");
        if (proxy) object->SetLayer(proxy->Owner()->Layer());
        auto* renderer = object->AddComponent<engine::MeshRenderer>();
        renderer->SetMesh(snap.mesh);
        renderer->castsShadows = renderer->receivesShadows = false;
        renderer->SetSharedMaterials({ghostMaterial ? ghostMaterial : game::Env().GhostShapeMaterial});
        auto* ghost = object->AddComponent<GhostItem>();
        ghost->duration = ghostLife;
        ghost->deleteTime = engine::Time::Now() + ghostLife;
        ghost->meshRenderer = renderer;
        object->GetTransform()->SetPosition(snap.position);
        object->GetTransform()->SetRotation(snap.rotation);
        object->GetTransform()->SetLocalScale(snap.scale);
    }
    nextGhostGenTime = genGhostCycle;
}

// --- Corpses that dissolve

void AppearanceModifyCom::MakeCorpse(Actor* actor, float) {
    if (!actor) return;
    // Entry 0 of env.dissolveConfig is for actors, entry 1 for doodads. If the list is too short
    // for the entry, no corpse is made.
    MakeCorpseByShapshot(actor->AppXXCom()->SnapShot(), 0);
}

void AppearanceModifyCom::MakeCorpse(Doodad* doodad, float) {
    if (!doodad) return;
    MakeCorpseByShapshot(doodad->AppXXCom()->SnapShot(), 1);
}

void AppearanceModifyCom::MakeCorpseByShapshot(const std::vector<SnapShotData>& snaps, int index) {
    const EnvVar& env = game::Env();
    if (index < 0 || index >= static_cast<int>(env.dissolveConfig.size())) return;
    for (const SnapShotData& snap : snaps) {
        CorpseItem* item = EntityManager::Instance()->QueryCorpse();
        item->meshFilter->SetMesh(snap.mesh);
        item->GetTransform()->SetPosition(snap.position);
        item->GetTransform()->SetRotation(snap.rotation);
        item->GetTransform()->SetLocalScale(engine::one3);
        item->meshRenderer->SetSharedMaterials({snap.material});
        ApplyDissolve(item, item->meshRenderer.Get(), snap.mesh, env, index);
    }
}

void AppearanceModifyCom::ApplyDissolve(CorpseItem* item, engine::MeshRenderer* meshRen,
                                        const std::shared_ptr<engine::Mesh>& mesh, const EnvVar& env,
                                        int index) {
    const EnvVar::DissolveConfig& config = env.dissolveConfig[static_cast<size_t>(index)];
    item->targetMaterial = config.dissolveMaterial;
    item->duration = config.dissolveDura;
    item->deleteTime = engine::Time::Now() + config.dissolveDura;
    item->meshRenderer = meshRen;
    item->meshToDelete = mesh;
    item->animCurve = config.dissolveCurve;
    item->materialPropName = config.dissolvePropName;
    item->transfer = config.dissolveTexTransferName;
    // Comes last, so the item starts with its material, times and curve already set.
    item->ManuallyStart();
}

// --- A shake of the body

void AppearanceModifyCom::TriggerShake(BaseActor*, Vec3 direction) {
    if (shakeFlg) return;
    const EnvVar& env = game::Env();
    shakeV = env.ShakeV;
    shakeDuration = duration = env.ShakeDuration;
    shakeMagnitude = env.ShakeMagnitude;
    dir = direction;
    shakeFlg = true;
}

void AppearanceModifyCom::ShakeInUpdate(BaseActor* actor) {
    if (!shakeFlg) return;
    duration -= engine::Time::Delta();
    engine::Transform* body = actor->AnimatorHelper() ? actor->AnimatorHelper()->GetTransform() : nullptr;
    if (duration <= 0) {
        shakeFlg = false;
        shakeOffset = 0;
        // The body is taken to rest at its parent's origin; another resting place would be lost
        // here.
        if (body) body->SetLocalPosition(engine::zero3);
        return;
    }
    shakeOffset += engine::Time::Delta() * shakeV;
    // The offset swings between the magnitude and its negative. With 0.1, a speed of 2 and frames
    // of 0.03 it goes 0.06, then 0.12 cut to 0.1, and with the speed turned round 0.04.
    if ((shakeV > 0 && shakeOffset >= shakeMagnitude) || (shakeV <= 0 && shakeOffset < -shakeMagnitude)) {
        shakeOffset = std::copysign(shakeMagnitude, shakeV);
        shakeV = -shakeV;
    }
    if (body) body->SetPosition(body->Position() + dir * shakeOffset);
}

void AppearanceModifyCom::TriggerHitRim(float rimDuration, const engine::Curve& rimCurve) {
    const EnvVar& env = game::Env();
    // Duration and curve come from the same source: a duration of 0 or less drops the caller's
    // curve too.
    hitRimDuration = rimDuration > 0 ? rimDuration : env.hitRimDura;
    hitRimCurve = rimDuration > 0 ? rimCurve : env.hitRimCurve;
    rimTimeOut = hitRimDuration;
}
