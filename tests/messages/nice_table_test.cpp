/*
 * Checks tables from their schema up: how columns convert and store cells, how tables load from
 * and save to text, how rows follow their keys, and how whole tables, added rows or changed
 * columns travel in bytes. A table owns a FieldIndex of columns, each row is a DataRecord read
 * through those columns, and IndexDBTable adds flags for what has changed. Buffers have one
 * position for reading and writing, so the tests seek back to 0 between the two.
 */
#include "messages/records/nice_table.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

#include "../hex.h"
#include "framework_log.h"
#include "messages/data_buffer.h"
#include "messages/records/index_db_table.h"
#include "messages/records/nice_data.h"
#include "messages/records/static_define.h"

namespace {

const engine::TextEncoding utf8;

// The table is returned after a failed load too, so that callers can look at what got in before
// the failure. The last argument of LoadTable is false for cells split at commas.
std::shared_ptr<NiceTable> Load(std::string_view text, bool isLoaded = true) {
    auto table = std::make_shared<NiceTable>();
    std::istringstream stream{std::string(text)};
    EXPECT_EQ(table->LoadTable(stream, utf8, false), isLoaded);
    return table;
}

std::shared_ptr<NiceTable> Weapons() {
    // The first line gives the types, the second the names, and rows follow. Lines may end in
    // either "\n" or "\r\n".
    return Load("INT,STRING 64,FLOAT\nid,name,rate\n7,sword,1.5\r\n8,shield,2\r\n");
}

DataBuffer Holding(std::string_view hex) {
    DataBuffer buffer;
    buffer._setData(FromHex(hex));
    return buffer;
}

// Shows the bytes from the given place up to the buffer's position, leaving out unused storage
// behind it.
std::string Written(const DataBuffer& buffer, int from = 0) {
    return ToHex(
        buffer.getData().subspan(static_cast<size_t>(from), static_cast<size_t>(buffer.tell() - from)));
}

TEST(FieldIndex, TravelsWithItsParameters) {
    FieldIndex schema;
    EXPECT_TRUE(schema.SetField("id", FIELD_INT, 0));
    EXPECT_TRUE(schema.SetField("name", "STRING", 1));
    // A second column of the same name is refused, and so are types that can't be a column,
    // whether given by number or by name.
    EXPECT_FALSE(schema.SetField("name", FIELD_INT, 2));
    EXPECT_FALSE(schema.SetField("event", FIELD_EVENT, 2));
    EXPECT_FALSE(schema.SetField("double", "DOUBLE", 2));
    const int shorter = schema.GetCheckCode();
    EXPECT_TRUE(schema.SetField("rate", FIELD_FLOAT, 2));
    EXPECT_NE(schema.GetCheckCode(), shorter);
    // The check code is the hash of the type numbers in column order, each followed by "_": INT 1,
    // STRING 4, FLOAT 2. Column names don't enter into it.
    EXPECT_EQ(schema.GetCheckCode(), StaticDefine::StringID("1_4_2_"));

    DataBuffer buffer;
    EXPECT_TRUE(schema.Save(buffer));
    // A two-byte count comes first, then each column's type, name length and name. A STRING column
    // adds its maximum length, here 20 00 00 00 for 32.
    EXPECT_EQ(Written(buffer), "03 00 01 02 00 69 64 04 04 00 6E 61 6D 65 20 00 00 00 02 04 00 72 61 74 65");
    buffer.seek(0);
    FieldIndex read;
    EXPECT_TRUE(read.Restore(buffer));
    EXPECT_EQ(read.ToString(), "id:INT*name:STRING*{32}rate:FLOAT*");
}

TEST(FieldIndex, RefusesSchemasThatNestWithoutEnd) {
    std::string deep;
    // Each round declares one column of a type that brings its own schema, which is the next
    // round. The read has to give up on the depth.
    for (int i = 0; i < 1000; ++i) deep += "01 00 0B 00 00 01 ";
    DataBuffer buffer = Holding(deep + "00 00");
    EXPECT_FALSE(FieldIndex().Restore(buffer));
}

TEST(FieldInfo, CellsKeepTheirOwnTypeWhateverTheyAreGiven) {
    struct Case {
        std::string_view type;
        Data given, kept;
    };
    // An empty kept value means that set refuses and the cell stays empty. Numbers are cut to the
    // width of the cell: 65537 becomes the short 1, and 300.5 becomes the byte 300 - 256 = 44. The
    // text "300" gives 0 instead. A BOOL cell takes "yes" but not "Yes", the other way round from
    // Data's own Bool for "Yes".
    const Case cases[] = {
        {"INT", 2.9f, 2},
        {"INT", "abc", 0},
        {"INT", uint64_t(1), {}},
        {"FLOAT", 3, 3.0f},
        {"FLOAT", "x", 0.0f},
        {"SHORT", 65537, int16_t(1)},
        {"BYTE", 300.5f, uint8_t(44)},
        {"BYTE", "300", uint8_t(0)},
        {"BYTE", true, {}},
        {"UINT64", -1, UINT64_MAX},
        {"UINT64", false, uint64_t(0)},
        {"STRING", 1.5f, "1.5"},
        {"STRING", true, {}},
        {"BOOL", "yes", true},
        {"BOOL", "Yes", false},
        {"BOOL", 0.00000005f, false},
        {"DATA", "x", {}},
        {"DATA", std::make_shared<UpdateDataBuffer>(), {}},
    };
    for (const Case& c : cases) {
        const std::unique_ptr<tFieldInfo> field = FieldInfoManager::CreateFieldInfo(c.type);
        DataList cells(1);
        EXPECT_EQ(field->set(cells, c.given), !c.kept.Empty()) << c.type << " " << c.given.Text();
        EXPECT_EQ(cells[0].Type(), c.kept.Type()) << c.type << " " << c.given.Text();
        EXPECT_EQ(cells[0].Text(), c.kept.Text()) << c.type;
        // Without a cell at the column's place set must refuse and not write past the end.
        DataList none;
        EXPECT_FALSE(field->set(none, c.given));
    }
}

TEST(NiceTable, LoadsTextAndSavesIt) {
    const std::shared_ptr<NiceTable> table = Weapons();
    ASSERT_EQ(table->GetRecordCount(), 2);
    // A number and its text find the same row.
    EXPECT_EQ(table->GetRecord(7), table->GetRecord("7"));
    EXPECT_EQ(table->GetData(7, "name").ToString(), "sword");
    EXPECT_EQ(table->GetField()->GetField("name")->getMaxLength(), 32);
    std::ostringstream text;
    EXPECT_TRUE(table->SaveTable(text, utf8, true));
    EXPECT_EQ(text.str(), "INT\tSTRING\tFLOAT\r\nid\tname\trate\r\n7\tsword\t1.5\r\n8\tshield\t2\r\n");
    const std::shared_ptr<NiceTable> column = Load("INT\nid\n7");
    // The text fills only part of the 64 bytes, and the load has to stop where the text ends.
    DataBuffer buffer(64);
    EXPECT_TRUE(column->SaveTable(buffer, utf8, false));
    EXPECT_TRUE(column->LoadTable(buffer, utf8, false));
    EXPECT_EQ(column->GetRecordCount(), 1) << "the rest of the storage is no row";

    const std::string path = testing::TempDir() + "nice_table_test.csv";
    // Loading and saving by path use the shared fileEncoding. It is changed between the save and
    // the load, so the load can succeed only by following the mark in the file, and it stays at
    // utf8 afterwards.
    NiceTable::SetUnicodeEncoding();
    EXPECT_TRUE(table->SaveTable(path, false));
    NiceTable::fileEncoding = utf8;
    EXPECT_TRUE(table->LoadTable(path, false)) << "the file's mark tells its encoding";
    EXPECT_EQ(table->GetData(8, "name").ToString(), "shield");
    std::filesystem::remove(path);
    FrameworkLog log;
    EXPECT_FALSE(table->LoadTable(path, false));
    // Position 0 means that the line begins with this text; whatever follows the path is left
    // open.
    EXPECT_EQ(log.lines.at(0).find("ERROR:Open table file fail >" + path), 0u);
}

TEST(NiceTable, LoadsWhatItCanOfABrokenText) {
    struct Case {
        std::string_view text;
        bool isLoaded;
        int columns, rows;
    };
    // A load without a names line succeeds and gives no columns, while too few names or an unknown
    // type fail, the latter after keeping column a. A row with the wrong number of cells ends the
    // load without failing it, so "3,3" is lost. With a single column a blank line is just a row
    // without a key and is skipped. A cell that can't take its text fails the load, but its row
    // stays.
    const Case cases[] = {
        {"", true, 0, 0},
        {"INT,INT", true, 0, 0},
        {"INT,INT\na", false, 0, 0},
        {"INT,NONE\na,b", false, 1, 0},
        {"INT,INT\na,b\n1,1\n2,2,2\n3,3", true, 2, 1},
        {"INT,INT\na,b\n1,1\n\n3,3", true, 2, 1},
        {"INT,INT\na,b\n,1\n2,2\n2,3", true, 2, 1},
        {"INT\na\n1\n\n3", true, 1, 2},
        {"INT,DATA\na,b\n1,x", false, 2, 1},
    };
    for (const Case& c : cases) {
        const std::shared_ptr<NiceTable> table = Load(c.text, c.isLoaded);
        EXPECT_EQ(table->GetField()->Count(), c.columns) << c.text;
        EXPECT_EQ(table->GetRecordCount(), c.rows) << c.text;
    }
}

TEST(NiceTable, AKeyThatIsWrittenMovesTheRow) {
    const std::shared_ptr<NiceTable> table = Weapons();
    // The test holds on to the row itself, so it can tell that the same object moves to the new
    // key and is not replaced by a copy.
    const std::shared_ptr<DataRecord> sword = table->GetRecord(7);
    EXPECT_TRUE(sword->set("id", 9));
    EXPECT_EQ(table->GetRecord(7), nullptr);
    EXPECT_EQ(table->GetRecord(9), sword);
    EXPECT_TRUE(sword->set("id", "10"));
    EXPECT_EQ(table->GetRecord(10), sword);
    EXPECT_TRUE(sword->set("id", Data(11)));  // changes the cell alone
    EXPECT_EQ(table->GetRecord(10), sword);
    EXPECT_FALSE(sword->set("other", 1));

    // A new row enters the table with its key and leaves the row of key 0 in peace.
    table->CreateRecord(0);
    // The row belongs to the table's schema but can't be found in it until its key is set.
    const std::shared_ptr<DataRecord> fresh = table->NewRecord();
    EXPECT_TRUE(fresh->set("id", 20));
    EXPECT_EQ(table->GetRecord(20), fresh);
    EXPECT_NE(table->GetRecord(0), nullptr);
    EXPECT_TRUE(table->DeleteRecord("0"));
    // The text key "0" has already deleted this row, so nothing is left to delete.
    EXPECT_FALSE(table->DeleteRecord(0));
}

TEST(NiceTable, KeysFollowTheKeyColumn) {
    auto table = std::make_shared<NiceTable>();
    table->SetField("key", FIELD_STRING, 0);
    table->CreateRecord("12");
    // With a STRING key column the number is looked up as its text. The row's index is the hash of
    // that text, not the number 12.
    EXPECT_NE(table->GetRecord(12), nullptr);
    EXPECT_EQ(table->GetFirstRecord()->getString("key"), "12");
    EXPECT_EQ(table->GetFirstRecord()->getIndex(), StaticDefine::StringID("12"));

    auto large = std::make_shared<NiceTable>();
    large->SetField("key", FIELD_UINT64, 0);
    // The key is converted to the column's type, so -1 wraps to the largest uint64.
    EXPECT_EQ(large->CreateRecord(-1)->getData("key").UInt64(), UINT64_MAX);
}

TEST(NiceTable, TravelsInBytes) {
    std::shared_ptr<NiceTable> table = Weapons();
    table->mTableIndex = "W";
    DataBuffer buffer;
    // The result is the number of bytes written, which equals the position because the buffer
    // started at 0.
    const int size = table->serialize(buffer);
    EXPECT_EQ(size, buffer.tell());
    const std::string bytes = Written(buffer);
    // A leading 00 marks a whole table. The table index "W", the schema and a four-byte row count
    // follow, then the cells without type bytes, since the schema tells how to read them: 07 00 00
    // 00 is the id, 05 00 the length of "sword" and 00 00 C0 3F the float 1.5.
    EXPECT_EQ(
        bytes,
        "00 01 00 57 03 00 01 02 00 69 64 04 04 00 6E 61 6D 65 20 00 00 00 02 04 00 72 61 74 65 02 00 00 00 "
        "07 00 00 00 05 00 73 77 6F 72 64 00 00 C0 3F 08 00 00 00 06 00 73 68 69 65 6C 64 00 00 00 40");
    auto read = std::make_shared<NiceTable>();
    // Three characters stand for one byte, so the input is cut at each byte boundary before the
    // end.
    for (size_t length = 0; length < bytes.size(); length += 3) {
        DataBuffer cut = Holding(std::string_view(bytes).substr(0, length));
        EXPECT_FALSE(read->restore(cut)) << length;
    }
    buffer.seek(0);
    EXPECT_TRUE(read->restore(buffer));
    EXPECT_EQ(read->ToString(), table->ToString());
    EXPECT_EQ(read->mTableIndex, "W");

    // A leading 01 brings neither index nor schema, so the table must already have its columns.
    // Row 9 joins rows 7 and 8.
    DataBuffer more = Holding("01 01 00 00 00 09 00 00 00 00 00 00 00 00 00");  // rows alone
    EXPECT_TRUE(read->restore(more));
    EXPECT_EQ(read->GetRecordCount(), 3);
    // A leading 02 carries changes, which a plain NiceTable refuses.
    DataBuffer changes = Holding("02 00 00 00 00 00 00 00 00");
    EXPECT_FALSE(read->restore(changes));
    DataBuffer many = Holding(bytes);  // two rows
    // The limit also counts for rows: two rows against a limit of one make the restore fail.
    many.LimitObjects(1);
    EXPECT_FALSE(std::make_shared<NiceTable>()->restore(many));
    DataBuffer endless = Holding("00 00 00 00 00 FF FF FF FF");  // rows without columns take no bytes
    EXPECT_FALSE(read->restore(endless));
}

TEST(NiceTable, SortedBytesAreThoseOfAResourcePack) {
    auto table = std::make_shared<NiceTable>();
    table->SetField("INDEX", FIELD_STRING, 0);
    table->SetField("POS", FIELD_INT, 1);
    table->SetField("SIZE", FIELD_INT, 2);
    // The rows are created in reverse order, so a.txt can come first in the bytes only through
    // sorting.
    for (const auto& [name, place, size] : {std::tuple("b.txt", 13, 2), std::tuple("a.txt", 10, 3)}) {
        const std::shared_ptr<DataRecord> record = table->CreateRecord(name);
        record->set("POS", place);
        record->set("SIZE", size);
    }
    DataBuffer buffer;
    EXPECT_TRUE(table->SortSaveData(buffer, false));
    EXPECT_EQ(Written(buffer),
              "00 00 00 03 00 04 05 00 49 4E 44 45 58 20 00 00 00 01 03 00 50 4F 53 01 04 00 53 49 5A 45 "
              "02 00 00 00 05 00 61 2E 74 78 74 0A 00 00 00 03 00 00 00 "
              "05 00 62 2E 74 78 74 0D 00 00 00 02 00 00 00");
}

TEST(NiceTable, HoldsTablesAndRecordsInCells) {
    auto outer = std::make_shared<NiceTable>();
    outer->SetField("id", FIELD_INT, 0);
    outer->SetField("items", FIELD_TABLE, 1);
    outer->SetField("data", FIELD_DATA, 2);
    outer->SetField("more", FIELD_NICEDATA, 3);
    outer->CreateRecord(2);  // all cells empty
    const std::shared_ptr<DataRecord> record = outer->CreateRecord(1);
    EXPECT_TRUE(record->set("items", Weapons()));
    auto more = std::make_shared<NiceData>();
    // Closes a circle from the table over its row and the record in the cell back to the table.
    more->set("table", outer);
    EXPECT_TRUE(record->set("more", more));
    DataBuffer buffer;
    EXPECT_EQ(outer->serialize(buffer), 0) << "a table that holds itself never ends";
    more->clear();
    more->set("a", 5);
    // Starts over at the beginning, so nothing of the refused attempt stands before the new bytes.
    buffer.seek(0);
    EXPECT_GT(outer->serialize(buffer), 0);
    buffer.seek(0);
    auto read = std::make_shared<NiceTable>();
    ASSERT_TRUE(read->restore(buffer));
    EXPECT_EQ(read->GetRecord(1)->getTable("items")->GetData(8, "name").ToString(), "shield");
    EXPECT_EQ(read->GetRecord(1)->getNice("more")->getInt("a"), 5);
    // An empty DATA cell comes back as a buffer of size 0, not as a null pointer.
    EXPECT_EQ(read->GetRecord(2)->getBuffer("data")->size(), 0);

    // A record cell: schema of one INT column, then its value.
    const tFieldInfo* field = FieldInfoManager::GetFieldInfo(FIELD_RECORD);
    DataBuffer cell = Holding("01 01 00 01 01 00 61 07 00 00 00");
    Data value;
    ASSERT_TRUE(field->restore(value, cell));
    // The record is built from the schema inside the cell and belongs to no table, yet its column
    // can be read by name and it writes the same bytes again.
    EXPECT_EQ(value.As<DataRecord>()->getInt("a"), 7);
    DataBuffer again;
    EXPECT_TRUE(field->serialize(value, again));
    EXPECT_EQ(Written(again), "01 01 00 01 01 00 61 07 00 00 00");
}

TEST(NiceTable, CellsReadBackAsTheyWere) {
    auto outer = std::make_shared<IndexDBTable>();
    outer->SetField("id", FIELD_INT, 0);
    outer->SetField("items", FIELD_TABLE, 1);
    // Adds a row whose cell holds the given table. The three inner tables differ in their columns,
    // and the last has none, so one schema for the whole column would not do.
    const auto holding = [&](int id, const std::shared_ptr<NiceTable>& items) {
        const auto row = outer->CreateRecord(id);
        row->set("items", items);
        return row;
    };
    const auto weapons = holding(1, Weapons());
    holding(2, Load("INT\nother\n5"));
    holding(3, std::make_shared<NiceTable>());
    DataBuffer buffer, again;
    EXPECT_GT(outer->serialize(buffer), 0);
    buffer.seek(0);
    auto read = std::make_shared<NiceTable>();
    ASSERT_TRUE(read->restore(buffer));
    EXPECT_EQ(read->ToString(), outer->ToString());
    EXPECT_EQ(read->GetRecord(1)->getTable("items")->GetData(7, "name").ToString(), "sword")
        << "each has its own columns";
    // After the restore the position of buffer is the number of bytes read, so both writings must
    // have the same length.
    EXPECT_EQ(read->serialize(again), buffer.tell()) << "also with an empty table in it";

    UpdateDataBuffer changes;
    EXPECT_TRUE(changes.saveRecord(*weapons));
    changes.seek(0);
    // A record of the same table has the same columns, which the bytes of a changed row rely on.
    const auto other = outer->NewRecord();
    ASSERT_TRUE(other->restoreUpdate(changes));
    EXPECT_EQ(other->getTable("items")->GetRecordCount(), 2) << "a changed cell travels whole";

    weapons->set("items", outer);
    EXPECT_NE(outer->ToString(), "") << "a table may hold itself";
    // Takes the table out of its own cell again; otherwise the shared pointers would keep it
    // alive.
    weapons->set("items", Weapons());
}

TEST(DataRecord, ReadingAMissingColumnByNameIsLogged) {
    // The test keeps no pointer to the table, so the row has to manage its column lookups after
    // this statement on its own.
    const std::shared_ptr<DataRecord> record = Weapons()->GetRecord(7);
    FrameworkLog log;
    EXPECT_TRUE(record->getData("x").Empty());
    EXPECT_TRUE(log.lines.empty());
    // getData stays silent on a missing column, while get logs the failed name, the index -1 that
    // came of it and the missing value.
    EXPECT_TRUE(record->get("x").Empty());
    EXPECT_EQ(log.lines,
              (std::vector<std::string>{"WARN:  without field >>> x", "WARN:  without field >>> -1",
                                        "WARN:  data object is null, col >>> x"}));
}

TEST(NiceTable, SplitsQuotedLines) {
    // The size of the vector is the number of cells a line must have; fewer make the split fail.
    std::vector<std::string> cells(3);
    EXPECT_TRUE(NiceTable::_SplitCsvLine("1,\"a,b\",c", cells));
    EXPECT_EQ(cells, (std::vector<std::string>{"1", "a,b", "c"}));
    EXPECT_TRUE(NiceTable::_SplitCsvLine("1,2,", cells));
    EXPECT_EQ(cells[2], "");
    // These lines have too few cells, an open quote, text behind a closing quote, or nothing at
    // all.
    for (std::string_view line : {"1,2", "1,\"2,3", "1,\"2\"x,3", ""}) {
        EXPECT_FALSE(NiceTable::_SplitCsvLine(line, cells)) << line;
    }
}

TEST(IndexDBTable, OnlyChangedColumnsTravel) {
    auto table = std::make_shared<IndexDBTable>();
    table->SetField("id", FIELD_INT, 0);
    table->SetField("name", FIELD_STRING, 1);
    table->SetField("rate", FIELD_FLOAT, 2);
    const std::shared_ptr<DataRecord> row = table->CreateRecord(7);
    // Creating the row with its key doesn't count as a change.
    EXPECT_FALSE(row->NeedUpdate());
    UpdateDataBuffer buffer;
    EXPECT_TRUE(buffer.saveTable(*table));
    EXPECT_EQ(Written(buffer), "02 00 00 00 00 00 00 00 00");

    row->set("name", "axe");
    buffer.seek(0);
    EXPECT_TRUE(buffer.saveRecord(*row));
    // The byte 02 has bit 1 set, which stands for column 1, and only that column's value follows:
    // length 3 and "axe".
    EXPECT_EQ(Written(buffer), "8F 1B 18 D5 01 02 03 00 61 78 65");
    buffer.seek(0);
    const std::shared_ptr<DataRecord> other = table->NewRecord();
    // This value is not in the bytes, so it must still be there after the restore.
    other->_set(2, 1.5f);
    EXPECT_TRUE(other->restoreUpdate(buffer));
    EXPECT_EQ(other->getString("name"), "axe");
    EXPECT_EQ(other->getFloat("rate"), 1.5f);

    buffer.seek(0);
    EXPECT_TRUE(buffer.saveTable(*table));
    // In a table's changes the row is preceded by its key as text, 01 00 37 for "7". The row is
    // still included after saveRecord, so saving does not clear the flags; FullAllUpdate(false)
    // does.
    EXPECT_EQ(Written(buffer), "02 00 00 00 00 01 00 00 00 01 00 37 8F 1B 18 D5 01 02 03 00 61 78 65");
    row->FullAllUpdate(false);
    EXPECT_FALSE(row->NeedUpdate());
}

TEST(StateData, FlagsStopAtTheLastByte) {
    // Flags are kept in whole bytes: 10 flags take two bytes, so 15 is still valid and 16 is not.
    // The default has one byte, which ends at flag 7.
    StateData ten(10), eight;
    EXPECT_TRUE(ten.Open(9) && ten.Open(15) && ten.Close(15));
    EXPECT_FALSE(ten.Open(16) || ten.Open(-1) || ten.IsOpen(16) || eight.Open(8));
    // Flag 9 is bit 1 of the second byte.
    EXPECT_EQ(ToHex(ten.Bytes()), "00 02");
    StateData other(10);
    other.Open(1);
    EXPECT_FALSE(ten.Compare(other));
    other.Open(9);
    // The extra flag 1 in the other set does no harm once flag 9 is in both. Sets of different
    // length, as below, don't compare as true.
    EXPECT_TRUE(ten.Compare(other));
    EXPECT_FALSE(ten.Compare(eight));
    int32_t flags = 0;
    // States are bit masks, not positions: 3 sets bits 1 and 2, and taking 1 away leaves 2.
    StateData::SetState(flags, 3, true);
    StateData::SetState(flags, 1, false);
    EXPECT_TRUE(StateData::HasState(flags, 2));
    // The sign bit can't serve as a state, even when it is set.
    EXPECT_FALSE(StateData::HasState(INT32_MIN, INT32_MIN));
}

}  // namespace
