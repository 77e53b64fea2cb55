#pragma once
// An item that lies on the ground.

#include <optional>

#include "data/item_type.h"
#include "engine/base/maths.h"
#include "entity/model/entity.h"
#include "entity/records/appear_data.h"

class DropItemProxy;

class DropItem : public Entity {
  public:
    void SetData(const DropItemData& data);  // also finds where it falls from and what it is
    ::DropItemData* DropItemData() { return dropItemData ? &*dropItemData : nullptr; }
    void SetDropItemData(const ::DropItemData& data);
    DropItemProxy* Proxy() const;
    void SetProxy(DropItemProxy* value);  // links both ways
    ITEM_TYPE ItemType() const { return itemType; }
    std::string DropModelId() const;  // the key of its drop model
    std::string Color() const;        // a name of _Color_Type
    int Star() const;
    std::string ServerType() const;  // empty for money
    int ClientType() const;          // -1 for money
    bool IsMooneye() const;          // the item with a drop model of its own
    bool IsOwner() const;            // may the player pick it up?
    void UpdateOwnerId(int id);
    const VoskStaticData* ItemData() const { return itemData; }  // an item's, equipment's or money's row
    engine::Vec3 StartPos() const { return startPos; }

    void OnResetImp() override;
    ::EntityProxy* EntityProxy() override;

  private:
    std::optional<::DropItemData> dropItemData;
    const VoskStaticData* itemData = nullptr;
    ITEM_TYPE itemType{};  // INVALID
    engine::Vec3 startPos{0};
    engine::Ref<DropItemProxy> proxy;
};
