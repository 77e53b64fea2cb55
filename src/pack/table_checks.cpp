#include "pack/table_checks.h"

#include "combat/skills/skill_manager.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "data/tables/quest.h"
#include "data/tables/spawn.h"
#include "data/tables/spell.h"
#include "engine/base/format.h"

namespace {

class RowChecks {
  public:
    explicit RowChecks(const StaticDataAsset& data) { center_.TakeTables(data); }

    std::vector<std::string> Run() {
        for (const auto& spawn : center_.spawnTable->datalist) Check(spawn);
        for (const auto& quest : center_.questTable->datalist) Check(quest);
        for (const auto& spell : center_.spellTable->datalist) Check(spell);
        return std::move(faults_);
    }

  private:
    void Check(const VoskStaticDataSpawnEle& spawn) {
        row_ = engine::Format("spawnTable.csv: row {0}: ObjectId", spawn.Id);
        if (spawn.ObjectType == COMMON_DEF::OBJECT_TYPE::otNpc) Need("npcTable", spawn.ObjectId);
        if (spawn.ObjectType == COMMON_DEF::OBJECT_TYPE::otDoodad) Need("doodadTable", spawn.ObjectId);
    }

    void Check(const VoskStaticDataQuestEle& quest) {
        const auto at = [&](std::string_view column) {
            row_ = engine::Format("questTable.csv: row {0}: {1}", quest.Id, column);
        };
        at("StartObjectID");
        if (quest.QuestAcceptType == "qatNpc") Need("npcTable", quest.StartObjectID);
        at("FinishObjectID");
        if (quest.QuestCompleteType == "qctNpc") Need("npcTable", quest.FinishObjectID);
        at("QuestName");
        Need("locazationTable", quest.QuestName);
        at("QuestDesID");
        Need("locazationTable", quest.QuestDesID);
        at("QuestToDo.DescriptionID");
        for (const auto& step : quest.QuestToDo) Need("locazationTable", step.DescriptionID);
    }

    // The game finds a spell by this key alone.
    void Check(const VoskStaticDataSpellEle& spell) {
        const int key = SkillManager::GetSpellKey(spell.spellID, spell.spellLevel, spell.spellRune);
        if (spell.Id == key) return;
        faults_.push_back(
            engine::Format("spellTable.csv: row {0}: Id: it must be {1}, which is spellID + 65536 * "
                           "spellLevel + 16777216 * spellRune",
                           spell.Id, key));
    }

    void Need(std::string_view table, int32_t id) { Need(table, id, std::to_string(id), id == 0); }
    void Need(std::string_view table, engine::PoolText id) {
        Need(table, id.View(), id.View(), id.View().empty());
    }
    template <class Id>
    void Need(std::string_view table, Id id, std::string_view text, bool isEmpty) {
        const engine::FieldInfo* field = center_.Type().FindField(table);
        auto* rows = engine::As<voskStaticDataTableBase>(field->type->getObject(field->In(&center_)));
        if (isEmpty || rows->FindRow(id)) return;
        faults_.push_back(engine::Format("{0}: {1} is no row of {2}", row_, text, table));
    }

    VoskStaticDataCenter center_;
    std::string row_;  // in which table, row and column the next ids stand
    std::vector<std::string> faults_;
};

}  // namespace

std::vector<std::string> FindRowFaults(const StaticDataAsset& data) {
    return RowChecks(data).Run();
}
