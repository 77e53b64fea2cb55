// What a player sees of a menu that opens inside of a window.

#include "engine/gfx/drawing.h"
#include "engine/platform/window.h"
#include "engine/ui/dropdown.h"
#include "window_stage.h"

namespace {

// Builds the game's canvas and one window from JSON held here, and reads single pixels back. The
// blue window, white menu, green list and red row use pure colours, so three binary digits tell
// them apart. The cullingMask 32 is 1 << 5, which matches the canvas's layer 5; a list put on
// another layer would be missing from the picture.
class OpenMenuPicture : public WindowStage {
  protected:
    // The camera sees the windows' layer only, as the game's does.
    OpenMenuPicture()
        : WindowStage(
              {{"Assets/GameRoot/Config/Global/GameUICanvas.prefab.json",
                R"({"size": [1280, 720], "layer": 5, "Canvas": {"mode": "Camera", "worldCamera": "UICamera"},
                            "children": [{"name": "UICamera", "Camera": {"orthographic": true, "cullingMask": 32}}]})"},
               {"Assets/GameRoot/UI/AWindow.prefab.json",
                R"({"size": [1280, 720], "Image": {"color": "#0000ff"},
                            "children": [{"name": "menu", "size": [400, 40], "Image": {"color": "#ffffff"},
                              "Dropdown": {"template": "list"}, "children": [
                                {"name": "list", "active": false, "pos": [0, -200], "size": [400, 320], "Image": {"color": "#00ff00"},
                                 "children": [{"name": "row", "pos": [0, 100], "size": [400, 60], "Toggle": {},
                                               "Image": {"color": "#ff0000"}}]}]}]})"}}) {
        EXPECT_TRUE(engine::Window::Open({.width = 1280, .height = 720, .isHeadless = true}));
    }
    ~OpenMenuPicture() override { engine::Window::Close(); }

    // "RGB" with 0 or 1 each; places count from the middle.
    static std::string At(int x, int y) {
        const engine::Picture picture = engine::ReadScreen();
        // Rows count upwards: At(0, -100) reads row 260, column 640, which lies below the middle.
        // There is no range check, so x must stay within -640 to 639 and y within -360 to 359.
        const uint8_t* pixel = &picture.pixels[static_cast<size_t>(((360 + y) * 1280 + 640 + x) * 4)];
        // Values up to 127 become 0 and higher ones 1, so slight shifts in colour do no harm.
        return {char('0' + pixel[0] / 128), char('0' + pixel[1] / 128), char('0' + pixel[2] / 128)};
    }
};

TEST_F(OpenMenuPicture, ShowsItsListOverTheWindow) {
    windows->Show("AWindow");
    Step(5);
    EXPECT_EQ(At(0, 0), "111");
    // The menu is 40 high and ends at -20, so the window shows here until the list opens.
    EXPECT_EQ(At(0, -100), "001");
    auto* menu = module->GetUIBase("AWindow")->Owner()->GetComponentInChildren<engine::Dropdown>();
    menu->AddOptions(std::vector<std::string>{"one", "two"});
    menu->Show();
    Step(2);
    EXPECT_EQ(At(0, -100), "100") << "the first row";
    EXPECT_EQ(At(0, -300), "010") << "the list behind it";
    menu->Hide();
    Step(2);
    EXPECT_EQ(At(0, -100), "001");
}

}  // namespace
