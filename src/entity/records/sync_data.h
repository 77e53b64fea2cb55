/*
 * Holds plain records behind one small interface: a template id and a copy of the same concrete
 * type. SyncRecord writes the copying once, and each record adds its fields and its own way to the
 * id. Records of NPCs, pets and roles can also tell whether another one looks the same, which
 * ignores changes of level or name. A role has two layers of looks, the server's fields and an
 * optional overlay, and its getters merge them.
 */
#pragma once
// The details of roles, NPCs, pets and what they wear, as the scripts or the display code fill them in.

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// The declaration is enough for the pointers below; code that reads its fields needs the
// definition from the schema.
struct RoleClientAppearanceProperty;

struct SyncEntityData {
    virtual ~SyncEntityData() = default;
    virtual int GetTemplateId() const { return -1; }  // under which its appearance is looked up
    virtual std::unique_ptr<SyncEntityData> Copy() const = 0;
};

// A record passes itself as the argument, so that Copy knows the concrete type. One derived from a
// finished record instead would be copied as its parent and lose its own fields.
template <class Record>
struct SyncRecord : SyncEntityData {
    std::unique_ptr<SyncEntityData> Copy() const override {
        // The cast holds only while Record is the very class that derives from this base. Strings
        // and vectors are duplicated, but a role's overlay pointer is shared between the copies.
        return std::make_unique<Record>(static_cast<const Record&>(*this));
    }
};

struct SyncNpcData : SyncRecord<SyncNpcData> {
    uint32_t npc_id = 0;
    int npc_template_id = 0;
    int npc_level = 0;
    int boss_state = 0;
    int npc_dynamic_level = 0;
    int GetTemplateId() const override { return npc_template_id; }
    bool LooksLike(const SyncNpcData& other) const { return npc_template_id == other.npc_template_id; }
};

struct SyncPetData : SyncRecord<SyncPetData> {
    uint32_t pet_id = 0;
    int pet_template_id = 0;
    std::string host_name;
    int pet_level = 0;
    int fashion_id = 0;
    bool lucencyState = false;
    uint32_t host_id = 0;
    int GetTemplateId() const override { return pet_template_id; }
    // The fashion can change the model under the same template, so both must match.
    bool LooksLike(const SyncPetData& other) const {
        return pet_template_id == other.pet_template_id && fashion_id == other.fashion_id;
    }
};

struct SyncMountData : SyncRecord<SyncMountData> {
    int mount_template_id = 0;
    bool mount_soul_state = false;
    int GetTemplateId() const override { return mount_template_id; }
};

struct SyncWingsData : SyncRecord<SyncWingsData> {
    int wings_template_id = 0;
    int job = 0;
    int shape = 0;
    int GetTemplateId() const override { return wings_template_id; }
};

struct SyncTreasureData : SyncRecord<SyncTreasureData> {
    int treasure_template_id = 0;
    int GetTemplateId() const override { return treasure_template_id; }
};

struct SyncArtifactData : SyncRecord<SyncArtifactData> {
    int artifact_template_id = 0;
    int artifact_lv = 1;
    // Packs both numbers into one key: template 12 at level 3 gives 120003. Keys stay distinct
    // only while the level is below 10000, since level 10000 of template 12 equals level 0 of
    // template 13.
    int GetTemplateId() const override { return artifact_template_id * 10000 + artifact_lv; }
};

struct SyncShenqiData : SyncRecord<SyncShenqiData> {
    int shenqi_template_id = 0;
    int shenqi_state = 0;
    // Packed in the same way, with the state in the lower four digits: template 12 in state 0
    // gives 120000.
    int GetTemplateId() const override { return shenqi_template_id * 10000 + shenqi_state; }
};

struct SyncRoleData : SyncRecord<SyncRoleData> {
    uint32_t role_id = 0;
    std::string role_name;
    int role_shape = 0;
    int role_class = 0;
    int role_face = 0;
    int role_hair = 0;
    int role_level = 0;
    int wing_level = 0;
    int mount_monster_id = 0;
    int name_color = 0;  // ROLE_NAME_COLOR
    int npc_guild_id = 0;
    int clothes_id = 0;
    int wings_id = 0;
    int effect_id = 0;
    int artifact_ex_id = 0;
    int role_sex = 0;
    int rename_times = 0;
    int treasure_id = 0;
    int guard_id = 0;
    int halo_id = 0;
    int inscriptions_id = 0;
    int capture_id = 0;
    int weapon_id = 0;
    int horcruxes_id = 0;
    std::vector<int> equips;
    uint32_t guild_id = 0;
    std::string guild_name;
    // What an aura puts over the role's own looks; a value of 0 keeps the server's.
    const RoleClientAppearanceProperty* roleClientAppearanceProperty = nullptr;

    // A role answers with its own id. Ids of the kind role have their top four bits clear, so they
    // fit into an int unchanged.
    int GetTemplateId() const override { return static_cast<int>(role_id); }
    bool LooksLike(const SyncRoleData& other) const;  // whatever auras put over it
    // Keeps the pointer without owning it, so the property must live as long as this record or a
    // copy may be asked for its looks. Null brings the server's looks back.
    void UpdateAuraAppearanceProperty(const RoleClientAppearanceProperty* property) {
        roleClientAppearanceProperty = property;
    }

    // The looks that others see. Whatever shows or copies a role asks these, never the fields.
    int GetAppearanceClothesId() const;
    int GetAppearanceWingsId() const;
    int GetAppearanceEffectId() const;
    int GetAppearanceArtifacEXId() const;
    int GetAppearanceWeaponId() const;
    int GetAppearanceHorcruxesId() const;
    int GetAppearanceDevilId() const;
    int GetAppearanceHaloId() const;
    int GetAppearanceInscriptionsId() const;

  private:
    // Taking a pointer to a member lets one rule serve all the getters above.
    int Shown(int RoleClientAppearanceProperty::*clientId, int serverId) const;
};

// The player's own state when the game begins.
struct SyncBeginData {
    uint32_t role_id = 0;
    std::string role_name;
    int role_class = 0;
    int role_level = 0;
    int role_exp = 0;
    int pk_value = 0;
    int name_color = 0;
    int total_talent_points = 0;
    int used_talent_points = 0;
    int cur_mount = 0;
    int cur_pet = 0;
    int cur_npc_guild_id = 0;
    int cur_npc_guild_member_level = 0;
    int current_hp = 0;
    bool has_monster = false;
    bool has_pet = false;
    int role_sex = 0;
    int job_level = 0;
};
