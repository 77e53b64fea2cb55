#include "entity/records/sync_data.h"

#include "data/schema/spells.h"

using Property = RoleClientAppearanceProperty;

int SyncRoleData::Shown(int Property::*clientId, int serverId) const {
    const int client = roleClientAppearanceProperty ? roleClientAppearanceProperty->*clientId : 0;
    return client != 0 ? client : serverId;
}

int SyncRoleData::GetAppearanceClothesId() const {
    return Shown(&Property::client_clothes_id, clothes_id);
}
int SyncRoleData::GetAppearanceWingsId() const {
    return Shown(&Property::client_wings_id, wings_id);
}
int SyncRoleData::GetAppearanceEffectId() const {
    return Shown(&Property::client_effect_id, effect_id);
}
int SyncRoleData::GetAppearanceArtifacEXId() const {
    return Shown(&Property::client_artifact_ex_id, artifact_ex_id);
}
int SyncRoleData::GetAppearanceWeaponId() const {
    return Shown(&Property::client_weapon_id, weapon_id);
}
int SyncRoleData::GetAppearanceHorcruxesId() const {
    return Shown(&Property::client_horcruxes_id, horcruxes_id);
}
int SyncRoleData::GetAppearanceDevilId() const {
    return Shown(&Property::client_guard_id, guard_id);
}
int SyncRoleData::GetAppearanceHaloId() const {
    return Shown(&Property::client_halo_id, halo_id);
}
int SyncRoleData::GetAppearanceInscriptionsId() const {
    return Shown(&Property::client_inscriptions_id, inscriptions_id);
}
