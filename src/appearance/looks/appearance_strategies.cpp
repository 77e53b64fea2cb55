/*
 * Turns table ids into lists of model parts, one strategy for each kind of entity. The usual path
 * runs from a template or fashion row to an appearance id, then to an appearance row through
 * GetAppearanceConfig, and from there to a main node and its attachments. The strategies keep no
 * state of their own, but several also change the entity on the way, setting its collider or sound
 * bank. Order matters within a list: AddAttachments lets a later part take the socket of an
 * earlier one, and a mount changes the socket of a body that is already there.
 */
#include "appearance/looks/appearance_strategies.h"

#include "appearance/looks/appearance_cfg.h"
#include "core/log.h"
#include "data/field_table_wrapper_center.h"
#include "data/item_type.h"
#include "data/schema/item_rules.h"
#include "data/schema/npcs.h"
#include "data/tables/appearance.h"
#include "data/tables/capture.h"
#include "data/tables/fashion.h"
#include "engine/base/console.h"
#include "engine/base/text.h"
#include "entity/model/role.h"
#include "entity/proxies/entity_proxy.h"
#include "world/game.h"

using Identity = AppearanceIdentity;
using Row = VoskStaticDataAppearanceEle;

namespace {

const VoskStaticDataFashionEle* Fashion(int id) {
    return game::Row(&VoskStaticDataCenter::fashionTable, id);
}

std::string Path(const auto& text) {
    return std::string(std::string_view(text));
}

// Rows may list fewer skins than a model has slots; a missing one becomes empty text, so the slots
// after it keep their positions.
std::string Skin(const Row& row, size_t i) {
    return i < row.skins.size() ? Path(row.skins[i]) : std::string();
}

// A text may hold an id for each sex; a short list ends with that of the others.
std::string_view PartForSex(std::string_view ids, int sex) {
    const auto parts = engine::Split(ids, '|');
    if (parts.size() < 2) return ids;
    // Sex counts from 1, and anything lower is treated as 1. For "a|b", sex 0 or 1 gives index 0
    // and "a", sex 2 gives "b", and sex 3 is cut back to the last index and gives "b" too.
    return parts[std::min(static_cast<size_t>(std::max(sex, 1) - 1), parts.size() - 1)];
}

// Finds the appearance id that a piece of equipment has for one shape and job. Both must match
// exactly, and the first match wins. An unknown item or pairing gives an empty view, which
// GetAppearanceConfig turns into null.
std::string_view WornAs(int equipId, int shape, int job) {
    const auto* looks = FindEquipLooks(game::Data(), equipId);
    if (!looks) return {};
    for (const auto& entry : *looks) {
        if (entry.index2 == job && entry.index1 == shape) return entry.appearanceID;
    }
    return {};
}

// Logs an error and yields the empty answer, so a strategy can report and leave in one return
// statement. Helpers that return nothing call it for the log alone.
template <class... Args>
std::nullopt_t Fail(std::string_view message, const Args&... args) {
    LogMgr::ErrorParam(LogMgr::Character, message, args...);
    return std::nullopt;
}

// A row without a bank name is reported and leaves the entity with the bank it had.
void SetBank(Entity* entity, const Row& row) {
    if (row.bankName.empty()) {
        LogMgr::LogErrorFormat("Appearance Table Id:{0} bankName not config.", row.Id);
    } else {
        entity->SetBankName(row.bankName);
    }
}

// Lays out the asset paths by position: the skeleton at 0, then the skins from 1. Asking for three
// skins therefore gives four paths, however many the row really has.
AppXXNodeInfo Model(const Row& row, size_t skins, float scale = 1) {
    AppXXNodeInfo model{Identity::Actor, "", {Path(row.skeleton)}, scale};
    for (size_t i = 0; i < skins; ++i) model.assetPaths.push_back(Skin(row, i));
    return model;
}

}  // namespace

// --- Shared

