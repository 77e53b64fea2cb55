#pragma once
// Which spells an NPC or pet of an AI's kind casts, for the developers' showcase.

#include "data/base_table.h"

struct AIElement {
    static void Describe(engine::TypeBuilder<AIElement>& type) {
        type.Fields<&AIElement::AIID, &AIElement::NormalSpell1, &AIElement::NormalSpell2,
                    &AIElement::NormalSpell3, &AIElement::NormalSpell4>();
    }
    int AIID = 0;
    int NormalSpell1 = 0, NormalSpell2 = 0, NormalSpell3 = 0, NormalSpell4 = 0;  // 0: none
};

class AITable : public MMO::BaseTable {
    TARN_TYPE(AITable, MMO::BaseTable, "AITable")
  public:
    static void Describe(engine::TypeBuilder<AITable>& type) { type.Fields<&AITable::DataList>(); }
    std::vector<AIElement> DataList;
};
