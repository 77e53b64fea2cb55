/*
 * Fills each static data table with invented rows and returns the whole set encoded as one string.
 * PackProductionTables walks the asset's objects, RowsOf says how many rows a table gets, and
 * RowFiller writes them field by field through the described types. Texts and lists go into the
 * asset's own memory, which the filler borrows. The groups are built once all tables are filled
 * and the centre has taken them, and the encoding comes last. The random generator has a fixed
 * seed, so an additional draw changes all values drawn after it.
 */
#include "production_tables.h"

#include <random>

#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "data/table_codec.h"

namespace {

using engine::ValueKind;
using engine::ValueType;

class RowFiller {
  public:
    explicit RowFiller(engine::PoolMemory& memory) : memory_(memory) {
        // A few thousand phrases from which all longer texts are made, as people's texts repeat themselves
        // too.
        for (int i = 0; i < 6000; ++i) {
            std::string phrase;
            // Below(7) gives 0 to 6, so a phrase has 2 to 8 characters.
            for (int length = 2 + Below(7); length > 0; --length)
                AppendCharacter(phrase, 0x4e00 + Below(2500));
            phrases_.push_back(phrase);
        }
    }

    void Fill(const voskStaticDataTableBase::Rows& rows) {
        const std::vector<const engine::FieldInfo*>& fields = rows.type->AllFields();
        for (size_t i = 0; i < rows.count; ++i) {
            for (const engine::FieldInfo* field : fields) {
                void* place = field->In(rows.At(i));
                if (field->name == "Id") {
                    SetId(*field->type, place, i);
                } else {
                    // Each column has a habit of its own: many are nearly always unset.
                    const size_t habit = std::hash<std::string_view>()(field->name) % 10;
                    // The habit is also the chance in ten: habit 0 never sets a cell, habit 9 sets
                    // nine of ten. It depends on the name alone, so columns of one name behave
                    // alike in all tables.
                    if (Below(10) < static_cast<int>(habit)) Set(*field->type, place, habit, i);
                }
            }
        }
    }

  private:
    // Gives 0 to limit - 1; the limit must be above 0, as it divides.
    int Below(int limit) { return static_cast<int>(random_() % static_cast<unsigned>(limit)); }

    // Writes three bytes of UTF-8, which fits codes from 0x0800 to 0xffff: 0x4e00 becomes e4 b8
    // 80.
    static void AppendCharacter(std::string& text, int code) {
        text += static_cast<char>(0xe0 | code >> 12);
        text += static_cast<char>(0x80 | (code >> 6 & 0x3f));
        text += static_cast<char>(0x80 | (code & 0x3f));
    }

    // Ids differ within a table because they follow from the row: row 2 gets 100006 or "text_14".
    void SetId(const ValueType& type, void* place, size_t row) {
        if (type.kind == ValueKind::Int32) {
            *static_cast<int32_t*>(place) = static_cast<int32_t>(100000 + row * 3);
        } else {
            *static_cast<engine::PoolText*>(place) = memory_.AddText("text_" + std::to_string(row * 7));
        }
    }

    void Set(const ValueType& type, void* place, size_t habit, size_t row) {
        switch (type.kind) {
            case ValueKind::Int32:
                *static_cast<int32_t*>(place) =
                    habit > 7 ? static_cast<int32_t>(row / 4) : Below(habit > 4 ? 5000 : 12);
                break;
            case ValueKind::Float:
                *static_cast<float*>(place) = static_cast<float>(Below(40)) / 4;
                break;
            case ValueKind::Bool:
                *static_cast<bool*>(place) = Below(2) != 0;
                break;
            case ValueKind::Text:
                *static_cast<engine::PoolText*>(place) = memory_.AddText(MakeText(habit, row));
                break;
            case ValueKind::List:
                // Lists of other elements stay as MakeRows left them.
                if (type.element()->kind == ValueKind::Int32) SetNumbers(place);
                break;
            default:
                break;
        }
    }

    std::string MakeText(size_t habit, size_t row) {
        // Three neighbouring rows share an icon: rows 6 to 8 all get icon_2.
        if (habit < 4) return "Assets/GameRoot/UI/Icon/icon_" + std::to_string(row / 3) + ".png";
        // Drawing from the first 400 phrases alone makes whole texts repeat often.
        if (habit < 6) return phrases_[static_cast<size_t>(Below(400))];
        std::string text;
        // Habit 6 joins 3 phrases, a higher one 6 to 15.
        for (int count = habit > 6 ? 6 + Below(10) : 3; count > 0; --count) {
            text += phrases_[static_cast<size_t>(Below(static_cast<int>(phrases_.size())))];
        }
        return text;
    }

    void SetNumbers(void* place) {
        auto* numbers = static_cast<int32_t*>(memory_.Allocate(4 * sizeof(int32_t), 4));
        for (int i = 0; i < 4; ++i) numbers[i] = Below(100);
        *static_cast<engine::PoolListData*>(place) = {numbers, 4};
    }

    engine::PoolMemory& memory_;
    std::mt19937 random_{7};
    std::vector<std::string> phrases_;
};

// A few tables hold most of the rows.
size_t RowsOf(std::string_view table) {
    static constexpr std::pair<std::string_view, size_t> large[] = {
        {"locazationTable", 30000}, {"dialogueTable", 18000}, {"equipTable", 14000}, {"itemTable", 9000},
        {"npcTable", 8000},         {"questTable", 6000},     {"spellTable", 6000},  {"spawnTable", 9000},
        {"shopGoodsTable", 4000},   {"imageTable", 6000},
    };
    size_t rest = productionRows;
    for (const auto& [name, rows] : large) {
        if (name == table) return rows;
        rest -= rows;
    }
    // The large tables add up to 110,000 rows, so any other name gets 40,000 / 93, rounded down to
    // 430.
    return rest / 93;
}

}  // namespace

std::string PackProductionTables() {
    StaticDataAsset data;
    RowFiller filler(*data.memory);
    for (const auto& [name, object] : data.objects) {
        if (auto* table = engine::As<voskStaticDataTableBase>(object.get())) {
            filler.Fill(table->MakeRows(data.memory, RowsOf(name)));
        }
    }
    VoskStaticDataCenter center;
    center.TakeTables(data);
    for (const auto& [name, object] : data.objects) object->BuildGroups(center);
    return EncodeStaticData(data);
}
