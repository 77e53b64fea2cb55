#pragma once
// Where an actor of a cutscene stands: makes one display entity below itself, of the kind and looks that are
// set here, and destroys it again.

#include "appearance/dress/dress_actor.h"
#include "engine/reflect/enum.h"
#include "entity/model/doodad.h"

class DressActorLoader : public engine::Component {
    TARN_TYPE(DressActorLoader, engine::Component, "DressActorLoader")
  public:
    TARN_CLASS_ENUM(LoadEntityType, int32_t, role, roleHD, npc, pet, treasure, mount, doodad, mainRole)
    using OnLoadedEntityCallBack = engine::Callback<void(DressActor*)>;
    using OnLoadedDoodadCallBack = engine::Callback<void(Doodad*)>;

    static void Describe(engine::TypeBuilder<DressActorLoader>& type);
    bool highRes = true;  // of an NPC
    LoadEntityType loadEntityType = LoadEntityType::role;
    int templateId = 0;  // of all but roles
    int shape = 0, job = 0, face = 0, hair = 0, sex = 0;
    std::vector<int> equipments;
    int horcruxId = 0;
    // Which ids a copied role brings along; the loader keeps its own otherwise.
    bool needRealClothes = true, needRealWings = true, needRealArtifactEx = true, needRealHorcrux = true;
    int clothesId = 0, wingsId = 0, artifactExId = 0, mountsId = 0;
    bool useNudeBody = false;  // nothing of fashion or mount
    std::string fashionId;     // of an NPC
    bool showAttachments = true;

    void LoadDressActor();
    // The callback that fits the kind gets the actor before it is shown: its model may be there at once.
    void LoadDressActor(const OnLoadedEntityCallBack& onloadedEntity,
                        const OnLoadedDoodadCallBack& onloadedDoodad);
    void UnloadDressActor();
    bool CopyMainRoleData();
    void CopyRoleData(const SyncRoleData* data);
    engine::SceneObject* LoadedProxy() const { return loadedProxy.Get(); }
    DressActor* LoadedEntity() const;
    Doodad* LoadedDoodad() const;

    void Started() override;
    void Destroyed() override { UnloadDressActor(); }

  private:
    SyncRoleData RoleRecord() const;
    Entity* MakeEntity();
    void CreateProxy(Entity* entity, const std::function<void()>& beforeShow);

    engine::Ref<engine::SceneObject> loadedProxy;
};
