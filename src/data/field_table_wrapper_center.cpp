#include "data/field_table_wrapper_center.h"

namespace TarnGame {

std::string UiSoundEventRowWrapper::ID() const {
    return owner->IDField.Text(index);
}
std::string UiSoundEventRowWrapper::WwiseEvent() const {
    return owner->WwiseEventField.Text(index);
}

int ShenqiRowWrapper::ID() const {
    return owner->IDField.Int(index);
}
int ShenqiRowWrapper::ActivateItemID() const {
    return owner->ActivateItemIDField.Int(index);
}
int ShenqiRowWrapper::ActivateItemCount() const {
    return owner->ActivateItemCountField.Int(index);
}
int ShenqiRowWrapper::StrengthenItemID() const {
    return owner->StrengthenItemIDField.Int(index);
}
int ShenqiRowWrapper::StrengthenItemCount() const {
    return owner->StrengthenItemCountField.Int(index);
}
int ShenqiRowWrapper::StrengthenMoneyID() const {
    return owner->StrengthenMoneyIDField.Int(index);
}
int ShenqiRowWrapper::StrengthenMoneyCount() const {
    return owner->StrengthenMoneyCountField.Int(index);
}
int ShenqiRowWrapper::StrengthenExp() const {
    return owner->StrengthenExpField.Int(index);
}
int ShenqiRowWrapper::MaxLevel() const {
    return owner->MaxLevelField.Int(index);
}
int ShenqiRowWrapper::QuestCount() const {
    return owner->QuestCountField.Int(index);
}
int ShenqiRowWrapper::NextID() const {
    return owner->NextIDField.Int(index);
}
std::string ShenqiRowWrapper::Name() const {
    return owner->NameField.Text(index);
}
std::string ShenqiRowWrapper::Type() const {
    return owner->TypeField.Text(index);
}
std::string ShenqiRowWrapper::AppearanceId() const {
    return owner->AppearanceIdField.Text(index);
}
std::string ShenqiRowWrapper::NoEffAppearanceId() const {
    return owner->NoEffAppearanceIdField.Text(index);
}
std::string ShenqiRowWrapper::NamePicPath() const {
    return owner->NamePicPathField.Text(index);
}
Field::AssetPtr ShenqiRowWrapper::spawnAction() const {
    return owner->spawnActionField.Object(index);
}

int PerformTimelineRowWrapper::Name() const {
    return owner->NameField.Int(index);
}
std::string PerformTimelineRowWrapper::ID() const {
    return owner->IDField.Text(index);
}
Field::AssetPtr PerformTimelineRowWrapper::TimelinePath() const {
    return owner->TimelinePathField.Object(index);
}

int PlaceRowWrapper::ID() const {
    return owner->IDField.Int(index);
}
int PlaceRowWrapper::SceneID() const {
    return owner->SceneIDField.Int(index);
}
int PlaceRowWrapper::CenterX() const {
    return owner->CenterXField.Int(index);
}
int PlaceRowWrapper::CenterY() const {
    return owner->CenterYField.Int(index);
}
int PlaceRowWrapper::ClientDistance() const {
    return owner->ClientDistanceField.Int(index);
}

std::optional<std::vector<PlaceRowWrapper>> PlaceTableWrapper::FindGroupSceneID(int k) const {
    const Field::Rows* rows = SceneIDField.worker ? SceneIDField.worker->GetGroupedIndex(k) : nullptr;
    if (!rows) return std::nullopt;
    std::vector<PlaceRowWrapper> places;
    for (const int32_t row : *rows) places.push_back(CreateRow(row));
    return places;
}

}  // namespace TarnGame

void FieldTableWrapperCenter::Init(const TarnGame::FieldBasedDBData& db) {
    using namespace TarnGame;
    placeTable = std::make_unique<PlaceTableWrapper>(db.FindFieldTable("place"));
    uiSoundEventTable = std::make_unique<UiSoundEventTableWrapper>(db.FindFieldTable("uiSoundEvent"));
    shenqiTable = std::make_unique<ShenqiTableWrapper>(db.FindFieldTable("shenqi"));
    performTimelineTable =
        std::make_unique<PerformTimelineTableWrapper>(db.FindFieldTable("performTimeline"));
}