const Row* AppearanceXStrategy::GetAppearanceConfig(std::string_view appearId, bool isHighRes) {
    // Callers pass on ids that they failed to find as empty text, so this is the common exit for
    // "no looks" and spares a lookup. The two tables are separate, and a row missing from one is
    // not sought in the other.
    if (appearId.empty()) return nullptr;
    return game::Row(
        isHighRes ? &VoskStaticDataCenter::highResAppearanceTable : &VoskStaticDataCenter::appearanceTable,
        appearId);
}

// Adds the row's attachments one by one, dropping any without an asset. With needSocket false, a
// part without a socket is kept too; its empty name is compared like any other, so a second such
// part replaces the first.
void AppearanceXStrategy::AddAttachments(const Row& row, AppearanceNodes& nodes, bool needSocket) {
    for (const voskAttachmentSocketPair& pair : row.attachments) {
        if (pair.attachment.empty() || (pair.socket.empty() && needSocket)) continue;
        const std::string socket = Path(pair.socket), path = Path(pair.attachment);
        // Names are compared here with their case, unlike in GetAppearanceIdentity. The search
        // covers every node in the list, so a body whose target socket is named by an attachment
        // is replaced as well.
        const auto old = std::find_if(nodes.begin(), nodes.end(),
                                      [&](const AppXXNodeInfo& node) { return node.targetSocket == socket; });
        if (old != nodes.end()) {
            LogMgr::LogFormat("同一个骨骼节点 {0} 的attach 旧的{1} 被新的 {2} 覆盖", socket,
                              old->assetPaths.empty() ? std::string() : old->assetPaths[0], path);
            // The message above has to come first, because erasing makes the iterator invalid. The
            // new part then goes to the end and does not inherit the old position.
            nodes.erase(old);
        }
        nodes.push_back({GetAppearanceIdentity(socket), socket, {path}, 1});
    }
}

void AppearanceXStrategy::AddSkinnedAttachment(const Row& row, AppXXNodeInfo& base) {
    if (row.skinnedAttachment.empty()) return;
    // Slot 4 is reserved for the skinned attachment, so the base needs five paths beforehand. A
    // shorter list is reported and left as it is, since writing would run past its end.
    if (base.assetPaths.size() < 5) {
        Fail("add skinned attachment fail: assetPath.Length={0}", base.assetPaths.size());
    } else {
        base.assetPaths[4] = Path(row.skinnedAttachment);
    }
}

// Names in this table must be lower case, because the socket is lowered before the comparison.
Identity AppearanceXStrategy::GetAppearanceIdentity(std::string_view socket) {
    static constexpr std::pair<std::string_view, Identity> sockets[] = {
        {"guadian_l_hand", Identity::guadian_L_hand},
        {"guadian_r_hand", Identity::guadian_R_hand},
        {"treasure_l", Identity::Treasure_L},
        {"treasure_r", Identity::Treasure_R},
        {"treasure_l2", Identity::Treasure_L2},
        {"guadian_cb", Identity::Wing},
        {"guadian_back_liandao", Identity::guadian_back_liandao},
        {"guadian_l_talon", Identity::guadian_L_talon},
        {"guadian_r_talon", Identity::guadian_R_talon},
        {"guadian-shield", Identity::guadian_Shield},
        {"guadian-transspell", Identity::guadian_TransSpell},
    };
    const std::string name = engine::ToLower(socket);
    for (const auto& [known, identity] : sockets) {
        if (name == known) return identity;
    }
    // Tried only after the exact names. "Weapon_B_01", for example, is lowered to "weapon_b_01",
    // contains the fragment and gives Weapon_B; a name without it, or an empty one, gives Other.
    return name.find("weapon_b") != std::string::npos ? Identity::Weapon_B : Identity::Other;
}

// --- Roles

int AppearanceRoleStrategy::GetBaseId(bool useFHD, int clothesId) {
    // The result is an equipment id. useFHD counts only when no clothes are worn; otherwise the
    // fashion row supplies the id, and an id without such a row is taken to be an equipment id
    // already.
    const AppearanceCfg& cfg = AppearanceCfg::Get();
    if (clothesId == 0) return useFHD ? cfg.jobFHDItemId : cfg.jobBasicItemId;
    if (const auto* fashion = Fashion(clothesId)) return fashion->equipId;
    LogMgr::LogWarningFormat("时装表里面没有角色时装id对应的时装配置，将时装id作为装备表id使用:{0}",
                             clothesId);
    return clothesId;
}

