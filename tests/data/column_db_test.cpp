/*
 * Checks a store that keeps its rows as columns, and two filters for blocked words. The first test
 * fills a table by hand, initialises the database and then the typed wrappers over it, and reads
 * the same rows from C++ and from scripts; after that it changes the data to show that groups
 * follow only with another Init. The other tests mask words, once by expressions that are prepared
 * first and once by a tree of characters. Objects made in the world are cleared at the end of the
 * test that made them.
 */
#include <gtest/gtest.h>

#include "data/field_table_wrapper_center.h"
#include "data/prefix_trie_table.h"
#include "engine/scene/world.h"
#include "engine/script/binder.h"
#include "table_fixture.h"

// Declared outside the unnamed namespace, since inside it this would be a different function,
// private to the file.
void BindRawDb(engine::script::Binder& binder);

namespace {

using namespace TarnGame;

TEST(ColumnDbTest, RowsComeByKeyAndByGroup) {
    const LogLines log;
    auto* object = engine::SceneObject::Create("data");
    auto* table = object->AddComponent<FieldBasedTable>();
    IntField id, scene;
    id.name = "ID";
    id.data = {10, 20, 30};
    scene.name = "SceneID";
    scene.data = {5, 7, 5};
    IntArrayField sizes;
    sizes.name = "sizes";
    // Every two values belong to one row, so row 20, the second, has 3 and 4, and sizes[2] is 4 in
    // a script.
    sizes.arrayCellSize = 2;
    sizes.arrayData = {1, 2, 3, 4, 5, 6};
    table->intFields = {id, scene};
    table->intArrayFields = {sizes};
    table->keyName = "ID";
    auto* db = object->AddComponent<FieldBasedDBData>();
    // The second entry has no table. Init must log that and carry on with the others.
    db->tables = {{"place", table}, {"gone", nullptr}};
    db->tables[0].groupFieldName = {"SceneID"};
    db->Init();
    object->AddComponent<FieldTableWrapperCenter>()->Init(*db);

    const PlaceTableWrapper& places = *FieldTableWrapperCenter::Instance()->placeTable;
    EXPECT_EQ(places.FindRow(20).SceneID(), 7);
    EXPECT_EQ(places.FindRow(20).CenterX(), 0) << "there is no such column";
    EXPECT_EQ(places.FindRow(21).SceneID(), 0);
    ASSERT_TRUE(places.FindGroupSceneID(5));
    // Scene 5 holds the first and the third row, so the last ID is 30.
    EXPECT_EQ(places.FindGroupSceneID(5)->back().ID(), 30);
    EXPECT_FALSE(places.FindGroupSceneID(6));

    engine::script::State state;
    const engine::script::Table target = state.Globals().AddTable("rows");
    table->QueryRow(20, target);
    // Row 21 doesn't exist, but the target still gets an empty table for it, so a script can index
    // it.
    table->QueryRow(21, target);
    table->GroupedKeyBy("SceneID", 5, state.Globals().AddTable("keys"));
    state.RunText(
        "text = rows[20].SceneID .. ' ' .. rows[20].sizes[2] .. ' ' .. #keys .. ' ' .. keys[2] .. ' ' .. "
        "tostring(next(rows[21]))",
        "test");
    EXPECT_EQ(state.Globals().Get<std::string>("text"), "7 4 2 30 nil");
    EXPECT_EQ(log.lines, (std::vector<std::string>{"target table is null, t.name=gone"}));

    engine::script::Binder binder;
    BindRawDb(binder);
    state.Globals().Set("places", table);
    // Row numbers and bound lists count from 0, the script's own tables from 1: key 30 is row 2,
    // while keys[2] is the second ID of scene 5.
    state.RunText(
        "local ids, scenes = places:FindField('ID'), places.intFields[1]\n"
        "local keys = {}\n"
        "ids:FillGroupedIndices(keys, scenes:GetGroupedIndex(5))\n"
        "text = ids:FindKeyIndex(30) .. ' ' .. keys[2] .. ' ' .. places:GetFieldByType(0).Count .. ' ' .. "
        "places:GetDataCount() .. ' ' .. ids.data[1] .. ' ' .. tostring(places:GetFieldByType(9))",
        "test");
    EXPECT_EQ(state.Globals().Get<std::string>("text"), "2 30 2 3 20 nil");

    EXPECT_THROW(state.RunText("places.intFields:Clear()", "test"), std::exception) << "still looked up";
    // Changing the data leaves the index as it was: scene 5 still gives rows 0 and 2, even after
    // FilterGroups. Only Init finds that it is now row 2 alone.
    table->intFields[1].data = {7, 7, 5};
    table->intFields[1].FilterGroups();
    EXPECT_EQ(*table->FindField("SceneID")->GetGroupedIndex(5), (Field::Rows{0, 2}))
        << "not indexed again yet";
    EXPECT_TRUE(table->Init());
    EXPECT_EQ(*table->FindField("SceneID")->GetGroupedIndex(5), (Field::Rows{2}));

    // SceneID now has 2 values against 3 in ID, so Init refuses the table.
    table->intFields[1].data.pop_back();
    EXPECT_FALSE(table->Init());
    EXPECT_EQ(log.lines.back(), "Field count not match, current=2, name=SceneID, last=3, lastName=ID");
    engine::World::Get().Clear();
}

TEST(BlockedWordsTest, ExpressionsMaskWhatTheyMatch) {
    auto* words = engine::SceneObject::Create("words")->AddComponent<PrefixTrieTable>();
    EXPECT_FALSE(words->HasBlockWords("abc"));
    words->data = {"abc", "(a+)+$", words->ReplackSprcialChar("x.y")};
    // The filter may not be ready when this returns, hence the wait before it is used.
    words->InitFilter();
    while (!words->IsInit()) std::this_thread::yield();
    // Case doesn't matter, and a match of whatever length becomes a single star. The word x.y was
    // escaped, so its dot doesn't match the z in xzy.
    EXPECT_EQ(words->StringFilter("xxABCxx x.y xzy"), "xx*xx * xzy");
    EXPECT_FALSE(words->HasBlockWords("xzy"));
    EXPECT_TRUE(words->HasBlockWords("好abc")) << "any letters around it";
    // The nested repeat in (a+)+$ can split a run of letters in countless ways, and the final !
    // makes all of them fail. Such a text counts as blocked and is masked whole.
    std::string endless(5000, 'a');
    endless += '!';
    EXPECT_TRUE(words->HasBlockWords(endless)) << "it would take for ever to be sure";
    EXPECT_EQ(words->StringFilter("abc" + endless), "*");
    EXPECT_EQ(words->StringFilter("abc\xff"), "*") << "no text at all";
    words->filter = "-";
    // The filter text goes between the characters, and an escaped dot counts as one of them.
    EXPECT_EQ(words->ReplackSprcialChar("a.b"), "a-\\.-b");
    engine::World::Get().Clear();
}

TEST(BlockedWordsTest, TheTreeFindsWordsAcrossBlanks) {
    PrefixTrie trie;
    // The empty word must not match everything, as the empty text below shows.
    for (const char* word : {"AB", "CD", "坏人", ""}) trie.InsertNode(word);
    for (const char* text : {"xAB", "A B", "ACD", "是坏人"}) EXPECT_TRUE(trie.Is(text)) << text;
    for (const char* text : {"ab", "", "A", "坏"}) EXPECT_FALSE(trie.Is(text)) << text;
    // Blanks are skipped inside a word, so a search that ran over them anew from every position
    // would take quadratic time here.
    EXPECT_FALSE(trie.Is(std::string(2000000, ' ')));  // at once
    // Unlike Is, Filter finds lower-case letters too. Each character gets its own star, blanks
    // within a word included: 3 for a b, 3 for 坏 人 and 2 for cd make 8.
    EXPECT_EQ(trie.Filter("xa b坏 人cd ok", '*'), "x******** ok");
}

}  // namespace
