/*
 * Opens one window from content made in memory and checks what its script does to its label and
 * pictures. The stage gets a window table, a prefab described as JSON and a single button picture.
 * The test opens the window, waits until it is in sight, lets time pass for the label and then
 * clicks buttons, whose effect shows on the third button's image.
 */
#include "engine/gfx/picture.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "tools/panels/ui_demo.h"
#include "ui/window_stage.h"

namespace {

std::string SmallPicture() {
    engine::Picture picture;
    picture.width = picture.height = 4;
    // Four bytes for each of 4 x 4 pixels, all 255. The picture is encoded as a real PNG so that
    // it goes through the normal decoding.
    picture.pixels.resize(4 * 4 * 4, 255);
    const std::vector<uint8_t> png = engine::EncodePng(picture);
    return {png.begin(), png.end()};
}

class DemoWindowTest : public WindowStage {
  protected:
    // The table names the prefab without the ".json" under which its content is stored. The names
    // of the children matter, since On() looks them up.
    DemoWindowTest()
        : WindowStage({{"Assets/GameRoot/Config/StaticData/Tables/uiTable.csv",
                        "Id,prefabPath,persistLevel,playerCameraEnable\n"
                        "DemoHome,Assets/GameRoot/UI/DemoHome.prefab,AlwaysExist,1\n"},
                       {"Assets/BundleResources/UI/Textures/button_red.png", SmallPicture()},
                       {"Assets/GameRoot/UI/DemoHome.prefab.json",
                        R"({"size": [640, 480], "children": [
                            {"name": "Button1", "size": [9, 9], "Image": {}, "Button": {}},
                            {"name": "Button2", "size": [9, 9], "Image": {}, "Button": {}},
                            {"name": "Button3", "size": [9, 9], "Image": {}, "Button": {}},
                            {"name": "HomeText", "size": [9, 9], "Text": {}}, {"name": "Tip", "size": [9, 9], "Text": {}}]})"}}) {
    }

    // Works only once DemoHome has been opened, because it searches below the window's owner.
    template <class T>
    T* On(const char* name) {
        return module->GetUIBase("DemoHome")->Owner()->Find(name)->GetComponent<T>();
    }
};

TEST_F(DemoWindowTest, ItIsFoundByItsClassAndChangesItsLabelAndAButton) {
    windows->OpenWindow(true, "DemoHome");
    ASSERT_TRUE(FramesUntil([&] { return IsInSight("DemoHome"); }));
    EXPECT_TRUE(engine::As<ZUIDemoHome>(module->GetUIBase("DemoHome")));
    Step(45);
    // The label counts while time passes; by the second look, 90 steps later, it has gone over to
    // its closing text.
    EXPECT_EQ(On<engine::Text>("HomeText")->GetText(), "Change UI Label...... 1");
    Step(90);
    EXPECT_EQ(On<engine::Text>("HomeText")->GetText(), "Corvel Demo!");
    On<engine::Button>("Button1")->Click();  // whose picture isn't there
    Step(10);
    EXPECT_FALSE(On<engine::Image>("Button3")->GetSprite());
    On<engine::Button>("Button2")->Click();
    // The picture arrives some frames after the click, so the test waits for it instead of looking
    // at once.
    EXPECT_TRUE(FramesUntil([&] { return On<engine::Image>("Button3")->GetSprite() != nullptr; }));
}

}  // namespace
