/*
 * Makes the appearance and detail records known to the scripts, which create them, fill in their
 * fields and hand them over. Only what is listed here can be reached through these bindings, so a
 * new field of a record needs an entry in its list too. The two functions name none of each
 * other's classes; within BindSyncRecords the common base comes before the records that refer to
 * it.
 */
#include "appearance/animation/animator_helper_com.h"
#include "appearance/looks/looks_com.h"
#include "data/schema/spells.h"
#include "engine/script/binder.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/drop_item.h"

using engine::script::Binder;

// Every record here stands alone, without a base. A new one starts with the defaults of its
// struct, so a field that a script leaves out keeps that value.
void BindAppearRecords(Binder& binder) {
    binder.Class<CharAppearData>()
        .Constructor<>()
        .Fields<&CharAppearData::char_id, &CharAppearData::x, &CharAppearData::y,
                &CharAppearData::face_direction, &CharAppearData::move_state, &CharAppearData::move_speed,
                &CharAppearData::cur_hp, &CharAppearData::max_hp, &CharAppearData::invisible,
                &CharAppearData::appear_type, &CharAppearData::pk_color>();
    // The comparison operator of this record is for C++ only; it isn't bound.
    binder.Class<DoodadAppearData>()
        .Constructor<>()
        .Fields<&DoodadAppearData::doodad_id, &DoodadAppearData::doodad_template_id, &DoodadAppearData::x,
                &DoodadAppearData::y, &DoodadAppearData::face_direction, &DoodadAppearData::doodad_state>();
    // The defaults carry meaning here: a script that sets neither srcId nor ownerId describes an
    // item that lies at x, y and that anyone may pick up.
    binder.Class<DropItemData>()
        .Constructor<>()
        .Fields<&DropItemData::srcId, &DropItemData::x, &DropItemData::y, &DropItemData::dropId,
                &DropItemData::itemCount, &DropItemData::itemId, &DropItemData::ownerId,
                &DropItemData::npcId>();
    // It doesn't derive from SyncEntityData, so it has no Base and offers no GetTemplateId.
    binder.Class<SyncBeginData>()
        .Constructor<>()
        .Fields<&SyncBeginData::role_id, &SyncBeginData::role_name, &SyncBeginData::role_class,
                &SyncBeginData::role_level, &SyncBeginData::role_exp, &SyncBeginData::pk_value,
                &SyncBeginData::name_color, &SyncBeginData::total_talent_points,
                &SyncBeginData::used_talent_points, &SyncBeginData::cur_mount, &SyncBeginData::cur_pet,
                &SyncBeginData::cur_npc_guild_id, &SyncBeginData::cur_npc_guild_member_level,
                &SyncBeginData::current_hp, &SyncBeginData::has_monster, &SyncBeginData::has_pet,
                &SyncBeginData::role_sex, &SyncBeginData::job_level>();
}

void BindSyncRecords(Binder& binder) {
    // No constructor, since Copy is pure virtual and the class can't be created. GetTemplateId is
    // virtual, so a call through this binding reaches the override of the actual record.
    binder.Class<SyncEntityData>().Methods<&SyncEntityData::GetTemplateId>();
    // In C++ SyncRecord stands between this record and SyncEntityData. That template isn't bound,
    // so the base named here is the one above it; the same goes for the records below.
    binder.Class<SyncNpcData>()
        .Base<SyncEntityData>()
        .Constructor<>()
        .Fields<&SyncNpcData::npc_id, &SyncNpcData::npc_template_id, &SyncNpcData::npc_level,
                &SyncNpcData::boss_state, &SyncNpcData::npc_dynamic_level>();
    binder.Class<SyncPetData>()
        .Base<SyncEntityData>()
        .Constructor<>()
        .Fields<&SyncPetData::pet_id, &SyncPetData::pet_template_id, &SyncPetData::host_name,
                &SyncPetData::pet_level, &SyncPetData::fashion_id, &SyncPetData::lucencyState,
                &SyncPetData::host_id>();
    binder.Class<SyncMountData>()
        .Base<SyncEntityData>()
        .Constructor<>()
        .Fields<&SyncMountData::mount_template_id, &SyncMountData::mount_soul_state>();
    // The looks listed here are the server's own values: a script that reads clothes_id doesn't
    // see what an aura puts over it, as GetAppearanceClothesId would.
    binder.Class<SyncRoleData>()
        .Base<SyncEntityData>()
        .Constructor<>()
        .Fields<&SyncRoleData::role_id, &SyncRoleData::role_name, &SyncRoleData::role_shape,
                &SyncRoleData::role_class, &SyncRoleData::role_face, &SyncRoleData::role_hair,
                &SyncRoleData::role_level, &SyncRoleData::wing_level, &SyncRoleData::mount_monster_id,
                &SyncRoleData::name_color, &SyncRoleData::npc_guild_id, &SyncRoleData::clothes_id,
                &SyncRoleData::wings_id, &SyncRoleData::effect_id, &SyncRoleData::artifact_ex_id,
                &SyncRoleData::role_sex, &SyncRoleData::rename_times, &SyncRoleData::treasure_id,
                &SyncRoleData::guard_id, &SyncRoleData::halo_id, &SyncRoleData::inscriptions_id,
                &SyncRoleData::capture_id, &SyncRoleData::weapon_id, &SyncRoleData::horcruxes_id,
                &SyncRoleData::equips, &SyncRoleData::guild_id, &SyncRoleData::guild_name,
                &SyncRoleData::roleClientAppearanceProperty>();
}
