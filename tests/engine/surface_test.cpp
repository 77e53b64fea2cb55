// What cameras see of meshes, materials and lights, compared pixel by pixel.

#include "picture_stage.h"

namespace {

using namespace engine;

// At gives the colour at a place of the scene as three digits from 0 to 9 for red, green and blue:
// "900" is red and "909" magenta. It shows the last frame drawn, so RunFrame has to follow each
// change.
class SurfaceTest : public PictureStage {};

TEST_F(SurfaceTest, NearThingsHideFarOnesAndTransparentOnesMixFromFarToNear) {
    Add("cube", {0, 0, 0}, Colored("Lit", white));
    Add("quad", {3, 0, 1}, Colored("Unlit", {0, 1, 0, 0.5f}));
    Add("quad", {3, 0, -1}, Colored("Unlit", {1, 0, 0, 0.5f}));
    Add("quad", {-3, 0, 1}, Colored("Unlit", green));
    auto* hidden = Add("cube", {-3, 0, 0}, Colored("Lit", white));
    auto* light = SceneObject::Create("light")->AddComponent<Light>();
    light->color = red;
    light->castsShadows = false;
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "900");
    // Green at half strength over black gives 0.5 green. The nearer red then halves that to 0.25
    // and adds 0.5 of its own, which makes 5, 2 and 0 of nine. The other order would give "250".
    EXPECT_EQ(At(3, 0), "520");
    EXPECT_EQ(At(-3, 0), "900") << "the cube stands before the square, though that is drawn later";
    hidden->Owner()->SetLayer(7);
    // Clearing bit 7 hides that layer from the camera, so the green square behind the cube
    // appears.
    camera->cullingMask = ~(1u << 7);
    RunFrame(0.03);
    EXPECT_EQ(At(-3, 0), "090");
    // The white cube and three squares are drawn; the hidden cube costs no draw call.
    EXPECT_EQ(Device::LastFrame().drawCalls, 4);
    // Turned round, the light shines towards the camera and no longer reaches the sides that it
    // sees.
    light->GetTransform()->SetEuler({180, 0, 0});
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "000");
}

TEST_F(SurfaceTest, LightsReachTheirLayersAndNoFurtherThanTheirRange) {
    auto* near = Add("plane", {-1, 0, 0}, Colored("Lit", white));
    auto* far = Add("plane", {1, 0, 0}, Colored("Lit", white));
    for (MeshRenderer* plane : {near, far}) {
        // Turns the flat planes up to face the camera.
        plane->GetTransform()->SetEuler({-90, 0, 0});
        plane->GetTransform()->SetLocalScale({-1, 1, 1});  // mirrored, but not turned inside out
    }
    auto* light = SceneObject::Create("light")->AddComponent<Light>();
    light->kind = Light::Kind::Point;
    light->range = 1.5f;
    light->color = green;
    light->intensity = 4;
    light->GetTransform()->SetPosition({-1, 0, -0.5f});
    RunFrame(0.03);
    EXPECT_EQ(At(-1, 0), "090");
    // This spot is about 2.06 from the light, beyond its range of 1.5, while the left one is 0.5
    // away.
    EXPECT_EQ(At(1, 0), "000");
    light->range = 20;
    RunFrame(0.03);
    EXPECT_EQ(At(1, 0), "090");
    far->Owner()->SetLayer(9);
    // The light now leaves out layer 9, so the right plane goes dark although it is well within
    // the range.
    light->cullingMask = ~(1u << 9);
    RunFrame(0.03);
    EXPECT_EQ(At(-1, 0), "090");
    EXPECT_EQ(At(1, 0), "000");
    // Of more lights than a shader has places for, the strongest count.
    for (int i = 0; i < 8; ++i) {
        auto* more = SceneObject::Create("more")->AddComponent<Light>();
        // The red light is neither the first nor the last of the eight, so it must be picked by
        // its strength and not by its place in the order.
        more->color = i == 5 ? red : Color{0, 0, 0.01f, 1};
    }
    RunFrame(0.03);
    EXPECT_EQ(At(1, 0), "900");
}

TEST_F(SurfaceTest, ACameraDrawsIntoATextureThatAnotherOneShows) {
    const auto target = RenderTexture::Create(10, 10);
    Camera* first = AddCamera();
    // The lower depth makes this camera draw first, so the texture is ready when the other camera
    // shows it in the same frame.
    first->depth = -1;
    first->targetTexture = target;
    first->cullingMask = 1u << 3;
    first->backgroundColor = blue;
    Add("quad", {-2.5f, -2.5f, 0}, Colored("Unlit", red))->Owner()->SetLayer(3);
    first->GetTransform()->SetPosition({-2.5f, -2.5f, -5});
    // The camera sees two units in height, so the red square of one unit fills the middle half of
    // the picture. Enlarged to 8 units it reaches from -2 to 2, with blue around it up to 4.
    first->orthographicSize = 1;
    auto shown = Colored("Unlit", white);
    shown->SetTexture("_MainTex", target);
    Add("quad", {0, 0, 0}, shown)->GetTransform()->SetLocalScale({8, 8, 1});
    // The main camera must not see the red square itself, just its picture.
    camera->cullingMask = ~(1u << 3);
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "900");
    EXPECT_EQ(At(3, 3), "009");
    EXPECT_EQ(At(4.5f, 0), "000");
    // With the right half alone as viewport, the middle of the scene moves to 2.5 and the left
    // half stays black.
    camera->viewport = {0.5f, 0, 0.5f, 1};
    RunFrame(0.03);
    EXPECT_EQ(At(-1, 0), "000");
    EXPECT_EQ(At(2.5f, 0), "900");
    // Infinite, undefined and huge widths must still leave the aspect a number, with either
    // projection.
    for (const float width : {INFINITY, -INFINITY, NAN, 1e30f}) {
        for (const bool isOrthographic : {true, false}) {
            camera->viewport = {0, 0, width, 1};
            camera->isOrthographic = isOrthographic;
            RunFrame(0.03);
            EXPECT_FALSE(std::isnan(camera->Aspect()));
        }
    }
}

