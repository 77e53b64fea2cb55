/*
 * Fills the tables of a StaticDataAsset from CSV files and gathers everything that is wrong with
 * them. TableReader picks a table, or a list beside its rows, by the name of the file; a Sheet
 * matches the columns with fields, and CellReader turns each cell into a value of the field's
 * type. The records and ids are remembered, because links between tables can only be checked after
 * the last file is read. Problems don't stop the reading, but assets are listed and groups built
 * only when there are none.
 */
#include "data/csv_tables.h"

#include <charconv>
#include <cstring>
#include <deque>
#include <map>
#include <unordered_set>

#include "data/csv_parser.h"
#include "data/item_type.h"
#include "data/static_data_asset.h"
#include "data/static_data_center.h"
#include "engine/base/format.h"
#include "engine/base/text.h"

namespace {

// As the target of a link it stands for no single table: the id may be that of an item in
// whichever table its number belongs to.
constexpr std::string_view anyThing = "thing";  // as the schemas call it

using engine::FieldInfo;
using engine::TypeInfo;
using engine::ValueKind;
using engine::ValueType;

// At each "|" except those written as "\|", which belong to an entry.
std::vector<std::string> Split(std::string_view cell) {
    // Starting with one piece means that an empty cell gives one empty entry, and "a|" gives two,
    // "a" and an empty one.
    std::vector<std::string> pieces(1);
    for (size_t i = 0; i < cell.size(); ++i) {
        if (cell[i] == '|') {
            pieces.emplace_back();
            continue;
        }
        // Steps over the backslash, so that the bar after it is added as plain text. A backslash
        // before anything else is kept.
        if (cell.substr(i, 2) == "\\|") ++i;
        pieces.back() += cell[i];
    }
    return pieces;
}

template <class T>
bool ParseNumber(std::string_view text, T& value) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    // The whole text must be used up: "12a" and " 12" are refused, and so is a number too big for
    // the type.
    return error == std::errc() && end == text.data() + text.size();
}

// Sets values from cells. Each call answers what is wrong with the cell, or nothing.
class CellReader {
  public:
    // Texts, assets and pooled lists are made in this memory and stay there when the reader is
    // gone.
    explicit CellReader(engine::PoolMemory& memory) : memory_(memory) {}

    std::string Set(const ValueType& type, void* place, std::string_view cell) {
        switch (type.kind) {
            case ValueKind::Bool:
                return SetBool(*static_cast<bool*>(place), cell);
            case ValueKind::Int32:
                return SetNumber<int32_t>(place, cell, "is no whole number that fits");
            case ValueKind::Float:
                return SetNumber<float>(place, cell, "is no number");
            case ValueKind::Enum:
                return SetEnum(*type.enumeration(), *static_cast<int32_t*>(place), cell);
            case ValueKind::Text:
                return SetText(type, place, cell);
            case ValueKind::Vec2:
            case ValueKind::Vec3:
                // The size tells how many numbers are needed: 8 bytes make 2, 12 bytes make 3.
                return SetVector(static_cast<float*>(place), type.size / sizeof(float), cell);
            case ValueKind::Asset:
                static_cast<engine::PoolAssetBase*>(place)->SetSlot(memory_.AddAsset(memory_.AddText(cell)));
                return {};
            case ValueKind::List:
                return SetList(type, place, Split(cell));
            default:
                // A record can't be written in one cell. Its fields have columns of their own,
                // named like "field.inner".
                return "can't stand in a cell";
        }
    }

    // A list of so many fresh entries.
    void MakeList(const ValueType& type, void* place, size_t count) {
        // A type with its own way to resize looks after its entries itself. The others are a
        // PoolListData, whose entries are laid out in the pool below.
        if (type.resize) {
            type.resize(place, count);
            return;
        }
        const ValueType& element = *type.element();
        char* items = static_cast<char*>(memory_.Allocate(count * element.size));
        // Zeros are the starting value of plain entries such as numbers. Records and texts are
        // constructed on top of them, so that they begin with their own defaults.
        std::memset(items, 0, count * element.size);
        for (size_t i = 0; i < count; ++i) {
            char* item = items + i * element.size;
            if (element.kind == ValueKind::Record) element.type()->construct(item);
            if (element.kind == ValueKind::Text) new (item) engine::PoolText;
        }
        *static_cast<engine::PoolListData*>(place) = {items, static_cast<uint32_t>(count)};
    }

