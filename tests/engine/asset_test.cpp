/*
 * Takes objects written as text through CompileObjects, which gives bytes or errors, and through
 * LoadPacked, which turns the bytes into templates or data assets. The small classes at the top
 * describe their fields so that both steps can fill them, and the fixture registers them before
 * each test. Sources of other templates come from a map while compiling, finished assets come from
 * the shelf while loading. The tests cover values and references, error messages, damaged bytes,
 * assets that are gone, and buttons that call methods by name.
 */
#include <gtest/gtest.h>

#include "engine/asset/asset_bundle.h"
#include "engine/asset/object_compiler.h"
#include "engine/asset/object_reader.h"
#include "engine/asset/packed_objects.h"
#include "engine/base/console.h"
#include "engine/engine_types.h"
#include "engine/gfx/texture.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "engine/ui/selectable.h"
#include "engine/ui/stored_listener.h"
#include "engine/ui/text.h"

namespace {

using namespace engine;

struct Spot {
    Vec3 place{0, 0, 0};
    float size = 1;
    static void Describe(TypeBuilder<Spot>& type) {
        // A spot may also be written as a list: in [ [1, 1, 1] ] the one value goes to place, the
        // first field described.
        type.Name("Spot").Field("place", &Spot::place).Field("size", &Spot::size);
    }
};

// A note that can lead to other notes in two ways. What stands in all is held by shared_ptr, so a
// ring through it would never be freed, and the compiler has to refuse one.
class Note : public Asset {
    TARN_TYPE(Note, Asset, "Test.Note")
  public:
    static void Describe(TypeBuilder<Note>& type) {
        type.Field("text", &Note::text).Field("next", &Note::next).Field("all", &Note::all);
    }
    std::string text = "empty";
    Ref<Note> next;
    std::vector<std::shared_ptr<Note>> all;
};
class LoudNote : public Note {
    TARN_TYPE(LoudNote, Note, "Test.LoudNote")
  public:
    // Names just the field that is new here. The text and the list of a LoudNote still can be
    // written, since its base class describes them.
    static void Describe(TypeBuilder<LoudNote>& type) { type.Field("volume", &LoudNote::volume); }
    int volume = 3;
};

// Has a field for each kind of value that the tests write: text, lists, a wide number, a fixed
// array, references to objects and components, a held asset and a curve. The defaults differ from
// the written values, so a field that was passed over is noticed.
class Board : public Component {
    TARN_TYPE(Board, Component, "Test.Board")
  public:
    static void Describe(TypeBuilder<Board>& type) {
        type.Field("title", &Board::title).Field("spots", &Board::spots).Field("mask", &Board::mask);
        type.Field("pair", &Board::pair).Field("object", &Board::object).Field("others", &Board::others);
        type.Field("any", &Board::any).Field("note", &Board::note).Field("fade", &Board::fade);
        // Makes Wipe and Take callable by name from a stored listener. A listener that asks for a
        // name not given here, such as Secret, leaves the board alone.
        MayBeStored<Board, &Board::Wipe, &Board::Take>();
    }
    void Wipe() { title = "wiped"; }
    void Take(int number) { title = std::to_string(number); }
    std::string title = "none";
    std::vector<Spot> spots;
    uint64_t mask = 1;
    // A shorter list replaces only the front: [9] gives 9 and 5.
    std::array<int, 2> pair{4, 5};
    Ref<SceneObject> object;
    std::vector<Ref<Board>> others;
    Ref<Component> any;
    std::shared_ptr<Note> note;
    Curve fade;
};

// Stands in for the plain Transform of an object instead of joining it. Children that name no
// transform class get the kind their parent has.
class WideTransform : public Transform {
    TARN_TYPE(WideTransform, Transform, "Test.WideTransform")
  public:
    static void Describe(TypeBuilder<WideTransform>& type) { type.Field("width", &WideTransform::width); }
    float width = 0;
};

// What the assets of one test may refer to.
class Shelf : public AssetSource {
  public:
    // Answers null for a path that isn't on the shelf, which is how the tests play a missing
    // asset.
    std::shared_ptr<Asset> LoadAsset(std::string_view path) override {
        const auto found = assets.find(std::string(path));
        return found == assets.end() ? nullptr : found->second;
    }
    std::map<std::string, std::shared_ptr<Asset>> assets;
};

class AssetTest : public testing::Test {
  protected:
    AssetTest() {
        RegisterEngineTypes();
        RegisterTypes<Board, Note, LoudNote, WideTransform>();
        // A LoudNote where the fields ask for a Note, so references to it also try a derived
        // class.
        shelf.assets["Assets/hello.note"] = std::make_shared<LoudNote>();
        shelf.assets["Assets/a.txt"] = std::make_shared<TextAsset>();
    }
    // The world is shared by the tests of a run, so what one has instantiated must go before the
    // next begins.
    ~AssetTest() override { World::Get().Clear(); }

