#pragma once
// Counts the server's control flags and what they forbid: two stuns need two releases.

#include <array>
#include <map>

#include "data/schema/enums/spells.h"  // CHAR_CONTROL_FLAG
#include "entity/model/entity_com.h"
#include "entity/records/entity_enums.h"

class OperationCom : public EntityCom {
  public:
    static void InitStatic();
    void AddCtrlFlag(CHAR_CONTROL_FLAG which, bool isNew);
    void ReleaseCtrlFlag(CHAR_CONTROL_FLAG which);
    bool IsOn(CHAR_CONTROL_FLAG which) const { return charCtrlFlagCounter.contains(which); }
    bool CheckOperation(OperationType op) const { return operationCounter[static_cast<size_t>(op)] > 0; }
    static bool IsOperationInFlg(CHAR_CONTROL_FLAG flg, OperationType operType);
    void ClearCtrlFlags();

    EntityComType ComType() const override { return EntityComType::Operation; }
    void OnResetImp() override { ClearCtrlFlags(); }

  private:
    std::map<CHAR_CONTROL_FLAG, int> charCtrlFlagCounter;  // of those that are on
    std::array<int, static_cast<size_t>(OperationType::Count)> operationCounter = {};
};