  private:
    static std::string Wrong(std::string_view cell, std::string_view cause) {
        return engine::Format("\"{0}\" {1}", cell, cause);
    }

    static std::string SetBool(bool& value, std::string_view cell) {
        std::string lower(cell);
        for (char& c : lower) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
        // Upper and lower case count the same. A cell that is neither leaves false behind, along
        // with the problem.
        value = lower == "true" || lower == "1";
        return value || lower == "false" || lower == "0" ? std::string()
                                                         : Wrong(cell, "is neither true nor false");
    }

    template <class T>
    static std::string SetNumber(void* place, std::string_view cell, std::string_view cause) {
        return ParseNumber(cell, *static_cast<T*>(place)) ? std::string() : Wrong(cell, cause);
    }

    static std::string SetEnum(const engine::EnumInfo& members, int32_t& value, std::string_view cell) {
        // Names are tried first; a cell that is no member's name may still give the value as a
        // whole number.
        if (const auto* member = members.Find(cell)) {
            value = static_cast<int32_t>(member->value);
            return {};
        }
        if (ParseNumber(cell, value)) return {};
        return Wrong(cell, engine::Format("is no member of {0}", members.name));
    }

    std::string SetText(const ValueType& type, void* place, std::string_view cell) {
        if (cell.find('\0') != std::string_view::npos) return "holds a zero byte";
        // A type with a setter stores the text in its own way; otherwise the field is a PoolText
        // and the characters go into the pool.
        if (type.setText) {
            type.setText(place, cell);
        } else {
            *static_cast<engine::PoolText*>(place) = memory_.AddText(cell);
        }
        return {};
    }

    static std::string SetVector(float* parts, size_t count, std::string_view cell) {
        const std::vector<std::string> pieces = Split(cell);
        // The count must match exactly, so "1|2" is refused for a Vec3.
        bool good = pieces.size() == count;
        for (size_t i = 0; good && i < count; ++i) good = ParseNumber(pieces[i], parts[i]);
        return good ? std::string() : Wrong(cell, engine::Format("isn't {0} numbers", count));
    }

    std::string SetList(const ValueType& type, void* place, const std::vector<std::string>& pieces) {
        MakeList(type, place, pieces.size());
        for (size_t i = 0; i < pieces.size(); ++i) {
            // An empty entry keeps the fresh value from MakeList: "1||3" gives the whole numbers
            // 1, 0 and 3.
            if (pieces[i].empty()) continue;
            // The entry may be split again by its own type. In a list of Vec2, "1\|2|3\|4" first
            // gives "1|2" and "3|4", and then two vectors.
            std::string wrong = Set(*type.element(), type.at(place, i), pieces[i]);
            if (!wrong.empty()) return wrong;
        }
        return {};
    }

    engine::PoolMemory& memory_;
};

// One file: its lines, and what its columns stand for.
class Sheet {
  public:
    // A column whose `field` is still null after Resolve has been reported and is passed over when
    // lines are filled. `inner` is only set for names with a dot.
    struct Column {
        std::string name;
        const FieldInfo* field = nullptr;
        const FieldInfo* inner = nullptr;  // of a record inside the field
        const FieldInfo& Innermost() const { return inner ? *inner : *field; }
    };

    Sheet(const CsvFile& file, std::vector<CsvProblem>& problems) : name(file.name), problems_(problems) {
        // `lines` can't be empty here: a line in which a quote was opened doesn't count as blank.
        if (!ParseCsv(file.text, lines)) Report(lines.back().number, {}, "a quoted cell doesn't end");
        if (lines.empty()) {
            Report(0, {}, "has no line with the names of its columns");
            return;
        }
        for (const std::string& column : lines[0].cells) columns.push_back({column});
        // From here on lines[i] belongs to record i, while its `number` still tells the place in
        // the file.
        lines.erase(lines.begin());
    }

