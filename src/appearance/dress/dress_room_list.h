#pragma once
// The rooms of the scene in which a role is made, on its object "RoomList". The window there chooses by class and sex.
// The scene counts as loaded when the hero of the chosen room has come.

#include "engine/scene/component.h"

class DressRoom;
class SimpleMapLoader;

namespace engine {
class Camera;
}

class DressRoomList : public engine::Component {
    TARN_TYPE(DressRoomList, engine::Component, "DressRoomList")
  public:
    static void Describe(engine::TypeBuilder<DressRoomList>& type);
    std::vector<engine::Ref<DressRoom>> rooms;
    std::vector<engine::Ref<engine::Transform>> ators;  // who stands in the room of the same number
    engine::Ref<engine::Camera> globalCamera;           // goes from room to room
    float tweenDura = 0;                                // seconds of each of its ways

    // All intros play anew: that of the chosen room from 1 s on, that of the room chosen before from 5 s, others from
    // their begin.
    void Select(int id, int sex);
    void disableAllRoom();
    void CameraPosition(bool face);  // to the face of the chosen one, or back
    void ShowActor();
    void SelectGlobalCamera() {}
    void BeforeDestroy();  // the level is left

    // --- For the chosen room
    void ShowCurrentActorWeapon(bool on, std::string_view socket);  // from the next looks on
    void AssingEquipForSelectedCreature(int shape, int job, const std::vector<int>& equips);
    void AssignEquipForSelectedMainActor(int shape, int job, int face, int hair, int clothes,
                                         const std::vector<int>& equipments);
    void PreloadEquipForSelectedMainActor(int shape, int job, int face, int hair, int clothes,
                                          const std::vector<int>& equipments);
    void ResumeCurrentRoom();

    void Created() override;
    void Started() override;
    void Update() override;

  private:
    engine::Transform* Ator(size_t number) const;

    engine::Ref<DressRoom> currentRoom;
    engine::Ref<engine::Transform> currActor;
    bool faceMode = false;
    engine::Ref<SimpleMapLoader> mapLoader;
    int lastId = -100, lastSex = -100;  // nobody
    double waited_ = 0;  // real seconds for the hero, but for those in which the program stood still
};
