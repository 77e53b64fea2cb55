/*
 * Shows one message at a time, scrolls it if it is wider than the view port, and then hides the
 * bar. SetBellMessage drops whatever the previous message left running. The end of the scroll, or
 * the lack of one, starts the timer that Update watches, so the waiting time doesn't include the
 * scrolling.
 */
#include "ui/text/chat_bell_bar.h"

#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "ui/text/chat_bubble.h"

using engine::RectTransform;

void ChatBellBar::Describe(engine::TypeBuilder<ChatBellBar>& type) {
    using T = ChatBellBar;
    type.Fields<&T::txtMsg, &T::viewPort, &T::moveSpeed, &T::deltaTime>();
}

void ChatBellBar::Created() {
    txtMsgRt = txtMsg ? engine::RectOf(txtMsg->Owner()) : nullptr;
    viewPortWidth = viewPort ? viewPort->Size().x : 0;
}

void ChatBellBar::SetBellMessage(const engine::script::Table& table) {
    Owner()->SetActive(true);
    // An old scroll would go on moving the text and start the timer too early for the new message.
    scroll_.Kill();
    isStartHideTimer = false;
    if (!txtMsg || !txtMsgRt) Created();  // below something hidden it hasn't run yet
    if (!txtMsgRt) {
        engine::LogError("{0} has no text for its message", DisplayText());
        Owner()->SetActive(false);
        return;
    }
    // Read just once, because a scroll leaves the text displaced and the next message would start
    // from there.
    if (!startLocalPsotionX) startLocalPsotionX = txtMsgRt->AnchoredPosition().x;
    const float start = *startLocalPsotionX;
    const auto moveTo = [rect = txtMsgRt.Get()](float x) {
        rect->SetAnchoredPosition({x, rect->AnchoredPosition().y});
    };
    moveTo(start);
    const engine::script::Value message = table.Get("chat_text");
    const std::string text = message.IsNil() ? std::string() : message.Text();
    txtMsg->SetText(text);
    const auto* bubble = Owner()->GetComponentInChildren<ChatBubble>(true);
    // What sticks out of the view port: a width of 500 in 300 leaves 200, which at a speed of 5
    // scrolls for 40 seconds.
    const float distance = (bubble ? bubble->GetStrWidth(text) : txtMsg->PreferredWidth()) - viewPortWidth;
    // A speed of 0 must not reach the division below; such a message stands still.
    if (distance <= 0 || moveSpeed <= 0) {
        StartHideTimer();
        return;
    }
    scroll_ = engine::Tween::Values(txtMsgRt.Get(), start, start - distance, distance / moveSpeed, moveTo);
    scroll_.SetEase(engine::Ease::Linear).OnComplete([bar = engine::Ref<ChatBellBar>(this)] {
        if (bar) bar->StartHideTimer();
    });
}

void ChatBellBar::StartHideTimer() {
    isStartHideTimer = true;
    lastTime = engine::Time::Now();
}

void ChatBellBar::Update() {
    if (!isStartHideTimer || engine::Time::Now() - lastTime <= deltaTime) return;
    isStartHideTimer = false;
    Owner()->SetActive(false);
}

void BindChatBellBar(engine::script::Binder& binder) {
    binder.Class<ChatBellBar>().Methods<&ChatBellBar::SetBellMessage>();
}
