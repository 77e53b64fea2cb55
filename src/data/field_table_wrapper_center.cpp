/*
 * Looks up four tables by name in the column database and wraps each one; a second call replaces
 * the wrappers and destroys the earlier ones.
 */
#include "data/field_table_wrapper_center.h"

void FieldTableWrapperCenter::Init(const TarnGame::FieldBasedDBData& db) {
    using namespace TarnGame;
    placeTable = std::make_unique<PlaceTableWrapper>(db.FindFieldTable("place"));
    uiSoundEventTable = std::make_unique<UiSoundEventTableWrapper>(db.FindFieldTable("uiSoundEvent"));
    shenqiTable = std::make_unique<ShenqiTableWrapper>(db.FindFieldTable("shenqi"));
    performTimelineTable =
        std::make_unique<PerformTimelineTableWrapper>(db.FindFieldTable("performTimeline"));
}
