/*
 * Turns the server's record of a drop into what it shows: where it falls from, its model and
 * colour, and whether the player may take it. SetData stores the record, the start position and
 * the table row, and the getters only read them. The class of the row depends on itemType, so both
 * must be set together.
 */
#include "entity/model/drop_item.h"

#include "data/tables/item.h"
#include "entity/manager/entity_manager.h"
#include "entity/model/main_role.h"
#include "entity/proxies/actor_proxy.h"
#include "entity/proxies/drop_item_proxy.h"
#include "world/game.h"
#include "world/level_manager.h"

namespace {

constexpr int mooneye = 11655300;

// Money has a row of another class, for which this cast would be wrong; callers get null for it
// and fall back to their defaults.
const voskStaticDataItem* ItemRow(ITEM_TYPE type, const VoskStaticData* row) {
    const bool isItem = row && type != ITEM_TYPE::INVALID && type != ITEM_TYPE::MONEY;
    return isItem ? static_cast<const voskStaticDataItem*>(row) : nullptr;
}

}  // namespace

void DropItem::OnResetImp() {
    Entity::OnResetImp();
    dropItemData.reset();
    itemData = nullptr;
    itemType = ITEM_TYPE::INVALID;
    startPos = engine::zero3;
    proxy = nullptr;
}

void DropItem::SetDropItemData(const ::DropItemData& data) {
    dropItemData = data;
    UID = data.dropId;
}

void DropItem::SetData(const ::DropItemData& data) {
    SetDropItemData(data);
    const Actor* source = data.srcId ? EntityManager::Instance()->FindActor(data.srcId) : nullptr;
    // The item falls from its source if that has a proxy now. Otherwise, or with a srcId of 0, it
    // starts at the walkable point nearest to the record's coordinates.
    if (source && source->Proxy()) {
        startPos = source->Proxy()->GetTransform()->Position();
    } else {
        const LevelManager* level = LevelManager::Instance();
        startPos =
            level->FindNearestWalkablePointInCurrentScene(level->InterpreterFrom(data.x, data.y, true));
    }
    itemType = GetItemTypeWithId(data.itemId);
    const VoskStaticDataCenter* tables = game::Data();
    itemData =
        tables && itemType != ITEM_TYPE::INVALID ? FinItemByType(*tables, itemType, data.itemId) : nullptr;
}

DropItemProxy* DropItem::Proxy() const {
    return proxy.Get();
}

void DropItem::SetProxy(DropItemProxy* value) {
    proxy = value;
    if (value) value->SetDropItem(this);
}

EntityProxy* DropItem::EntityProxy() {
    return proxy.Get();
}

std::string DropItem::DropModelId() const {
    if (!itemData || itemType == ITEM_TYPE::INVALID) return "Default";
    // Money must be handled before the last line, which uses ItemRow's result without a test.
    if (itemType == ITEM_TYPE::MONEY) {
        return std::string(static_cast<const VoskStaticDataMoneyEle*>(itemData)->macroName);
    }
    if (IsMooneye()) return "mtMooneye";
    return std::string(ItemRow(itemType, itemData)->Color);
}

bool DropItem::IsMooneye() const {
    return dropItemData && dropItemData->itemId == mooneye;
}

std::string DropItem::Color() const {
    const voskStaticDataItem* row = ItemRow(itemType, itemData);
    return row ? std::string(row->Color) : "ictWhite";
}

std::string DropItem::ServerType() const {
    const voskStaticDataItem* row = ItemRow(itemType, itemData);
    return row ? std::string(row->Type) : std::string();
}

int DropItem::ClientType() const {
    const voskStaticDataItem* row = ItemRow(itemType, itemData);
    return row ? row->TypeClient : -1;
}

int DropItem::Star() const {
    // Only equipment rows have the class that is cast to here.
    if (itemType != ITEM_TYPE::EQUIP || !itemData) return 0;
    return static_cast<const VoskStaticDataEquip*>(itemData)->Star;
}

bool DropItem::IsOwner() const {
    const MainRole* player = game::PlayerRole();
    if (!dropItemData || !player) return false;
    // Owner 0 means that everybody may take it. The sign is tested before the cast, since -1 would
    // become 4294967295 as an unsigned number.
    return dropItemData->ownerId == 0 ||
           (dropItemData->ownerId > 0 && static_cast<uint32_t>(dropItemData->ownerId) == player->UID);
}

void DropItem::UpdateOwnerId(int id) {
    if (dropItemData) dropItemData->ownerId = id;
}
