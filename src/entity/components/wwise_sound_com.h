#pragma once
// An actor's sound bank, and the place that its sounds and, for the main role, the listener follow.

#include <string>
#include <string_view>

#include "engine/base/ref.h"
#include "entity/model/entity_com.h"

namespace engine {
class Transform;
}

class WwiseSoundCom : public EntityCom {
  public:
    engine::Ref<engine::Transform> Transform;

    void SetBankName(std::string_view name);
    void LoadBank();
    void UnLoadBank();
    void BindListener();
    void UnBindListener();

    EntityComType ComType() const override { return EntityComType::WwiseSound; }

  private:
    std::string bankName;
};
