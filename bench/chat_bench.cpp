// A hundred chat lines, each with an emoji and a link: all of them appear, or one is new. And what somebody says over his
// head.

#include <benchmark/benchmark.h>

#include "../tests/engine/sample_font.h"
#include "engine/platform/window.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/canvas.h"
#include "engine/ui/layout.h"
#include "engine/ui/ui_system.h"
#include "ui/text/chat_bubble.h"
#include "ui/text/rich_link_text.h"

namespace {

using namespace engine;

// Times text changes followed by one update of the UI, in a headless window that draws nothing.
// `Chat` builds a canvas with a vertical list of a hundred lines and settles it before timing; the
// benchmarks then set new markup and call `UiSystem::Update`. The number in each line makes its
// text differ from the one it replaces, so a change can't be skipped as equal.
std::string Line(int number) {
    return "[2#yellow;玩家名字]: 有人要[1#item;+" + std::to_string(number % 1000) +
           "长剑;#ff8800;42]吗[0#smile]";
}

// The members' initializers run in the order of declaration and before the constructor's body, so
// `window` has to stand before `lines`. The texts are owned by the objects under `window`, which
// the destructor takes down as a whole.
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
        // A line's number grows by 100 per round and is shown modulo 1000, so 42 becomes 142 and
        // never equals its predecessor.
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

// A hundred characters with two emoji and two links, which take four lines.
void BubbleOverAHead(benchmark::State& state) {
    Chat chat;
    SceneObject* object = SceneObject::Create("bubble", chat.window);
    object->AddComponent<RectTransform>();
    auto* bubble = object->AddComponent<ChatBubble>();
    // The bubble's text, background and width limit are set before the first `SetText`, which lays
    // out by them.
    bubble->text = SceneObject::Create("text", object)->AddComponent<RichLinkText>();
    bubble->bg = RectOf(object);
    bubble->textLimitWidth = 360;
    std::string words;
    for (int i = 0; i < 2; ++i) {
        words +=
            "[0#smile]有人在石桥镇东边的森林里见过那匹老狼吗？我的[1#item;潮汐长剑;#ff8800;42]"
            "已经磨好了，今天晚上一起去吧";
    }
    int lines = 0, number = 0;
    for (auto _ : state) {
        // The last digit runs from 0 to 9, so the text changes each round but keeps its length.
        lines = bubble->SetText(words + std::to_string(number++ % 10));
        UiSystem::Get().Update();
    }
    state.counters["lines"] = lines;
}
BENCHMARK(BubbleOverAHead)->Unit(benchmark::kMicrosecond);

}  // namespace