    // Finds the columns among the fields of a record type.
    void Resolve(const TypeInfo& type) {
        std::unordered_set<std::string_view> seen;
        for (Column& column : columns) {
            const std::string_view whole = column.name;
            const size_t dot = whole.find('.');
            const FieldInfo* field = type.FindField(whole.substr(0, dot));
            if (field && field->IsStored()) column.field = field;
            if (column.field && dot != std::string_view::npos) {
                // Only one step inwards is possible: for "a.b.c" the record in a would need a
                // field called "b.c".
                const TypeInfo* record = RecordIn(*field->type);
                column.inner = record ? record->FindField(whole.substr(dot + 1)) : nullptr;
                if (!column.inner) column.field = nullptr;
            } else if (column.field && RecordIn(*field->type)) {
                // A record named without one of its fields is refused, so wherever a resolved
                // column leads to a record, `inner` is set. VisitValue relies on this.
                column.field = nullptr;
            }
            if (!column.field) Report(1, whole, "is no column of this table");
            if (!seen.insert(whole).second) Report(1, whole, "stands twice");
        }
    }

    // Fills one record from each line; `at` tells where.
    template <class At>
    void Fill(CellReader& cells, At at) {
        for (size_t i = 0; i < lines.size(); ++i) FillLine(cells, lines[i], static_cast<char*>(at(i)));
    }

    void Report(size_t line, std::string_view column, std::string cause) {
        problems_.push_back({name, line, std::string(column), std::move(cause)});
    }

    static const TypeInfo* RecordIn(const ValueType& type) {
        if (type.kind == ValueKind::Record) return type.type();
        // Looks through lists of lists as well, down to the innermost entry.
        return type.kind == ValueKind::List ? RecordIn(*type.element()) : nullptr;
    }

    std::string name;
    std::vector<CsvLine> lines;
    std::vector<Column> columns;

  private:
    void FillLine(CellReader& cells, const CsvLine& line, char* record) {
        // A line with fewer cells is fine; the fields left over keep their defaults.
        if (line.cells.size() > columns.size())
            Report(line.number, {}, "has more cells than there are columns");
        std::map<const FieldInfo*, std::string_view> lists;  // lists of records, by the column that made them
        for (size_t i = 0; i < std::min(line.cells.size(), columns.size()); ++i) {
            const Column& column = columns[i];
            const std::string& cell = line.cells[i];
            // An empty cell means the default, not an empty or zero value.
            if (!column.field || cell.empty()) continue;
            void* place = column.field->In(record);
            std::string wrong;
            if (!column.inner) {
                wrong = cells.Set(*column.field->type, place, cell);
            } else if (column.field->type->kind == ValueKind::Record) {
                wrong = cells.Set(*column.inner->type, column.inner->In(place), cell);
            } else {
                wrong = SetInRecords(cells, column, place, cell, lists);
            }
            if (!wrong.empty()) Report(line.number, column.name, std::move(wrong));
        }
    }

    static std::string SetInRecords(CellReader& cells, const Column& column, void* list,
                                    std::string_view cell,
                                    std::map<const FieldInfo*, std::string_view>& lists) {
        const ValueType& type = *column.field->type;
        const std::vector<std::string> pieces = Split(cell);
        // The first filled column of a list decides how many records it has, and the others must
        // agree. With "1|2|3" under a.x, a later "5|6" under a.y is reported as having 2 entries,
        // but a.x has 3.
        const auto [made, isNew] = lists.emplace(column.field, column.name);
        if (isNew) cells.MakeList(type, list, pieces.size());
        if (type.count(list) != pieces.size()) {
            return engine::Format("has {0} entries, but {1} has {2}", pieces.size(), made->second,
                                  type.count(list));
        }
        for (size_t i = 0; i < pieces.size(); ++i) {
            if (pieces[i].empty()) continue;
            std::string wrong = cells.Set(*column.inner->type, column.inner->In(type.at(list, i)), pieces[i]);
            if (!wrong.empty()) return wrong;
        }
        return {};
    }

