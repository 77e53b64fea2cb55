#pragma once
// The relation lines: chains of nodes in which NPCs have their seats, joined by quest stories.

#include "data/schema/stories.h"

class DataNpcRelationLine : public voskStaticIDDataTable<NpcRelationLineNpcNode, int32_t> {
    TARN_TYPE(DataNpcRelationLine, voskStaticDataTableBase, "DataNpcRelationLine")
  public:
    static void Describe(engine::TypeBuilder<DataNpcRelationLine>& type);

    void BuildGroups(const VoskStaticDataCenter& center) override;
    const DataNpcRelationLineEle* GetNpcRelationLineDataByIndex(int index) const;

    int32_t relaitonLineCount = 0;
    std::vector<DataNpcRelationLineEle> relationLines;
};
