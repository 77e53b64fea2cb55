/*
 * Tests the script module pb by running Lua text against message types that protoc has compiled.
 * The fixture writes two .proto files, has protoc turn them into a descriptor set, and loads that
 * into a script state. Run then executes a piece of script and hands back its result or its error
 * as text, so the tests compare strings in both cases. They cover round trips, the wording of
 * errors, and input too deep or too large to handle.
 */
#include <cstdlib>
#include <gtest/gtest.h>

#include "engine/base/file.h"
#include "engine/base/format.h"
#include "engine/script/state.h"

namespace {

using namespace engine;

// What the protobuf compiler makes of a file, which may import "other.proto".
std::string DescriptorSet(std::string_view text, std::string_view other) {
    const std::string folder = testing::TempDir();
    ReplaceFile(folder + "other.proto", other);
    ReplaceFile(folder + "main.proto", text);
    // The set must hold other.proto too, since main.proto uses its types; --include_imports puts
    // it there. The cd lets protoc find both files by their bare names.
    const std::string command =
        "cd " + folder + " && protoc --include_imports --descriptor_set_out=set main.proto";
    EXPECT_EQ(std::system(command.c_str()), 0);
    return ReadFile(folder + "set").value_or("");
}

class ProtobufTest : public testing::Test {
  protected:
    // GoogleTest builds the fixture anew for each test, so protoc runs once per test and has to be
    // on the path. The two files differ in syntax on purpose: proto2 brings required fields and
    // optional ones that can be absent, proto3 brings maps and a plain field with a default.
    ProtobufTest() {
        state.Globals().Set("descriptors", DescriptorSet(R"(
            syntax = "proto3";
            import "other.proto";
            message Room { map<string, Game.Item> items = 1; map<uint32, double> prices = 2; int32 count = 3;
                           fixed64 seed = 4; })",
                                                         R"(
            syntax = "proto2";
            package Game;
            enum Kind { Npc = 1; Pet = 4; }
            message Item { required int32 id = 1; optional uint64 guid = 2; repeated Item parts = 3; }
            message Login {
                optional string name = 1;
                optional Kind kind = 2;
                repeated sint64 marks = 3 [packed = true];
                optional Item item = 4;
                optional bytes raw = 5;
                optional float speed = 6;
                optional bool isNew = 7;
                oneof way { int32 walk = 8; string ride = 9; }
            })"));
        // pb is a global, not a local, so that the later chunks started by Run can see it.
        state.RunText("pb = require 'pb' pb.load(descriptors)", "=test");
    }
    std::string Run(const std::string& text) {
        try {
            return state.RunText<script::Value>(text, "=test").Text();
        } catch (const script::ScriptError& error) {
            return std::string(error.Message());
        }
    }
    script::State state;
};

TEST_F(ProtobufTest, MessagesComeBackAsTheyWere) {
    // Repeated fields come back as tables even when empty, so the cases spell out marks = {} and
    // parts = {}. 9007199254740993 is 2^53 + 1, which a double cannot hold, and
    // 18446744073709551615 is the greatest uint64; both show whether 64-bit values stay exact.
    const char* const cases[][2] = {
        {"Game.Login",
         "{name = 'a\\0b', kind = 4, marks = {-1, 9007199254740993LL}, isNew = false, speed = 0.5}"},
        {"Game.Login",
         "{marks = {}, item = {id = 3, guid = 18446744073709551615ULL, parts = {{id = 4, parts = {}}}}}"},
        {"Game.Login", "{marks = {}, raw = '\\255\\0', ride = 'horse'}"},
        {"Room", "{items = {sword = {id = 1, parts = {}}}, prices = {[7] = 0.25}, count = -2, seed = 1}"},
    };
    for (const auto& [name, table] : cases) {
        // Show turns a table into text that can be compared: it sorts the entries, as pairs has no
        // fixed order, and drops the LL or ULL that 64-bit integers print, so that -1 and -1LL
        // count as equal. For example, {[7] = 0.25} becomes {7=0.25}.
        EXPECT_EQ(Run(Format(R"(
            local function Show(value)
                if type(value) ~= 'table' then return tostring(value):gsub('U?LL$', '') end
                local parts = {}
                for name, part in pairs(value) do parts[#parts + 1] = name .. '=' .. Show(part) end
                table.sort(parts)
                return '{' .. table.concat(parts, ' ') .. '}'
            end
            local given = Show({1})
            local back = Show(pb.decode('{0}', pb.encode('{0}', {1})))
            return given == back and 'same' or given .. ' / ' .. back)",
                             name, table)),
                  "same");
    }
    // An enum member may be given by name. Field 2 as a varint has the tag 2 * 8 = 0x10, followed
    // by Pet = 4; field 8 has the tag 0x40, followed by 1.
    EXPECT_EQ(Run("return pb.encode('Game.Login', {kind = 'Pet', walk = 1})"), "\x10\x04\x40\x01");
    // Empty bytes are valid for messages without required fields. The proto3 count then reads as
    // 0, while the proto2 kind stays nil.
    EXPECT_EQ(Run("return pb.decode('Room', '').count .. tostring(pb.decode('Game.Login', '').kind)"),
              "0nil");
    EXPECT_EQ(
        Run(R"(pb.parse('syntax = "proto3"; import "other.proto"; message Bag { Game.Item item = 1; }', 'bag')
                     return pb.decode('Bag', pb.encode('Bag', {item = {id = 5}})).item.id)"),
        "5");
    EXPECT_EQ(Run("return require 'protobuf_c'.decode('Game.Item', '\\8\\5').id"), "5");
}

TEST_F(ProtobufTest, MistakesNameTheMessageAndTheField) {
    // In the lacks message, indexes count from 0, so the first entry of parts is parts[0]. The
    // bytes '\10\200x' announce field 1 with a length of 72 + 120 * 128 = 15432, but nothing
    // follows. The table that holds itself would never end without a limit on depth.
    const char* const cases[][2] = {
        {"pb.encode('Game.None', {})", "pb.encode: there is no message Game.None"},
        {"pb.encode('Game.Login', {nam = 1})", "pb.encode: argument 2: Game.Login has no field 'nam'"},
        {"pb.encode('Game.Login', {marks = {1, 'x'}})",
         "pb.encode: Game.Login.marks: number expected, got string"},
        {"pb.encode('Game.Login', {item = {id = 2 ^ 40}})",
         "pb.encode: Game.Login.item.id: number 1099511627776 is out of range"},
        {"pb.encode('Game.Login', {kind = 2})", "pb.encode: Game.Login.kind: Game.Kind has no member 2"},
        {"pb.encode('Game.Login', {item = {parts = {{}}}})",
         "pb.encode: Game.Login lacks item.id, item.parts[0].id"},
        {"local t = {id = 1} t.parts = {t} pb.encode('Game.Item', t)", "tables are nested too deeply"},
        {"pb.decode('Game.Item', '')", "pb.decode: Game.Item lacks id"},
        {"pb.decode('Game.Login', '\\10\\200x')", "pb.decode: these bytes are no Game.Login"},
        {"pb.load('x')", "pb.load: these bytes are no descriptor set"},
        {"pb.parse('syntax = \"proto3\";\\nmessage A { int32 x = 1 }', 'a.proto')",
         "pb.parse: a.proto:2: Expected \";\"."},
        {"pb.parse('syntax = \"proto2\"; message A { optional B b = 1; }', 'a.proto')",
         "pb.parse: a.proto: A.b: \"B\" is not defined."},
    };
    for (const auto& [script, message] : cases) {
        const std::string result = Run(script);
        // Only the end is compared, which leaves room for a script position before the message.
        EXPECT_TRUE(result.ends_with(message)) << script << "\n" << result;
    }
}

// The library calls itself for each level, and the interpreter's stack may be full.
TEST_F(ProtobufTest, TooMuchIsAnErrorAndLeavesTheRestAsItWas) {
    // unpack({}, 1, count) passes that many nils as extra arguments, to bring the stack close to
    // full at sixteen different sizes. Whether each call fails does not matter, so pcall drops the
    // outcome; the last line checks that encoding still works afterwards.
    EXPECT_EQ(Run(R"(
        for count = 7980, 7995 do
            pcall(function() pb.encode('Game.Login', {name = 'a'}, unpack({}, 1, count)) end)
        end
        return pb.decode('Game.Login', pb.encode('Game.Login', {name = 'a', item = {id = 5}})).item.id)"),
              "5");
    EXPECT_EQ(Run("return select(2, pcall(pb.parse, ('message A {'):rep(1e5) .. ('}'):rep(1e5), 'deep'))"),
              "pb.parse: blocks are nested too deeply");
    // Here nothing is nested in the text: M1 has a field of type M2, and so on up to M20001, which
    // is declared first to end the chain. Parsing must succeed, as an error there would be
    // returned instead. Encoding is refused even for an empty table, because the limit concerns
    // the types that M1 leads to, not the data.
    EXPECT_EQ(Run(R"(
        local texts = {'syntax = "proto3"; message M20001 {}'}
        for i = 1, 20000 do texts[i + 1] = ('message M%d { M%d next = 1; }'):format(i, i + 1) end
        pb.parse(table.concat(texts), 'long')
        return select(2, pcall(pb.encode, 'M1', {})))"),
              "pb.encode: M1 leads to too many messages");
}

}  // namespace
