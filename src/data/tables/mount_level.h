#pragma once
// What the levels of the mounts cost and bring.

#include "data/schema/characters.h"

class VoskStaticDataMountLevel : public voskStaticIDDataTable<VoskStaticDataMountLevelEle, int32_t> {
    TARN_TYPE(VoskStaticDataMountLevel, voskStaticDataTableBase, "VoskStaticDataMountLevel")
  public:
    // The levels that bring a skill, by level.
    const std::vector<const VoskStaticDataMountLevelEle*>& GetMountSkillList();

    std::vector<const VoskStaticDataMountLevelEle*> mountSkillList;
};
