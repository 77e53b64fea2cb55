#pragma once
// A button with a SimpleHintTipsTool opens a small text beside it, which a touch anywhere else closes.

#include "hud/base_hud.h"

class SimpleHintTipsTool : public engine::Component {
    TARN_TYPE(SimpleHintTipsTool, engine::Component, "SimpleHintTipsTool")
  public:
    static void Describe(engine::TypeBuilder<SimpleHintTipsTool>& type);
    std::string tipsPrefabName;  // the window row of its template
    std::string TipsKey;         // of its text
    int xCoefficient = 0, yCoefficient = 1;

    static std::string GetAssetNameByObjectName(std::string_view tipsName);
    void CreateTip();
    void Started() override;
};

class SimpleHintTips : public BaseHud {
    TARN_TYPE(SimpleHintTips, BaseHud, "SimpleHintTips")
  public:
    void Display(std::string_view keystr, engine::Transform* targetTrans, float x, float y);
    void ShowContent();

    void LateUpdate() override { CustomLateUpdate(); }
    void CustomLateUpdate() override;

  private:
    std::string key;
    engine::Ref<engine::Transform> target;
    float xOffsetParam = 0, yOffsetParam = 0;
};
