/*
 * Runs both kinds of character viewer on the same small scene and compares them. SceneFor writes
 * the kind into the scene's text, Show loads it as a packed resource and returns the viewer by its
 * base class, and the tests then work its buttons, lists and sliders. The kinds differ in how they
 * name attachments and in whether their controls reach the animator. The last test covers the
 * mount point that is read from a file's name.
 */
#include "tools/viewers/character_viewer.h"

#include "camera/camera_parts.h"
#include "data/table_fixture.h"
#include "engine/asset/resource_folder.h"
#include "engine/platform/input.h"
#include "engine/scene/template.h"
#include "engine/scene/world.h"
#include "engine/ui/dropdown.h"
#include "engine/ui/slider.h"
#include "packed_content.h"
#include "ui/input/event_listeners.h"

namespace {

// The objects under "patterns" are inactive because the viewer takes them as patterns for its own
// controls, which it finds by their paths. KIND is a gap for the viewer's type. The three
// attachments of hero share two mount points, with Head placed between the two for Weapon1, so
// grouping them has to work for entries that aren't neighbours.
constexpr const char* viewerScene = R"json({ "children": [
  { "name": "GameManager" }, { "name": "Camera", "Camera": {} },
  { "name": "CharContent", "size": [1, 1] }, { "name": "SkinAndAttach", "size": [1, 1] }, { "name": "AnimatorCtrl", "size": [1, 1] },
  { "name": "Skins", "size": [1, 1], "children": [
    { "name": "panel", "size": [1, 1], "children": [{ "size": [1, 1], "children": [{ "name": "list", "size": [1, 1] }] }] },
    { "name": "panel", "size": [1, 1], "children": [{ "size": [1, 1], "children": [{ "name": "list", "size": [1, 1] }] }] },
    { "name": "SkinsButton", "size": [1, 1] } ] },
  { "name": "patterns", "active": false, "size": [1, 1], "children": [
    { "name": "button", "size": [1, 1], "children": [{ "size": [1, 1], "Text": {} }] },
    { "name": "toggle", "size": [1, 1], "Toggle": {}, "children": [{ "size": [1, 1] }, { "size": [1, 1], "Text": {} }] },
    { "name": "list", "size": [1, 1], "Dropdown": {}, "children": [{ "size": [1, 1], "Text": {} }] },
    { "name": "slider", "size": [1, 1], "children": [{ "size": [1, 1], "Slider": { "maxValue": 10 } }, { "size": [1, 1], "Text": {} }] } ] },
  { "name": "model", "Animator": { "controller": "Resources/Model.controller" } },
  { "name": "viewer", "KIND": { "button": "/patterns/button", "toggle": "/patterns/toggle", "dropDown": "/patterns/list",
        "characterViewSlider": "/patterns/slider", "CharacterViewToggle": "/patterns/toggle", "proxyAnimator": "/model" },
    "CharacterViewerDataManager": { "allCharacterViewInfoNode": [
      { "fileName": "hero", "skins": ["Art/red.prefab", "Art/blue.prefab"], "attachPointAndPaths": [
        { "mountPoint": "Weapon1", "attachPath": "Art/w_a.prefab" }, { "mountPoint": "Head", "attachPath": "Art/h_c.prefab" },
        { "mountPoint": "Weapon1", "attachPath": "Art/w_b.prefab" }] }] } } ] })json";

std::string SceneFor(std::string_view kind) {
    std::string scene = viewerScene;
    // Fills the first KIND, 4 characters long, in a copy, as the constant serves for two scenes.
    // The word mustn't occur earlier in the text.
    return scene.replace(scene.find("KIND"), 4, kind);
}

class CharacterViewerTest : public testing::Test {
  protected:
    ~CharacterViewerTest() override { engine::World::Get().Clear(); }

    // The frame lets the viewer build its buttons before a test looks at them. The search covers
    // the whole world, so a scene that was shown before has to be cleared first.
    CharacterViewerBase* Show(const char* scene) {
        engine::ResourceFolder::Load<engine::Template>(scene)->InstantiateScene();
        engine::RunFrame(0.1);
        return engine::World::Get().FindComponent<CharacterViewerBase>();
    }
    // Calls the handler directly, without input or a position on the screen.
    static void Click(engine::SceneObject* object) { VuiEventListener::Get(object)->onClick(object); }
    // Puts a space after each text, the last included, which the expected strings have as well.
    static std::string Options(const engine::Dropdown& list) {
        std::string texts;
        for (const auto& option : list.Options()) texts += option.text + " ";
        return texts;
    }

