/*
 * Runs the window with and without a display and compares what is drawn, counts allocations in
 * quiet frames, and passes system events through to listeners. The first two tests draw the scene
 * from MakeScene, and the first also starts an X server of its own through Screen. The last one
 * pushes SDL events and runs a frame after each, as they are handled there. Listeners on the
 * window are shared by all tests, so that test takes its own off again.
 */
#include "engine/platform/window.h"

#include <SDL2/SDL.h>
#include <csignal>
#include <cstdlib>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "../allocations.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/drawing.h"
#include "engine/gfx/light.h"
#include "engine/gfx/renderer.h"
#include "engine/platform/input.h"
#include "engine/scene/world.h"
#include "engine/ui/canvas.h"
#include "engine/ui/text.h"
#include "sample_font.h"

namespace {

using namespace engine;

class WindowTest : public testing::Test {
  protected:
    // The first test has already closed the window itself, so Close must bear being called again.
    ~WindowTest() override {
        World::Get().Clear();
        Window::Close();
    }
    static void MakeScene() {
        SceneObject::Create("camera")->AddComponent<Camera>()->GetTransform()->SetPosition({0, 0, -3});
        SceneObject::Create("light")->AddComponent<Light>()->GetTransform()->SetEuler({40, 30, 0});
        for (const char* shape : {"cube", "sphere"}) {
            auto* renderer = SceneObject::Create(shape)->AddComponent<MeshRenderer>();
            renderer->SetMesh(Mesh::Builtin(shape));
            renderer->GetTransform()->SetEuler({10, 20, 30});
            // The cube goes to the left and the sphere to the right, so neither hides the other
            // from the camera.
            renderer->GetTransform()->SetPosition({*shape == 'c' ? -1.0f : 1.0f, 0, 0});
        }
    }
};

// A display of its own, which ends with it.
class Screen {
  public:
    // With -displayfd Xvfb picks a free display, and writes its number to the pipe once it accepts
    // clients. Reading therefore also waits until the server is ready.
    Screen() {
        int ends[2];
        if (pipe(ends) != 0) return;
        process_ = fork();
        if (process_ == 0) {
            const std::string end = std::to_string(ends[1]);
            execlp("Xvfb", "Xvfb", "-displayfd", end.c_str(), "-screen", "0", "640x480x24", "-nolisten",
                   "tcp", nullptr);
            // Reached only if Xvfb can't be run. _exit skips the exit handlers and buffers that
            // the child has copied from the test.
            _exit(1);
        }
        // As long as the parent held this end too, read would never see the end of the pipe when
        // the child fails. This way it returns 0 and the name stays empty.
        close(ends[1]);
        char number[16] = {};
        if (read(ends[0], number, sizeof number - 1) > 0) name = ":" + std::to_string(std::atoi(number));
        close(ends[0]);
    }
    ~Screen() {
        kill(process_, SIGTERM);
        waitpid(process_, nullptr, 0);
    }
    std::string name;

  private:
    pid_t process_ = -1;
};

TEST_F(WindowTest, ShowsTheSamePictureOnAScreenAndWithoutOne) {
    MakeScene();
    SceneObject* canvas = SceneObject::Create("canvas");
    canvas->AddComponent<Canvas>();
    SceneObject* label = SceneObject::Create("label", canvas);
    label->AddComponent<RectTransform>();
    auto* text = label->AddComponent<Text>();
    text->SetFont(LoadSampleFont());
    text->SetText("你好 Tarn");
    ASSERT_TRUE(Window::Open({.width = 160, .height = 90, .isHeadless = true}));
    Window::Resize(320, 180);
    EXPECT_EQ(Window::Size(), Vec2(160, 90)) << "without a screen there would be nothing beyond that";
    // Goes down and up again, so the picture compared below comes from a window that has been
    // resized.
    Window::Resize(80, 45);
    Window::Resize(160, 90);
    EXPECT_EQ(Window::Size(), Vec2(160, 90));
    RunFrame(0.03);
    const Picture without = ReadScreen();
    Window::Close();

    // Made after the first window is closed. The second one is closed before the server ends with
    // this scope.
    const Screen screen;
    ASSERT_FALSE(screen.name.empty()) << "Xvfb doesn't start";
    // SDL reads both when its video starts, so they have to be set before the window opens.
    setenv("DISPLAY", screen.name.c_str(), 1);
    setenv("SDL_VIDEODRIVER", "x11", 1);
    ASSERT_TRUE(Window::Open({.width = 160, .height = 90}));
    RunFrame(0.03);
    RunFrame(0.03);
    const Picture with = ReadScreen();
    EXPECT_EQ(with.width, without.width);
    EXPECT_TRUE(with.pixels == without.pixels);
    // Compares the corner with the pixel in row 45 and column 50, at 4 bytes per pixel, to the
    // left of the middle where the cube is. Two empty pictures would be equal as well.
    EXPECT_NE(without.pixels[0], without.pixels[(45 * 160 + 50) * 4]) << "something is to be seen";
    Window::Close();
    unsetenv("SDL_VIDEODRIVER");
}

// The first five frames let buffers and lists grow to the size they need. After that, ten more
// must not allocate even once.
TEST_F(WindowTest, AFrameInWhichNothingHappensAllocatesNothing) {
    ASSERT_TRUE(Window::Open({.width = 160, .height = 90, .isHeadless = true}));
    MakeScene();
    for (int i = 0; i < 5; ++i) RunFrame(0.02);
    const size_t before = Allocations();
    for (int i = 0; i < 10; ++i) RunFrame(0.02);
    EXPECT_EQ(Allocations(), before);
}

TEST_F(WindowTest, TellsWhenThePlayerLeavesAndComesBack) {
    ASSERT_TRUE(Window::Open({.width = 160, .height = 90, .isHeadless = true}));
    std::vector<bool> notices;
    const Callback<void(bool)> note([&](bool paused) { notices.push_back(paused); });
    Window::onPaused.Add(note);
    // A touch has to be under way so that going to the background has something to cancel.
    Input::Get().Inject({.kind = InputEvent::Kind::TouchBegan});
    RunFrame(0.02);
    SDL_Event event{.type = SDL_APP_DIDENTERBACKGROUND};
    SDL_PushEvent(&event);
    RunFrame(0.02);
    ASSERT_EQ(Input::Get().Touches().size(), 1u);
    EXPECT_EQ(Input::Get().Touches()[0].phase, TouchPhase::Cancelled);
    event.type = SDL_APP_WILLENTERFOREGROUND;
    SDL_PushEvent(&event);
    RunFrame(0.02);
    EXPECT_EQ(notices, (std::vector<bool>{true, false}));
    // The callback writes to a local list and would outlive it if it stayed.
    Window::onPaused.Remove(note);
    // An exception in a listener must not get out of RunFrame.
    Window::onLowMemory.Add([] { throw std::runtime_error("broken"); });
    event.type = SDL_APP_LOWMEMORY;
    SDL_PushEvent(&event);
    RunFrame(0.02);  // goes on
    Window::onLowMemory.Clear();
    Window::SetClipboard("公会");
    EXPECT_EQ(Window::Clipboard(), "公会");
}

}  // namespace
