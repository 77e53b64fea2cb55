/*
 * Keeps one object slot per room template and switches rooms by activating one object and
 * deactivating the others. Entering a backdrop room checks the index, makes the room if its slot
 * is empty, then shows it. Leaving the studio hides the rooms but keeps their objects for the next
 * visit.
 */
#include "cutscene/studio/room_studios.h"

#include "core/log.h"
#include "engine/scene/template.h"

void RoomStudio::Describe(engine::TypeBuilder<RoomStudio>& type) {
    type.Fields<&RoomStudio::rooms>();
}

void RoomStudio::EnterStudio(std::string_view uiName) {
    roomObj.resize(rooms.size());
    TeleStudio::EnterStudio(uiName);
}

void RoomStudio::LeaveStudio(std::string_view uiName) {
    ShowRoom(-1);
    TeleStudio::LeaveStudio(uiName);
}

bool RoomStudio::HasRoom(int roomIndex) const {
    // The cast turns a negative index into a huge one, so a single comparison rejects both -1 and,
    // with three rooms, 3.
    const bool has = static_cast<size_t>(roomIndex) < rooms.size();
    if (!has) LogMgr::LogErrorFormat("进入场景演播室非法房间");
    return has;
}

engine::SceneObject* RoomStudio::Room(int roomIndex) const {
    const auto index = static_cast<size_t>(roomIndex);
    return index < roomObj.size() ? roomObj[index].Get() : nullptr;
}

engine::SceneObject* RoomStudio::MakeRoom(int roomIndex, engine::SceneObject* parent) {
    const auto index = static_cast<size_t>(roomIndex);
    if (!rooms[index]) return nullptr;
    // The slots may not have been sized by EnterStudio yet, and the write below needs one at this
    // index.
    roomObj.resize(rooms.size());
    engine::SceneObject* room = rooms[index]->Instantiate(parent);
    roomObj[index] = room;
    return room;
}

void RoomStudio::ShowRoom(int roomIndex) {
    for (size_t i = 0; i < roomObj.size(); ++i) {
        if (roomObj[i]) roomObj[i]->SetActive(static_cast<int>(i) == roomIndex);
    }
}

void BackdropStudio::Describe(engine::TypeBuilder<BackdropStudio>& type) {
    type.Fields<&BackdropStudio::roomParent>();
}

void BackdropStudio::EnterIntoRoom(int roomIndex) {
    if (!HasRoom(roomIndex)) return;
    if (!roomParent) roomParent = Owner();
    if (!Room(roomIndex) && MakeRoom(roomIndex, roomParent.Get())) {
        GetTransform()->SetPosition(engine::zero3);
        GetTransform()->SetLocalRotation(engine::noRotation);
    }
    // Without a template the slot stays empty, so this hides the other rooms and shows none.
    ShowRoom(roomIndex);
}