    std::vector<CsvProblem>& problems_;
};

// Read must be called for all files before CheckLinks, and ListAssets comes last; both go through
// what Read has stored.
class TableReader {
  public:
    TableReader(StaticDataAsset& data, std::vector<CsvProblem>& problems)
        : data_(data), problems_(problems), cells_(*data.memory) {}

    void Read(const CsvFile& file) {
        Sheet sheet(file, problems_);
        if (sheet.columns.empty()) return;
        // "Item.csv" gives the table Item. "Item.groups.csv" gives the list `groups` of the object
        // Item.
        const std::string_view stem = std::string_view(file.name).substr(0, file.name.rfind('.'));
        const size_t dot = stem.find('.');
        StaticDataObject* object = data_.Find(stem.substr(0, dot));
        auto* table = engine::As<voskStaticDataTableBase>(object);
        if (object && dot != std::string_view::npos) {
            ReadList(sheet, *object, stem.substr(dot + 1));
        } else if (table) {
            ReadRows(sheet, *table, stem);
        } else {
            sheet.Report(0, {}, "is named after no table");
        }
    }

    // Every id that names a row of another table must be there.
    void CheckLinks() {
        for (const ReadFile& read : files_) {
            for (const Sheet::Column& column : read.sheet.columns) {
                // Columns without a field were already reported by Resolve.
                if (column.field) CheckColumn(read, column);
            }
        }
    }

    std::vector<CsvAsset> ListAssets() const {
        std::vector<CsvAsset> assets;
        for (const ReadFile& read : files_) {
            for (const Sheet::Column& column : read.sheet.columns) ListAssets(read, column, assets);
        }
        return assets;
    }

  private:
    // records[i] was filled from sheet.lines[i]. The pointers lead into the rows or lists of the
    // data, so these must not be made anew while the reader is in use.
    struct ReadFile {
        Sheet sheet;
        std::vector<void*> records;  // one of each line
    };

    void ReadRows(Sheet& sheet, voskStaticDataTableBase& table, std::string_view name) {
        table.tableName = name;
        table.dataPath = sheet.name;
        table.tablePathList = {{sheet.name, std::string(name)}};
        // The rows are made before the columns are resolved, since their type says which fields
        // there are.
        const voskStaticDataTableBase::Rows rows = table.MakeRows(data_.memory, sheet.lines.size());
        sheet.Resolve(*rows.type);
        // The records must be filled first, as CheckIds reads the ids out of them. A table without
        // lines also gets its entry in ids_ here, though an empty one.
        CheckIds(FillRecords(sheet, [&](size_t i) { return rows.At(i); }), ids_[std::string(name)]);
    }

    template <class At>
    ReadFile& FillRecords(Sheet& sheet, At at) {
        sheet.Fill(cells_, at);
        std::vector<void*> records(sheet.lines.size());
        for (size_t i = 0; i < records.size(); ++i) records[i] = at(i);
        // `sheet` is empty after this, so callers go on with the returned file. The deque keeps
        // that reference good while more files are added.
        return files_.emplace_back(std::move(sheet), std::move(records));
    }

    static void CheckIds(ReadFile& read, std::unordered_set<std::string>& ids) {
        Sheet& sheet = read.sheet;
        const auto column = std::find_if(sheet.columns.begin(), sheet.columns.end(),
                                         [](const Sheet::Column& c) { return c.name == "Id"; });
        if (column == sheet.columns.end()) return sheet.Report(1, "Id", "is missing");
        const size_t place = static_cast<size_t>(column - sheet.columns.begin());
        for (size_t i = 0; i < read.records.size(); ++i) {
            const CsvLine& line = sheet.lines[i];
            if (place >= line.cells.size() || line.cells[place].empty()) {
                sheet.Report(line.number, "Id", "is missing");
                // Without this, several lines lacking an id would also be reported for sharing the
                // default one.
                continue;
            }
            // Taken from the record rather than the cell, so that links are compared with the id
            // as it was understood.
            std::string id = static_cast<const VoskStaticData*>(read.records[i])->GetIdentifier();
            if (!ids.insert(id).second)
                sheet.Report(line.number, "Id", engine::Format("{0} stands twice", id));
        }
    }