TEST_F(SurfaceTest, ShadersHaveVariantsAndDefaultsAndShowWhenTheyAreBroken) {
    // The keyword gives this shader two variants. The uniform inside the comment must not become a
    // property, and the array must be found under its plain name.
    constexpr const char* source = R"(#pragma keywords BRIGHT
#pragma default _Tint 0 1 0 1
#ifdef VERTEX
in vec3 a_position;
uniform mat4 u_toWorld, u_viewProjection;
void main() { gl_Position = u_viewProjection * u_toWorld * vec4(a_position, 1.0); }
#endif
#ifdef FRAGMENT
uniform highp vec4 _Tint, _Other[2]; // uniform float _NoProperty;
out vec4 o_color;
void main() {
#ifdef BRIGHT
    o_color = vec4(1.0);
#else
    o_color = _Tint;
#endif
}
#endif)";
    const auto shader = Shader::Create("test", source);
    auto material = std::make_shared<Material>(shader);
    Add("quad", {0, 0, 0}, material);
    auto* other = Add("quad", {2, 0, 0}, material);
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "090");
    // Asking for its own material separates this square from the shared one, so the keyword set
    // next doesn't reach it.
    other->OwnMaterial()->SetColor("_Tint", blue);
    material->SetKeyword("BRIGHT", true);
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "999");
    EXPECT_EQ(At(2, 0), "009") << "its own copy";
    EXPECT_TRUE(material->HasProperty("_Tint") && material->HasProperty("_Other"));
    EXPECT_FALSE(material->HasProperty("_NoProperty") || material->HasProperty("_Tin"));

    EXPECT_EQ(Shader::Create("test", source)->Program(0), shader->Program(0)) << "compiled once";
    EXPECT_EQ(log, std::vector<std::string>());
    material->SetShader(Shader::Create("broken", "#ifdef VERTEX\nvoid main() { nonsense }\n#endif"));
    // Two frames are drawn with the broken shader, yet the log must hold a single line.
    RunFrame(0.03);
    RunFrame(0.03);
    EXPECT_EQ(At(0, 0), "909");
    ASSERT_EQ(log.size(), 1u);
    EXPECT_NE(log[0].find("broken"), std::string::npos);
}

TEST_F(SurfaceTest, EverythingComesBackAfterTheDrawingContextWasLost) {
    const Picture picture{2, 1, {255, 0, 0, 255, 0, 0, 255, 255}};
    auto material = Colored("Unlit", white);
    material->SetTexture("_MainTex", Texture::Decode("picture", EncodePng(picture)));
    Add("quad", {0, 0, 0}, material)->GetTransform()->SetLocalScale({6, 6, 1});
    for (int context = 0; context < 2; ++context) {
        RunFrame(0.03);
        EXPECT_EQ(At(-1.5f, 0) + At(1.5f, 0), "900009");
        // Closing the window loses the context with everything uploaded to it. A frame without a
        // window must also pass, and after reopening the picture has to be uploaded again.
        Window::Close();
        RunFrame(0.03);
        OpenWindow();
    }
    EXPECT_EQ(log, std::vector<std::string>());
}

TEST_F(SurfaceTest, EnlargedPicturesHaveNoDarkRim) {
    camera->backgroundColor = white;
    auto material = Colored("Unlit", white);
    // The outer pixels are black but fully transparent. If enlarging mixed their colour into the
    // white one, grey would show against the white background.
    const Picture dot{3, 1, {0, 0, 0, 0, 255, 255, 255, 255, 0, 0, 0, 0}};
    material->SetTexture("_MainTex", Texture::Decode("dot", EncodePng(dot)));
    Add("quad", {0, 0, 0}, material)->GetTransform()->SetLocalScale({9, 9, 1});
    RunFrame(0.03);
    for (float x = -4; x < 4; x += 0.5f) EXPECT_EQ(At(x, 0), "999") << x;
}

TEST_F(SurfaceTest, ADamagedPictureShowsAndIsLoggedOnce) {
    std::vector<uint8_t> bytes = EncodePng({64, 64, std::vector<uint8_t>(64 * 64 * 4, 200)});
    // Half of the file still holds the start of the picture, so decoding returns a texture and the
    // damage shows up when it is drawn. The three bytes at the end of the test give no texture at
    // all.
    bytes.resize(bytes.size() / 2);
    auto material = Colored("Unlit", white);
    material->SetTexture("_MainTex", Texture::Decode("Assets/Cut.png", bytes));
    Add("quad", {0, 0, 0}, material)->GetTransform()->SetLocalScale({8, 8, 1});
    RunFrame(0.03);
    RunFrame(0.03);
    // In place of the picture there is magenta on one side and black on the other.
    EXPECT_EQ(At(-2, 2) + At(2, 2), "909000");
    EXPECT_EQ(log, std::vector<std::string>{"Assets/Cut.png is a damaged picture"});
    EXPECT_EQ(Texture::Decode("Assets/None.png", std::vector<uint8_t>{1, 2, 3}), nullptr);
}

}  // namespace
