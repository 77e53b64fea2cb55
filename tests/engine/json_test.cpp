/*
 * Turns described records into JSON text and back and compares the results. Item and Sheet name
 * their fields to a TypeBuilder in Describe, and ToJson and FromJson work from those descriptions,
 * so the expected texts hold the names given there. One test goes from record to text to record,
 * one reads forms that people write by hand, and one feeds faulty texts and looks at both the
 * message and the record. The members' defaults count: 7 for id and 5 for seen are expected
 * wherever a text gave nothing or failed.
 */
#include "engine/reflect/json.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>

namespace {

using namespace engine;

// 200 lies beyond the range of a signed byte, so a value that went through one would come out as
// -56.
enum class ItemKind : uint8_t { None, Fire, Last = 200 };
const EnumInfo& DescribeEnum(ItemKind) {
    static const EnumInfo info{"Kind", {{"None", 0}, {"Fire", 1}, {"Last", 200}}};
    return info;
}

struct Item {
    int64_t id = 7;
    std::string name;
    ItemKind kind = ItemKind::None;

    static void Describe(TypeBuilder<Item>& type) {
        type.Name("Item").Field("id", &Item::id).Field("name", &Item::name).Field("kind", &Item::kind);
    }
};

struct Sheet : Item {
    bool open = false;
    uint64_t mask = 0;
    float part = 0.1f;
    double exact = 0;
    Vec3 place{1, 2, 3};
    Quat turn = noRotation;
    Color color;
    Rect area;
    std::vector<Item> items;
    std::array<int16_t, 2> pair{};
    Curve fade;
    int seen = 5;

    static void Describe(TypeBuilder<Sheet>& type) {
        type.Name("Sheet").Base<Item>().Field("open", &Sheet::open).Field("mask", &Sheet::mask);
        type.Field("part", &Sheet::part).Field("exact", &Sheet::exact).Field("place", &Sheet::place);
        type.Field("turn", &Sheet::turn).Field("color", &Sheet::color).Field("area", &Sheet::area);
        type.Field("items", &Sheet::items).Field("pair", &Sheet::pair).Field("fade", &Sheet::fade);
        // A field with fieldRuntime stays out of the text in both directions: the first test's
        // text has no seen, and the second offers 9 and still finds 5.
        type.Field("seen", &Sheet::seen, fieldRuntime);
    }
};

TEST(Json, WritesFieldsInOrderAndReadsThemBackUnchanged) {
    Sheet sheet;
    sheet.id = std::numeric_limits<int64_t>::min();
    // 2^64 - 1 needs 64 bits and a double holds 53, so this number would change if it went through
    // floating point.
    sheet.mask = std::numeric_limits<uint64_t>::max();
    sheet.name = "a \"b\"\n战";
    sheet.kind = ItemKind::Last;
    sheet.exact = 1e300;
    sheet.items.resize(2);
    sheet.fade = Curve::Linear(0, 0, 1, 1);
    const std::string text = ToJson(sheet);
    // The enum is written as its number, and the float 0.1f as 0.1, not with the further digits it
    // would show as a double.
    EXPECT_EQ(text,
              R"({"id":-9223372036854775808,"name":"a \"b\"\n战","kind":200,"open":false,)"
              R"("mask":18446744073709551615,"part":0.1,"exact":1e+300,"place":[1,2,3],"turn":[0,0,0,1],)"
              R"("color":[1,1,1,1],"area":[0,0,0,0],)"
              R"("items":[{"id":7,"name":"","kind":0},{"id":7,"name":"","kind":0}],"pair":[0,0],)"
              R"("fade":[{"time":0,"value":0,"inTangent":1,"outTangent":1},)"
              R"({"time":1,"value":1,"inTangent":1,"outTangent":1}]})");
    Sheet read;
    std::string error;
    ASSERT_TRUE(FromJson(text, read, error)) << error;
    EXPECT_EQ(ToJson(read), text);
    // The name breaks off after two bytes of a three-byte character, and JSON has no form for NaN.
    // The text must parse all the same, and exact keeps the 1e300 from the reading before.
    sheet.name = "cut \xe6\x88";
    sheet.exact = std::nan("");
    ASSERT_TRUE(FromJson(ToJson(sheet), read, error))
        << "whatever a record holds, its text is JSON: " << error;
    EXPECT_EQ(read.exact, 1e300);
}

TEST(Json, ReadsWhatPeopleWrite) {
    Sheet sheet;
    std::string error;
    // The value under the unknown key has an id of its own, which must not reach the record's id.
    // Unlike the text above, this one gives the enum by name, the colour as hex digits, the
    // rotation as three angles and the curve's keys as pairs.
    ASSERT_TRUE(FromJson(R"({"unknown":[{"id":[1,{}]}],"kind":"Fire","color":"#ff000080","open":null,
        "area":[1,2,30,40],"turn":[0,90,0],"items":[{"name":"x"}],"fade":[[0,1],[2,3]],"seen":9})",
                         sheet, error))
        << error;
    EXPECT_EQ(sheet.id, 7);
    EXPECT_EQ(sheet.kind, ItemKind::Fire);
    EXPECT_FLOAT_EQ(sheet.color.a, 128 / 255.f);
    EXPECT_EQ(sheet.area.height, 40);
    EXPECT_NEAR((sheet.turn * forward3).x, 1, 1e-6);
    EXPECT_EQ(sheet.items.at(0).id, 7);
    EXPECT_EQ(sheet.fade.keys.at(1).value, 3);
    EXPECT_EQ(sheet.seen, 5);
}

TEST(Json, NamesThePlaceOfAFaultAndLeavesTheRecord) {
    // Each case pairs a text with a part of the message it must bring. 70000 is beyond the 32767
    // of an int16_t. Of the two texts with a million brackets, the first is stopped by the
    // record's type; under the unknown key x no type can refuse them, so the limit on depth has
    // to.
    const std::pair<std::string, const char*> cases[] = {
        {R"({"id":1,"items":[{"id":1},{"id":"x"}]})", "items[1].id: the field can't take a text"},
        {R"({"id":1,"pair":[1,70000]})", "pair[1]: the field can't take this number"},
        {R"({"id":1,"pair":[1,2,3]})", "pair[2]: the field takes fewer values"},
        {R"({"id":1.5})", "id: the field can't take this number"},
        {R"({"id":1,"place":[1,2]})", "place: the field has the wrong count of numbers"},
        {R"({"id":1,"place":[1,2,3,4,5]})", "place: the field has the wrong count of numbers"},
        {R"({"id":1,"kind":"Ice"})", "kind: the field can't take a text"},
        {R"({"id":1,"area":3})", "area: the field can't take this number"},
        {R"({"id":1,"name":{}})", "name: the field can't take an object in braces"},
        {R"([[1]])", "[0]: the field can't take a list in brackets"},
        {R"({"id":1,)", "parse error"},
        {"", "parse error"},
        {std::string(1000000, '['), "can't take a list"},
        {R"({"x":)" + std::string(1000000, '['), "nested too deeply"},
    };
    for (const auto& [text, expected] : cases) {
        Sheet sheet;
        std::string error;
        EXPECT_FALSE(FromJson(text, sheet, error)) << text;
        EXPECT_NE(error.find(expected), std::string::npos) << error;
        // Several texts give a good id of 1 before the fault, so a reader that filled the record
        // as it went would leave 1 here.
        EXPECT_EQ(sheet.id, 7);
    }
}

}  // namespace