    // What a table or its companion holds beside rows: a list of records or of single values.
    void ReadList(Sheet& sheet, StaticDataObject& object, std::string_view fieldName) {
        const FieldInfo* field = object.Type().FindField(fieldName);
        if (!field || !field->IsStored() || field->type->kind != ValueKind::List) {
            return sheet.Report(0, {}, engine::Format("{0} has no list {1}", object.name, fieldName));
        }
        void* list = field->In(&object);
        // Made at its full length before anything is filled, so the addresses of the entries stay
        // put.
        cells_.MakeList(*field->type, list, sheet.lines.size());
        const ValueType& element = *field->type->element();
        if (element.kind == ValueKind::Record) {
            sheet.Resolve(*element.type());
            FillRecords(sheet, [&](size_t i) { return field->type->at(list, i); });
            return;
        }
        for (size_t i = 0; i < sheet.lines.size(); ++i) {
            // Each line has at least one cell, because the parser always closes one before it
            // stores a line. Lists of single values don't go into files_, so CheckLinks and
            // ListAssets pass them by.
            std::string wrong = cells_.Set(element, field->type->at(list, i), sheet.lines[i].cells[0]);
            if (!wrong.empty()) sheet.Report(sheet.lines[i].number, fieldName, std::move(wrong));
        }
    }

    void CheckColumn(const ReadFile& read, const Sheet::Column& column) {
        const std::string_view target = StaticDataFields::LinkedTable(column.Innermost());
        if (target.empty()) return;
        const std::unordered_set<std::string>& known = IdsOf(target);
        ForEachValue(read, column, [&](const ValueType& type, void* place, size_t line) {
            // A text may name a row for each sex.
            for (const std::string& id : Split(TextOf(type, place))) {
                // An empty text and 0 both mean that nothing is linked.
                if (id.empty() || id == "0" || known.contains(id)) continue;
                problems_.push_back({read.sheet.name, line, column.name, Missing(target, id)});
            }
        });
    }

    static std::string TextOf(const ValueType& type, void* place) {
        return type.kind == ValueKind::Int32 ? std::to_string(*static_cast<int32_t*>(place))
                                             : std::string(type.getText(place));
    }

    static std::string Missing(std::string_view target, std::string_view id) {
        if (target == anyThing) return engine::Format("no table has the thing {0}", id);
        // A target with a dot names a column of a table instead of its ids.
        const size_t dot = target.find('.');
        if (dot == target.npos) return engine::Format("{0} is no row of {1}", id, target);
        return engine::Format("{0} is no {1} of {2}", id, target.substr(dot + 1), target.substr(0, dot));
    }

    // What a link may name. Other than the ids of rows this is gathered when the first one asks.
    const std::unordered_set<std::string>& IdsOf(std::string_view target) {
        // The answer is kept, so a target asked for before all files are read would stay
        // incomplete. A map leaves references to its entries valid when others are added, which
        // CheckColumn needs for the set it holds.
        const auto [found, isNew] = ids_.try_emplace(std::string(target));
        std::unordered_set<std::string>& ids = found->second;
        if (!isNew) return ids;
        if (target == anyThing) {
            for (const auto& [table, rows] : ids_) {
                for (const std::string& id : rows) {
                    // A number counts only in the table that ItemTableOf gives for it; a row of
                    // another table with the same id isn't a thing. Ids that are no numbers are
                    // looked up as 0.
                    if (ItemTableOf(engine::ParseNumber<int>(id).value_or(0)) == table) ids.insert(id);
                }
            }
            return ids;
        }
        const size_t dot = target.find('.');
        // The set stays empty, so each link to such a table other than 0 is reported.
        if (dot == target.npos) return ids;  // a table without a file
        for (const ReadFile& read : files_) {
            if (read.sheet.name != std::string(target.substr(0, dot)) + ".csv") continue;
            for (const Sheet::Column& column : read.sheet.columns) {
                if (column.name != target.substr(dot + 1)) continue;
                ForEachValue(read, column, [&](const ValueType& type, void* place, size_t) {
                    ids.insert(TextOf(type, place));
                });
            }
        }
        return ids;
    }

