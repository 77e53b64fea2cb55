/*
 * Runs short Lua texts against the bound buffer and record classes and compares the text they
 * return with values worked out by hand. The fixture binds everything into a state of its own, so
 * a Lua global lasts from one Run to the next within a test and no longer. Objects cross in both
 * directions: C++ sets shared pointers as globals or passes a raw pointer to a Lua function, and a
 * script leaves a record behind for C++ to inspect.
 */
#include <gtest/gtest.h>

#include "../hex.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "engine/script/calls.h"
#include "messages/byte_buffer.h"
#include "messages/data_buffer.h"
#include "messages/records/nice_data.h"
#include "messages/records/nice_table.h"
#include "script/bindings.h"

namespace {

using engine::script::ScriptError;
using engine::script::Value;

class RecordScripts : public testing::Test {
  protected:
    RecordScripts() { BindAll(state); }

    // A script error comes back as its message, so a check can look for an expected error in the
    // same string that otherwise holds the result.
    std::string Run(const std::string& text) {
        try {
            return state.RunText<Value>(text, "=test").Text();
        } catch (const ScriptError& error) {
            return std::string(error.Message());
        }
    }

    engine::script::State state;
};

TEST_F(RecordScripts, BuildAndReadFrames) {
    const std::string bytes = Run(R"(
        local buffer = Velder.ByteBuffer.GetOrNew()
        buffer:WriteRawProto(1500, "a\0c")
        buffer:WriteRequestMsg(300, nil, 1)
        return buffer:ToBytes())");
    // DC 05 is 1500 and 07 00 the frame's length, 4 bytes of head and the three of the text, whose
    // zero byte must survive the way out of Lua and back. The nil of the request adds no payload,
    // so its length is 6 with the serial 1.
    EXPECT_EQ(ToHex(engine::AsBytes(bytes)), "DC 05 07 00 61 00 63 2C 01 06 00 01 00");

    // The socket client hands over one buffer again and again.
    Velder::ByteBuffer received(16, true);
    received.InitClear(3);
    // FF FF has to arrive as the unsigned 65535, not as -1; the raw read then takes the x that is
    // left.
    std::copy_n("\xFF\xFFx", 3, received.GetBuffer().begin());
    state.RunText("function read(buffer) return buffer:ReadShort() .. buffer:ReadRawBuffer() end", "=test");
    EXPECT_EQ(state.FindFunction("read").Call<std::string>(&received), "65535x");
    EXPECT_NE(Run("Velder.ByteBuffer('ab'):ReadInt()").find("4 bytes to read, 2 left"), std::string::npos);
}

TEST_F(RecordScripts, ValuesKeepTheirKind) {
    // Nine calls of set leave a Count of 8, because setting nil adds no entry. A missing name is
    // told by the first result of getData, false. 9007199254740993 is 2^53 + 1, the first whole
    // number that a double can't hold, so it is written as an Int64.
    EXPECT_EQ(Run(R"(
        record = NiceData()
        local inner = NiceData()
        inner:set("x", 1.5)
        record:set("whole", 7)
        record:set("id", 4294967295)
        record:set("long", 0xFFFFFFFFFFFFFFFFULL)
        record:set("below", -2 * Int64 "9007199254740993")
        record:set("text", "a")
        record:set("flag", true)
        record:set("inner", inner)
        record:set("table", {n = 5})
        record:set("nothing", nil)
        local isThere, value = record:getData("missing")
        return table.concat({record:get("whole"), record:get("id"), tostring(record:get("long")), record:get("below") / 2 ^ 53, record:get("text"),
            tostring(record:get("flag")), record:get("inner"):get("x"), record:get("table").n,
            tostring(record:get("nothing")), tostring(isThere), tostring(value), record:Count()}, " "))"),
              "7 4294967295 18446744073709551615 -2 a true 1.5 5 nil false nil 8");
    const auto record = state.Globals().Get<std::shared_ptr<NiceData>>("record");
    ASSERT_TRUE(record);
    EXPECT_EQ(record->get("whole").Type(), FIELD_INT);
    // The same 32 bits read as a signed number: 4294967295 - 2^32 = -1, while the script above got
    // the unsigned value back.
    EXPECT_EQ(record->getInt("id"), -1);
    EXPECT_EQ(record->get("long").Type(), FIELD_UINT64);
    EXPECT_EQ(record->get("inner").Type(), FIELD_NICEDATA);
}

TEST_F(RecordScripts, BuffersPassFromRecordsToTables) {
    auto table = std::make_shared<NiceTable>();
    table->SetField("id", FIELD_INT, 0);
    table->CreateRecord(5);
    auto buffer = std::make_shared<DataBuffer>();
    table->serialize(*buffer);
    // The position stands behind the written bytes after serialize, and restore in the script has
    // to begin at the first one.
    buffer->seek(0);
    auto record = std::make_shared<NiceData>();
    record->set("table", buffer);
    state.Globals().Set("record", record);
    // The text is made of the result of restore, the count of 1 row and numbers[1], which is 4
    // because the bound array counts from 0.
    EXPECT_EQ(Run(R"(
        record:SetIntArray("numbers", {3, 4})
        local isThere, numbers = record:GetIntArray("numbers")
        local t = NiceTable()
        return tostring(t:restore(record:get("table"))) .. t:GetRecordCount() .. numbers[1])"),
              "true14");

    state.Globals().Set("path", testing::TempDir() + "scripts.pak");
    // Three trues with nothing between them mean that the problem text was empty. The resource
    // goes in as Table and is asked for as TABLE, so the lookup has to ignore case.
    EXPECT_EQ(Run(R"(
        TableManager.mPackTool:InitReset(false, true)
        TableManager.mPackTool:AppendResourceData("Table", record:get("table"))
        local isWritten, problem = TableManager.mPackTool:GeneratePack(path, false)
        local pack = ResourcesPack()
        return tostring(isWritten) .. problem .. tostring(pack:load(path)) ..
               tostring(pack:loadResource("TABLE") ~= nil))"),
              "truetruetrue");
}

// 3000000000 is too large for a 32-bit int but exact as a float, being 5859375 * 512, so the
// comparison in the script may use ==. 2^32 + 7 would turn into 7 if it were cut to 32 bits and
// would delete the wrong row, so that call must fail.
TEST_F(RecordScripts, TablesAreFilledAndSearched) {
    // The number 7 and the text "7" find the same row. Setting its id to 9 moves it, so 7 then
    // gives nil and 9 gives the rate 1.5. After them stand the table index DEFAULT, the 2 rows and
    // the cell a,b, whose quotes keep its comma from splitting it.
    EXPECT_EQ(Run(R"(
        local t = NiceTable()
        t:SetField("id", "INT", 0)
        t:SetField("name", "STRING", 1)
        t:SetField("rate", "FLOAT", 2)
        t:CreateRecord(7):set("name", "sword")
        t:GetRecord("7"):set(2, 1.5)
        t:CreateRecord("8")
        local names = ""
        local it = t:GetTableIt()
        while it:MoveNext() do names = names .. it:GetRecord():getString("id") .. "," end
        local row = t:GetRecord(7)
        assert(row:set("rate", 3000000000) and row:getFloat("rate") == 3000000000)
        assert(row:_set(2, 3000000000) and row:set("rate", 1.5))
        assert(row:set("name", 3000000000) and row:getString("name") == "3000000000")
        assert(not pcall(t.DeleteRecord, t, 2 ^ 32 + 7) and t:GetRecord(7) == row)
        row:set("id", 9)
        assert(not NiceTable():restore(nil), "an event or a row may have no table")
        local ok, cells = NiceTable._SplitCsvLine('1,"a,b",c', {"", "", ""})
        return names .. tostring(t:GetRecord(7)) .. t:GetData(9, "rate") .. row.mTable.mTableIndex ..
            t:GetAllRecord().Count .. cells[1])"),
              "7,8,nil1.5DEFAULT2a,b");
}

}  // namespace