namespace {

// Gives 0 when no entry has the index, which GetAppearanceData reads as no item.
int ItemOf(const std::vector<IndexedItemID>& items, int index) {
    const auto found =
        std::find_if(items.begin(), items.end(), [&](const auto& item) { return item.index == index; });
    return found == items.end() ? 0 : found->itemId;
}

}  // namespace

const std::vector<IndexedItemID>& AppearanceRoleStrategy::GetHairArray(bool useFHD) {
    const AppearanceCfg& cfg = AppearanceCfg::Get();
    return useFHD ? cfg.hairFHDAppearance : cfg.hairBasedAppearance;
}

const std::vector<IndexedItemID>& AppearanceRoleStrategy::GetFaceArray(bool useFHD) {
    const AppearanceCfg& cfg = AppearanceCfg::Get();
    return useFHD ? cfg.faceFHDAppearance : cfg.faceBasedAppearance;
}

int AppearanceRoleStrategy::GetHairId(int hairType, bool useFHD) {
    return ItemOf(GetHairArray(useFHD), hairType);
}

int AppearanceRoleStrategy::GetFaceId(int faceType, bool useFHD) {
    engine::Log("useFHD==========================={0}", useFHD);
    engine::Log("GetFaceId==========================={0}", faceType);
    return ItemOf(GetFaceArray(useFHD), faceType);
}

// A horcrux id takes precedence over the item: its fashion row names the looks directly, and shape
// and job play no part. Without one, the item is looked up by shape and job. If both ids are 0, or
// the lookup fails, the id stays empty and the result is null.
const Row* AppearanceRoleStrategy::GetAppearanceData(int itemId, int shape, int job, bool isHighRes, int sex,
                                                     int horcruxesId) {
    std::string_view id;
    if (horcruxesId != 0) {
        const auto* fashion = Fashion(horcruxesId);
        if (fashion) id = fashion->appearanceInGame;
    } else if (itemId != 0) {
        id = WornAs(itemId, shape, job);
    }
    return GetAppearanceConfig(PartForSex(id, sex), isHighRes);
}

const Row* AppearanceRoleStrategy::GetTreasureAppearanceData(int itemId, bool isHighRes) {
    const auto* fashion = Fashion(itemId);
    return fashion ? GetAppearanceConfig(fashion->appearanceInGame, isHighRes) : nullptr;
}

AppXXNodeInfo AppearanceRoleStrategy::GetMainNodeInfo(const SyncRoleData& role, bool useFHD, bool isHighRes) {
    // The five paths have fixed meanings: 0 is the skeleton, 1 and 2 are skins from the clothes, 3
    // is the skin from the hair row and 4 is the skinned attachment. Whatever cannot be found
    // stays empty, so the node is returned in any case.
    AppXXNodeInfo body{Identity::Actor, "Horse_M", std::vector<std::string>(5), 1};
    const int item = GetBaseId(useFHD, role.GetAppearanceClothesId()),
              hair = GetHairId(role.role_hair, useFHD);
    const auto find = [&](int id, std::string_view missing) {
        const Row* row = GetAppearanceData(id, role.role_shape, role.role_class, isHighRes, role.role_sex, 0);
        if (!row) LogMgr::LogAlertFormat(missing, id, role.role_shape, role.role_class);
        return row;
    };
    constexpr std::string_view noBody = "cannot find appearance data for body {0}, shape {1}, class {2}";
    const Row* clothes = find(item, noBody);
    if (!clothes) {  // such as those of a newer server
        LogMgr::LogErrorFormat("clothes {0} have no looks: their owner shows his basic ones", item);
        // The fallback is the basic item even when useFHD is set. The second search raises its own
        // alert if that fails too.
        clothes = find(AppearanceCfg::Get().jobBasicItemId, noBody);
    }
    if (clothes) {
        body.assetPaths[0] = Path(clothes->skeleton);
        body.assetPaths[1] = Skin(*clothes, 0);
        body.assetPaths[2] = Skin(*clothes, 1);
        body.assetPaths[4] = Path(clothes->skinnedAttachment);
    }
    if (const Row* row = find(hair, "cannot find appearance data for hair {0}, shape {1}, class {2}")) {
        // Hair rows carry their skin at index 2, and it goes to slot 3 here.
        body.assetPaths[3] = Skin(*row, 2);
    }
    return body;
}

