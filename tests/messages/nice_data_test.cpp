/*
 * Pins down the byte format of keyed and slot-numbered records, the conversions of the values in
 * them and the hashing and naming of types. Most record tests write into a DataBuffer and read the
 * bytes back into a fresh record, or feed hand-written hex to restore. The exact bytes and log
 * lines are expected, so a change to the format or to a message shows up here.
 */
#include "messages/records/nice_data.h"

#include <gtest/gtest.h>

#include "../hex.h"
#include "framework_log.h"
#include "messages/data_buffer.h"
#include "messages/records/static_define.h"

namespace {

// Only the bytes up to the write position belong to the record, since the storage of the buffer
// may be longer.
std::string RecordBytes(const tNiceData& record) {
    DataBuffer buffer;
    EXPECT_TRUE(record.serialize(buffer));
    return ToHex(buffer.getData().first(static_cast<size_t>(buffer.tell())));
}

bool Restore(tNiceData& record, std::string_view hex) {
    DataBuffer buffer;
    buffer._setData(FromHex(hex));
    return record.restore(buffer);
}

TEST(NiceData, WritesItsEntriesInTheOrderInWhichTheyCame) {
    NiceData record;
    EXPECT_EQ(RecordBytes(record), "00");
    record.set("ID", 7);
    record.set("name", "sword");
    record.set("on", true);
    // One byte counts the entries. Each entry then has a two-byte key length, low byte first, the
    // key, a type byte and the value: 02 00 49 44 is "ID", 01 marks an int32 and 07 00 00 00 is 7.
    // A string value has a two-byte length of its own.
    const std::string bytes =
        "03 02 00 49 44 01 07 00 00 00 04 00 6E 61 6D 65 04 05 00 73 77 6F 72 64 02 00 6F 6E 05 01";
    EXPECT_EQ(RecordBytes(record), bytes);

    NiceData read;
    EXPECT_TRUE(Restore(read, bytes));
    EXPECT_EQ(RecordBytes(read), bytes);
}

TEST(NiceData, EveryKindOfValueComesBackAsItself) {
    NiceData record;
    auto nested = std::make_shared<ArrayNiceData>();
    nested->set(10, 5);
    // Slots travel without keys: 0B 00 announces 11 slots, ten single 00 bytes stand for the empty
    // slots 0 to 9, and slot 10 follows with its type and value.
    EXPECT_EQ(RecordBytes(*nested), "0B 00 00 00 00 00 00 00 00 00 00 00 01 05 00 00 00");
    record.set("short", int16_t(-3));
    record.set("byte", uint8_t(200));
    record.set("float", 1.5f);
    record.set("double", -2.5);
    record.set("uint64", uint64_t(1) << 40);
    record.set("nested", nested);
    record.SetIntArray("numbers", {1, 2});
    DataBuffer buffer;
    ASSERT_TRUE(record.serialize(buffer));
    buffer.seek(0);
    NiceData read;
    ASSERT_TRUE(read.restore(buffer));
    for (const auto& [key, value] : record.mDataMap) {
        EXPECT_EQ(read.get(key).Type(), value.Type()) << key;
        // Values from FIELD_DATA up are compared by type alone here; the nested record and the
        // numbers are read out below.
        if (value.Type() < FIELD_DATA) {
            EXPECT_EQ(read.getString(key), value.ToString()) << key;
        }
    }
    std::shared_ptr<tNiceData> slots;
    ASSERT_TRUE(read.get("nested", slots));
    EXPECT_EQ(slots->getInt("10"), 5);
    // Reading the array must not use it up, so the second round expects the same numbers.
    for (int twice = 0; twice < 2; ++twice) {
        std::vector<int32_t> numbers;
        EXPECT_TRUE(read.GetIntArray("numbers", numbers));
        EXPECT_EQ(numbers, (std::vector<int32_t>{1, 2}));
    }
}

TEST(NiceData, TypedGettersTakeOnlyTheirOwnType) {
    NiceData record;
    record.set("short", int16_t(3));
    int32_t whole = 9;
    // A typed get doesn't convert, and on failure it overwrites the caller's 9 with 0. getInt
    // below does convert the short.
    EXPECT_FALSE(record.get("short", whole));
    EXPECT_EQ(whole, 0);
    EXPECT_EQ(record.getInt("short"), 3);
    // An unsigned value is stored as an int32 with the same bits, so 4294967295 comes back as -1.
    record.set("id", uint32_t(4294967295));
    EXPECT_TRUE(record.get("id", whole));
    EXPECT_EQ(whole, -1);
    record.set("id", nullptr);
    EXPECT_EQ(record.getInt("id"), -1);
    // Unlike set with nullptr, after which the entry still reads -1, SetItem puts the null in, and
    // writing the record then throws.
    record.SetItem("id", nullptr);
    DataBuffer buffer;
    EXPECT_THROW(record.serialize(buffer), std::runtime_error);
}

TEST(NiceData, RefusesWhatItCouldNotReadBack) {
    NiceData record;
    // The count of entries is a single byte, so 256 of them can't be announced. The refusal must
    // come before anything is written.
    for (int i = 0; i < 256; ++i) record.set(std::to_string(i), i);
    DataBuffer buffer;
    EXPECT_FALSE(record.serialize(buffer));
    EXPECT_EQ(buffer.tell(), 0);

    // A record in itself never ends.
    auto endless = std::make_shared<NiceData>();
    endless->set("me", endless);
    EXPECT_FALSE(endless->serialize(buffer));
    endless->dump("");
    // Breaks the circle of shared pointers; without this the record would keep itself alive.
    endless->clear();

    // Nor may a buffer lose its bytes while it is written into itself.
    auto self = std::make_shared<DataBuffer>();
    self->write(5);
    record.clear();
    record.set("a", self);
    // The buffer stands at 4 after the number, so the record goes behind it, and the first four
    // bytes must survive while the same buffer is both source and target.
    EXPECT_TRUE(record.serialize(*self));
    EXPECT_EQ(ToHex(self->getData().first(12)), "05 00 00 00 01 01 00 61 0A 10 00 00");
}

TEST(NiceData, CutInputFailsWhereverItEnds) {
    NiceData record;
    auto nested = std::make_shared<NiceData>();
    nested->set("text", "abc");
    record.set("nested", nested);
    record.set("id", 7);
    const std::string bytes = RecordBytes(record);
    // Each byte takes three characters of hex text, so steps of three cut between bytes. The
    // longest cut lacks just the last byte.
    for (size_t length = 0; length < bytes.size(); length += 3) {
        NiceData read;
        EXPECT_FALSE(Restore(read, bytes.substr(0, length))) << length;
    }
    // 100 records, each in the one before.
    std::string deep;
    // Each round opens a record with one entry under an empty key, and the final 00 is the empty
    // innermost record, so the input is refused although it doesn't break off.
    for (int i = 0; i < 100; ++i) deep += "01 00 00 0D 01 ";
    NiceData read;
    EXPECT_FALSE(Restore(read, deep + "00"));
    ArrayNiceData slots;
    // FF FF announces 65535 slots, but only one follows. The failed read must leave the array at
    // its 8 slots.
    EXPECT_FALSE(Restore(slots, "FF FF 00"));
    EXPECT_EQ(slots.size(), 8);
}

TEST(NiceData, RestoringReportsWhatItReplacesAndDoesNotKnow) {
    FrameworkLog log;
    NiceData record;
    record.set("a", "old");
    // a = 5, then an entry b of a type without codec, then c = true
    EXPECT_TRUE(Restore(record, "03 01 00 61 01 05 00 00 00 01 00 62 09 01 00 63 05 01"));
    EXPECT_EQ(record.getInt("a"), 5);
    EXPECT_EQ(record.getString("b"), "UNKNOW");
    EXPECT_TRUE(record.getBool("c"));
    record.get("d");
    EXPECT_EQ(log.lines, (std::vector<std::string>{"WARN: already add key > a", "ERROR:unkown type > 9",
                                                   "XXX WARN: no exist data >>>d"}));
}

TEST(ArrayNiceData, TextKeysAreSlotNumbers) {
    ArrayNiceData slots;
    slots.set("3", 7);
    // A key that is no number is passed over and adds no slot.
    slots.set("x", 1);
    EXPECT_EQ(slots.get(3).Int(), 7);
    EXPECT_TRUE(slots.Contains("3") && !slots.Contains(2) && !slots.Contains("x"));
    Data value;
    // An empty slot within the range 0 to 7 can be read, although Contains denies it; slot 8 is
    // out of range.
    EXPECT_TRUE(slots.getData("2", value));
    EXPECT_FALSE(slots.getData("8", value));
    EXPECT_TRUE(slots.remove(3));
    EXPECT_FALSE(slots.Contains(3));
    // Removing empties the slot and doesn't shrink the array.
    EXPECT_EQ(slots.size(), 8);
}

struct Player {
    int32_t level = 1;
    std::string name = "none";
    uint32_t hidden = 5;
    // FullData and RestoreToTarget match record keys with the field names given here.
    static void Describe(engine::TypeBuilder<Player>& type) {
        type.Name("Player").Field("level", &Player::level).Field("name", &Player::name);
        type.Field("hidden", &Player::hidden);
    }
};

TEST(NiceData, TakesAndGivesTheFieldsOfAnObject) {
    NiceData record;
    EXPECT_TRUE(record.FullData(Player{.level = 12, .name = "Ayla"}));
    EXPECT_EQ(record.Count(), 2) << "a uint32_t can't travel";
    // A key without a field of that name must not disturb the restore.
    record.set("more", 1);
    Player player;
    EXPECT_TRUE(record.RestoreToTarget(player));
    EXPECT_EQ(player.level, 12);
    EXPECT_EQ(player.name, "Ayla");
    // An entry whose type doesn't fit its field leaves the field as it was, so level must stay 3
    // and not become 12.
    record.set("level", "12");
    record.SetItem("hidden", nullptr);
    player.level = 3;
    record.RestoreToTarget(player);
    EXPECT_EQ(player.level, 3) << "a text is no int32";
    EXPECT_EQ(player.hidden, 5u);
}

TEST(Data, ConvertsByItsOwnRules) {
    struct Case {
        Data value;
        std::string text;
        int32_t whole;
        float real;
        bool flag;
        uint64_t large;
    };
    // The columns are text, Int, Float, Bool and UInt64. Large reals stop at the limit (1e30 gives
    // INT32_MAX), while a uint64 keeps its low 32 bits (0x100000005 gives 5). Negative numbers
    // become UINT64_MAX when they are -1. Bool differs between float and double: -1.0f is true,
    // -1.0 is false.
    const Case cases[] = {
        {{}, "", 0, 0, false, 0},
        {-1, "-1", -1, -1, true, UINT64_MAX},
        {int16_t(3), "3", 3, 3, true, 3},
        {uint8_t(200), "200", 200, 200, true, 200},
        {true, "True", 1, 1, true, 1},
        {0.000001f, "1E-06", 0, 0.000001f, false, 0},
        {-1.0f, "-1", -1, -1, true, UINT64_MAX},
        {-1.0, "-1", -1, -1, false, UINT64_MAX},
        {2.9, "2.9", 2, 2.9f, true, 2},
        {1e30, "1E+30", INT32_MAX, 1e30f, true, UINT64_MAX},
        {uint64_t(0x100000005), "4294967301", 5, 4294967301.0f, true, 0x100000005},
        {"42", "42", 42, 42, true, 42},
        {"Yes", "Yes", 0, 0, true, 0},
        {"1.5", "1.5", 0, 1.5f, false, 0},
        {"", "", 0, 0, false, 0},
    };
    for (const Case& c : cases) {
        EXPECT_EQ(c.value.ToString(), c.text);
        EXPECT_EQ(c.value.Int(), c.whole) << c.text;
        EXPECT_EQ(c.value.Float(), c.real) << c.text;
        EXPECT_EQ(c.value.Bool(), c.flag) << c.text;
        EXPECT_EQ(c.value.UInt64(), c.large) << c.text;
    }
    // Made after the loop, so that whatever the rows above log is not among the expected lines.
    FrameworkLog log;
    EXPECT_EQ(Data("abc").Int(), 0);
    EXPECT_EQ(Data(std::make_shared<DataBuffer>()).ToString(), "Size 8");
    EXPECT_EQ(log.lines, (std::vector<std::string>{"ERROR:string to int fail >abc",
                                                   "ERROR:No unkwon data type>DataBuffer"}));
}

TEST(StaticDefine, HashesNamesAsThePeersDo) {
    EXPECT_EQ(StaticDefine::StringID("abc"), 283535541);
    // StringID returns a signed number; the cast lets the expected hash be written in hex.
    EXPECT_EQ(static_cast<uint32_t>(StaticDefine::StringID("NodifyClientConnectOk")), 0x9140AAF4);
    EXPECT_EQ(StaticDefine::StringID(""), 0);
    // 1040 characters are still hashed, while 1041 give 0, the same result as the empty name.
    EXPECT_NE(StaticDefine::StringID(std::string(1040, 'x')), 0);
    EXPECT_EQ(StaticDefine::StringID(std::string(1041, 'x')), 0);
    EXPECT_EQ(StaticDefine::MakeMD5("abc"), "900150983cd24fb0d6963f7d28e17f72");
}

// ToType and ToStringType are not inverses: FIELD_DOUBLE has the name "DOUBLE", but that name
// leads to FIELD_NULL. The lookup also minds upper and lower case.
TEST(StaticDefine, FindsOnlySomeTypesByName) {
    EXPECT_EQ(StaticDefine::ToType("UINT64"), FIELD_UINT64);
    for (std::string_view name : {"DOUBLE", "RECORD", "NICEDATA", "int", ""}) {
        EXPECT_EQ(StaticDefine::ToType(name), FIELD_NULL) << name;
    }
    EXPECT_EQ(StaticDefine::ToStringType(FIELD_DOUBLE), "DOUBLE");
    EXPECT_EQ(StaticDefine::ToStringType(FIELD_INT_RELATION), "");
    EXPECT_EQ(StaticDefine::ToObjectType(FIELD_RECORD), nullptr);
    EXPECT_EQ(StaticDefine::GetType(std::make_shared<ArrayNiceData>()), FIELD_NICEDATA);
    EXPECT_EQ(StaticDefine::GetType(uint32_t(1)), FIELD_NULL);
}

}  // namespace
