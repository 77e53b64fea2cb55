#pragma once
// The tables of the column database that the client itself reads, with a name for each column:
//     FieldTableWrapperCenter::Instance()->placeTable->FindRow(quest).SceneID()
// A missing table, column or row reads as 0, an empty text or nothing.

#include <memory>
#include <optional>
#include <vector>

#include "core/singleton.h"
#include "data/rawdb/field_based_db.h"

namespace TarnGame {

class FieldWrapper {
  public:
    FieldWrapper(const FieldBasedTable* table, std::string_view name)
        : worker(table ? table->FindField(name) : nullptr) {}
    int Int(int index) const { return worker ? worker->GetIntValue(index) : 0; }
    std::string Text(int index) const { return worker ? worker->GetStringValue(index) : std::string(); }
    Field::AssetPtr Object(int index) const { return worker ? worker->GetObjectValue(index) : nullptr; }

    const Field* worker;
};

// Row is a small value made of the table's wrapper and the row's place, which is -1 for a row that isn't
// there.
template <class Table, class Row>
class TableWrapper {
  public:
    explicit TableWrapper(const FieldBasedTable* t) : target(t) {}
    Row CreateRow(int index) const { return {static_cast<const Table*>(this), index}; }
    template <class Key>
    Row FindRow(const Key& key) const {
        return CreateRow(target ? target->FindIndexByKey(key) : -1);
    }

    engine::Ref<const FieldBasedTable> target;
};

struct UiSoundEventTableWrapper;
struct UiSoundEventRowWrapper {
    std::string ID() const;
    std::string WwiseEvent() const;
    const UiSoundEventTableWrapper* owner;
    int index;
};
struct UiSoundEventTableWrapper : TableWrapper<UiSoundEventTableWrapper, UiSoundEventRowWrapper> {
    explicit UiSoundEventTableWrapper(const FieldBasedTable* t) : TableWrapper(t) {}
    FieldWrapper IDField{target.Get(), "ID"};
    FieldWrapper WwiseEventField{target.Get(), "WwiseEvent"};
};

// Artifacts
struct ShenqiTableWrapper;
struct ShenqiRowWrapper {
    int ID() const;
    int ActivateItemID() const;
    int ActivateItemCount() const;
    int StrengthenItemID() const;
    int StrengthenItemCount() const;
    int StrengthenMoneyID() const;
    int StrengthenMoneyCount() const;
    int StrengthenExp() const;
    int MaxLevel() const;
    int QuestCount() const;
    int NextID() const;
    std::string Name() const;
    std::string Type() const;
    std::string AppearanceId() const;
    std::string NoEffAppearanceId() const;
    std::string NamePicPath() const;
    Field::AssetPtr spawnAction() const;
    const ShenqiTableWrapper* owner;
    int index;
};
struct ShenqiTableWrapper : TableWrapper<ShenqiTableWrapper, ShenqiRowWrapper> {
    explicit ShenqiTableWrapper(const FieldBasedTable* t) : TableWrapper(t) {}
    FieldWrapper IDField{target.Get(), "ID"};
    FieldWrapper ActivateItemIDField{target.Get(), "ActivateItemID"};
    FieldWrapper ActivateItemCountField{target.Get(), "ActivateItemCount"};
    FieldWrapper StrengthenItemIDField{target.Get(), "StrengthenItemID"};
    FieldWrapper StrengthenItemCountField{target.Get(), "StrengthenItemCount"};
    FieldWrapper StrengthenMoneyIDField{target.Get(), "StrengthenMoneyID"};
    FieldWrapper StrengthenMoneyCountField{target.Get(), "StrengthenMoneyCount"};
    FieldWrapper StrengthenExpField{target.Get(), "StrengthenExp"};
    FieldWrapper MaxLevelField{target.Get(), "MaxLevel"};
    FieldWrapper QuestCountField{target.Get(), "QuestCount"};
    FieldWrapper NextIDField{target.Get(), "NextID"};
    FieldWrapper NameField{target.Get(), "Name"};
    FieldWrapper TypeField{target.Get(), "Type"};
    FieldWrapper AppearanceIdField{target.Get(), "AppearanceId"};
    FieldWrapper NoEffAppearanceIdField{target.Get(), "NoEffAppearanceId"};
    FieldWrapper NamePicPathField{target.Get(), "NamePicPath"};
    FieldWrapper spawnActionField{target.Get(), "spawnAction"};
};

struct PerformTimelineTableWrapper;
struct PerformTimelineRowWrapper {
    int Name() const;
    std::string ID() const;
    Field::AssetPtr TimelinePath() const;
    const PerformTimelineTableWrapper* owner;
    int index;
};
struct PerformTimelineTableWrapper : TableWrapper<PerformTimelineTableWrapper, PerformTimelineRowWrapper> {
    explicit PerformTimelineTableWrapper(const FieldBasedTable* t) : TableWrapper(t) {}
    FieldWrapper NameField{target.Get(), "Name"};
    FieldWrapper IDField{target.Get(), "ID"};
    FieldWrapper TimelinePathField{target.Get(), "TimelinePath"};
};

// Where quests take place
struct PlaceTableWrapper;
struct PlaceRowWrapper {
    int ID() const;
    int SceneID() const;
    int CenterX() const;
    int CenterY() const;
    int ClientDistance() const;
    const PlaceTableWrapper* owner;
    int index;
};
struct PlaceTableWrapper : TableWrapper<PlaceTableWrapper, PlaceRowWrapper> {
    explicit PlaceTableWrapper(const FieldBasedTable* t) : TableWrapper(t) {}
    std::optional<std::vector<PlaceRowWrapper>> FindGroupSceneID(int k) const;  // none when no row has it
    FieldWrapper IDField{target.Get(), "ID"};
    FieldWrapper SceneIDField{target.Get(), "SceneID"};
    FieldWrapper CenterXField{target.Get(), "CenterX"};
    FieldWrapper CenterYField{target.Get(), "CenterY"};
    FieldWrapper ClientDistanceField{target.Get(), "ClientDistance"};
};

}  // namespace TarnGame

class FieldTableWrapperCenter : public VoskSingleton<FieldTableWrapperCenter> {
    TARN_TYPE(FieldTableWrapperCenter, VoskSingleton, "FieldTableWrapperCenter")
  public:
    void Init(const TarnGame::FieldBasedDBData& db);

    // None until the column database has been loaded.
    std::unique_ptr<TarnGame::PlaceTableWrapper> placeTable;
    std::unique_ptr<TarnGame::UiSoundEventTableWrapper> uiSoundEventTable;
    std::unique_ptr<TarnGame::ShenqiTableWrapper> shenqiTable;
    std::unique_ptr<TarnGame::PerformTimelineTableWrapper> performTimelineTable;
};