    CompiledObjects Compile(std::string_view source, std::string_view path = "Assets/Hall.prefab") {
        // The third argument tells a tree of scene objects from a single data asset; here the
        // ending .note decides. The callback hands over the source of a template named by "like",
        // or nullopt if there is none.
        return CompileObjects(source, path, !path.ends_with(".note"), [&](std::string_view other) {
            const auto found = sources.find(std::string(other));
            return found == sources.end() ? std::nullopt : std::optional(found->second);
        });
    }
    std::shared_ptr<Template> LoadTree(std::string_view source) {
        const CompiledObjects compiled = Compile(source);
        // Errors fail the test but don't end it. The bytes are empty then, so the load gives null
        // and the caller's ASSERT_TRUE stops there.
        for (const std::string& error : compiled.errors) ADD_FAILURE() << error;
        const PackedAsset packed{"Assets/Hall.prefab", compiled.bytes, nullptr};
        return std::static_pointer_cast<Template>(LoadPacked("Template", packed, shelf));
    }

    Shelf shelf;
    std::map<std::string, std::string> sources;
};

// One tree with most ways to write a reference: a path from the object itself, a path from the
// root with a leading slash, "." and "..", an empty string for none, and a component class after a
// colon. "#" marks an object within the source, and "next" uses #loud before the line that marks
// it.
constexpr const char* hall = R"({  // a comment
    "layer": 4, "pos": [1, 2, 3], "rot": [0, 90, 0], "scale": 2,
    "Board": { "title": "战", "spots": [ { "size": 2.5 }, [ [1, 1, 1] ], {} ], "mask": 18446744073709551615,
               "pair": [9], "object": "lamp/bulb", "others": [ "lamp", "/lamp/bulb", "" ],
               "any": "lamp:WideTransform", "fade": [ [0, 0], [1, 2, 3, 4] ],
               "note": { "#": "main", "text": "one", "next": "#loud",
                         "all": [ { "class": "LoudNote", "#": "loud", "volume": 11 }, null, "#loud",
                                  "Assets/hello.note" ] } },
    "children": [ { "name": "lamp", "active": false, "WideTransform": { "width": 5 }, "pos": [0, 1, 0],
                    "Board": [ { "others": [ ".", ".." ] }, { "enabled": false, "note": "#loud" } ],
                    "children": [ { "name": "bulb", "Board": { "object": ".." } } ] } ] })";

