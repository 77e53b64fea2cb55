#pragma once
// The holder of all design tables and of a few configuration objects, a component of the static data asset.
// The manager makes the map and the UI table ready at start-up, and all others with the first scene. Whoever
// needs a table earlier just searches in it: the first search makes it ready.

#include "data/schema/centre.h"
#include "engine/scene/component.h"

class StaticDataAsset;

class VoskStaticDataCenter : public engine::Component, public StaticDataFields {
    TARN_TYPE(VoskStaticDataCenter, engine::Component, "VoskStaticDataCenter")
  public:
    static void Describe(engine::TypeBuilder<VoskStaticDataCenter>& type);

    // The tables as they are stored. Loading the centre hands them out to its fields.
    std::shared_ptr<StaticDataAsset> tables;
    void FieldsLoaded() override;
    void TakeTables(const StaticDataAsset& data);

    engine::Routine InitPriorTables();
    // Throws, before anything is made ready, when a required table is missing, and later at a table whose ids
    // repeat.
    void InitAllTables();

    // Diagnostics, of use after InitAllTables.
    bool Check() const;
    AssetPaths ReportAllAssetPaths() const;
    const std::optional<StaticDataTables>& AllData() const { return allDatas; }
};
