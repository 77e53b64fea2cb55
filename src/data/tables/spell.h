#pragma once
// The spells, found by id or by the class that casts them.

#include "data/group_index.h"
#include "data/schema/spells.h"

class VoskStaticDataSpell : public voskStaticIDDataTable<VoskStaticDataSpellEle, int32_t> {
    TARN_TYPE(VoskStaticDataSpell, voskStaticDataTableBase, "VoskStaticDataSpell")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataSpell>& type);

    void OnInit() override;
    void BuildGroups(const VoskStaticDataCenter& center) override;

    // None while the table isn't built.
    const ClassSpellsData* FindClassSpellsDataByClassId(int classId) const {
        return classSpellsDataMap.Find(classId);
    }

    std::vector<ClassSpellsData> classSpellsDataList;
    GroupIndex<ClassSpellsData> classSpellsDataMap;
};
