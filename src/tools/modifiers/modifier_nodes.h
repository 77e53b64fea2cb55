#pragma once
// The nodes of which a spell is drawn: the spell, its auras and missiles with their moments, chains of modifiers on
// these moments, and rules that let a value grow with the spell's level. Only the designers' editor uses them.

#include <string>

#include "combat/skills/spell_def.h"
#include "combat/timeline/timeline_assets.h"
#include "data/schema/enums/attributes.h"
#include "data/schema/enums/spells.h"
#include "tools/modifiers/modifier_types.h"
#include "tools/modifiers/node_graph.h"

using CharAttribute = ATTRIBUTE_DEF::CHAR_ATTRIBUTE_TYPE;

// The kinds of connections.
struct ModifierConnection {};
struct AuraConnection {};
struct MissileConnection {};
struct AuraRuleConnection {};
struct MissileRuleConnection {};
struct ModifierRuleConnection {};
struct SpellRuleConnection {};

class ModifierGraph : public NodeGraph {
  public:
    std::shared_ptr<STimelineTrack> timelineAsset;  // how the spell looks
};

// Any class of node by its name; none when there is no such class.
std::unique_ptr<GraphNode> MakeModifierNode(std::string_view className);

class SpellNode : public GraphNode {
  public:
    std::vector<NodePort> Ports() const override;
    std::string_view GetNodeTypeListByDragPort(const NodePort& port) const override;
    bool CanConnect(const NodePort& port, const GraphNode& other, const NodePort& otherPort) const override;
};

class AuraNode : public GraphNode {
  public:
    int realAuraId = 0;
    std::string AuraName;
    SPELL_DEF::AURA_TYPE AuraType{};
    bool ClearOnDeath = true, SyncToClient = true, BroadCastToClient = true, SaveToDB = false;
    int LifeTime = 0, IntervalTime = 0;
    ModifierEventType modifierEventType = ModifierEventType::metInvalid;  // on which OnModifierEvent fires
    int soulState = 0;
    std::string AuraIcon;
    AuraDisplayType DisplayType = AuraDisplayType::AllVisible;
    int DisplayLv = 1;
    std::string EffectName;
    bool DisplayIcon = true;
    std::string AuraInfo;
    CHAR_CONTROL_FLAG ControlFlag = CHAR_CONTROL_FLAG::ccfInvalid;
    bool ControlEffect = false, IsSuperStun = false;
    int NpcIDOnTransform = 0;
    bool IsTransform = true, SameAuraExtendAura = false;
    int UserDefineFlag = 0;
    std::string TimeLine;

    std::vector<NodePort> Ports() const override;
    std::string_view GetNodeTypeListByDragPort(const NodePort& port) const override;
    bool CanConnect(const NodePort& port, const GraphNode& other, const NodePort& otherPort) const override;
};

class MissileNode : public GraphNode {
  public:
    std::string MissileName;
    float Height = 0;
    SPELL_DEF::MISSILE_MOVE_TYPE MoveType{};
    int OffsetAngle = 0, OffsetDistance = 0, MoveSpeed = 0, LifeTime = 0, DelayTime = 0, IntervalTime = 0;
    int MaxCollisionCount = 1;
    bool HitEachTargetOnce = false;
    SPELL_DEF::SPELL_RANGE_TYPE RangeType{};
    int RangeParam1 = 0, RangeParam2 = 0, RangeParam3 = 0;
    SPELL_DEF::SPELL_TARGET_LIVESTATE_TYPE TargetLiveState{};
    SPELL_DEF::SPELL_EFFECT_RELATIONSHIP_TYPE EffectRelationship =
        SPELL_DEF::SPELL_EFFECT_RELATIONSHIP_TYPE::spertEnemy;
    std::string EffectName;
    bool ShowAtBegin = false;

    std::vector<NodePort> Ports() const override;
    std::string_view GetNodeTypeListByDragPort(const NodePort& port) const override;
    bool CanConnect(const NodePort& port, const GraphNode& other, const NodePort& otherPort) const override;
};

// --- Rules

template <class Field>
struct RuleOf {
    Field field = Field::Invalid;
    float SpellLevelFactor = 0;
    float Constant = 0;
};
using Aura_Rule = RuleOf<Aura_Rule_Field>;
using Missile_Rule = RuleOf<Missile_Rule_Field>;
using Modifier_Rule = RuleOf<Modifier_Rule_Field>;
using Spell_Rule = RuleOf<Spell_Rule_Field>;

