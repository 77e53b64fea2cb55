#pragma once
// For scenes in which the main role's looks are tried out: has him shown once more.

#include "engine/scene/component.h"

class XpgHelp : public engine::Component {
    TARN_TYPE(XpgHelp, engine::Component, "XpgHelp")
  public:
    void Started() override;
};
