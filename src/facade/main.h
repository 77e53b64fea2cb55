#pragma once

#include "engine/scene/component.h"
#include "facade/facade.h"

namespace Velder {

// Placed in a scene, it runs the facade's own start-up, which adds its managers to the object "GameManager".
// That is another start than GameStart's: the two don't go together.
class Main : public engine::Component {
    TARN_TYPE(Main, engine::Component, "Velder.Main")
  public:
    void Started() override { AppFacade::Instance()->StartUp(); }
};

}  // namespace Velder