TEST_F(AssetTest, ATreeArrivesAsItWasWritten) {
    const std::shared_ptr<Template> loaded = LoadTree(hall);
    ASSERT_TRUE(loaded);
    SceneObject& root = *loaded->root;
    // The root has no name in the source, so it takes that of the file, Assets/Hall.prefab.
    EXPECT_EQ(root.name, "Hall");
    EXPECT_EQ(root.Layer(), 4);
    // A quarter turn about the upward axis brings forward round to the right.
    EXPECT_TRUE(SameVector(root.GetTransform()->Forward(), right3));
    EXPECT_EQ(root.GetTransform()->LocalScale(), Vec3(2, 2, 2));
    SceneObject* lamp = root.Find("lamp");
    SceneObject* bulb = root.Find("lamp/bulb");
    ASSERT_TRUE(lamp && bulb);
    EXPECT_FALSE(lamp->IsActive());
    // The WideTransform and two boards; there is no plain Transform besides.
    EXPECT_EQ(lamp->Components().size(), 3u);
    EXPECT_EQ(lamp->GetComponent<WideTransform>()->width, 5);
    EXPECT_EQ(lamp->GetTransform()->LocalPosition(), up3);
    EXPECT_TRUE(bulb->GetComponent<WideTransform>()) << "the kind that its parent has";

    const auto* board = root.GetComponent<Board>();
    EXPECT_EQ(board->title, "战");
    ASSERT_EQ(board->spots.size(), 3u);
    EXPECT_EQ(board->spots[0].size, 2.5f);
    EXPECT_EQ(board->spots[1].place, one3);
    EXPECT_EQ(board->mask, UINT64_MAX);
    EXPECT_EQ(board->pair, (std::array{9, 5}));
    EXPECT_EQ(board->object, bulb);
    // The lamp has two boards, and a path without a class takes the first that fits the field.
    EXPECT_EQ(board->others[0], lamp->GetComponent<Board>());
    EXPECT_EQ(board->others[1], bulb->GetComponent<Board>());
    EXPECT_EQ(board->others[2], nullptr);
    EXPECT_EQ(board->any, lamp->GetTransform());
    EXPECT_EQ(board->fade.keys[1].outTangent, 4);
    EXPECT_EQ(lamp->GetComponent<Board>()->others[1], board);
    EXPECT_EQ(bulb->GetComponent<Board>()->object, lamp);

    ASSERT_TRUE(board->note);
    EXPECT_EQ(board->note->text, "one");
    // The mark leads to the very object in the list, not to a copy, so the addresses must agree.
    EXPECT_EQ(board->note->next, board->note->all[0].get());
    EXPECT_EQ(static_cast<LoudNote&>(*board->note->all[0]).volume, 11);
    EXPECT_FALSE(board->note->all[1]);
    EXPECT_EQ(board->note->all[2], board->note->all[0]);
    EXPECT_EQ(board->note->all[3], shelf.assets["Assets/hello.note"]);
    // Component 2 is the second, disabled board. Its "#loud" was marked inside a component of
    // another object, so marks hold throughout the source.
    EXPECT_EQ(static_cast<Board*>(lamp->Components()[2])->note, board->note->all[0]);
}

// For a window, "pos" is the anchored position and "size" the size delta, while one "anchor" sets
// both the lower and the upper anchor.
TEST_F(AssetTest, WindowsAreWrittenWithShortKeys) {
    const std::shared_ptr<Template> loaded = LoadTree(R"({ "size": [400, 300], "children": [
        { "name": "close", "anchor": [1, 1], "pos": [-8, -8], "size": [32, 32], "Button": {} } ] })");
    ASSERT_TRUE(loaded);
    const auto* close = loaded->root->Find("close")->GetComponent<RectTransform>();
    ASSERT_TRUE(close);
    EXPECT_EQ(close->AnchoredPosition(), Vec2(-8, -8));
    EXPECT_EQ(close->AnchorMin(), Vec2(1, 1));
    EXPECT_EQ(close->AnchorMax(), Vec2(1, 1));
    EXPECT_EQ(close->SizeDelta(), Vec2(32, 32));
}

