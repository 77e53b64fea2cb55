#pragma once
// On cutscenes in which the player taps things of the scene: buttons of their window lie over points of the scene. While
// such a scene is edited, these points and what its cameras look at are found from how it looks then; when it starts in
// the game, the buttons go where the points are on this player's screen.

#include <functional>

#include "engine/scene/component.h"
#include "ui/scripts/ui_lua_outlet.h"

namespace engine {
class Camera;
class Canvas;
}  // namespace engine
class CutSceneControl;

class CutsceneCureConfig : public engine::Component {
    TARN_TYPE(CutsceneCureConfig, engine::Component, "CutsceneCureConfig")
  public:
    static void Describe(engine::TypeBuilder<CutsceneCureConfig>& type);
    engine::Ref<CutSceneControl> cutsceneCtrl;
    engine::Ref<engine::SceneObject> logicUIWindow;
    engine::Ref<engine::Camera> tempCamera;  // sees what the shots will show
    engine::Ref<engine::Transform> tempCameraParent;
    engine::Ref<engine::Camera> uiCamera;
    int npcUid = 0;  // who plays the main actor while the scene is edited

    void Started() override { SetRealScreenView(); }
    void SetRealScreenView();
    void SetUIRealPos(engine::SceneObject& button, std::string_view name);

    void BuildGameResource();
    void ClearEffect();
    void SetRelatedPosition();
    void BuildRelationObject(engine::SceneObject& button, std::string_view name);
    void BuildRelationViewFocus();
    void ResetTempResourceForBuild();
    void AddEffectCure();  // places for the effects of a bar that fills

  private:
    UILuaOutlet* Outlets() const;
    void ForEachButton(
        const UILuaOutlet& outlets,
        const std::function<void(engine::SceneObject& button, std::string_view name)>& call) const;
    engine::SceneObject* MainActor() const;  // null, with a log line, when the scene has none
    bool HasUiCamera() const;
    void PlaceTempCamera(engine::Transform* parent);
};
