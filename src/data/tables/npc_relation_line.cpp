/*
 * Builds the relation lines from their node rows and finds a line by its index. BuildGroups puts
 * each node under its relationLineId, orders the nodes and then sets the counts.
 */
#include "data/tables/npc_relation_line.h"

#include "data/group_index.h"

void DataNpcRelationLine::Describe(engine::TypeBuilder<DataNpcRelationLine>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&DataNpcRelationLine::relaitonLineCount>();
    type.Fields<&DataNpcRelationLine::relationLines>(engine::fieldReadOnly);
}

void DataNpcRelationLine::BuildGroups(const VoskStaticDataCenter&) {
    CollectGroups(
        relationLines, &DataNpcRelationLineEle::index, datalist,
        [](const auto& node) { return node.relationLineId; },
        [](auto& line, const auto& node) { line.npcNodes.push_back(&node); });
    // The nodes are pointers into datalist, so the lines are valid only while those rows stay in
    // place.
    for (DataNpcRelationLineEle& line : relationLines) {
        std::stable_sort(line.npcNodes.begin(), line.npcNodes.end(),
                         [](const auto* a, const auto* b) { return a->nodeIndex < b->nodeIndex; });
        // A count that is already set is kept; only a line with 0 takes the number of its nodes.
        if (!line.nodeCount) line.nodeCount = static_cast<int32_t>(line.npcNodes.size());
    }
    relaitonLineCount = static_cast<int32_t>(relationLines.size());
}

const DataNpcRelationLineEle* DataNpcRelationLine::GetNpcRelationLineDataByIndex(int index) const {
    // Searches by the line's index value, not by its position in the vector, and gives null when
    // no line has it.
    for (const DataNpcRelationLineEle& line : relationLines) {
        if (line.index == index) return &line;
    }
    return nullptr;
}