// A template named by "like" is copied first and then changed by what stands next to it. The title
// "row" stays because only the mask is written again, 3 instead of 2. Children are matched by
// name: label is changed, icon is kept and extra is added, which makes three.
TEST_F(AssetTest, CopiesOfOtherTemplatesAreChangedByName) {
    sources["Assets/Row.prefab"] = R"({ "Board": { "title": "row", "mask": 2 },
        "children": [ { "name": "label", "Board": { "title": "old" } }, { "name": "icon" } ] })";
    // Names itself, so following it without a check would never end. It has to come back as an
    // error.
    sources["Assets/Loop.prefab"] = R"({ "like": "Assets/Loop.prefab" })";
    const std::shared_ptr<Template> loaded = LoadTree(R"({ "children": [ { "like": "Assets/Row.prefab",
        "name": "first", "Board": { "mask": 3 },
        "children": [ { "name": "label", "Board": { "title": "new" } }, { "name": "extra" } ] } ] })");
    ASSERT_TRUE(loaded);
    const SceneObject* row = loaded->root->Find("first");
    ASSERT_TRUE(row);
    EXPECT_EQ(row->GetComponent<Board>()->title, "row");
    EXPECT_EQ(row->GetComponent<Board>()->mask, 3u);
    ASSERT_EQ(row->Children().size(), 3u);
    EXPECT_EQ(row->Find("label")->GetComponent<Board>()->title, "new");
    EXPECT_FALSE(Compile(R"({ "like": "Assets/Loop.prefab" })").errors.empty());
    const char* missing =
        R"({ "like": "Assets/A.prefab", "children": [{ "like": "Assets/Row.prefab" }, { "like": "B" }] })";
    // Both missing templates are reported, in the order of the source. The row between them is
    // found and adds no error.
    EXPECT_EQ(Compile(missing).errors,
              (std::vector<std::string>{"\"like\": \"Assets/A.prefab\": there is no such template",
                                        "\"like\": \"B\": there is no such template"}));
}

// Each source holds a single mistake and must give one error and no bytes. The second text is only
// a part of the message, so the wording around it may change.
TEST_F(AssetTest, MistakesInASourceAreNamedWithTheirPlace) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({ "Bord": {} })", "Hall: Bord is neither a component class nor a key of an object"},
        {R"({ "children": [ { "name": "a", "Board": { "titel": "x" } } ] })",
         "Hall/a: Board.titel: Test.Board has no such field"},
        {R"({ "Board": { "spots": [ {}, { "size": "x" } ] } })", "Board.spots[1].size: it can't take \"x\""},
        {R"({ "Board": { "mask": -1 } })", "Board.mask: it can't take -1"},
        {R"({ "Board": { "pair": [1, 2, 3] } })", "Board.pair: it takes 2 values at most"},
        {R"({ "Board": { "object": "nobody" } })", "Board.object: there is no object nobody"},
        {R"({ "Board": { "others": [ "a" ] }, "children": [ { "name": "a" } ] })",
         "Hall/a has no Test.Board"},
        {R"({ "Board": { "any": "." } })", "write which one"},
        {R"({ "Board": { "note": { "class": "Board" } } })",
         "there can't be objects of the class Test.Board"},
        {R"({ "Board": { "note": "#x" } })", "no object is marked \"#\": \"x\""},
        {R"({ "Board": { "note": { "#": "x", "all": [ { "all": [ "#x" ] } ] } } })",
         "\"#x\" and what it holds"},
        {R"({ "Board": {}, "Board": {} })", "the key Board stands twice"},
        {R"({ "Board": { "title": "x" )", "parse error at line 1"},
        {R"([])", "an object in braces is missing"},
    };
    for (const auto& [source, expected] : cases) {
        const CompiledObjects compiled = Compile(source);
        ASSERT_EQ(compiled.errors.size(), 1u) << source;
        EXPECT_NE(compiled.errors[0].find(expected), std::string::npos) << compiled.errors[0];
        EXPECT_TRUE(compiled.bytes.empty());
    }
    // The compiler goes on after a mistake: a text for mask, a number for title and the unknown
    // key x make three errors.
    EXPECT_EQ(Compile(R"({ "Board": { "mask": "a", "title": 1 }, "x": 1 })").errors.size(), 3u);
}

TEST_F(AssetTest, DataAssetsAndTheirReferences) {
    const CompiledObjects compiled =
        Compile(R"({ "class": "LoudNote", "text": "a", "all": [ "Assets/hello.note", { "text": "b" } ] })",
                "Assets/x.note");
    ASSERT_TRUE(compiled.errors.empty()) << compiled.errors[0];
    // Only the asset named by its path counts as a reference; the note written in place is packed
    // along. The type noted with it is Note, which the field asks for, although a LoudNote stands
    // on the shelf.
    ASSERT_EQ(compiled.references.size(), 1u);
    EXPECT_EQ(compiled.references[0].path, "Assets/hello.note");
    EXPECT_EQ(compiled.references[0].type, &TypeOf<Note>());
    const auto loaded = std::dynamic_pointer_cast<LoudNote>(
        LoadPacked("Data", {"Assets/x.note", compiled.bytes, nullptr}, shelf));
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->all[1]->text, "b");
    EXPECT_EQ(loaded->name, "Assets/x.note");
}