    // A member, so the resources stay available until after the destructor's body has cleared the
    // world. The controller has one parameter of each kind; "speed" names none and is read as a
    // float.
    const PackedContent content{
        {{"Resources/Driving.prefab.json", SceneFor("CharaterViwer")},
         {"Resources/Turning.prefab.json", SceneFor("CharacterViewer")},
         {"Resources/Model.controller.json",
          R"json({"class": "AnimatorController", "parameters": [{"name": "speed"}, {"name": "pose", "kind": "Int"},
                                       {"name": "ready", "kind": "Bool"}, {"name": "jump", "kind": "Trigger"}],
                                      "layers": [{"states": [{"name": "idle"}]}]})json"}}};
};

TEST_F(CharacterViewerTest, ACharactersButtonBringsItsSkinsAndAListForEachMountPoint) {
    // The first viewer lists attachments by file name, the second by what follows the "w_". Both
    // begin with "null", the choice of no attachment.
    for (const auto& [scene, names] : {std::pair("Driving", "null w_a w_b "), {"Turning", "null a b "}}) {
        CharacterViewerBase* viewer = Show(scene);
        ASSERT_EQ(viewer->nameContent->Children().size(), 1u);
        for (int time = 0; time < 2; ++time) {  // the second one takes the place of the first
            Click(viewer->nameContent->Children()[0]);
            engine::RunFrame(0.1);
        }
        ASSERT_EQ(viewer->skinToggleAndPaths.size(), 2u);
        ASSERT_EQ(viewer->ToggleAttachAndPaths.size(), 2u);
        // Still two lists after two clicks, not four: the controls of the first click were
        // replaced. They get a frame in between to go.
        EXPECT_EQ(viewer->skinAndAttachContent->Children().size(), 2u);
        const auto& [weapons, choices] = viewer->ToggleAttachAndPaths[0];
        EXPECT_EQ(Options(*weapons), names);
        viewer->skinToggleAndPaths[1].first->SetIsOn(true);
        // Option 0 is "null" and 1 is w_a, so 2 picks w_b, the third attachment in the data but
        // the second for its mount point.
        weapons->SetValue(2);
        EXPECT_EQ(viewer->ChosenSkins(), std::vector<std::string>{"Art/blue.prefab"});
        EXPECT_EQ(viewer->ChosenAttachments()[0].attachPath, "Art/w_b.prefab");
        // The list for Head was left at "null", which gives an empty path.
        EXPECT_EQ(viewer->ChosenAttachments()[1].attachPath, "");
        engine::World::Get().Clear();
    }
}

TEST_F(CharacterViewerTest, ControlsDriveTheAnimatorOfOneViewerOnly) {
    for (const char* scene : {"Driving", "Turning"}) {
        CharacterViewerBase* viewer = Show(scene);
        // Makes a control for each parameter of the animator, in the controller's order: speed,
        // pose, ready, jump.
        viewer->InitanimatorUI();
        const auto controls = viewer->AnimatorCtrl->Children();
        ASSERT_EQ(controls.size(), 4u);
        // The slider goes up to 10, and the parameter gets a tenth of its value: 7 becomes 0.7.
        controls[0]->GetComponentInChildren<engine::Slider>()->SetValue(7);
        // A whole number is cut, not rounded: 7.9 gives 7.
        controls[1]->GetComponentInChildren<engine::Slider>()->SetValue(7.9f);
        controls[2]->GetComponent<engine::Toggle>()->SetIsOn(true);
        Click(controls[3]);
        // The other viewer makes the same four controls, but its animator keeps the values that it
        // began with.
        const bool drives = scene == std::string_view("Driving");
        EXPECT_FLOAT_EQ(viewer->proxyAnimator->GetFloat("speed"), drives ? 0.7f : 0);
        EXPECT_EQ(viewer->proxyAnimator->GetInteger("pose"), drives ? 7 : 0);
        EXPECT_EQ(viewer->proxyAnimator->GetBool("ready"), drives);
        // A trigger can be read like a bool. It stays set here, as no frame runs after the click
        // and the single state has no transition that could use it up.
        EXPECT_EQ(viewer->proxyAnimator->GetBool("jump"), drives);
        engine::World::Get().Clear();
    }
}

TEST(CharacterInfo, TheFirstMarkerInTheFixedOrderNamesTheMountPoint) {
    const auto mount = &CharacterViewerDataManager::GetMountPointFromName;
    // The order in which the markers are tried decides, not their place in the name: Weapon2
    // stands first here, yet Head is returned.
    EXPECT_EQ(mount("sword_MTWeapon2_MTHead_01"), MountPoint::Head);
    EXPECT_EQ(mount("sword_MTWeapon2_01"), MountPoint::Weapon2);
    // Begins to listen just before the call that fails, so exactly one line is expected.
    const LogLines log;
    // None isn't accepted as a marker: the result is the same as for a name without one, and the
    // error is logged.
    EXPECT_EQ(mount("sword_MTNone_"), MountPoint::None);
    ASSERT_EQ(log.lines.size(), 1u);
    EXPECT_EQ(log.lines[0], "Error GetMountPointFromName sword_MTNone_ Failed ");
}

}  // namespace
