/*
 * Makes the nodes of the modifier graph from their class names and sets the rules for joining
 * them. For each kind of node, Ports lists the connection points, GetNodeTypeListByDragPort picks
 * a node type by the port's connection type, and CanConnect accepts or refuses a partner.
 * CanConnect compares port names with the strings that Ports uses, so a renamed port has to change
 * in both. These checks restrict only modifiers as partners; other nodes pass.
 */
#include "tools/modifiers/modifier_nodes.h"

#include <unordered_map>

#include "engine/base/console.h"

namespace {

// Returns false in every case, so that a check can log its reason and refuse in a single
// expression.
bool Refuse(std::string_view why) {
    engine::LogWarning("{0}", why);
    return false;
}

// The switch runs over the wanted type, not the modifier's own. Anything but character and bullet
// gets the missile text, so asking for a further type needs a case of its own.
bool Needs(const ModifierNode& modifier, ModifierType type) {
    if (modifier.modifierType() == type) return true;
    switch (type) {
        case ModifierType::mtCharacter:
            return Refuse("need mtCharacter");
        case ModifierType::mtBullet:
            return Refuse("need mtBullet");
        default:
            return Refuse("need mtMissile");
    }
}

template <class... Names>
bool IsOneOf(const NodePort& port, Names... names) {
    // Stops at the first name that matches; an empty list of names would give false.
    return ((port.name == names) || ...);
}

// Returns the base pointer, so that the functions for all node classes have one signature and fit
// into the same map.
template <class T>
std::unique_ptr<GraphNode> Make() {
    return std::make_unique<T>();
}

}  // namespace

std::unique_ptr<GraphNode> MakeModifierNode(std::string_view className) {
    // Built on the first call and kept. The keys are views of string literals, which live as long
    // as the program. The macro adds an entry for each modifier in TARN_MODIFIERS: a name Foo
    // becomes {"Foo", &Make<Foo>}.
    static const std::unordered_map<std::string_view, std::unique_ptr<GraphNode> (*)()> classes = {
        {"SpellNode", &Make<SpellNode>},       {"AuraNode", &Make<AuraNode>},
        {"MissileNode", &Make<MissileNode>},   {"Rule_Aura", &Make<Rule_Aura>},
        {"Rule_Missile", &Make<Rule_Missile>}, {"Rule_Modifier", &Make<Rule_Modifier>},
        {"Rule_Spell", &Make<Rule_Spell>},
#define TARN_MODIFIER(name, ...) {#name, &Make<name>},
        TARN_MODIFIERS(TARN_MODIFIER)
#undef TARN_MODIFIER
    };
    // The name has to match exactly, including case. An unknown one gives null, which the caller
    // must expect.
    const auto found = classes.find(className);
    return found == classes.end() ? nullptr : found->second();
}

// --- Spell

std::vector<NodePort> SpellNode::Ports() const {
    std::vector<NodePort> ports;
    for (const char* moment :
         {"CasterCheck", "TargetCheck", "OnLearn", "OnForget", "OnPrepare", "OnCast", "OnBreak",
          "OnCreateBullet", "BeforeRoll", "AfterRoll", "BeforeEffect", "AfterEffect"}) {
        ports.push_back(NodePort::Out<ModifierConnection>(moment));
    }
    ports.push_back(NodePort::Out<SpellRuleConnection>("rule"));
    return ports;
}

std::string_view SpellNode::GetNodeTypeListByDragPort(const NodePort& port) const {
    return port.type == typeid(SpellRuleConnection) ? "Rule_Spell" : "";
}

// Ports in neither list below, such as CasterCheck or OnForget, take modifiers of any type.
bool SpellNode::CanConnect(const NodePort& port, const GraphNode& other, const NodePort&) const {
    const auto* modifier = dynamic_cast<const ModifierNode*>(&other);
    if (!modifier) return true;
    if (IsOneOf(port, "OnLearn", "OnPrepare", "OnCast")) return Needs(*modifier, ModifierType::mtCharacter);
    if (IsOneOf(port, "BeforeRoll", "AfterRoll", "BeforeEffect", "AfterEffect")) {
        return Needs(*modifier, ModifierType::mtBullet);
    }
    return true;
}

// --- Aura

