// The effects that scripts start and steer, and what they set for light, image and quality.

#include "appearance/dress/dress_actor.h"
#include "combat/timeline/timeline_assets.h"
#include "core/bind_singleton.h"
#include "effects/base_effect.h"
#include "effects/effect_manager.h"
#include "effects/image/image_effects.h"
#include "effects/lighting/light_manager.h"
#include "effects/parts/death_effect_config.h"
#include "effects/parts/effect_lod.h"
#include "effects/parts/rain_manager.h"
#include "effects/parts/small_effects.h"
#include "effects/perf_manager.h"
#include "effects/performance_manager.h"
#include "effects/ui/ui_effect_helper.h"
#include "effects/ui/ui_effect_parts.h"
#include "engine/script/binder.h"
#include "engine/ui/canvas.h"
#include "engine/ui/rect_transform.h"
#include "resources/pool_asset_manager.h"

using engine::Vec3;
using engine::script::Binder;
using engine::script::Overload;

// CoreEffect is registered first, as BaseEffect names it as its base. Members are given without
// strings, so scripts see them under their C++ names, and renaming one here breaks the scripts
// that use it.
void BindEffects(Binder& binder) {
    using C = TarnGame::CoreEffect;
    binder.Class<C>("TarnGame.CoreEffect")
        .Properties<&C::gameObject, &C::transform, &C::Age, &C::EffectEle>()
        .Methods<&C::AssignGameObject, &C::ManualUpdate, &C::DeleteEffect>()
        .TakesNil();
    using E = BaseEffect;
    // A script's effect comes from the pool and has no game object yet. AssignGameObject must be
    // called before any Init, because Init places the effect at once and removes one that has
    // nothing to place. The overload with a cast takes no play mode, since it uses the cast's.
    // OnTraceTargetEvent and OnTraceTargetDestroy are virtual, so a call from a script reaches the
    // override of the effect's own kind.
    binder.Class<E>("BaseEffect")
        .Base<C>()
        .Factory([] { return SelfRecycleObjectPool<E>::Instance()->SpawnObject(); })
        .Fields<&E::belongTo, &E::TraceTargetFlag>()
        .Properties<&E::SkillContex>()
        .Methods<Overload<const SEffectItem*, SkillPlayMode>(&E::Init),
                 Overload<const SEffectItem*, Vec3, SkillPlayMode>(&E::Init),
                 Overload<const SEffectItem*, uint32_t, uint32_t, SkillPlayMode>(&E::Init),
                 Overload<const SEffectItem*, SkillXContext*, SpellContext*, std::string_view>(&E::Init)>()
        .Methods<&E::AttachToUI, &E::OnTraceTargetEvent, &E::OnTraceTargetDestroy, &E::GetSponsorEntity,
                 &E::GetTargetEntity>();
}

// Most ways to start an effect come in pairs, one by the effect's number and one by its record.
// Overload picks each by its parameter types, so a changed signature in EffectManager has to be
// changed here too.
void BindEffectManager(Binder& binder) {
    using M = EffectManager;
    using Loaded = M::OnEffectLoaded;
    // AddLogic is bound after TakesNil and the other methods before it, so a new method belongs on
    // the side whose handling of nil it needs.
    BindSingleton<M>(binder)
        .Methods<Overload<int, uint32_t, uint32_t, Loaded>(&M::CreateEffectWithoutSkill),
                 Overload<const SEffectItem*, uint32_t, uint32_t, Loaded>(&M::CreateEffectWithoutSkill),
                 Overload<int, Vec3, Loaded>(&M::CreateWorldEffect),
                 Overload<const SEffectItem*, Vec3, Loaded>(&M::CreateWorldEffect)>()
        .Methods<Overload<const SEffectItem*, uint32_t, uint32_t, Loaded, SkillPlayMode>(&M::OnEffect),
                 Overload<const SEffectItem*, Vec3, Loaded, SkillPlayMode>(&M::OnEffect),
                 Overload<const SEffectItem*, Loaded, SkillPlayMode>(&M::OnEffect),
                 Overload<const SEffectItem*, SkillXContext*, SpellContext*, std::string_view, Loaded>(
                     &M::OnEffect)>()
        .Methods<&M::CreateEffectAtWorld, &M::CreateEffectAtWorldEx, &M::CreateEffectOnCanvas,
                 &M::GetEffectItem, &M::RemoveLogic>()
        .Method("CreateEffectAtWorldEx",
                [](M& self, int effectId, float x, float y, float z, Loaded callback) {
                    // The second form of CreateEffectAtWorldEx takes three loose numbers where the
                    // first takes a vector: 1, 2, 3 becomes the position (1,2,3). Both end in the
                    // same method.
                    return self.CreateEffectAtWorldEx(effectId, {x, y, z}, std::move(callback));
                })
        .TakesNil()
        .Methods<&M::AddLogic>();
}