// Whatever the bytes hold, a load ends with a whole asset or with none.
TEST_F(AssetTest, FaultyPackedAssetsGiveNone) {
    const CompiledObjects compiled = Compile(hall);
    ASSERT_TRUE(compiled.errors.empty());
    console::SetPrinted(LogKind::Exception);
    // Stops one short of the full size, so each cut, the empty one included, lacks at least one
    // byte and must give none.
    for (size_t size = 0; size < compiled.bytes.size(); ++size) {
        const std::vector<uint8_t> cut(compiled.bytes.begin(),
                                       compiled.bytes.begin() + static_cast<long>(size));
        EXPECT_FALSE(LoadPacked("Template", {"cut", cut, nullptr}, shelf)) << size;
    }
    for (size_t i = 0; i < compiled.bytes.size(); ++i) {
        // Flips the lowest bit, the highest bit and then all eight of each byte. The result isn't
        // checked, since a changed letter in a title still makes a whole tree; the load just has
        // to come back.
        for (const int change : {1, 0x80, 0xff}) {
            std::vector<uint8_t> altered = compiled.bytes;
            altered[i] ^= static_cast<uint8_t>(change);
            LoadPacked("Template", {"altered", altered, nullptr}, shelf);
        }
    }
    // The bytes are good here, but they hold a tree and not a data asset.
    EXPECT_FALSE(LoadPacked("Data", {"a tree", compiled.bytes, nullptr}, shelf));
    EXPECT_FALSE(LoadPacked("Nonsense", {"unknown kind", compiled.bytes, nullptr}, shelf));
    // Data is whole or none.
    const CompiledObjects note = Compile(R"({ "class": "Note", "all": [ "Assets/hello.note" ] })", "x.note");
    // The bytes stay the same, but their one reference can no longer be filled. A data asset is
    // refused for that, while a template loads with gaps, as the next test shows.
    shelf.assets.clear();
    EXPECT_FALSE(LoadPacked("Data", {"x.note", note.bytes, nullptr}, shelf));
}

TEST_F(AssetTest, AWindowShowsWithoutWhatIsMissing) {
    CompiledObjects compiled = Compile(R"({
        "Board": { "others": [ "" ], "any": ":Button", "note": "Assets/hello.note" },
        "Button": { "interactable": false, "colors": { "normal": [1, 0, 0, 1] } },
        "children": [ { "name": "icon", "Image": { "sprite": "Assets/icon.png" } },
                      { "name": "text", "Text": { "font": "Assets/x.ttf", "text": "战" } } ] })");
    ASSERT_TRUE(compiled.errors.empty()) << compiled.errors[0];
    // As if it came from a client that has more classes.
    std::string bytes(compiled.bytes.begin(), compiled.bytes.end());
    // The new name is as long as the old one, so the lengths written in the bytes still hold and
    // only the class is unknown.
    bytes.replace(bytes.find("Button"), 6, "Buttom");
    compiled.bytes.assign(bytes.begin(), bytes.end());

    std::vector<std::string> lines;
    const int log = console::Subscribe([&](const LogMessage& message) { lines.emplace_back(message.text); });
    // The path exists but holds an asset of the wrong type, and the picture and the font aren't
    // there at all.
    shelf.assets = {{"Assets/hello.note", std::make_shared<TextAsset>()}};
    const auto loaded = std::static_pointer_cast<Template>(
        LoadPacked("Template", {"W.prefab", compiled.bytes, nullptr}, shelf));
    // The listener writes to a local list, so it must be gone before the test returns. For that
    // reason this comes before the ASSERT_TRUE, which may leave early.
    console::Unsubscribe(log);
    ASSERT_TRUE(loaded);
    SceneObject* window = loaded->Instantiate();
    const auto* board = window->GetComponent<Board>();
    EXPECT_FALSE(board->any || board->note);
    // An empty reference keeps its place in the list instead of being dropped.
    EXPECT_EQ(board->others.size(), 1u);
    EXPECT_EQ(window->Find("icon")->GetComponent<Image>()->GetSprite()->texture, Texture::Missing());
    EXPECT_EQ(window->Find("text")->GetComponent<Text>()->GetText(), "战");
    // The whole list is compared, so the order counts as well: first the unknown class, then the
    // root, then its children.
    EXPECT_EQ(lines, (std::vector<std::string>{
                         "W.prefab: there is no class Buttom; what is of it is left out",
                         "W.prefab: Hall: Test.Board: it can't take Assets/hello.note, a TextAsset",
                         "W.prefab: Hall/icon: Image: Assets/icon.png can't be had",
                         "W.prefab: Hall/text: Text: Assets/x.ttf can't be had"}));
}

