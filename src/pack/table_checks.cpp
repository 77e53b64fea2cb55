/*
 * Goes through the rows of the static tables and gathers two kinds of findings. References to
 * other rows are checked at once and become faults; paths of assets and sound banks are only
 * collected in found_.assets, with the row and column that want them. Run picks a Check by the
 * type of the row. At notes the place in place_, which Fail puts before its text, so At has to be
 * called before Need, NeedThing, NeedSize or Fail.
 */
#include "pack/table_checks.h"

#include "combat/skills/skill_manager.h"
#include "core/game_const.h"
#include "data/item_type.h"
#include "data/schema/characters.h"
#include "data/schema/item_rules.h"
#include "data/schema/maps.h"
#include "data/schema/npcs.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "data/tables/appearance.h"
#include "data/tables/fashion.h"
#include "data/tables/item.h"
#include "data/tables/quest.h"
#include "data/tables/spawn.h"
#include "data/tables/spell.h"
#include "engine/base/format.h"
#include "engine/base/text.h"

namespace {

class RowChecks {
  public:
    explicit RowChecks(const StaticDataAsset& data) { center_.TakeTables(data); }

    RowFindings Run() {
        for (const auto& map : center_.mapTable->datalist) Check(map);
        for (const auto& spawn : center_.spawnTable->datalist) Check(spawn);
        for (const auto& quest : center_.questTable->datalist) Check(quest);
        for (const auto& spell : center_.spellTable->datalist) Check(spell);
        for (const auto& role : center_.classTable->datalist) Check(role);
        for (const auto& item : center_.itemTable->datalist) Check(item);
        for (const auto& npc : center_.npcTable->datalist)
            NeedBank("npcTable", npc.Id, "BankName", npc.BankName);
        for (const auto& look : center_.appearanceTable->datalist)
            NeedBank("appearanceTable", look.Id, "bankName", look.bankName);
        for (const auto& fashion : center_.fashionTable->datalist) Check(fashion);
        // Moves the findings out, so one object serves for one run.
        return std::move(found_);
    }

  private:
    void Check(const VoskStaticDataMapEle& map) {
        const auto need = [&](std::string_view column, engine::PoolText path, std::string_view ending = "") {
            if (!path.empty()) NeedAsset("mapTable", map.Id, column, path.Str().append(ending));
        };
        // The column holds only the beginning of the path. Example: "maps/town/" with isGame
        // becomes "maps/town/export.scene", and "maps/town" without it "maps/town.scene". The
        // other columns hold whole paths and get no ending.
        need("path", map.path, map.isGame ? "export.scene" : ".scene");
        need("mapImage", map.mapImage);
        need("dungeonBG", map.dungeonBG);
        need("DungeonIconPath", map.DungeonIconPath);
        need("miniMap", map.miniMap);
        for (const engine::PoolText bank : map.dependedBankList)
            NeedBank("mapTable", map.Id, "dependedBankList", bank);
        At("mapTable", map.Id, "landMark");
        // Example: "12;30" asks for rows 12 and 30. A part without a number becomes 0, which Need
        // takes for no reference.
        for (const std::string_view mark : engine::Split(map.landMark.View(), ';'))
            Need("landMarkTable", engine::ParseNumber<int>(mark).value_or(0));
    }

    void Check(const VoskStaticDataSpawnEle& spawn) {
        At("spawnTable", spawn.Id, "ObjectId");
        if (spawn.ObjectType == COMMON_DEF::OBJECT_TYPE::otNpc) {
            Need("npcTable", spawn.ObjectId);
            // The row may be missing here. Need has reported that already, so NeedSize stays
            // silent about it.
            NeedSize(center_.npcTable->findItemWithId(spawn.ObjectId));
        } else if (spawn.ObjectType == COMMON_DEF::OBJECT_TYPE::otDoodad) {
            Need("doodadTable", spawn.ObjectId);
            NeedSize(center_.doodadTable->findItemWithId(spawn.ObjectId));
        }
    }

    // Windows show models by a size of their own.
    template <class Row>
    void NeedSize(const Row* row) {
        if (!row || row->appearanceId.empty() || row->scale != 0) return;
        Fail(engine::Format("nobody sees {0}, whose scale is 0; 1 is the size of its model", row->Id));
    }

    void Check(const VoskStaticDataQuestEle& quest) {
        const auto at = [&](std::string_view column) { At("questTable", quest.Id, column); };
        at("StartObjectID");
        if (quest.QuestAcceptType == "qatNpc") Need("npcTable", quest.StartObjectID);
        at("FinishObjectID");
        if (quest.QuestCompleteType == "qctNpc") Need("npcTable", quest.FinishObjectID);
        at("QuestToDo.Param1");
        // The type of a step decides which table Param1 points into; steps of other types aren't
        // looked at. The place is noted once for the loop, so a fault names the quest but not the
        // step.
        for (const auto& step : quest.QuestToDo) {
            if (step.QuestType == "qttOperateDoodad") Need("doodadTable", step.Param1);
            if (step.QuestType == "qttKillNpc" || step.QuestType == "qttInteractNpc")
                Need("npcTable", step.Param1);
        }
        at("QuestToDo.Position");  // the level, x and y, perhaps of several places
        // Only the first part is a row of mapTable: "12;340;25" asks for map 12.
        for (const auto& step : quest.QuestToDo)
            Need("mapTable",
                 engine::ParseNumber<int>(engine::Split(step.Position.View(), ';')[0]).value_or(0));
        at("QuestAward.Param1");
        for (const auto& award : quest.QuestAward) {
            if (award.RewardType == "qrtMoney") Need("moneyTable", award.Param1);
            if (award.RewardType == "qrtItem") NeedThing(award.Param1);
        }
    }

