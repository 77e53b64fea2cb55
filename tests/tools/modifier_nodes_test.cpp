/*
 * Tries connections between modifier nodes and checks which ones the graph accepts. Each try adds
 * two fresh nodes to one shared graph, so earlier tries don't get in the way, while the accepted
 * connections add up.
 */
#include "tools/modifiers/modifier_nodes.h"

#include <gtest/gtest.h>

namespace {

TEST(ModifierNodes, ChainsKeepToTheirKind) {
    ModifierGraph graph;
    const auto connect = [&graph](const char* from, const char* port, const char* to) {
        GraphNode* node = graph.AddNode(MakeModifierNode(from));
        if (auto* aura = dynamic_cast<AuraNode*>(node)) {
            // Set before connecting, as the event port is tried below with a cmi node, which it
            // takes, and a bmi node, which it refuses.
            aura->modifierEventType = ModifierEventType::metOnCharCastSuccess;
        }
        return graph.Connect(*node, port, *graph.AddNode(MakeModifierNode(to)), "input");
    };
    EXPECT_FALSE(connect("SpellNode", "OnCast", "bmiBaseDamageValue"));
    EXPECT_TRUE(connect("SpellNode", "BeforeRoll", "bmiBaseDamageValue"));
    EXPECT_TRUE(connect("AuraNode", "OnModifierEvent", "cmiCastSubSpell"));
    EXPECT_FALSE(connect("AuraNode", "OnModifierEvent", "bmiSetCritical"));
    EXPECT_FALSE(connect("cmiCheckHp", "TrueRetNode", "mmiCastSubSpell"));
    EXPECT_TRUE(connect("cmiAddAuraToTarget", "Param1", "AuraNode"));
    EXPECT_FALSE(connect("cmiAddAuraToTarget", "Param1", "MissileNode"));  // another kind of port
    // The three accepted tries; a refused one leaves no connection behind.
    EXPECT_EQ(graph.Connections().size(), 3u);

    const auto modifier = MakeModifierNode("cmiAddAuraToTarget");
    EXPECT_EQ(modifier->GetNodeTypeListByDragPort(*modifier->FindPort("Param1")), "AuraNode");
}

}  // namespace
