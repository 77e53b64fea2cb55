#pragma once
// What a role plays when it stands and when it rises a level, by job.

#include "data/schema/characters.h"

class StateActionTable : public StaticDataObject {
    TARN_TYPE(StateActionTable, StaticDataObject, "StateActionTable")
  public:
    static void Describe(engine::TypeBuilder<StateActionTable>& type);
    const StateActionData* GetDataWithJob(std::string_view job) const;

    std::vector<StateActionData> actionDatas;
};