template <class Rule, class Connection>
class RuleNode : public GraphNode {
  public:
    std::vector<Rule> ruleList{Rule()};
    std::vector<NodePort> Ports() const override { return {NodePort::In<Connection>("input")}; }
};
class Rule_Aura : public RuleNode<Aura_Rule, AuraRuleConnection> {};
class Rule_Missile : public RuleNode<Missile_Rule, MissileRuleConnection> {};
class Rule_Modifier : public RuleNode<Modifier_Rule, ModifierRuleConnection> {};
class Rule_Spell : public RuleNode<Spell_Rule, SpellRuleConnection> {};

// --- Modifiers

class ModifierNode : public GraphNode {
  public:
    std::string Description;
    virtual ModifierType modifierType() const = 0;
    virtual ModifierIDType modifierID() const = 0;

    std::vector<NodePort> Ports() const override;
    std::string_view GetNodeTypeListByDragPort(const NodePort& port) const override;
    bool CanConnect(const NodePort& port, const GraphNode& other, const NodePort& otherPort) const override;
};

template <class... P>
struct ModifierParams {};
template <class A>
struct ModifierParams<A> {
    A Param1{};
};
template <class A, class B>
struct ModifierParams<A, B> : ModifierParams<A> {
    B Param2{};
};
template <class A, class B, class C>
struct ModifierParams<A, B, C> : ModifierParams<A, B> {
    C Param3{};
};
template <class A, class B, class C, class D>
struct ModifierParams<A, B, C, D> : ModifierParams<A, B, C> {
    D Param4{};
};

// A parameter that is an aura or a missile is a port to its node.
template <ModifierIDType id, class... P>
class Modifier : public ModifierNode, public ModifierParams<P...> {
  public:
    ModifierIDType modifierID() const override { return id; }
    ModifierType modifierType() const override {
        if (id >= ModifierIDType::mmiScanAndCreateBullet) return ModifierType::mtMissile;
        return id >= ModifierIDType::bmiBaseDamageValue ? ModifierType::mtBullet : ModifierType::mtCharacter;
    }
    std::vector<NodePort> Ports() const override {
        static constexpr std::string_view names[] = {"Param1", "Param2", "Param3", "Param4"};
        std::vector<NodePort> ports = ModifierNode::Ports();
        size_t at = 0;
        [[maybe_unused]] const auto add = [&]<class T>(std::type_identity<T>) {
            if constexpr (std::is_same_v<T, AuraConnection> || std::is_same_v<T, MissileConnection>) {
                ports.push_back(NodePort::Out<T>(names[at]));
            }
            ++at;
        };
        (add(std::type_identity<P>()), ...);
        return ports;
    }
};