TEST_F(AssetTest, AButtonCallsWhatItsTemplateSays) {
    const CompiledObjects compiled = Compile(R"({ "Board": {}, "children": [
        { "name": "no", "Button": { "onClick": [ { "target": "..:Test.Board", "method": "Secret" } ] } },
        { "name": "two", "Button": { "onClick": [ { "target": "..:Test.Board", "method": "Take", "number": 2 } ] } },
        { "name": "yes", "Button": { "onClick": [ { "target": "..:Test.Board", "method": "Wipe" } ] } } ] })");
    ASSERT_TRUE(compiled.errors.empty()) << compiled.errors[0];
    const auto loaded = std::static_pointer_cast<Template>(
        LoadPacked("Template", {"W.prefab", compiled.bytes, nullptr}, shelf));
    const SceneObject* board = loaded->Instantiate();
    board->Find("no")->GetComponent<Button>()->Click();
    EXPECT_EQ(board->GetComponent<Board>()->title, "none");
    board->Find("yes")->GetComponent<Button>()->Click();
    EXPECT_EQ(board->GetComponent<Board>()->title, "wiped");
    // This listener names no number, so Take gets the 3 that the call passes.
    CallStored({{board->GetComponent<Board>(), "Take"}}, 3);
    EXPECT_EQ(board->GetComponent<Board>()->title, "3");
    // The number in the template, 2, is what Take gets.
    board->Find("two")->GetComponent<Button>()->Click();
    EXPECT_EQ(board->GetComponent<Board>()->title, "2");
    CallStored({{board->GetComponent<Board>(), "Take", 0}}, 3);
    EXPECT_EQ(board->GetComponent<Board>()->title, "0") << "a number that is named holds, whatever it is";
}

TEST_F(AssetTest, ATreeDeeperThanAnyRealOneIsRefused) {
    // Writes the packed form by hand: the signature, the two class names, a shape without fields
    // for each class, and then the objects. Depth is the only thing that differs between the two
    // loads below, so a refusal can't come from the layout.
    const auto pack = [](uint64_t depth) {
        PackWriter out;
        out.Raw(packedObjectsSignature.data(), packedObjectsSignature.size());
        const std::string_view classes[] = {"SceneObject", "Transform"};
        out.Count(2);
        for (const std::string_view name : classes) {
            out.Count(name.size());
            out.Raw(name.data(), name.size());
        }
        out.Count(2);
        for (const uint64_t shape : {0, 1}) out.Count(shape), out.Count(0);
        // Each level takes two objects, a scene object and its transform.
        out.Count(depth * 2);
        for (uint64_t i = 0; i < depth; ++i) {
            // Counted from 1, the scene object of level i is number 2i + 1 and names its parent,
            // 2i - 1, or 0 at the root. Its transform follows and names the scene object it
            // belongs to. At level 1 that is object 3 with parent 1, then transform 4 with owner
            // 3.
            out.Count(0), out.Count(i == 0 ? 0 : i * 2 - 1);
            out.Count(1), out.Count(i * 2 + 1);
        }
        return out.bytes;
    };
    EXPECT_TRUE(LoadPacked("Template", {"deep", pack(100), nullptr}, shelf));
    // A million levels would exhaust the stack if each took a nested call, so the load has to give
    // up and return null.
    EXPECT_FALSE(LoadPacked("Template", {"far too deep", pack(1000000), nullptr}, shelf));
}

}  // namespace
