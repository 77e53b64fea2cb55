#pragma once
// Closes its object when the player taps beside it, and tells the script: func(lua).

#include "engine/script/handles.h"
#include "engine/ui/event_system.h"
#include "engine/ui/rect_transform.h"

class OutPanelClicked : public engine::Component {
    TARN_TYPE(OutPanelClicked, engine::Component, "OutPanelClicked")
  public:
    static void Describe(engine::TypeBuilder<OutPanelClicked>& type);
    engine::Ref<engine::RectTransform> rect;  // what belongs to the panel, too; none: its own
    void SetCallBack(engine::script::Table table, engine::script::Function function);
    void FixedUpdate() override;

  private:
    bool IsTouched(const engine::Vec2& point);

    std::vector<engine::UiHit> results;
    engine::script::Table lua;
    engine::script::Function func;
};
