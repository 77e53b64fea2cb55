#pragma once
// The chat's broadcast, one line on the screen: a message wider than the bar runs through it, and the bar goes a few
// seconds after the end was seen.

#include <optional>

#include "engine/script/handles.h"
#include "engine/tween/tween.h"
#include "engine/ui/text.h"

class ChatBellBar : public engine::Component {
    TARN_TYPE(ChatBellBar, engine::Component, "ChatBellBar")
  public:
    static void Describe(engine::TypeBuilder<ChatBellBar>& type);

    engine::Ref<engine::Text> txtMsg;
    engine::Ref<engine::RectTransform> viewPort;
    float moveSpeed = 5;  // units a second
    float deltaTime = 5;  // seconds until it goes

    void SetBellMessage(const engine::script::Table& table);  // with the message in its field "chat_text"

    void Created() override;
    void Update() override;

  private:
    void StartHideTimer();

    engine::Ref<engine::RectTransform> txtMsgRt;
    float viewPortWidth = 0;
    bool isStartHideTimer = false;
    float lastTime = 0;
    std::optional<float> startLocalPsotionX;  // of the message; known from its first use on
    engine::Tween scroll_;
};