// clang-format off
#define TARN_MODIFIERS(KIND) \
    KIND(cmiAddAttrA, CharAttribute, int) \
    KIND(cmiAddAttrB, CharAttribute, int) \
    KIND(cmiAddExp, int) \
    KIND(cmiDirectAddSpell, int, int, int) \
    KIND(cmiReplaceSpell, int, int, int) \
    KIND(cmiModifySpell, int, std::string, int) \
    KIND(cmiCreateBullet, BulletEffectType) \
    KIND(cmiCreateRandomBullet, BulletEffectType, int) \
    KIND(cmiSpawnStaticMissile, MissileConnection, int, int) \
    KIND(cmiSpawnLineMissile, MissileConnection, int, int) \
    KIND(cmiAddAuraToTarget, AuraConnection, int, CharAttribute, int) \
    KIND(cmiAddAuraToCaster, AuraConnection, int, CharAttribute, int) \
    KIND(cmiAddAuraToDummy, AuraConnection, int, CharAttribute, int) \
    KIND(cmiDirectChangeHp, int, CharAttribute, int) \
    KIND(cmiDirectChangeMp, int, CharAttribute, int) \
    KIND(cmiDirectChange3p, int) \
    KIND(cmiCastSubSpellByAuraCaster, int, int, int) \
    KIND(cmiCastSubSpell, int, int, int) \
    KIND(cmiIncControlFlag, CHAR_CONTROL_FLAG) \
    KIND(cmiRemoveAllDebuff) \
    KIND(cmiRemoveAuraFromCaster, int) \
    KIND(cmiRemoveAuraFromTarget, int) \
    KIND(cmiRemoveAuraFlagFromCaster, int) \
    KIND(cmiRemoveAuraFlagFromTarget, int) \
    KIND(cmiClearMissileFromCaster, int, MissileConnection) \
    KIND(cmiReplaceMissileFromCaster, int, MissileConnection, MissileConnection) \
    KIND(cmiResetSpellCoolDown, int) \
    KIND(cmiDash, int, int) \
    KIND(cmiDashToTarget, int, int) \
    KIND(cmiTeleportToTarget, int) \
    KIND(cmiSubSpellCoolDown, int, int) \
    KIND(cmiCheckCastingNormalAttack) \
    KIND(cmiCheckFightState) \
    KIND(cmiAuraEffect, BulletEffectType, BulletDamageType) \
    KIND(cmiCheckHp, int) \
    KIND(cmiSummonNpc, int, int, int, int) \
    KIND(cmiSubCoolDownTypeSpell, int) \
    KIND(cmiChangeAuraParam, int) \
    KIND(cmiCheckIsRemoteSpell) \
    KIND(cmiDirectChangeSp, int) \
    KIND(cmiEnterSoulState) \
    KIND(cmiLeaveSoulState) \
    KIND(cmiCheckCastingSuperSpell) \
    KIND(cmiPetAttachDummy) \
    KIND(cmiTransform) \
    KIND(cmiCheckAura, int) \
    KIND(cmiDirectChangeAp, int, int) \
    KIND(cmiJumpToScene) \
    KIND(cmiJumpReturnToPos, int, int, int) \
    KIND(cmiSetHasMolderDamage) \
    KIND(cmiRandom, int) \
    KIND(cmiCapture, int) \
    KIND(cmiNewTransform) \
    KIND(cmiNewLeaveTransform) \
    KIND(bmiBaseDamageValue, BulletDamageType, int, int) \
    KIND(bmiExtraDamageValue, CharAttribute, int) \
    KIND(bmiElementDamageValue, std::string) \
    KIND(bmiBaseHealValue, int, int) \
    KIND(bmiExtraHealValue, CharAttribute, int) \
    KIND(bmiTargetKnockBack, int, int) \
    KIND(bmiRandom, int) \
    KIND(bmiModifyEffectValue, int) \
    KIND(bmiAddTargetCoolDown, int, int) \
    KIND(bmiCheckTargetCoolDown, int) \
    KIND(bmiCheckDistanceLessThan, int) \
    KIND(bmiAddAuraToCaster, AuraConnection, int, CharAttribute, int) \
    KIND(bmiAddAuraToTarget, AuraConnection, int, CharAttribute, int) \
    KIND(bmiChangeCasterHpByDamageValue, int) \
    KIND(bmiCheckTargetAura, int) \
    KIND(bmiCheckCasterHp, int) \
    KIND(bmiCheckTargetHp, int) \
    KIND(bmiCheckCritical) \
    KIND(bmiCheckPierce) \
    KIND(bmiCheckMiss) \
    KIND(bmiCheckNormal) \
    KIND(bmiCheckControlFlag) \
    KIND(bmiSetCritical) \
    KIND(bmiSetPierce) \
    KIND(bmiSetMiss) \
    KIND(bmiSetNormal) \
    KIND(bmiAbsorbDamage) \
    KIND(bmiTauntTarget) \
    KIND(bmiSubCoolDownTypeSpell, int) \
    KIND(bmiCheckCastingNormalAttack) \
    KIND(bmiIncControlFlag, CHAR_CONTROL_FLAG) \
    KIND(bmiRemoveAuraFromTarget, int) \
    KIND(bmiRemoveAuraFromCaster, int) \
    KIND(bmiRemoveAuraFlagFromCaster, int) \
    KIND(bmiRemoveAuraFlagFromTarget, int) \
    KIND(bmiRemoveAllDebuff) \
    KIND(bmiCheckIsRemoteSpell) \
    KIND(bmiRemainCurHp2Target) \
    KIND(bmiCastSubSpell, int, int) \
    KIND(bmiCheckCasterClass) \
    KIND(bmiCheckCasterHasAuraType, int) \
    KIND(bmiCheckTargetHasAuraType, int) \
    KIND(bmiCheckCastingSuperSpell) \
    KIND(mmiScanAndCreateBullet, BulletEffectType) \
    KIND(mmiCastSubSpell, int, int) \
    KIND(mmiCreateStaticMissile, MissileConnection, int, int) \
    KIND(mmiCreateLineMissile, MissileConnection, int, int)
// clang-format on

#define TARN_MODIFIER(name, ...) \
    class name : public Modifier<ModifierIDType::name __VA_OPT__(, ) __VA_ARGS__> {};
TARN_MODIFIERS(TARN_MODIFIER)
#undef TARN_MODIFIER
