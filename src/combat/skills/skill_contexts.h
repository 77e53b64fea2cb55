#pragma once
// The records of one cast: the cast itself, each effect or missile that it spawns, each damage that the
// server reports. Pooled and counted: whoever keeps one adds a reference and takes it away again; with the
// last one it goes back. A creator holds one during its own call, so that a cast that nobody accepts goes
// back, too.

#include <vector>

#include "core/pool.h"
#include "engine/base/callback.h"
#include "engine/base/maths.h"
#include "entity/proxies/entity_proxy.h"  // SkillPlayMode

class Actor;
class BaseActor;

class Reuseable : public SelfRecyleObject {
  public:
    virtual void IncreaseReferenceCount() { ++referenceCount; }
    virtual void DecreaseReferenceCount();

  protected:
    int referenceCount = 0;
};

// A counted hold on one of them.
template <class T>
class Hold {
  public:
    Hold() = default;
    explicit Hold(T* object) : object_(object) {
        if (object_) object_->IncreaseReferenceCount();
    }
    Hold(const Hold& other) : Hold(other.object_) {}
    Hold(Hold&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    Hold& operator=(Hold other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~Hold() {
        if (object_) object_->DecreaseReferenceCount();
    }
    T* Get() const { return object_; }
    T* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

  private:
    T* object_ = nullptr;
};

// One result of the server for one target. Hits report the share that they show until it is used up.
class DamageInfo : public Reuseable {
  public:
    uint32_t targetId = 0;
    int value = 0;
    int round_table_type = 0;  // SPELL_ROUND_TABLE_TYPE
    int damage_type = 0;
    int value_type = 0;
    int life_leech = 0;
    bool needShowDamage = true;

    void Report(float share);
    bool UseOut() const { return sum >= 1; }
    int DamageValue() const;  // of the latest share
    bool IsMiss() const;
    bool IsValid() const;  // neither missed nor immune
    int UseCount() const { return use_count; }
    float Percent() const { return percent; }
    int AutoInc() const { return autoInc; }

    void OnResetImp() override;
    void OnDeleteImp() override { Clear(); }

  private:
    void Clear();
    int use_count = 0;
    float sum = 0;
    float percent = 0;
    int autoInc = 0;
    static inline int s_autoInc = 0;
};

// One effect or missile of a cast.
class SpellContext : public Reuseable {
  public:
    uint32_t targetId = 0;
    engine::Vec3 startPos{0};
    bool hasDamage = false;  // it applies a damage when it hits
    bool dirty = false;      // the damage changed its target
    bool hitFlag = false;

    ::DamageInfo* DamageInfo() const { return damageInfo; }
    void SetDamageInfo(::DamageInfo* damage);

    void IncreaseReferenceCount() override;
    void OnResetImp() override;
    void OnDeleteImp() override { OnResetImp(); }

  private:
    ::DamageInfo* damageInfo = nullptr;  // the cast's list holds it
};

// One cast. Find its actors and proxies through it, so that a timeline plays on display actors, too.
class SkillXContext : public Reuseable {
  public:
    SkillPlayMode playMode = SkillPlayMode::InGame;
    engine::Event<uint32_t> onSkillTerminated;  // the uid of whoever played it
    engine::Event<bool> onSkillFreezed;
    bool hitFlag = false;
    engine::Vec2 deadForce{0};  // of the last hit: along the ground, up
    bool isEmpty = false;       // needs a target and has none
    bool needShowDamage = true;
    engine::Vec3 Position{0};
    engine::Vec3 Destination{0};

    void Init(int spellId, uint32_t sponsorId, uint32_t targetId, uint32_t seriesId);
    int SpellId() const { return spellId; }
    uint32_t SponsorId() const { return sponsorId; }
    uint32_t TargetId() const { return targetId; }
    uint32_t SeriesId() const { return seriesId; }
    void SetSeriesId(uint32_t value) { seriesId = value; }
    int HitIndex() const { return hitIndex; }
    int AutoIncSpx() const { return autoIncSpx; }
    const std::vector<SpellContext*>& SpellList() const { return spellList; }

    void AddDamage(DamageInfo* damage, bool needCache);
    void CacheDamageItem(DamageInfo* damage, Actor* target = nullptr);
    void AddSpellContext(SpellContext* spellCtx);
    DamageInfo* CurrentHitDamage() const;
    uint32_t CurrentHitTarget() const;
    bool Next();
    void StartOver() { hitIndex = 0; }
    void OnSkillActionFreezed(bool freeze) {
        isFrozen = freeze;
        onSkillFreezed(freeze);
    }
    bool IsFrozen() const { return isFrozen; }  // for effects that load meanwhile
    void OnSkillActionFinished(uint32_t ownerId) { onSkillTerminated(ownerId); }
    // Each request counts from when it is given the cast until it ends. Effects load while the cast is played, so
    // one that is to end with it may come after the last notice.
    void OnRequestAssigned();
    void OnRequestEnded() { --requestCount; }
    bool WasPlayed() const { return wasPlayed; }  // someone has taken it, at least
    bool IsPlayedOut() const { return wasPlayed && requestCount <= 0; }
    BaseActor* FindActor(uint32_t uid) const;
    EntityProxy* FindProxy(uint32_t uid) const;

    void OnResetImp() override;
    void OnDeleteImp() override { Clear(); }

  private:
    void Clear();
    int spellId = 0;
    uint32_t sponsorId = 0;
    uint32_t targetId = 0;
    uint32_t seriesId = 0;
    std::vector<DamageInfo*> damageList;
    std::vector<SpellContext*> spellList;
    int hitIndex = 0;
    int requestCount = 0;
    bool wasPlayed = false;
    bool isFrozen = false;
    int autoIncSpx = 0;
    static inline int s_autoIncSpx = 0;
};

struct SpellInfo {
    int id = 0;
    int level = 0;
    int rune = 0;
};
