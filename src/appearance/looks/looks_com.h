#pragma once
// Gives an entity the look of its kind: sets its collider, has the kind's strategy list the model's parts,
// and hands them to AppearanceXXCom. Without a look to be had the entity keeps the one it has, and the log
// says why.

#include <optional>
#include <string_view>

#include "appearance/assembly/appearance_types.h"
#include "entity/model/entity_com.h"

struct SyncRoleData;
struct SyncShenqiData;
struct SyncWingsData;

class LooksCom : public EntityCom {
  public:
    void TransformLookToRole(const SyncRoleData& roleData, bool useFHD, bool isHighRes, bool showAttachments,
                             bool haveMount);
    void TransformLookToNpc(int template_id, bool isHighRes, bool showAttachments,
                            std::string_view fashionId);
    void TransformLookToCapture(int template_id, bool isHighRes, bool showAttachments, int fashionId);
    void TransformLookToPet(int template_id, bool isHighRes, bool showAttachments, int fashionId);
    void TransformLookToDoodad(int template_id, bool isHighRes);
    void TransformLookToMount(int template_id, bool isHighRes);
    void TransformLookToTreasure(int template_id, bool isHighRes);
    void TransformLookToArtifact(int template_id, int template_lv, bool isHighRes);
    void TransformLookToWings(const SyncWingsData& wingsData, bool isHighRes);
    void TransformLooksToShenqi(const SyncShenqiData& shenqiData, bool isHighRes);
    void LoadAppearance(const std::vector<AppXXNodeInfo>& nodesInfo);
    std::vector<std::string> ReportPreloadAssets(const SyncRoleData& roleData, bool useFHD, bool isHighRes,
                                                 bool showAttachments);

    EntityComType ComType() const override { return EntityComType::Looks; }

  private:
    void Load(const std::optional<std::vector<AppXXNodeInfo>>& nodes, std::string_view kind, int template_id,
              bool isHighRes);
};