    static void ListAssets(const ReadFile& read, const Sheet::Column& column, std::vector<CsvAsset>& assets) {
        // A text is only a path if its field is marked as one, whereas a field of kind Asset is
        // listed without a mark.
        const bool isMarked = column.Innermost().flags & (engine::fieldAsset | engine::fieldAssetIfSet);
        ForEachValue(read, column, [&](const ValueType& type, void* place, size_t line) {
            const bool isPath = type.kind == ValueKind::Text;
            if (isPath ? !isMarked : type.kind != ValueKind::Asset) return;
            const std::string_view path =
                isPath ? type.getText(place) : static_cast<engine::PoolAssetBase*>(place)->Path().View();
            if (!path.empty())
                assets.push_back({read.sheet.name, line, column.name, std::string(path), isPath});
        });
    }

    // Each single value of a column, also those in lists.
    template <class Visit>
    static void ForEachValue(const ReadFile& read, const Sheet::Column& column, const Visit& visit) {
        for (size_t i = 0; i < read.records.size(); ++i) {
            VisitValue(
                column, *column.field->type, column.field->In(read.records[i]),
                [&](const ValueType& type, void* place) { visit(type, place, read.sheet.lines[i].number); });
        }
    }
    template <class Visit>
    static void VisitValue(const Sheet::Column& column, const ValueType& type, void* place,
                           const Visit& visit) {
        if (type.kind == ValueKind::List) {
            // A column "a.b" over a list a with three records visits three values of b, or all
            // their entries if b is itself a list.
            for (size_t i = 0; i < type.count(place); ++i)
                VisitValue(column, *type.element(), type.at(place, i), visit);
        } else if (type.kind == ValueKind::Record) {
            VisitValue(column, *column.inner->type, column.inner->In(place), visit);
        } else {
            visit(type, place);
        }
    }

    StaticDataAsset& data_;
    std::vector<CsvProblem>& problems_;
    CellReader cells_;
    std::deque<ReadFile> files_;
    std::map<std::string, std::unordered_set<std::string>> ids_;  // by table, or by what else a link names
};

}  // namespace

std::string CsvProblem::Text() const {
    // Gives "Item.csv:12: Id: is missing" for a cell, and just "Item.csv: is named after no table"
    // for a whole file.
    std::string text = file;
    if (line) text += engine::Format(":{0}", line);
    if (!column.empty()) text += engine::Format(": {0}", column);
    return text + ": " + cause;
}

std::vector<CsvProblem> ReadCsvTables(const std::vector<CsvFile>& files, StaticDataAsset& data,
                                      std::vector<CsvAsset>* assets) {
    std::vector<CsvProblem> problems;
    TableReader reader(data, problems);
    for (const CsvFile& file : files) reader.Read(file);
    reader.CheckLinks();
    if (!problems.empty()) {
        // Puts the broken links, which are found last, beside the other problems of their line.
        // Problems of the same line keep the order in which they were found.
        std::stable_sort(problems.begin(), problems.end(), [](const CsvProblem& a, const CsvProblem& b) {
            return std::tie(a.file, a.line) < std::tie(b.file, b.line);
        });
        // The data is partly filled by now, without groups, and `assets` is untouched; only an
        // empty answer means that the data is complete.
        return problems;
    }
    if (assets) *assets = reader.ListAssets();

    VoskStaticDataCenter center;
    center.TakeTables(data);
    // Each object gets the centre with all tables, so building the groups has to wait until every
    // file is read and the links are checked.
    for (const auto& [field, object] : data.objects) object->BuildGroups(center);
    return problems;
}
