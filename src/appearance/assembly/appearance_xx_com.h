#pragma once
// Assembles an entity's model from parts: a mount carries the body, the body carries weapons, wings and
// treasures. A request replaces the whole model; what it names again stays. Each part is reported as it
// arrives, the whole when all have come or failed. A part is an AppearanceXXNode; this class decides which
// exist and where each hangs.
//
// Loads may complete inside the call, and their callbacks may ask for another model: the outer call then
// stops.

#include "appearance/assembly/appearance_types.h"
#include "entity/model/entity_com.h"

class AppearanceXXNode;
class Treasure;
class TreasureProxy;
struct MaterialLookupUnit;

class AppearanceXXCom : public EntityCom {
  public:
    OnAppearanceLoaded loadAppearanceCallback;
    OnAppearanceIdentityLoaded loadNodeCallback;

    AppearanceXXCom();
    ~AppearanceXXCom() override;

    void LoadNodes(const std::vector<AppXXNodeInfo>& request);
    AppearanceXXNode* GetNode(AppearanceIdentity identity) const;
    void UnloadAllNodes();
    bool HasRootIdentity() const { return rootIdentity != AppearanceIdentity::None; }
    engine::Transform* RootTransform() const { return rootTransform.Get(); }
    engine::Transform* HeadNubTransform() const { return cachedHeadNubTransform.Get(); }
    static bool IsAttachment(AppearanceIdentity identity);
    static bool IsTreasure(AppearanceIdentity identity);
    void ChangeNodeSocket(AppearanceXXNode* node, std::string_view socketName);
    std::vector<engine::Ref<TreasureProxy>> GetTreasureProxies() const;

    engine::Transform* FindNodeSocket(AppearanceIdentity identity, std::string_view socketName) const;
    engine::Transform* FindSocket(
        std::string_view socketName) const;  // the mount's, the body's, then the others'

    void Show();
    void Hide();
    void HidXXAppearance(bool active);

    // --- Every renderer of every part
    void SetAllRendererProp(std::string_view property, float value);
    void SetAllRendererPropColor(std::string_view property, engine::Color color);
    void SyncRendererLayer(int layer);
    void StartDrawMesh();  // freezes the pose that DrawMesh draws
    void EndDrawMesh();
    void DrawMesh(const engine::Matrix& matrix, const std::shared_ptr<engine::Material>& material);
    void ReplaceMaterialsWithLookupTable(const std::vector<MaterialLookupUnit>& table);
    void ReplaceMaterials(const std::shared_ptr<engine::Material>& material, bool copyAll);
    void SetupMakeupLight(engine::Vec3 direction, engine::Color color);
    void ApplyMakeupLight();
    std::vector<SnapShotData> SnapShot() const;

    // --- From its parts
    void OnNodeLoaded(AppearanceXXNode* node);  // its loads have ended
    // Something hung on a part that goes. It stays below `heir` until the entity is hidden.
    void TakeStranger(engine::SceneObject* stranger, engine::SceneObject* heir);

    EntityComType ComType() const override { return EntityComType::AppearanceX; }
    void OnResetImp() override;
    void OnDeleteImp() override;

  private:
    void UnloadNode(AppearanceIdentity identity, AppearanceSubIdentity subIdentity);
    bool AttachAppearanceNode(AppearanceXXNode* node, AppearanceIdentity parent);
    template <class Call>
    void ForEachNode(Call call) const;
    void Load(std::vector<AppXXNodeInfo> nodes);
    void SettleRoot();
    bool IsComplete() const;
    void Complete();
    void ShowTreasures();
    bool HasLostItsPlace() const;
    void DropStrangers();
    void HideTreasures(const AppearanceXXNode* of = nullptr);  // null: all

    std::array<std::unique_ptr<AppearanceXXNode>, static_cast<size_t>(AppearanceIdentity::Count)> nodesLoaded;
    std::vector<std::unique_ptr<AppearanceXXNode>> unloaded_;  // parts that may still be on the call stack
    AppearanceIdentity rootIdentity = AppearanceIdentity::None;
    engine::Ref<engine::Transform> rootTransform;
    engine::Ref<engine::Transform> cachedHeadNubTransform;
    engine::Color makeupColor{0, 0, 0, 1};
    std::vector<PoolRef<Treasure>> treasures_;
    std::vector<engine::Ref<engine::SceneObject>> strangers_;  // that scripts have hung on former parts
    uint32_t request_ = 0;
    int loading_ = 0;  // calls of LoadNodes that run inside each other
};
