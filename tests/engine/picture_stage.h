/*
 * Gives each test a headless window of 100 by 100 pixels, and afterwards clears or resets the
 * render settings, world and window, which are reached through global access and would otherwise
 * carry over. A test places meshes with Add, in materials from Colored, and reads single pixels
 * back through At. Console messages sent meanwhile gather in log.
 */
#pragma once
// A small window with a camera before it, ten pixels for each unit and (0, 0) in the middle. For tests that
// compare what is drawn pixel by pixel.

#include <gtest/gtest.h>

#include "engine/base/console.h"
#include "engine/frame.h"
#include "engine/gfx/camera.h"
#include "engine/gfx/drawing.h"
#include "engine/gfx/light.h"
#include "engine/gfx/render_settings.h"
#include "engine/gfx/renderer.h"
#include "engine/platform/window.h"
#include "engine/scene/world.h"

inline constexpr engine::Color red{1, 0, 0, 1}, green{0, 1, 0, 1}, blue{0, 0, 1, 1}, black{0, 0, 0, 1},
    white{1, 1, 1, 1};

class PictureStage : public testing::Test {
  protected:
    PictureStage() {
        OpenWindow();
        engine::RenderSettings::Get().ambientColor = black;
        subscription_ = engine::console::Subscribe(
            [this](const engine::LogMessage& message) { log.emplace_back(message.text); });
        camera = AddCamera();
    }
    // The subscription ends first, as its callback holds this object and writes to log. The world
    // is emptied while the window is still open.
    ~PictureStage() override {
        engine::console::Unsubscribe(subscription_);
        engine::RenderSettings::Get() = {};
        engine::World::Get().Clear();
        engine::Window::Close();
    }
    // ASSERT_TRUE returns from the function it stands in, which a constructor does not allow, so
    // the check needs a void function.
    static void OpenWindow() {
        ASSERT_TRUE(engine::Window::Open({.width = 100, .height = 100, .isHeadless = true}));
    }
    static engine::Camera* AddCamera() {
        auto* added = engine::SceneObject::Create("camera")->AddComponent<engine::Camera>();
        added->GetTransform()->SetPosition({0, 0, -10});
        // Without perspective a mesh keeps its size on the screen at any depth, which the fixed
        // scale in At relies on.
        added->isOrthographic = true;
        added->backgroundColor = black;
        return added;
    }
    static std::shared_ptr<engine::Material> Colored(const char* shader, const engine::Color& color) {
        auto material = std::make_shared<engine::Material>(engine::Shader::Find(shader));
        material->SetColor("_Color", color);
        return material;
    }
    static engine::MeshRenderer* Add(const char* mesh, const engine::Vec3& place,
                                     std::shared_ptr<engine::Material> material) {
        auto* renderer = engine::SceneObject::Create(mesh)->AddComponent<engine::MeshRenderer>();
        renderer->SetMesh(engine::Mesh::Builtin(mesh));
        renderer->SetSharedMaterials({std::move(material)});
        renderer->GetTransform()->SetPosition(place);
        return renderer;
    }
    // "RGB" with a digit from 0 to 9 each.
    static std::string At(float x, float y) {
        const engine::Picture picture = engine::ReadScreen();
        // Both x and y must be at least -5 and below 5. At(1.5f, -2) reads column 65 of row 30; x
        // = 5 would give column 100, the start of the next row.
        const int column = static_cast<int>(50 + x * 10), row = static_cast<int>(50 + y * 10);
        const uint8_t* pixel = &picture.pixels[static_cast<size_t>((row * picture.width + column) * 4)];
        std::string text;
        // Rounds to the nearest digit: 255 gives 9, and 128 gives (1152 + 127) / 255 = 5.
        for (int i = 0; i < 3; ++i) text += static_cast<char>('0' + (pixel[i] * 9 + 127) / 255);
        return text;
    }

    engine::Camera* camera = nullptr;
    std::vector<std::string> log;

  private:
    int subscription_;
};
