#pragma once
// What hangs over an entity's head: a name, a bar, a label. A script decides what it shows; this follows the entity
// on the screen. HudNodeManager owns all of them and uses them again and again. The HudNode outside this namespace
// is a marker that scripts step themselves (hud/parts/follow_marker.h).

#include "engine/scene/component.h"
#include "engine/script/handles.h"
#include "hud/hud_node_type.h"
#include "ui/scripts/ui_lua_outlet.h"

namespace engine {
class Camera;
class RectTransform;
}  // namespace engine
class EntityProxy;

namespace TarnGame {

class HudNode : public engine::Component {
    TARN_TYPE(HudNode, engine::Component, "TarnGame.HudNode")
  public:
    static void Describe(engine::TypeBuilder<HudNode>& type);
    std::string LuaScriptName;
    engine::Ref<engine::SceneObject> subNode;  // what is seen of it
    engine::Ref<engine::RectTransform> rectTransform;
    CachedComponents cachedComponets;  // for its script
    float spacePixels = 3;             // smaller moves on the screen are left out

    HudNodeType hudNodeType = HudNodeType::Head;
    int64_t lastPoolLoaderId = 0;  // the kind in the upper half, whom it was for in the lower one
    bool lastFromWaste = false;    // it has been used before

    EntityProxy* TargetProxy() const { return targetProxy.Get(); }
    uint32_t TargetUID() const { return target_uid; }
    void SetTargetUID(uint32_t uid);
    engine::Vec3 HeadOffset() const { return headOffset; }
    void SetHeadOffset(engine::Vec3 offset);  // goes there smoothly
    std::string UILuaPath() const;

    void OnOpen();
    void OnClose();
    void OnRefresh(int tag);
    void SetHudNodeVisibleAfterOptimized(bool visible);
    void PreUpdateVisible();
    void RemoveSelf(float seconds);
    void RemoveSelfImmediate();
    void ReleaseData();
    void HideWindowByTransforming(bool hide);
    void CustomLateUpdate();  // once a frame, by the manager

    void Created() override;

  private:
    void CheckInitScript();
    void ResetPosition();
    void Place();
    template <class... Args>
    void CallScript(std::string_view function, bool isRequired, const Args&... args);
    void ShowContent(bool show);

    engine::script::Table _luaTable;
    uint32_t target_uid = 0;
    engine::Ref<EntityProxy> targetProxy;
    engine::Vec3 headOffset{0};
    engine::Vec3 oldHeadOffset{0};  // on its way to that
    engine::Vec2 lastPositon{0};
    float life = 0;
    bool destroyByLife = false;
    bool hideExecuted = false;
    bool inSpawnShowing = false;
    engine::Ref<engine::Camera> playCamera;
    engine::Ref<engine::Camera> uiCamera;
};

}  // namespace TarnGame