namespace {

using Strategy = AppearanceRoleStrategy;

// What he wears and carries. The body may be told of by its socket, which an attachment can take.
void AddAttached(const SyncRoleData& role, bool useFHD, bool isHighRes, AppearanceNodes& nodes) {
    const int shape = role.role_shape, job = role.role_class, sex = role.role_sex;
    const auto add = [&](const Row& row) {
        Strategy::AddAttachments(row, nodes, true);
        // The body is looked up afresh for each row, because adding attachments can move the nodes
        // in memory or remove the body. If it is gone, there is nothing to carry a skinned
        // attachment.
        const auto body = std::ranges::find(nodes, Identity::Actor, &AppXXNodeInfo::identity);
        if (body != nodes.end()) Strategy::AddSkinnedAttachment(row, *body);
    };
    const int artifact = role.GetAppearanceArtifacEXId();
    // An artifact's row stands in for that of the clothes as the source of attachments, while the
    // skeleton and skins already chosen for the body remain. There is no return to the clothes if
    // the artifact has no row.
    const Row* clothes =
        artifact != 0
            ? AppearanceArtifactStrategy::GetAppearanceData(artifact, shape, job, isHighRes)
            : Strategy::GetAppearanceData(Strategy::GetBaseId(useFHD, role.GetAppearanceClothesId()), shape,
                                          job, isHighRes, sex, 0);
    if (clothes) add(*clothes);
    const int horcrux = role.GetAppearanceHorcruxesId();
    if (horcrux == 0) return;
    // Added after the clothes, so that the weapon wins a socket that both name. A skinned
    // attachment in its row likewise overwrites slot 4, while an empty one leaves what the clothes
    // put there.
    if (const Row* weapon = Strategy::GetAppearanceData(0, shape, job, isHighRes, sex, horcrux)) {
        add(*weapon);
    } else {
        Fail("weapon not found for id {0}", horcrux);
    }
}

// For things whose looks depend on the wearer: the fashion row leads to an equipment id, which is
// resolved by shape, job and sex. An id of 0 or a missing row adds nothing and is not reported.
void AddWorn(const SyncRoleData& role, int fashionId, bool isHighRes, AppearanceNodes& nodes) {
    const auto* fashion = fashionId != 0 ? Fashion(fashionId) : nullptr;
    const Row* row = fashion ? Strategy::GetAppearanceData(fashion->equipId, role.role_shape, role.role_class,
                                                           isHighRes, role.role_sex, 0)
                             : nullptr;
    if (row) Strategy::AddAttachments(*row, nodes, true);
}

// For things that look the same on everyone: the appearance id comes straight from the fashion
// row. Parts without a socket are accepted here, unlike in AddWorn.
void AddAround(int fashionId, bool isHighRes, AppearanceNodes& nodes) {
    const auto* fashion = fashionId != 0 ? Fashion(fashionId) : nullptr;
    const Row* row = fashion ? Strategy::GetAppearanceConfig(fashion->appearance, isHighRes) : nullptr;
    if (row) Strategy::AddAttachments(*row, nodes, false);
}

void AddMount(int monster, bool isHighRes, AppearanceNodes& nodes) {
    const Row* mount = Strategy::GetTreasureAppearanceData(monster, isHighRes);
    if (!mount) {
        Fail("ride not found for id {0}", monster);
        return;
    }
    // The body now hangs from the mount's own socket in place of its default one. This must be
    // done before the insertion below only in the sense that both need the row; a missing row has
    // already returned and left the body's socket as it was.
    for (AppXXNodeInfo& node : nodes) {
        if (node.identity == Identity::Actor) node.targetSocket = Path(mount->ride.socket);
    }
    nodes.insert(nodes.begin(),
                 {Identity::Ride, "", {Path(mount->ride.skeleton), Path(mount->ride.skin)}, 1});
}

// Takes only the first attachment of the row and gives it a fixed identity, whatever its socket is
// called. It is appended directly, so it does not displace a part that holds the same socket.
void AddTreasure(int treasure, bool isHighRes, AppearanceNodes& nodes) {
    const auto* fashion = Fashion(treasure);
    const Row* row = fashion ? Strategy::GetAppearanceConfig(fashion->appearanceInGame, isHighRes) : nullptr;
    if (!fashion) Fail("秘宝缺少配置，ID={0}", treasure);
    if (fashion && !row) Fail("秘宝外观没有找到 id {0}", fashion->appearanceInGame);
    if (!row || row->attachments.empty()) return;
    const voskAttachmentSocketPair& pair = row->attachments[0];
    nodes.push_back({Identity::Treasure_L, Path(pair.socket), {Path(pair.attachment)}, 1});
}

}  // namespace

