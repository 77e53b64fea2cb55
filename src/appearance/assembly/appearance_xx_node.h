/*
 * Holds the state of one identity in an assembled model: the pool loads that feed it, the
 * skeleton's transform and bone table, a link to a parent node and the meshes frozen for drawing.
 * Skeleton and skins are told apart by AppearanceSubIdentity, which goes along with the load calls
 * and stays in the load entries. The links to the com and the parent are raw pointers, so neither
 * may be used after its target is gone.
 */
#pragma once
// One part of an assembled model: a skeleton asset with up to four skins, which share its bones by name.
// Assets come from the pools; one whose path stays is kept.

#include "appearance/assembly/appearance_types.h"
#include "engine/base/ref.h"

namespace engine {
class Renderer;
class Transform;
}  // namespace engine
class AppearanceXXCom;
class AsItCame;
class BoneLookupTable;
struct PoolAssetLoadState;
struct MaterialLookupUnit;

class AppearanceXXNode {
  public:
    AppearanceXXNode(AppearanceXXCom* com, AppearanceIdentity identity) : com(com), identity(identity) {}
    ~AppearanceXXNode();

    std::string AttachSocket;
    bool dirty = false;  // named by the running request and not complete yet

    AppearanceIdentity Identity() const { return identity; }
    // Null in a new node, as the constructor sets only com and identity. Test it before use.
    engine::Transform* SkeletonTransform() const { return skeletonTransform.Get(); }

    void LoadNode(const AppXXNodeInfo& info);
    void Unload(AppearanceSubIdentity subIdentity);  // Skeleton: all of it
    bool HasSameSkeleton(std::string_view path) const;
    bool IsAllLoadComplete() const;
    bool IsSkeletonLoadComplete() const;
    engine::Transform* FindSocket(std::string_view name) const;
    void AttachToParentNode(AppearanceXXNode* parent);
    void HangAtRoot(engine::SceneObject* root);
    void SwitchSocket(std::string_view name);
    void SetActive(bool active);
    bool IsActive() const { return activeSelf; }
    // Passes false while hasWeaponControl is set and true otherwise, so it overrides whatever
    // SetActive was given before.
    void UpdateActive() { SetActive(!hasWeaponControl); }

    void SetAllRendererProp(std::string_view property, float value);
    void SetAllRendererPropColor(std::string_view property, engine::Color color);
    void SyncRendererLayer(int layer);
    void StartDrawMesh();
    void EndDrawMesh();
    void DrawMesh(const engine::Matrix& matrix, const std::shared_ptr<engine::Material>& material);
    void ReplaceMaterialsWithMaterialMap(const std::vector<MaterialLookupUnit>& table);
    void RestoreMaterials();  // as they came

  private:
    struct Load {
        AppearanceSubIdentity subIdentity;
        std::shared_ptr<PoolAssetLoadState> state;
    };
    using Materials = std::vector<std::shared_ptr<engine::Material>>;
    // DrawMesh gets a matrix and a material but no layer, so the layer is kept here beside the
    // mesh.
    struct FrozenMesh {
        std::shared_ptr<engine::Mesh> mesh;
        int layer;
    };

    void StartLoad(AppearanceSubIdentity subIdentity, const std::string& path, bool last);
    void OnLoaded(AppearanceSubIdentity subIdentity, const std::string& path, engine::SceneObject* instance);
    void OnSkeletonLoaded(engine::SceneObject* instance);
    void HangSkin(engine::SceneObject* skin);
    void CheckComplete();
    void GiveBack(size_t index);
    void LeaveSkeleton();
    // Has to come before the part's Restore, which leaves strangers hanging; the next user of the
    // instance would get them too.
    void MoveStrangersAway(const AsItCame& part);
    template <class Call>
    void ForEachRenderer(Call call) const;  // call(renderer, the materials that it came with)
    template <class Change>
    void ForEachMaterial(std::string_view property, Change change);

    AppearanceXXCom* com;
    AppearanceIdentity identity;
    engine::Ref<engine::Transform> skeletonTransform;
    engine::Ref<BoneLookupTable> boneLookupTable;
    float scale = 1;
    AppearanceXXNode* parentNode = nullptr;
    bool activeSelf = false;
    bool hasWeaponControl = false;
    std::vector<Load> loadStates;
    std::vector<FrozenMesh> snapshotMeshs;
};
