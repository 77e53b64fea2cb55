#pragma once
// The showroom: rooms with their own image effects, and shots and lights for each kind of exhibit. Its camera stays
// off until a shot is selected. From the first window that enters until the last user leaves, the player's cameras for
// effects and souls are off.

#include "cutscene/studio/room_studios.h"

namespace engine {
class Text;
}

class TeleStudioSimulation : public RoomStudio {
    TARN_TYPE(TeleStudioSimulation, RoomStudio, "TeleStudioSimulation")
  public:
    static void Describe(engine::TypeBuilder<TeleStudioSimulation>& type);
    engine::Vec3 roomPos{0};                 // where the studio stands while it is used
    std::vector<uint8_t> roomBlooms;         // for `rooms`: whether the camera's image effects are on
    engine::Ref<engine::Transform> camSeat;  // for the scripts
    engine::Ref<engine::Text> titleName;
    std::vector<std::shared_ptr<engine::RenderTexture>> renderTextureList;

    void EnterStudio(std::string_view uiName) override;
    void LeaveStudio(std::string_view uiName) override;
    void EnterIntoRoom(int roomIndex);  // the camera then draws on the screen
    void StduioEnableCamera(bool enable);
    void SelectStudioConfig(int configIdx);  // a shot; below 0 the camera goes off
    void SelectLightConfig(int configIdx);
    void SelectRenderTexture(int configIdx);
    void SetTitleName(std::string_view name);

    // --- Exhibits
    void ShowMainRoleActor();
    void SelectPet(int id, int fashionId, bool lucencyState, bool showSpwan);
    void SelectPetFashion(int petId, int fashionId);
    void SelectDriveMount(int mountId, bool mountSoulState, bool showSpawn);
    void SelectNpc(int npcId, std::string_view fashionId);
    void SelectNpc(int npcId, std::string_view fashionId, Table table, Function func);
    void SelectNpcFashion(int npcId, std::string_view fashionId);
    void SelectTreasure(int treasureId, bool ShowSpawnAction);
    void SelectFashion(int clothesId, int wings, int effectId, int horcruxes_id, int halo_id,
                       int inscriptions_id);

    // --- Places
    engine::Vec3 GetActorPos() const;  // where the exhibit is seen, in the windows' space
    void SetStudioTransform(uint32_t uid);
    void SetStudioTransformForward(uint32_t uid);  // facing the other way
    void SetSeatTransform(float x, float y, float z);

    void Disabled() override;

  private:
    void PlaceSeat(engine::Vec3 position);
    void ShowAgain();
};