AppearanceNodes AppearanceRoleStrategy::GetAppXXNodesInfo(const SyncRoleData& role, bool useFHD,
                                                          bool isHighRes, bool showAttachments) {
    // The body has to be in the list first, since AddAttached looks for it there to fill its
    // skinned slot.
    AppearanceNodes nodes{GetMainNodeInfo(role, useFHD, isHighRes)};
    if (showAttachments) {
        // From here on the later call wins a contested socket, so wings replace a part of the
        // clothes on the same one.
        AddAttached(role, useFHD, isHighRes, nodes);
        AddWorn(role, role.GetAppearanceDevilId(), isHighRes, nodes);
        AddAround(role.GetAppearanceHaloId(), isHighRes, nodes);
        AddAround(role.GetAppearanceInscriptionsId(), isHighRes, nodes);
        AddWorn(role, role.GetAppearanceWingsId(), isHighRes, nodes);
    }
    // Comes after the attachments because it renames the body's socket, which they are compared
    // with, and puts the mount at the front. Mount and treasure are added even when attachments
    // are hidden.
    if (role.mount_monster_id != 0) AddMount(role.mount_monster_id, isHighRes, nodes);
    if (role.treasure_id != 0) AddTreasure(role.treasure_id, isHighRes, nodes);
    return nodes;
}

// --- NPCs

AppearanceAnswer AppearanceNpcStrategy::GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes,
                                                          bool showAttachments, std::string_view fashionId) {
    const auto* npc = game::Row(&VoskStaticDataCenter::npcTable, template_id);
    if (!npc) return std::nullopt;
    // Done before the looks are resolved, so the collider follows the new template even if the
    // answer turns out to be none.
    if (EntityProxy* proxy = entity->EntityProxy()) {
        proxy->UpdateCollider(ColliderType::Capsule, npc->center, npc->height, npc->radius, npc->name);
    }
    const std::string_view id = fashionId.empty() ? std::string_view(npc->appearanceId) : fashionId;
    if (id.empty()) return Fail(" appearance  not found {0} ", template_id);
    const auto* role = dynamic_cast<const Role*>(entity);
    // Anything that is not a role, or is a role without detail data, counts as sex 1 and so gets
    // the first id of a list.
    const int sex = role && role->DetailData() ? role->DetailData()->role_sex : 1;
    const Row* row = GetAppearanceConfig(PartForSex(id, sex), isHighRes);
    if (!row) return std::nullopt;
    AppXXNodeInfo model = Model(*row, 3, isHighRes ? 1 : npc->scale);
    // Three skins make four paths; this empty fifth one is the slot that AddSkinnedAttachment
    // requires.
    model.assetPaths.emplace_back();
    AddSkinnedAttachment(*row, model);
    AppearanceNodes nodes{std::move(model)};
    if (!showAttachments) return nodes;
    AddAttachments(*row, nodes, true);
    if (row->ride.skeleton.empty()) return nodes;
    // With a ride, the body is attached to the ride's socket. This follows AddAttachments, which
    // compared sockets while the body's was still empty. The ride goes to the end of the list,
    // whereas a role's mount goes to the front.
    for (AppXXNodeInfo& node : nodes) {
        if (node.identity == Identity::Actor) node.targetSocket = Path(row->ride.socket);
    }
    nodes.push_back({Identity::Ride, "", {Path(row->ride.skeleton), Path(row->ride.skin)}, 1});
    return nodes;
}

