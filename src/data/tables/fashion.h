#pragma once
// The pieces that a role can wear for looks, and the clothes of the NPCs.

#include <unordered_map>

#include "data/schema/characters.h"

class VoskStaticDataFashion : public voskStaticIDDataTable<VoskStaticDataFashionEle, int32_t> {
    TARN_TYPE(VoskStaticDataFashion, voskStaticDataTableBase, "VoskStaticDataFashion")
  public:
    // The clothes of an NPC; none when it has none.
    const std::vector<const VoskStaticDataFashionEle*>* GetRelationNpcAllFashion(int npcId);
    void InitNpcFashion(int npcId);

    std::unordered_map<int32_t, std::vector<const VoskStaticDataFashionEle*>> npcFashions;
};
