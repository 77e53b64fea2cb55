#pragma once
// Where a studio's camera and lights stand: content names the places, code only chooses among them. The ordinary
// studios carry a TeleStudioTalkCameraCtrl on their camera, the showroom a TeleStudioSimuCameraConfig, whose lights
// go by what is on show.

#include "engine/gfx/light.h"
#include "engine/gfx/texture.h"
#include "engine/reflect/enum.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/image.h"

class TeleStudioTalkCameraCtrl : public engine::Component {
    TARN_TYPE(TeleStudioTalkCameraCtrl, engine::Component, "TeleStudioTalkCameraCtrl")
  public:
    struct lightData {
        static void Describe(engine::TypeBuilder<lightData>& type);
        engine::Vec3 pos{0};
        engine::Quat rotation = engine::noRotation;
        float intensity = 1;
        engine::Color color;  // content has it; the light keeps its own
        float range = 10;     // this and the angle are a spot light's only
        float spotangle = 30;
    };
    struct CameraSetting {
        static void Describe(engine::TypeBuilder<CameraSetting>& type);
        std::string name;
        engine::Vec3 cameraPos{0};
        engine::Quat cameraRotation = engine::noRotation;
        float fov = 60;
        engine::Rect viewportRect{0, 0, 1, 1};
        std::vector<lightData> lightdata;  // for `lights`, one by one
    };
    static void Describe(engine::TypeBuilder<TeleStudioTalkCameraCtrl>& type);
    std::vector<engine::Ref<engine::Light>> lights;
    std::vector<CameraSetting> cameraSetting;

    int CamereSettingNumber() const { return camereSettingNumber; }
    void SetCamereSettingNumber(int value);
    const CameraSetting* GetCurCameraSetting() const;  // null for a number outside of the list
    void SetCameraSetting();

  private:
    int camereSettingNumber = -1;
    bool hadSetCameraSetting = false;
};

class TeleStudioSimuLightGroupsConfig : public engine::Component {
    TARN_TYPE(TeleStudioSimuLightGroupsConfig, engine::Component, "TeleStudioSimuLightGroupsConfig")
  public:
    struct LightsGroup {
        static void Describe(engine::TypeBuilder<LightsGroup>& type);
        std::string groupName;
        engine::Ref<engine::SceneObject> groupObj;
    };
    static void Describe(engine::TypeBuilder<TeleStudioSimuLightGroupsConfig>& type);
    std::vector<LightsGroup> groups;
};

class TeleStudioSimuCameraConfig : public engine::Component {
    TARN_TYPE(TeleStudioSimuCameraConfig, engine::Component, "TeleStudioSimuCameraConfig")
  public:
    // What is on show; also the number of its lights' group.
    TARN_CLASS_ENUM(LightType, int32_t, Node = -1, Actor, Pet, Mount, Treasure, Talk)
    struct ShotConfig {
        static void Describe(engine::TypeBuilder<ShotConfig>& type);
        std::string name;
        engine::Vec3 pos{0};
        engine::Quat rotation = engine::noRotation;
        float fov = 60;
        int lightGroupIdx = -1;  // content has it; the lights go by what is on show
    };
    static void Describe(engine::TypeBuilder<TeleStudioSimuCameraConfig>& type);
    int curConfigIdx = 0;
    std::vector<ShotConfig> shotConfigs;

    LightType LightTypeConfig() const { return lightType; }
    void SetLightTypeConfig(LightType value);
    void SelectLightGroup(int lightIndex);  // a number outside of the groups: none
    const ShotConfig* GetShotConfig() const;
    bool SetConfig();

    void Started() override { FindLightGroup(); }

  private:
    void FindLightGroup();

    engine::Ref<TeleStudioSimuLightGroupsConfig> lightGroup;
    LightType lightType = LightType::Node;
};

// Shows one of several studios' pictures.
class TeleStudioSelector : public engine::Component {
    TARN_TYPE(TeleStudioSelector, engine::Component, "TeleStudioSelector")
  public:
    static void Describe(engine::TypeBuilder<TeleStudioSelector>& type);
    engine::Ref<engine::RawImage> targetImage;
    std::vector<std::shared_ptr<engine::RenderTexture>> studioOutputs;
    void SelectIndex(int index);
};
