// A hundred chat lines, each with an emoji and a link: all of them appear, or one is new.

#include <benchmark/benchmark.h>

#include "../tests/engine/sample_font.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/ui_system.h"
#include "ui/text/rich_link_text.h"

namespace {

using namespace engine;

std::string Line(int number) {
    return "[2#yellow;玩家名字]: 有人要[1#item;+" + std::to_string(number % 1000) +
           "长剑;#ff8800;42]吗[0#smile]";
}

struct Chat {
    Chat() {
        Window::Open({.width = 1920, .height = 1080, .isHeadless = true, .draws = false});
        Text::SetDefaultFont(LoadSampleFont());
        window->AddComponent<Canvas>();
        lines->AddComponent<RectTransform>()->SetSizeDelta({600, 900});
        lines->AddComponent<VerticalLayoutGroup>()->forceExpandHeight = false;
        lines->AddComponent<ContentSizeFitter>()->fitHeight = true;
        for (int i = 0; i < 100; ++i) {
            texts.push_back(SceneObject::Create("line", lines)->AddComponent<RichLinkText>());
            texts.back()->SetText(Line(i));
        }
        for (int i = 0; i < 3; ++i) UiSystem::Get().Update();
    }
    ~Chat() { window->DestroyNow(); }

    SceneObject* window = SceneObject::Create("window");
    SceneObject* lines = SceneObject::Create("lines", window);
    std::vector<RichLinkText*> texts;
};

void ChatAppears(benchmark::State& state) {
    Chat chat;
    int number = 0;
    for (auto _ : state) {
        for (RichLinkText* text : chat.texts) text->SetText(Line(++number));
        UiSystem::Get().Update();
    }
}
BENCHMARK(ChatAppears);

void NewChatLine(benchmark::State& state) {
    Chat chat;
    int number = 0;
    for (auto _ : state) {
        chat.texts[50]->SetText(Line(++number));
        UiSystem::Get().Update();
    }
}
BENCHMARK(NewChatLine);

}  // namespace