    // The game finds a spell by this key alone.
    void Check(const VoskStaticDataSpellEle& spell) {
        // Example: spellID 101 at level 2 with rune 1 needs the Id 101 + 131072 + 16777216 =
        // 16908389.
        const int key = SkillManager::GetSpellKey(spell.spellID, spell.spellLevel, spell.spellRune);
        if (spell.Id == key) return;
        At("spellTable", spell.Id, "Id");
        Fail(engine::Format("it must be {0}, which is spellID + 65536 * spellLevel + 16777216 * spellRune",
                            key));
    }

    void Check(const VoskStaticDataClassEle& role) {
        for (const int id : role.defaultAttackIds) CheckSkill(role, "defaultAttackIds", id);
        for (const int id : role.defaultSpellIds) CheckSkill(role, "defaultSpellIds", id);
    }

    void CheckSkill(const VoskStaticDataClassEle& role, std::string_view column, int id) {
        constexpr int firstLevel = 1;
        // Classes name a spellID, not a row, so the key is built for level 1 without a rune: 101
        // becomes 65536 + 101 = 65637. The later checks read that row alone, and their faults are
        // placed in spellTable, where they have to be mended.
        const auto* spell = center_.spellTable->findItemWithId(SkillManager::GetSpellKey(id, firstLevel, 0));
        if (!spell) {
            At("classTable", role.Id, column);
            return Fail(engine::Format("{0} is no spellID of spellTable", id));
        }
        At("spellTable", spell->Id, "lockType");
        if (spell->lockType == LockType::spltInvalid) Fail("without it players can't cast the spell");
        At("spellTable", spell->Id, "requireClass");
        if (static_cast<int>(spell->requireClass) != role.Id) {
            Fail(engine::Format("it must be the one of class {0}, which has the spell", role.Id));
        }
    }

    void Check(const voskStaticDataItem& item) {
        At("itemTable", item.Id, "Id");
        // The type follows from the Id alone, so a row whose Id lies in the range of another type
        // would not be found in this table.
        if (GetItemTypeWithId(item.Id) != ITEM_TYPE::ITEM) {
            Fail("the game looks for it in another table; 1100000 to 1499999 are items");
        }
    }

    void Check(const VoskStaticDataFashionEle& fashion) {
        // For these two types the column holds the path of an asset, for the others an Id of
        // appearanceTable. The return keeps a path from being looked up as a row.
        if (fashion.type == "ftHeadFrame" || fashion.type == "ftChatBubble") {
            if (!fashion.appearance.empty())
                NeedAsset("fashionTable", fashion.Id, "appearance", fashion.appearance.Str());
            return;
        }
        At("fashionTable", fashion.Id, "appearance");
        Need("appearanceTable", fashion.appearance);
    }

    void NeedThing(int id) {
        // 0 stands for no thing. Otherwise the Id tells the type, and the type tells which table
        // is searched.
        if (id != 0 && !FinItemByType(center_, GetItemTypeWithId(id), id))
            Fail(engine::Format("no table has the thing {0}", id));
    }

    template <class Id>
    void NeedAsset(std::string_view table, Id row, std::string_view column, std::string path) {
        // Builds its own place and leaves place_ alone, so it can be called between At and Fail.
        // Whether the asset exists isn't decided here.
        found_.assets.push_back({engine::Format("{0}.csv: row {1}", table, row), column, std::move(path)});
    }
    template <class Id>
    void NeedBank(std::string_view table, Id row, std::string_view column, engine::PoolText bank) {
        // Tables hold the bare name of a bank; the format turns it into the path of its file. An
        // empty name asks for nothing.
        if (!bank.empty())
            NeedAsset(table, row, column, engine::Format(GameConst::SoundBankFilePathFormat, bank));
    }

    template <class Id>
    void At(std::string_view table, Id row, std::string_view column) {
        // Stays in force until the next call, so several Needs in a row can share one place.
        place_ = engine::Format("{0}.csv: row {1}: {2}", table, row, column);
    }
    void Fail(std::string_view fault) { found_.faults.push_back(engine::Format("{0}: {1}", place_, fault)); }

    // Numbers count as empty when they are 0, texts when they have no characters. Both overloads
    // settle that here, so that the template below treats them alike.
    void Need(std::string_view table, int32_t id) { Need(table, id, std::to_string(id), id == 0); }
    void Need(std::string_view table, engine::PoolText id) {
        Need(table, id.View(), id.View(), id.View().empty());
    }
    template <class Id>
    void Need(std::string_view table, Id id, std::string_view text, bool isEmpty) {
        // The table is found by reflection: its name has to be exactly that of a member of
        // VoskStaticDataCenter, such as "npcTable", since the field is used without asking whether
        // there is one. The same name appears in the message. Through the common base class
        // FindRow works for whatever row type the table has.
        const engine::FieldInfo* field = center_.Type().FindField(table);
        auto* rows = engine::As<voskStaticDataTableBase>(field->type->getObject(field->In(&center_)));
        if (!isEmpty && !rows->FindRow(id)) Fail(engine::Format("{0} is no row of {1}", text, table));
    }

    VoskStaticDataCenter center_;
    std::string place_;  // the table, row and column that is looked at
    // Filled by the checks in the order of the tables in Run, and emptied when Run returns it.
    RowFindings found_;
};

}  // namespace

RowFindings CheckRows(const StaticDataAsset& data) {
    return RowChecks(data).Run();
}
