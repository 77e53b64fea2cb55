#pragma once
// A panel with a canvas of its own: its row in the UI table gives the sorting order and how it appears and goes. Whoever
// owns it stores the row and the script's table, calls Init once, and then Show, Hide and Close. The script may have
// functions "CallBackShow", "CallBackHide" and "OnDestory".

#include "engine/scene/component.h"
#include "engine/script/handles.h"
#include "engine/ui/rect_transform.h"

class VoskStaticDataUIEle;
namespace engine {
class Canvas;
class CanvasGroup;
class GraphicRaycaster;
}  // namespace engine

class BaseUIForm : public engine::Component {
    TARN_TYPE(BaseUIForm, engine::Component, "BaseUIForm")
  public:
    using NeededTransform = engine::RectTransform;
    static constexpr int addOrder = 10;  // on top of an order that the owner gives

    const VoskStaticDataUIEle* staticData = nullptr;
    engine::script::Table LuaController;

    void Init();
    void InitLayerOrder(int order);  // 0: the row's
    void Show(int order);  // the first time after Init the script hears nothing of it, nor of a Hide
    void Hide();
    void Close(bool beAnimation);

    void Enable();
    void Disable(bool visible);
    void DisplayAnimation(bool clear);
    void ClearGameObject(bool clear);
    void OnLuaDestroy();
    int GetLayerOrder() const;
    bool IsShowCanvas() const;

  private:
    void StartShowing();
    void TellScript(std::string_view function);
    void EnableTouchOutside(bool enable);

    engine::Ref<engine::Canvas> canvas;
    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<engine::GraphicRaycaster> graphicRaycaster;
    int changes_ = 0;  // an appearance that has been overtaken by another change ends without effect
    bool initGameObjectStep = false;
};
