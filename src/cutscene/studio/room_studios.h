#pragma once
// Studios with rooms behind the actor, one of which shows at a time. A room is made when it is first entered and then
// kept.

#include "cutscene/studio/tele_studio.h"

namespace engine {
class Template;
}

class RoomStudio : public TeleStudio {
    TARN_TYPE(RoomStudio, TeleStudio, "RoomStudio")
  public:
    static void Describe(engine::TypeBuilder<RoomStudio>& type);
    std::vector<std::shared_ptr<engine::Template>> rooms;

    void EnterStudio(std::string_view uiName) override;
    void LeaveStudio(std::string_view uiName) override;

  protected:
    RoomStudio() = default;
    bool HasRoom(int roomIndex) const;  // says so in the log if not
    engine::SceneObject* Room(int roomIndex) const;
    engine::SceneObject* MakeRoom(int roomIndex, engine::SceneObject* parent);  // null without a template
    void ShowRoom(int roomIndex);                                               // -1: none

  private:
    std::vector<engine::Ref<engine::SceneObject>> roomObj;
};

// With its first room this one moves to the middle of the world.
class BackdropStudio : public RoomStudio {
    TARN_TYPE(BackdropStudio, RoomStudio, "BackdropStudio")
  public:
    static void Describe(engine::TypeBuilder<BackdropStudio>& type);
    engine::Ref<engine::SceneObject> roomParent;  // none: the studio itself
    void EnterIntoRoom(int roomIndex);

  protected:
    BackdropStudio() = default;
};

class TeleStudioAvatar : public BackdropStudio {
    TARN_TYPE(TeleStudioAvatar, BackdropStudio, "TeleStudioAvatar")
};

class TeleStudioItem : public BackdropStudio {
    TARN_TYPE(TeleStudioItem, BackdropStudio, "TeleStudioItem")
};
