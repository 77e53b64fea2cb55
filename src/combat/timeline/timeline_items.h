/*
 * Declares the timed steps of a skill's timeline, plus the effects that a hit sets off at once.
 * The timed classes derive from STimelineItem and carry their settings as plain fields; a player
 * such as TreasureTimelineRequest walks the track's items as const objects and fires them as their
 * time comes. Trigger is const and is handed the request, so the progress of a play belongs in the
 * request and not in the item. The StandaloneItem classes don't go through a request and receive
 * contexts and a transform instead.
 */
#pragma once
// The timed items of skill timelines, each with the hook that it calls on the request that plays it; and the items
// that hits and effects trigger at once.

#include "combat/timeline/timeline_assets.h"

// Strikes: shows a share of the damage.
class SOnHitEvent : public STimelineItem {
    TARN_TYPE(SOnHitEvent, STimelineItem, "SOnHitEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnHitEvent>& type);
    // The entries are held as plain assets, so one must be found to be a StandaloneItem before its
    // Trigger can be called; an SActionItem, which derives from Asset alone, has none.
    std::vector<std::shared_ptr<engine::Asset>> onHit;
    // Mutable lets const code, Trigger included, write the share. A value written there stays in
    // the item, so a later play of the same item meets it instead of the initial 1.
    mutable float percent = 1;
    engine::Vec2 deadForce{0};
    float speed = 1;
    void Trigger(BaseSkillRequest* request) const override;

  protected:
    // Returned by value: the caller can alter the list without changing onHit, though the assets
    // themselves stay shared.
    std::vector<std::shared_ptr<engine::Asset>> Parts(bool all) const override;
};

class SSetPlaybackSpeedEvent : public STimelineItem {
    TARN_TYPE(SSetPlaybackSpeedEvent, STimelineItem, "SSetPlaybackSpeedEvent")
  public:
    static void Describe(engine::TypeBuilder<SSetPlaybackSpeedEvent>& type);
    // 1 is the neutral speed: a request such as the treasure's multiplies each frame's time by its
    // playbackSpeed, so at 2 a frame of 0.1 s moves the timeline on by 0.2 s.
    float speed = 1;
    void Trigger(BaseSkillRequest* request) const override;
};

class SPlayActionEvent : public STimelineItem {
    TARN_TYPE(SPlayActionEvent, STimelineItem, "SPlayActionEvent")
  public:
    static void Describe(engine::TypeBuilder<SPlayActionEvent>& type);
    ActionStage actionStage = ActionStage::Begin;
    // Not every kind of request goes by a name: DoActionX of TreasureTimelineRequest ignores the
    // one it is given and picks the animation from the track's actionGenre and the stage.
    std::string actionName;
    void Trigger(BaseSkillRequest* request) const override;
};

class SPlayEffectEvent : public STimelineItem {
    TARN_TYPE(SPlayEffectEvent, STimelineItem, "SPlayEffectEvent")
  public:
    static void Describe(engine::TypeBuilder<SPlayEffectEvent>& type);
    std::shared_ptr<SEffectItem> effectItem;
    bool hasDamage = false;
    void Trigger(BaseSkillRequest* request) const override;

