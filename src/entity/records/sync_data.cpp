/*
 * Answers two different questions about a role's looks. LooksLike compares the server's values
 * alone, so an aura that comes or goes doesn't count as a difference. The GetAppearance getters
 * tell what is shown, and all pass through Shown, which lets an aura's value win.
 */
#include "entity/records/sync_data.h"

#include <tuple>

#include "data/schema/spells.h"

using Property = RoleClientAppearanceProperty;

bool SyncRoleData::LooksLike(const SyncRoleData& other) const {
    // Ties references, so nothing is copied. Name, level, guild and capture_id are left out;
    // equips must match in order as well.
    const auto looks = [](const SyncRoleData& data) {
        return std::tie(data.role_shape, data.role_class, data.role_face, data.role_hair, data.role_sex,
                        data.mount_monster_id, data.clothes_id, data.wings_id, data.effect_id,
                        data.artifact_ex_id, data.treasure_id, data.guard_id, data.halo_id,
                        data.inscriptions_id, data.weapon_id, data.horcruxes_id, data.equips);
    };
    return looks(*this) == looks(other);
}

// With clothes_id 12, an aura's 30 gives 30, while an aura's 0 or no aura gives 12. So an aura can
// replace a look but not remove it.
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
