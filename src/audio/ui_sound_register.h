/*
 * Pairs objects with event names. The public list is the input, the private table its copy made in
 * Started, and only that copy is searched. PlaySoundEvent is static and uses neither.
 */
#pragma once
// The sounds of a window's controls.

#include "engine/scene/component.h"

class UISoundRegister : public engine::Component {
    TARN_TYPE(UISoundRegister, engine::Component, "UISoundRegister")
  public:
    static void Describe(engine::TypeBuilder<UISoundRegister>& type);
    TARN_CLASS_ENUM(EventType, int32_t, ButtonClick, MaskClick, ToggleCheck, EditEnd, HrefClick,
                    DropDownSelect)

    struct SoundSlot {
        static void Describe(engine::TypeBuilder<SoundSlot>& type);
        engine::Ref<engine::SceneObject> targetObject;
        std::string eventName;
    };
    std::vector<SoundSlot> soundEvents;

    std::string FindEvent(engine::SceneObject* obj) const;  // empty when the object has none
    // All kinds sound the same.
    static void PlaySoundEvent(const UISoundRegister* soundRegister, engine::SceneObject* ui,
                               EventType eventType);

    void Started() override;

  private:
    // Kept in the order of the slots: an object listed twice gets the event of its first slot.
    std::vector<std::pair<engine::Ref<engine::SceneObject>, std::string>> eventLookupTable;
};
