#pragma once
// The copy of a role that the server places beside it; friend exactly when its role is.

#include "entity/model/role.h"

class DummyRole : public Role {
  public:
    void OnResetImp() override;
    bool IsVisibleAfterOptimized() const override;
    void SetVisibleAfterOptimized(bool visible) override { isVisibleAfterOptimized = visible; }
};
