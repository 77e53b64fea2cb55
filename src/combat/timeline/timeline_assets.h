#pragma once
// What a skill looks like, as data: timed items that fire on the request that plays the track, and standalone
// items that a hit or an effect triggers. Shared by all casts, so nothing that is played stands in them.

#include <array>
#include <memory>
#include <string>
#include <unordered_set>
#include <vector>

#include "appearance/weapons/weapon_com.h"  // WeaponIdentity, WeaponState
#include "combat/timeline/timeline_spell.h"
#include "data/schema/enums/spells.h"  // Where, ControlMethod, TakePlace, Workspace, BindingSocket
#include "engine/base/callback.h"
#include "engine/base/maths.h"
#include "engine/reflect/object.h"

namespace engine {
class Material;
class Transform;
}  // namespace engine
class BaseSkillRequest;
class SkillXContext;
class SOnHitEvent;
class SpellContext;

TARN_ENUM(ActionGenre, int32_t, Attack, Prepare, Guide, Hit, HitBadly, Show, Pose)
TARN_ENUM(ActionStage, int32_t, Begin, Loop, End)
TARN_ENUM(PPType, int32_t, WaterDrop)

// Names the assets that an item needs. `parents` are those being visited, so that a ring is noticed.
class IReportAssets {
  public:
    using Paths = std::unordered_set<std::string>;
    using Parents = std::unordered_set<const IReportAssets*>;
    virtual ~IReportAssets() = default;
    virtual bool ReportAssetsPath(Paths& paths, Parents& parents) const = 0;
    virtual bool ReportPreloads(Paths& paths, Parents& parents) const = 0;
    virtual bool CheckRecursive(const Parents& parents) const = 0;
};

class StandaloneItem : public engine::Asset {
    TARN_TYPE(StandaloneItem, engine::Asset, "StandaloneItem")
  public:
    virtual void Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform* eventFrom,
                         bool isHit) const {}
};

class STimelineItem : public engine::Asset, public IReportAssets {
    TARN_TYPE(STimelineItem, engine::Asset, "STimelineItem")
  public:
    float fireTime = 0;  // seconds after the start
    static void Describe(engine::TypeBuilder<STimelineItem>& type);

    virtual void Trigger(BaseSkillRequest* request) const {}
    // Whether it takes back what that one has changed on its actor for longer than the timeline. It then comes even
    // if the timeline is cut short.
    virtual bool Undoes(const STimelineItem& earlier) const { return false; }
    bool CheckRecursive(const Parents& parents) const override;
    bool ReportAssetsPath(Paths& paths, Parents& parents) const override;
    bool ReportPreloads(Paths& paths, Parents& parents) const override;

  protected:
    // What it triggers in its turn; `all`: also what is never shown.
    virtual std::vector<std::shared_ptr<engine::Asset>> Parts(bool all) const { return {}; }
};

class SEffectItem : public StandaloneItem, public IReportAssets {
    TARN_TYPE(SEffectItem, StandaloneItem, "SEffectItem")
  public:
    std::string description;
    std::string prefabPath;
    bool useActorLayer = false;
    ControlMethod method = ControlMethod::None;
    TakePlace place = TakePlace::World;
    Workspace space = Workspace::World;
    ::BindingSocket socket{};
    std::string customSocket;
    Workspace offsetSpace = Workspace::Local;
    engine::Vec3 offset{0};
    engine::Vec3 scale{1};
    engine::Vec3 rotation{0};
    int rotationX = 0;
    int rotationY = 0;
    int rotationZ = 0;
    float speed = 0;
    float duration = 0;
    ::BindingSocket toSocket{};
    std::vector<std::shared_ptr<engine::Asset>> onEnter;
    std::vector<std::shared_ptr<engine::Asset>> onHit;
    std::vector<std::shared_ptr<engine::Asset>> onLeave;
    float fixOrientationRate = 0;
    engine::Curve speedCurve;
    float fadeOutTime = 0;
    bool respawnable = false;
    int iswoman = 0;
    bool isneedsex = false;
    static void Describe(engine::TypeBuilder<SEffectItem>& type);

    void Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform* eventFrom,
                 bool isHit) const override;
    bool ReportAssetsPath(Paths& paths, Parents& parents) const override;
    bool ReportPreloads(Paths& paths, Parents& parents) const override;
    bool CheckRecursive(const Parents& parents) const override;

  private:
    bool ReportWith(bool (IReportAssets::*report)(Paths&, Parents&) const, Paths& paths,
                    Parents& parents) const;
};

class STimelineTrack : public StandaloneItem, public IReportAssets, public TimelineSpell {
    TARN_TYPE(STimelineTrack, StandaloneItem, "STimelineTrack")
  public:
    std::string description;
    ::Where where = ::Where::Sponsor;
    float duration = 0;
    bool hurtAtOnce = true;  // each hit strikes every target; otherwise each takes the next one
    std::vector<std::shared_ptr<STimelineItem>> timelineItems;  // by time
    int hitCount = -1;
    std::vector<std::shared_ptr<SOnHitEvent>> hitItems;
    ::ActionGenre actionGenre = ::ActionGenre::Attack;
    std::string actionBegin;
    std::string actionLoop;
    std::string actionEnd;
    static void Describe(engine::TypeBuilder<STimelineTrack>& type);

    // Called once when the track has been played, and then forgotten.
    mutable engine::Event<> onFinishTimelineCallback;
    void CallbackFinishEvent() const;
    static bool SortByFireTime(const std::shared_ptr<STimelineItem>& a,
                               const std::shared_ptr<STimelineItem>& b);
    void onExportEnd();            // sorts the items and counts the hits
    void FieldsLoaded() override;  // written by hand, a track may leave that to us

    void Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform* eventFrom,
                 bool isHit) const override;
    bool ReportAssetsPath(Paths& paths, Parents& parents) const override;
    bool ReportPreloads(Paths& paths, Parents& parents) const override;
    bool CheckRecursive(const Parents& parents) const override;
};