  protected:
    std::vector<std::shared_ptr<engine::Asset>> Parts(bool all) const override;
};

// Stops the picture for a moment when a blow lands.
class SOnFreezeEvent : public STimelineItem {
    TARN_TYPE(SOnFreezeEvent, STimelineItem, "SOnFreezeEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnFreezeEvent>& type);
    float freezeTime = 0;
    bool ignoreHit = false;
    void Trigger(BaseSkillRequest* request) const override;
};

// Has the same five settings as SVibrateItem, but this one is timed and played through a request,
// while that one is triggered at once. Each class declares them itself, so a setting added to one
// has to be added to the other by hand.
class SOnVibratePlusEvent : public STimelineItem {
    TARN_TYPE(SOnVibratePlusEvent, STimelineItem, "SOnVibratePlusEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnVibratePlusEvent>& type);
    float shakeTime = 0;
    engine::Vec3 shakeDirection{0};
    engine::Curve shakeSpeedCurve;
    engine::Curve shakeMaxOffsetCurve;
    bool ignoreHit = false;
    void Trigger(BaseSkillRequest* request) const override;
};

// Whether a newer command may cut the skill from here on.
class SOnStiffnessEvent : public STimelineItem {
    TARN_TYPE(SOnStiffnessEvent, STimelineItem, "SOnStiffnessEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnStiffnessEvent>& type);
    bool flag = false;
    void Trigger(BaseSkillRequest* request) const override;
};

class SOnShiftEvent : public STimelineItem {
    TARN_TYPE(SOnShiftEvent, STimelineItem, "SOnShiftEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnShiftEvent>& type);
    engine::Vec3 shift{0};
    float duration = 0;
    void Trigger(BaseSkillRequest* request) const override;
};

// Has no Describe since it adds no fields; SJumpBackEvent and SOnAfterImageEvent are alike in
// this. The first setting added here needs a Describe of its own to be known to reflection.
class SOnDashEvent : public STimelineItem {
    TARN_TYPE(SOnDashEvent, STimelineItem, "SOnDashEvent")
  public:
    void Trigger(BaseSkillRequest* request) const override;
};

class SJumpToNextTargetEvent : public STimelineItem {
    TARN_TYPE(SJumpToNextTargetEvent, STimelineItem, "SJumpToNextTargetEvent")
  public:
    static void Describe(engine::TypeBuilder<SJumpToNextTargetEvent>& type);
    float speed = 0;
    void Trigger(BaseSkillRequest* request) const override;
};

class SJumpBackEvent : public STimelineItem {
    TARN_TYPE(SJumpBackEvent, STimelineItem, "SJumpBackEvent")
  public:
    void Trigger(BaseSkillRequest* request) const override;
};

class SMoveCameraEvent : public STimelineItem {
    TARN_TYPE(SMoveCameraEvent, STimelineItem, "SMoveCameraEvent")
  public:
    static void Describe(engine::TypeBuilder<SMoveCameraEvent>& type);
    float speed = 0;
    float offset = 0;
    void Trigger(BaseSkillRequest* request) const override;
};

class SOnMotionBlurEvent : public STimelineItem {
    TARN_TYPE(SOnMotionBlurEvent, STimelineItem, "SOnMotionBlurEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnMotionBlurEvent>& type);
    bool flag = false;
    void Trigger(BaseSkillRequest* request) const override;
};

class SOnAfterImageEvent : public STimelineItem {
    TARN_TYPE(SOnAfterImageEvent, STimelineItem, "SOnAfterImageEvent")
  public:
    void Trigger(BaseSkillRequest* request) const override;
};

class SOnGhostEvent : public STimelineItem {
    TARN_TYPE(SOnGhostEvent, STimelineItem, "SOnGhostEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnGhostEvent>& type);
    bool flag = false;
    float cycle = 0;
    float shapeLife = 0;
    std::shared_ptr<engine::Material> material;
    void Trigger(BaseSkillRequest* request) const override;
};

class SOnHideEvent : public STimelineItem {
    TARN_TYPE(SOnHideEvent, STimelineItem, "SOnHideEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnHideEvent>& type);
    bool isHide = false;
    void Trigger(BaseSkillRequest* request) const override;
    // The earlier item arrives as the base class, so its kind must be settled before its fields
    // can be compared. SOnHideFlyEvent, SOnWeaponEvent and SOnWeaponFadeEvent override this as
    // well; the other timed items here keep the base's answer.
    bool Undoes(const STimelineItem& earlier) const override;
};

class SOnHideFlyEvent : public STimelineItem {
    TARN_TYPE(SOnHideFlyEvent, STimelineItem, "SOnHideFlyEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnHideFlyEvent>& type);
    std::string socket;
    bool isHide = false;
    void Trigger(BaseSkillRequest* request) const override;
    bool Undoes(const STimelineItem& earlier) const override;
};

class SOnWeaponEvent : public STimelineItem {
    TARN_TYPE(SOnWeaponEvent, STimelineItem, "SOnWeaponEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnWeaponEvent>& type);
    // The empty braces give both fields a zero value; a plain enum without them would start out
    // indeterminate.
    WeaponIdentity weaponIdentity{};
    WeaponState weaponState{};
    std::string socket;
    bool show = false;
    void Trigger(BaseSkillRequest* request) const override;
    bool Undoes(const STimelineItem& earlier) const override;
};

class SOnWeaponFadeEvent : public STimelineItem {
    TARN_TYPE(SOnWeaponFadeEvent, STimelineItem, "SOnWeaponFadeEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnWeaponFadeEvent>& type);
    // Repeats weaponIdentity, weaponState and socket of SOnWeaponEvent without deriving from it,
    // so code that wants to match both kinds of item has to test for each class.
    WeaponIdentity weaponIdentity{};
    WeaponState weaponState{};
    std::string socket;
    float duration = 0;
    std::shared_ptr<engine::Material> targetMaterial;
    std::string materialPropertyName;
    engine::Curve animationCurve;
    void Trigger(BaseSkillRequest* request) const override;
    bool Undoes(const STimelineItem& earlier) const override;
};

class SPlayWwiseAudioEvent : public STimelineItem {
    TARN_TYPE(SPlayWwiseAudioEvent, STimelineItem, "SPlayWwiseAudioEvent")
  public:
    static void Describe(engine::TypeBuilder<SPlayWwiseAudioEvent>& type);
    std::string eventName;
    std::string role_sex;
    std::string role_class;
    std::string bankName;
    bool sex = false;
    void Trigger(BaseSkillRequest* request) const override;
};

class SChangeMainLight : public STimelineItem {
    TARN_TYPE(SChangeMainLight, STimelineItem, "SChangeMainLight")
  public:
    static void Describe(engine::TypeBuilder<SChangeMainLight>& type);
    // This flag and OnlyIn1rd start out true, unlike the other flags in this header, so data that
    // leaves them out gets both.
    bool backToNormal = true;
    float Duration = 0;
    float DestVal = 1;
    float desLuminance = 1;
    bool OnlyIn1rd = true;
    void Trigger(BaseSkillRequest* request) const override;
};

class SOnPostProcessEvent : public STimelineItem {
    TARN_TYPE(SOnPostProcessEvent, STimelineItem, "SOnPostProcessEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnPostProcessEvent>& type);
    // Unlike the value-initialised enums of the weapon items, this default is named, so reordering
    // PPType doesn't change which effect it means.
    PPType ppType = PPType::WaterDrop;
    bool OnFlg = false;
    void Trigger(BaseSkillRequest* request) const override;
};

// Plays nothing; the tools count its assets.
class SOnFireEvent : public STimelineItem {
    TARN_TYPE(SOnFireEvent, STimelineItem, "SOnFireEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnFireEvent>& type);
    std::vector<std::shared_ptr<engine::Asset>> onFire;

  protected:
    // Overriding Parts but not Trigger is what makes the list countable without being played.
    std::vector<std::shared_ptr<engine::Asset>> Parts(bool all) const override;
};

// Of older content; plays nothing.
class SOnVibrateEvent : public STimelineItem {
    TARN_TYPE(SOnVibrateEvent, STimelineItem, "SOnVibrateEvent")
  public:
    static void Describe(engine::TypeBuilder<SOnVibrateEvent>& type);
    float speed = 0;
    engine::Vec3 dir{0};
    float stiffness = 0;
    float damping = 0;
    bool ignoreHit = false;
};

// Of older content; plays nothing.
class SPlayAudioEvent : public STimelineItem {
    TARN_TYPE(SPlayAudioEvent, STimelineItem, "SPlayAudioEvent")
  public:
    static void Describe(engine::TypeBuilder<SPlayAudioEvent>& type);
    int audioId = 0;
};

// --- Triggered at once

class SAudioItem : public StandaloneItem {
    TARN_TYPE(SAudioItem, StandaloneItem, "SAudioItem")
  public:
    static void Describe(engine::TypeBuilder<SAudioItem>& type);
    std::string eventName;
    // Gets its surroundings as arguments, there being no request to ask: two contexts, the
    // transform that the event comes from, and isHit.
    void Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform* eventFrom,
                 bool isHit) const override;
};

// Shakes the camera of whoever strikes or is struck.
class SVibrateItem : public StandaloneItem {
    TARN_TYPE(SVibrateItem, StandaloneItem, "SVibrateItem")
  public:
    static void Describe(engine::TypeBuilder<SVibrateItem>& type);
    float shakeTime = 0;
    engine::Vec3 shakeDirection{0};
    engine::Curve shakeSpeedCurve;
    engine::Curve shakeMaxOffsetCurve;
    bool ignoreHit = false;
    void Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform* eventFrom,
                 bool isHit) const override;
};

class SHightlightItem : public StandaloneItem {
    TARN_TYPE(SHightlightItem, StandaloneItem, "SHightlightItem")
  public:
    static void Describe(engine::TypeBuilder<SHightlightItem>& type);
    bool whiteFlag = false;
    bool shakeFlag = false;
    void Trigger(SkillXContext* skillCtx, SpellContext* spellCtx, engine::Transform* eventFrom,
                 bool isHit) const override;
};

// Of older content; lists pass over it.
class SActionItem : public engine::Asset {
    // Derives from Asset directly and so has no Trigger; a list of assets can hold it, but code
    // that triggers standalone items has nothing to call on it.
    TARN_TYPE(SActionItem, engine::Asset, "SActionItem")
  public:
    static void Describe(engine::TypeBuilder<SActionItem>& type);
    std::string triggerName;
    int triggerNo = 0;
};
