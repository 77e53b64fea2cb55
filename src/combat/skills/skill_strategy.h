#pragma once
// How a kind of entity takes part in skills: what a hit does to it, how it reacts to being operated, which
// spells may target it. Stateless; the EntityManager holds one of each.

class Entity;
class SkillXContext;
class SpellContext;
class STimelineTrack;
class VoskStaticDataSpellEle;

class SkillStrategy {
  public:
    struct ReactionParam {
        const STimelineTrack* react = nullptr;
        float operationTime = 0;  // seconds
    };

    virtual ~SkillStrategy() = default;
    virtual void OnHit(Entity* entity, SkillXContext* skillCtx, SpellContext* spellCtx) = 0;
    virtual bool DoReactionSpell(Entity* entity, ReactionParam& reaction) = 0;
    virtual void OnServerSpellDie(Entity* entity) = 0;
    virtual bool NeedCacheDie(Entity* entity) = 0;
    virtual bool IsValidTarget(Entity* entity, const VoskStaticDataSpellEle* skillEle) = 0;

  protected:
    static bool DefaultReaction(ReactionParam& reaction);
};

class SkillStrategyActor : public SkillStrategy {
  public:
    void OnHit(Entity* entity, SkillXContext* skillCtx, SpellContext* spellCtx) override;
    bool DoReactionSpell(Entity*, ReactionParam& reaction) override { return DefaultReaction(reaction); }
    void OnServerSpellDie(Entity*) override {}
    bool NeedCacheDie(Entity*) override { return true; }
    bool IsValidTarget(Entity* entity, const VoskStaticDataSpellEle* skillEle) override;
    static bool IsCaptureSkill(int skillId);

  private:
    static constexpr int captureSkills[] = {80016};
};

class SkillStrategyDoodad : public SkillStrategy {
  public:
    void OnHit(Entity*, SkillXContext*, SpellContext*) override {}
    bool DoReactionSpell(Entity* entity, ReactionParam& reaction) override;
    void OnServerSpellDie(Entity*) override {}
    bool NeedCacheDie(Entity* entity) override;
    bool IsValidTarget(Entity*, const VoskStaticDataSpellEle*) override { return false; }
};
