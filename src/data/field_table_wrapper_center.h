#pragma once
// The tables of the column database that the client itself reads, with a name for each column
// (rawdb/wrappers.schema):
//     FieldTableWrapperCenter::Instance()->placeTable->FindRow(quest).SceneID()
// A missing table, column or row reads as 0, an empty text or nothing.

#include <memory>

#include "core/singleton.h"
#include "data/rawdb/table_wrappers.h"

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