std::vector<NodePort> AuraNode::Ports() const {
    return {NodePort::In<AuraConnection>("input"), NodePort::Out<ModifierConnection>("OnCreate"),
            NodePort::Out<ModifierConnection>("OnTime"), NodePort::Out<ModifierConnection>("OnRemove"),
            NodePort::Out<ModifierConnection>("OnModifierEvent")};
}

std::string_view AuraNode::GetNodeTypeListByDragPort(const NodePort& port) const {
    return port.type == typeid(AuraRuleConnection) ? "Rule_Aura" : "";
}

// What OnModifierEvent accepts depends on the aura's modifierEventType at the time of the call:
// with metBeforeDieAsTarget it wants mtBullet, with metOnCharCastSuccess mtCharacter. The event
// therefore has to be set before a modifier can be joined to that port.
bool AuraNode::CanConnect(const NodePort& port, const GraphNode& other, const NodePort&) const {
    const auto* modifier = dynamic_cast<const ModifierNode*>(&other);
    if (!modifier) return true;
    if (IsOneOf(port, "OnCreate", "OnTime", "OnRemove")) return Needs(*modifier, ModifierType::mtCharacter);
    if (port.name != "OnModifierEvent") return true;
    using Event = ModifierEventType;
    // There is no default, so an event without a case leaves the switch and is accepted by the
    // return below.
    switch (modifierEventType) {
        case Event::metInvalid:
            return Refuse("modifierEventType invalid");
        case Event::metBeforeApplyDamageAsCaster:
        case Event::metBeforeApplyDamageAsTarget:
        case Event::metBeforeDieAsTarget:
        case Event::metBeforeDieAsCaster:
            return Needs(*modifier, ModifierType::mtBullet);
        case Event::metOnCharCastSuccess:
        case Event::metBeforeSpEmptyAsTarget:
            return Needs(*modifier, ModifierType::mtCharacter);
    }
    return true;
}

// --- Missile

std::vector<NodePort> MissileNode::Ports() const {
    return {NodePort::In<MissileConnection>("input"), NodePort::Out<ModifierConnection>("OnCreate"),
            NodePort::Out<ModifierConnection>("OnScan"), NodePort::Out<ModifierConnection>("OnRemove")};
}

std::string_view MissileNode::GetNodeTypeListByDragPort(const NodePort& port) const {
    return port.type == typeid(MissileRuleConnection) ? "Rule_Missile" : "";
}

// The port's name plays no part, so OnCreate, OnScan and OnRemove share one rule. A partner that
// isn't a modifier passes before Needs could log anything.
bool MissileNode::CanConnect(const NodePort&, const GraphNode& other, const NodePort&) const {
    const auto* modifier = dynamic_cast<const ModifierNode*>(&other);
    return !modifier || Needs(*modifier, ModifierType::mtMissile);
}

// --- Modifier

std::vector<NodePort> ModifierNode::Ports() const {
    // The input has the same connection type as the three outputs, which lets modifiers be chained
    // one after another.
    return {NodePort::In<ModifierConnection>("input"), NodePort::Out<ModifierConnection>("TrueRetNode"),
            NodePort::Out<ModifierConnection>("FalseRetNode"), NodePort::Out<ModifierConnection>("NextNode")};
}

// The four ports listed above carry ModifierConnection, so these answers concern only ports beyond
// them.
std::string_view ModifierNode::GetNodeTypeListByDragPort(const NodePort& port) const {
    if (port.type == typeid(ModifierRuleConnection)) return "Rule_Modifier";
    if (port.type == typeid(AuraConnection)) return "AuraNode";
    return port.type == typeid(MissileConnection) ? "MissileNode" : "";
}

bool ModifierNode::CanConnect(const NodePort& port, const GraphNode& other, const NodePort&) const {
    const auto* modifier = dynamic_cast<const ModifierNode*>(&other);
    // Each link through these three ports keeps the type. If OnCast of a spell starts with an
    // mtCharacter modifier, all that follow it this way are mtCharacter too, and the spell needs
    // to check only the first.
    if (!modifier || !IsOneOf(port, "TrueRetNode", "FalseRetNode", "NextNode")) return true;
    return modifier->modifierType() == modifierType() || Refuse("modifierType not same");
}
