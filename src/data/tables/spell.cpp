/*
 * Sorts the spells into one list for each class and tells which assets a spell needs loaded.
 * BuildGroups fills the lists in table order; OnInit then orders them by level and makes them
 * findable by class.
 */
#include "data/tables/spell.h"

#include "core/log.h"

void ClassSpellsData::Sort() {
    // The sort is stable, so spells of equal level keep their table order. Only the row pointers
    // move: spellIds stays in table order, and one index may mean different spells in the two
    // lists.
    std::stable_sort(spellStaticDataList.begin(), spellStaticDataList.end(),
                     [](const auto* a, const auto* b) { return a->requireLevel < b->requireLevel; });
}

void VoskStaticDataSpell::Describe(engine::TypeBuilder<VoskStaticDataSpell>& type) {
    VoskStaticDataTable::Describe(type);
    type.Fields<&VoskStaticDataSpell::classSpellsDataList>(engine::fieldReadOnly);
}

void VoskStaticDataSpell::OnInit() {
    voskStaticIDDataTable::OnInit();
    // Rows without groups mean that BuildGroups left nothing, and the map stays unbuilt. An empty
    // table passes.
    if (classSpellsDataList.empty() && !datalist.empty()) {
        LogMgr::LogError("Spell Table 初始化失败，导表没成功");
        return;
    }
    for (ClassSpellsData& spells : classSpellsDataList) spells.Sort();
    classSpellsDataMap.BuildKeepingFirst(classSpellsDataList, &ClassSpellsData::classId, name);
}

void VoskStaticDataSpell::BuildGroups(const VoskStaticDataCenter&) {
    CollectGroups(
        classSpellsDataList, &ClassSpellsData::classId, datalist,
        [](const auto& row) { return static_cast<int32_t>(row.requireClass); },
        [](auto& spells, const auto& row) {
            // Points into datalist, whose rows must not move afterwards.
            spells.spellStaticDataList.push_back(&row);
            spells.spellIds.push_back(row.Id);
        });
}

AssetPaths VoskStaticDataSpellEle::GetPreloads() const {
    AssetPaths paths;
    for (const engine::Object* asset : {timeline.GetObject(), hitEffect.GetObject()}) {
        AssetReporter::Parents parents;
        // The cast gives null for an unset asset as well as for one that reports nothing, so both
        // are skipped.
        if (auto* reporter = dynamic_cast<const AssetReporter*>(asset)) {
            reporter->ReportPreloads(paths, parents);
        }
    }
    return paths;
}
