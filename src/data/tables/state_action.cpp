/*
 * Searches the entries in order and returns the first whose job matches, or logs an alert and
 * returns null. The pointer leads into actionDatas and lasts only while that vector is unchanged.
 */
#include "data/tables/state_action.h"

#include "core/log.h"

void StateActionTable::Describe(engine::TypeBuilder<StateActionTable>& type) {
    type.Fields<&StateActionTable::actionDatas>(engine::fieldReadOnly);
}

const StateActionData* StateActionTable::GetDataWithJob(std::string_view job) const {
    for (const StateActionData& data : actionDatas) {
        if (data.job == job) return &data;
    }
    LogMgr::LogAlertFormat("无法找到职业为：{0} 的境界动作数据", job);
    return nullptr;
}