// Binds the helper that makes effects on the UI and the controller that plays particles there.
// Where a C++ parameter doesn't suit what scripts pass, a small lambda converts it and then calls
// the real method.
void BindUIEffects(Binder& binder) {
    using H = TarnGame::UIEffectHelper;
    // CreateTopEffect has two overloads: one takes a transform, a name and a canvas, the other
    // only the name.
    binder.Class<H>("TarnGame.UIEffectHelper")
        .Method<Overload<engine::Transform*, std::string_view, engine::Canvas*>(&H::CreateTopEffect)>(nullptr)
        .Method<Overload<std::string_view>(&H::CreateTopEffect)>()
        .Method<&H::CreateUIEffectWithMoving>(nullptr)
        .StaticMethod(
            "CreateUIEffectWithAnimation",
            [](engine::RectTransform* src, const std::array<float, 3>& dst, int effectId, int animId,
               float duration) {
                // Takes the destination as an array of exactly three numbers. The method itself is
                // bound under the same name below, so both forms can be called.
                H::CreateUIEffectWithAnimation(src, {dst[0], dst[1], dst[2]}, effectId, animId, duration);
            })
        .Methods<&H::RemoveTopEffect, &H::RemoveAllTopEffects, &H::CreateHudEffect,
                 &H::CreateUIEffectWithAnimation, &H::CreateEffectWithPosition,
                 &H::CreateEffectWithTransform>()
        .TakesNil();
    using P = ShowUIParticleController;
    // PlayEffect takes a number or a name; the name goes through a lambda so that it may be
    // absent.
    binder.Class<P>()
        .Methods<Overload<int>(&P::PlayEffect)>()
        .Method("PlayEffect",
                [](P& self, std::optional<std::string_view> name) {  // without one nothing changes
                    // Only a missing name is dropped here; an empty one is still passed on to the
                    // controller.
                    if (name) self.PlayEffect(*name);
                })
        .Methods<&P::PlayEffectFromPath, &P::StopEffect, &P::SetEffectXScale>();
}

// Binds the small parts that sit beside effects. Unlike BaseEffect, none of them is given a pool
// factory here.
void BindEffectParts(Binder& binder) {
    // Scripts can ask for the two effects but get no field of the config to change.
    binder.Class<DeathEffectConfig>()
        .Methods<&DeathEffectConfig::GetDeathEffect, &DeathEffectConfig::GetExplodeEffect>();
    // LoadState is bound as a field, so scripts reach the member itself with no method in between.
    binder.Class<ItemDropAni>()
        .Fields<&ItemDropAni::LoadState>()
        .Methods<&ItemDropAni::SetDropItemSpeed, &ItemDropAni::SetTargetTrans>()
        .TakesNil();
    // DestroyMyself is the one member that scripts get.
    binder.Class<ObjControlLogic>().Methods<&ObjControlLogic::DestroyMyself>();
    // PoolRef is a data member of the detector here, not the PoolRef template with which an effect
    // watches itself in HitGround.
    binder.Class<EffectReleaseDetector>()
        .Fields<&EffectReleaseDetector::PoolRef>()
        .Methods<&EffectReleaseDetector::OnDespawned, &EffectReleaseDetector::OnHolderDestroy>();
    using R = RainManager;
    // Mesh making and rain parameters are methods only; the manager's own fields stay out of
    // reach.
    binder.Class<R>()
        .Methods<&R::GenerateMesh, &R::PreGenerateMesh, &R::SetRainParams, &R::ResetParams,
                 &R::GetPreGennedMesh>();
    using F = ColorFilter;
    // FadeFlag is bound as a property, while the filters and the fade are changed through methods.
    binder.Class<F>()
        .Properties<&F::FadeFlag>()
        .Methods<&F::ChangeFilters, &F::SwitchFadeMode, &F::SetMaxFade, &F::StartFade>();
}