// --- All others

AppearanceAnswer AppearanceCaptureStrategy::GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes,
                                                              bool showAttachments, int fashionId) {
    const auto* capture = game::Row(&VoskStaticDataCenter::captureTable, template_id);
    if (!capture) return Fail("capture not found {0}", template_id);
    std::string_view id = capture->captureAppearance;
    const auto* fashion = fashionId != 0 ? Fashion(fashionId) : nullptr;
    // A fashion replaces the default looks only if it names some; an unknown fashion or an empty
    // id falls back to those of the capture row.
    if (fashion && !fashion->appearance.empty()) id = fashion->appearance;
    const Row* row = GetAppearanceConfig(id, isHighRes);
    if (!row) return std::nullopt;
    // The scale from the table applies only to the ordinary model; the high-resolution one is
    // built at scale 1.
    AppearanceNodes nodes{Model(*row, 3, isHighRes ? 1 : capture->captureScale)};
    if (showAttachments) AddAttachments(*row, nodes, true);
    SetBank(entity, *row);
    return nodes;
}

AppearanceAnswer AppearancePetStrategy::GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes,
                                                          bool showAttachments, int fashionId) {
    // The template only has to exist. The looks come wholly from fashionId, and an unknown one
    // gives none without a report.
    if (!Fashion(template_id)) return Fail("Pet.UID not found {0}", template_id);
    const auto* fashion = Fashion(fashionId);
    if (!fashion) return std::nullopt;
    // The two resolutions use different columns as well as different tables, so the id must be
    // chosen by the same flag that is passed to GetAppearanceConfig.
    const std::string_view id = isHighRes ? fashion->appearance : fashion->appearanceInGame;
    if (id.empty()) return std::nullopt;
    const Row* row = GetAppearanceConfig(id, isHighRes);
    if (!row) return Fail("随从没有外观，外观表数据没有配置{0}", id);
    AppearanceNodes nodes{Model(*row, 1)};
    if (showAttachments) AddAttachments(*row, nodes, true);
    SetBank(entity, *row);
    return nodes;
}

AppearanceAnswer AppearanceDoodadStrategy::GetAppXXNodesInfo(Entity* entity, int template_id,
                                                             bool isHighRes) {
    const auto* doodad = game::Row(&VoskStaticDataCenter::doodadTable, template_id);
    if (!doodad) return Fail("doodad not found {0}", template_id);
    // As with NPCs, the collider is set before the looks are known, but as a box. The scale below
    // applies at both resolutions.
    if (EntityProxy* proxy = entity->EntityProxy()) {
        proxy->UpdateCollider(ColliderType::Box, doodad->center, doodad->height, doodad->radius,
                              doodad->name);
    }
    const Row* row = GetAppearanceConfig(doodad->appearanceId, isHighRes);
    if (!row) return std::nullopt;
    return AppearanceNodes{Model(*row, 1, doodad->scale)};
}

AppearanceAnswer AppearanceMountStrategy::GetAppXXNodesInfo(Entity* entity, int template_id, bool isHighRes) {
    const auto* fashion = Fashion(template_id);
    if (!fashion) return Fail("mount.UID not found {0}", template_id);
    const Row* row = GetAppearanceConfig(fashion->appearance, isHighRes);
    if (!row) return std::nullopt;
    SetBank(entity, *row);
    // A mount on its own is the main model, so its ride assets are given the Actor identity.
    // AddMount uses the same two assets under Ride, beneath a body.
    return AppearanceNodes{{Identity::Actor, "", {Path(row->ride.skeleton), Path(row->ride.skin)}, 1}};
}

