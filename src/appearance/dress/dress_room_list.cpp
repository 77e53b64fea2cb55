/*
 * Chooses one room among those of the scene and steers the shared camera. Created switches
 * everything off and holds the map's loading progress at 0. Select switches all rooms on, replays
 * their intros and notes the chosen one as currentRoom, for which Update waits before it lets the
 * loading end. The calls about looks go to currentRoom and do nothing while there is none.
 */
#include "appearance/dress/dress_room_list.h"

#include "appearance/dress/dress_room.h"
#include "camera/camera_man.h"
#include "camera/camera_manager.h"
#include "cutscene/cut_scene_control.h"
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/gfx/camera.h"
#include "engine/ui/animate.h"
#include "world/streaming/simple_map_loader.h"

using engine::Ref;

namespace {

// Switches the whole object that carries the component; empty places in the scene's lists are
// passed over.
template <class T>
void SetActive(const Ref<T>& component, bool isActive) {
    if (component) component->Owner()->SetActive(isActive);
}

}  // namespace

void DressRoomList::Describe(engine::TypeBuilder<DressRoomList>& type) {
    type.Fields<&DressRoomList::rooms, &DressRoomList::ators, &DressRoomList::globalCamera,
                &DressRoomList::tweenDura>();
}

void DressRoomList::Created() {
    for (const Ref<DressRoom>& room : rooms) SetActive(room, false);
    for (const Ref<engine::Transform>& ator : ators) SetActive(ator, false);
    mapLoader = GetComponent<SimpleMapLoader>();
    // The loader is held back here until Update finds the hero. A scene without a loader has
    // nothing to wait for.
    if (mapLoader) mapLoader->SetLoadingProcess(0);
}

void DressRoomList::Started() {
    if (CameraMan* camera = CameraManager::Instance()->DefaultCam()) camera->ResetTransform();
}

void DressRoomList::Update() {
    constexpr float longest = 15;
    if (!mapLoader || mapLoader->LoadingProgress() >= 1) return;
    const bool isLoaded = currentRoom && currentRoom->IsLoaded();
    // One frame adds at most longestFrame, so a long stall doesn't use up the hero's 15 seconds.
    waited_ += std::min<double>(engine::Time::UnscaledDelta(), engine::Time::longestFrame);
    // The time also runs while no room is chosen. When it is up the loading ends all the same,
    // with an error in the log, rather than keep the player waiting for ever.
    if (!isLoaded && waited_ < longest) return;
    if (!isLoaded) engine::LogError("{0}: no hero has come for {1} s", DisplayText(), longest);
    mapLoader->SetLoadingProcess(1);
}

// There may be fewer than rooms.
engine::Transform* DressRoomList::Ator(size_t number) const {
    return number < ators.size() ? ators[number].Get() : nullptr;
}

void DressRoomList::Select(int id, int sex) {
    if (rooms.empty()) return;
    constexpr float forChosen = 1, forLast = 5, forOthers = 0.1f;
    // Cleared first: if no room fits the class and sex, none is current, though all are still
    // switched on.
    currentRoom = nullptr;
    currActor = nullptr;
    for (size_t i = 0; i < rooms.size(); ++i) {
        const Ref<DressRoom> room = rooms[i];
        if (!room) continue;
        const bool isChosen = room->id == id && room->sex == sex;
        // At the first call the last pair is -100 and -100, which is meant to fit no room.
        const bool wasChosen = room->id == lastId && room->sex == lastSex;
        if (isChosen) {
            currentRoom = room;
            currActor = Ator(i);
            // Told before the room is switched on, because its intro asks whether it is selected
            // before it hides the windows.
            room->OnSelected();
        } else {
            room->OnDeselected();
        }
        SetActive(Ref<engine::Transform>(Ator(i)), true);
        // Switching on can start the intro from its begin through Enabled, so ReplayIntro has to
        // come afterwards to set the time.
        SetActive(room, true);
        // Being chosen goes before having been chosen. With A picked after B, A starts at 1 s, B
        // at 5 s and C at 0.1 s; with A picked again, A starts at 1 s and the others at 0.1 s.
        if (room) room->ReplayIntro(isChosen ? forChosen : wasChosen ? forLast : forOthers);
    }
    lastId = id;
    lastSex = sex;
}

void DressRoomList::disableAllRoom() {
    // The room ends its intro and camera loop while its object is still active.
    if (currentRoom) currentRoom->BeforeDisable();
    currentRoom = nullptr;
    currActor = nullptr;
    for (const Ref<DressRoom>& room : rooms) SetActive(room, false);
    for (const Ref<engine::Transform>& ator : ators) SetActive(ator, false);
}

void DressRoomList::BeforeDestroy() {
    // Goes through all rooms, not just the chosen one, since any of them may hold intro actors,
    // preloaded assets or a role.
    for (const Ref<DressRoom>& room : rooms) {
        if (room && room->ComeOnAni) room->ComeOnAni->ClearActors();
        if (room) room->BeforeDestroy();
    }
}

// --- The camera

void DressRoomList::CameraPosition(bool face) {
    // Without a room or camera the mode stays as it was, because the test stops before the
    // exchange. Asking for the same mode twice starts no new movement.
    if (!currentRoom || !globalCamera || std::exchange(faceMode, face) == face) return;
    const engine::Camera* goal = (face ? currentRoom->faceCamera : currentRoom->observerCamera).Get();
    if (!goal) return;
    // The goal is read once, at the start; a room camera that moves on later isn't followed.
    engine::MoveWorld(*globalCamera->GetTransform(), goal->GetTransform()->Position(), tweenDura);
    engine::Turn(*globalCamera->GetTransform(), goal->GetTransform()->Rotation(), tweenDura);
}

// Moves without turning and leaves faceMode alone.
void DressRoomList::ShowActor() {
    const engine::Camera* goal = currentRoom ? currentRoom->observerCamera.Get() : nullptr;
    if (goal && globalCamera)
        engine::MoveWorld(*globalCamera->GetTransform(), goal->GetTransform()->Position(), tweenDura);
}

// --- Looks

void DressRoomList::ShowCurrentActorWeapon(bool on, std::string_view) {
    if (DressActor* hero = currentRoom ? currentRoom->DressedActor() : nullptr) hero->showAttachments = on;
}

void DressRoomList::AssingEquipForSelectedCreature(int shape, int job, const std::vector<int>& equips) {
    if (currentRoom) currentRoom->DressUp(shape, job, equips);
}

void DressRoomList::AssignEquipForSelectedMainActor(int shape, int job, int face, int hair, int clothes,
                                                    const std::vector<int>& equipments) {
    if (currentRoom) currentRoom->DressUpForActor(shape, job, face, hair, clothes, equipments);
}

void DressRoomList::PreloadEquipForSelectedMainActor(int shape, int job, int face, int hair, int clothes,
                                                     const std::vector<int>&) {
    // The equipment stays behind: the room's preload records are made without it.
    if (currentRoom) currentRoom->PreloadAssetsForActor(shape, job, face, hair, clothes, {});
}

void DressRoomList::ResumeCurrentRoom() {
    if (currentRoom) currentRoom->Resume();
}