// Binds the light manager, the light record nested in it and two parts that are applied to a
// target. Some member names are spelled oddly, such as SetLighingTarget, and scripts call them by
// that spelling.
void BindLight(Binder& binder) {
    using M = LightManager;
    // The script name is written out with its dot, so scripts find the record under its manager.
    binder.Class<M::lightInfo>("LightManager.lightInfo")
        .Fields<&M::lightInfo::position, &M::lightInfo::rotation, &M::lightInfo::intensity>();
    // GetMainLightCopy is a property despite its name, so scripts read it without a call. Entity
    // proxies and dress proxies have methods with names of their own, not overloads, and the
    // script must pick the one that fits its proxy.
    BindSingleton<M>(binder)
        .Fields<&M::secondLight, &M::secondLightOffset>()
        .Properties<&M::GetMainLightCopy, &M::FogStartDistance, &M::FogEndDistance>()
        .Methods<&M::BindLights, &M::ReleaseLights, &M::ResetPorLight, &M::SetFogEnv, &M::DisableTracingMode,
                 &M::EnableTracingMode, &M::OnMakeupLightEnabled, &M::ApplyMakeupLightForProxy,
                 &M::ApplyMakeupLightForDressProxy, &M::RegisterFakeHighlight, &M::UnRegisterFakeHighlight,
                 &M::ApplyFakeHighlightForProxy, &M::ApplyFakeHighlightForDressProxy,
                 &M::ChangeMainLightIntensity, &M::TurnSkyColorBack, &M::SetLighingTarget, &M::OnSceneLoaded,
                 &M::OnSceneUnloaded>()
        .TakesNil();
    // Apply is all that scripts get of this class and the next.
    binder.Class<MakeupLight>().Methods<&MakeupLight::Apply>().TakesNil();
    binder.Class<FakeHighlight>().Methods<&FakeHighlight::Apply>().TakesNil();
}

// PerfManager and PerformanceManager are two separate classes, and both offer quality settings
// under similar names; check which one a script holds before changing either list.
void BindPerformance(Binder& binder) {
    using D = PerfManager;
    // Bound as a plain class that lists Instance itself, whereas PerformanceManager goes through
    // BindSingleton.
    binder.Class<D>("PerfManager")
        .Fields<&D::originalResolution>()
        .Properties<&D::Instance, &D::screenAdaptationConfig, &D::screenAdaptationSize>()
        .Methods<&D::RestrictResolution, &D::SetShaderVersion, &D::SetResolutionScale, &D::SetQualityLevel,
                 &D::GetQualityLevel, &D::GetRecommendedQuality>();
    using M = PerformanceManager;
    // The class's Init gives back a routine, so the lambda hands it to StartRoutine on the same
    // manager. A script that calls Init therefore must not take its return as the end of the work;
    // InitProgress is there to be read meanwhile. AddEffectToLogManager is bound after TakesNil,
    // apart from the other methods, and should keep that place.
    BindSingleton<M>(binder)
        .Fields<&M::f_UpdateInterval>()
        .Method("Init", [](M& self) { self.StartRoutine(self.Init()); })
        .Properties<&M::InitProgress, &M::HideOtherPlayerEffect, &M::HideMyPlayerEffect>()
        .Methods<&M::QualityCount, &M::CurrentQuality, &M::SetQuality, &M::SwitchQuality,
                 &M::GetRecommendationLevel, &M::UpdateEffectLod, &M::RemoveEffectToLogManager,
                 &M::NeedPlayEffect, &M::SetHideOtherRoleEffect, &M::SetHideMyPlayerEffect,
                 &M::SetBrightness>()
        .TakesNil()
        .Methods<&M::AddEffectToLogManager>();
}
