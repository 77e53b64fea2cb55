#pragma once
// The server keeps numbered flags for a map and for the player's role on it. A level's scene binds them to
// its objects: a slot says which flag drives what. Slots remember their value, since what they drive streams
// in and out.

#include <string>
#include <vector>

#include "engine/base/ordered_map.h"
#include "engine/reflect/enum.h"
#include "engine/reflect/type_info.h"
#include "engine/scene/component.h"

class MapLoader;

TARN_ENUM(CustomFlagSlotDriveType, int32_t, AnimatorBool = 1, AnimatorTrigger, AnimatorInt, DepartureBool,
          CutScene, AnimatorIntergerEqual, UIAnimatorBool, DoScript, ShakeCamera, UIAnimatorInt)

struct CustomDefinedFlagSlot {
    static void Describe(engine::TypeBuilder<CustomDefinedFlagSlot>& type);

    int flag = 0;
    CustomFlagSlotDriveType driveType = CustomFlagSlotDriveType::AnimatorBool;
    engine::Ref<engine::SceneObject> driveTarget;      // of the types that drive the UI
    int driveTargetInstId = 0;                         // the instance that it drives; 0: none
    std::string driveEventName;                        // a parameter of the animator, or a script function
    engine::Ref<engine::SceneObject> maploaderTarget;  // switched along, or copied as the UI target
    std::vector<std::string> paramsName;               // of movies
    std::vector<int> integerParams;
    std::vector<float> floatParams;
    std::vector<engine::Vec3> vectorParams;
    std::vector<engine::Curve> curveParams;

    void SaveValue(int value) { savedValue = value; }
    int GetSavedValue() const { return savedValue; }
    bool DrivesUI() const {
        return driveType == CustomFlagSlotDriveType::UIAnimatorBool ||
               driveType == CustomFlagSlotDriveType::UIAnimatorInt;
    }
    bool HoldsState() const {  // of an instance's animator
        return driveType == CustomFlagSlotDriveType::AnimatorBool ||
               driveType == CustomFlagSlotDriveType::AnimatorInt ||
               driveType == CustomFlagSlotDriveType::AnimatorIntergerEqual;
    }

  private:
    int savedValue = 1;
};

// Drives the slots of a level or of one of its planes.
class MapInfoServerMapFlag {
  public:
    static void Describe(engine::TypeBuilder<MapInfoServerMapFlag>& type);

    void Init();
    void OnFlag(int flag, int val);
    void OnDefault(int val);  // every flag that has a slot
    void OnInstanceLoaded(engine::SceneObject* inst, int instId);
    void OnInstanceShown(int instId);  // again: its animator has begun anew
    void OnDestroy();

    std::vector<CustomDefinedFlagSlot> driveSlots;
    engine::Ref<MapLoader> owner;  // flags are ignored without one

  private:
    void SyncFlag(CustomDefinedFlagSlot& slot, int val);
    void InitFlag(CustomDefinedFlagSlot& slot);
    void DestroyFlag(CustomDefinedFlagSlot& slot);

    using Places = engine::OrderedMap<int, std::vector<size_t>>;  // of slots, in their order
    Places flagToArrayIndex;
    Places instIdToArrayIndex;
};

// For the level's editor.
class MapInfoServerMapFlagConfig : public engine::Component {
    TARN_TYPE(MapInfoServerMapFlagConfig, engine::Component, "MapInfoServerMapFlagConfig")
  public:
    static void Describe(engine::TypeBuilder<MapInfoServerMapFlagConfig>& type);
    std::vector<CustomDefinedFlagSlot> driveSlots;
    std::vector<CustomDefinedFlagSlot> driveSlotsRole;
};