AppearanceAnswer AppearanceTreasureStrategy::GetAppXXNodesInfo(Entity* entity, int template_id,
                                                               bool isHighRes) {
    const auto* fashion = Fashion(template_id);
    if (!fashion) return Fail("treasure not found {0}", template_id);
    const Row* row = GetAppearanceConfig(fashion->appearance, isHighRes);
    // The first attachment is the whole model here, so a row without one has nothing to show. The
    // socket is left empty because no body carries it.
    if (!row || row->attachments.empty()) return std::nullopt;
    SetBank(entity, *row);
    return AppearanceNodes{{Identity::Treasure_L, "", {Path(row->attachments[0].attachment)}, 1}};
}

// Goes from the fashion row to its equipment id and then by shape and job. The id found is used
// whole, with no choice by sex.
const Row* AppearanceArtifactStrategy::GetAppearanceData(int itemId, int shape, int job, bool isHighRes) {
    const auto* fashion = Fashion(itemId);
    return fashion ? GetAppearanceConfig(WornAs(fashion->equipId, shape, job), isHighRes) : nullptr;
}

AppearanceAnswer AppearanceArtifactStrategy::GetAppXXNodesInfo(Entity* entity, int template_id,
                                                               int template_lv, bool isHighRes,
                                                               bool inDress) {
    const auto* fashion = Fashion(template_id);
    if (!fashion) return Fail("artifactStaticData .ID not found {0}", template_id);
    // Level 1 and below use the appearance column, and level 2 and above use appearanceInGame.
    const std::string_view id = template_lv > 1 ? fashion->appearanceInGame : fashion->appearance;
    if (id.empty()) return Fail("神器外观未获得 ！！！");
    const Row* row = GetAppearanceConfig(id, isHighRes);
    if (!row) return std::nullopt;
    AppearanceNodes nodes;
    // inDress is inverted: in that mode parts without a socket are kept, and otherwise they are
    // dropped.
    AddAttachments(*row, nodes, !inDress);
    SetBank(entity, *row);
    return nodes;
}

const Row* AppearanceWingsStrategy::GetAppearanceData(int equipId, int shape, int job, bool isHighRes,
                                                      int fashionId) {
    // The equipment must have looks on record even when the fashion row ends up supplying the id.
    if (!FindEquipLooks(game::Data(), equipId)) return nullptr;
    // Job 0 takes the looks straight from the fashion row, for any shape. Other jobs, or a fashion
    // that is not found, go through the equipment's list.
    const auto* fashion = job == 0 ? Fashion(fashionId) : nullptr;
    const std::string_view id = fashion ? std::string_view(fashion->appearance) : WornAs(equipId, shape, job);
    return GetAppearanceConfig(id, isHighRes);
}

AppearanceAnswer AppearanceWingsStrategy::GetAppXXNodesInfo(const SyncWingsData& data, bool isHighRes) {
    const auto* fashion = Fashion(data.wings_template_id);
    if (!fashion) return Fail("fashionStaticData .ID not found {0}", data.wings_template_id);
    AppearanceNodes nodes;
    const Row* row =
        GetAppearanceData(fashion->equipId, data.shape, data.job, isHighRes, data.wings_template_id);
    // A missing row still answers with an empty list, which is not the same as none: it describes
    // a model without parts.
    if (row) AddAttachments(*row, nodes, false);
    return nodes;
}

AppearanceAnswer AppearanceShenqiStrategy::GetAppXXNodesInfo(const SyncShenqiData& data, bool isHighRes) {
    const auto& table = FieldTableWrapperCenter::Instance()->shenqiTable;
    if (!table) return std::nullopt;
    const auto shenqi = table->FindRow(data.shenqi_template_id);
    // Held as a string so that the view passed on below has text that outlives this statement. Any
    // state other than 0 selects the first id.
    const std::string id = data.shenqi_state != 0 ? shenqi.AppearanceId() : shenqi.NoEffAppearanceId();
    const Row* row = GetAppearanceConfig(id, isHighRes);
    if (!row) return std::nullopt;
    AppearanceNodes nodes;
    AddAttachments(*row, nodes, false);
    return nodes;
}
