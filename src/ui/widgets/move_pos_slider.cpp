/*
 * Slides a knob along a bar and lets a text count along, a little further in each frame. A move
 * starts in SetOut, is carried on by Update and finishes in EndMove, which also tells the script
 * of the first entry in the queue and begins the next one. SetText changes the text alone, but
 * through the same curPercent and targetPercent that a move uses.
 */
#include "ui/widgets/move_pos_slider.h"

#include <cmath>

#include "engine/base/format.h"
#include "engine/base/text.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"

using engine::RectOf;
using engine::Vec2;

namespace {

// A bar without width or a greatest value of 0 gives 0 instead of a division by zero.
float Share(float value, float whole) {
    return whole != 0 ? value / whole : 0;
}

}  // namespace

void MovePosSlider::Describe(engine::TypeBuilder<MovePosSlider>& type) {
    using T = MovePosSlider;
    type.Fields<&T::slider, &T::bg, &T::txt, &T::textType, &T::speed>();
}

float MovePosSlider::WidthOfBar() const {
    const engine::RectTransform* rect = RectOf(bg.Get());
    return rect ? rect->Size().x : 0;
}

// Puts the knob at the start of its way and works out the end, at the same height. On a bar 200
// wide, originX 50 and percent 0.5 give a target of 150. Without a knob moves_ stays as it is, so
// EndMove does not take the call for a new move.
bool MovePosSlider::SetOut(float originX, float percent) {
    engine::RectTransform* knob = RectOf(slider.Get());
    if (!knob) return false;
    ++moves_;
    knob->SetAnchoredPosition({originX, knob->AnchoredPosition().y});
    target = {WidthOfBar() * percent + originX, knob->AnchoredPosition().y};
    return true;
}

void MovePosSlider::Move(float originX, float percent, bool isAnim) {
    if (!SetOut(originX, percent)) return;
    isMove = isAnim;
    if (isAnim) return;
    if (moveDataQueue.empty()) {
        RectOf(slider.Get())->SetAnchoredPosition(target);  // the text may say something else
    } else {
        EndMove();
    }
}

// The text starts at the share where the knob starts: on a bar 200 wide, originX 50 and percent
// 0.5 count from 0.25 to 0.75 of the greatest value.
void MovePosSlider::Move(float originX, float percent, float greatest, bool isAnim) {
    maxValue = greatest;
    curPercent = Share(originX, WidthOfBar());
    targetPercent = curPercent + percent;
    RefreshText();
    if (!SetOut(originX, percent)) return;
    isMove = isAnim;
    if (!isAnim) EndMove();
}

void MovePosSlider::MoveWithCallbackMulti(const engine::script::Table& moves) {
    const int count = moves ? moves.Length() : 0;
    for (int i = 1; i <= count; ++i) {
        const auto entry = moves.Get<engine::script::Table>(i);
        if (!entry) continue;
        const auto number = [&](std::string_view key) {
            // Numbers are read through their text; one that does not parse counts as 0.
            return engine::ParseNumber<float>(entry.Get<engine::script::Value>(key).Text()).value_or(0);
        };
        moveDataQueue.push_back(
            {number("originX"),
             number("percent"),
             number("maxValue"),
             entry.Get<bool>("isAnim"),
             {entry.Get<engine::script::Table>("ctrl"), entry.Get<engine::script::Function>("callback")}});
    }
    if (moveDataQueue.empty()) return;
    const MoveData& next = moveDataQueue.front();
    Move(next.originX, next.percent, next.maxValue, next.isAnim);
}

// The first in line counts as done, whoever began the move.
void MovePosSlider::EndMove() {
    isMove = false;
    if (engine::RectTransform* knob = RectOf(slider.Get())) knob->SetAnchoredPosition(target);
    curPercent = targetPercent;
    RefreshText();
    if (moveDataQueue.empty()) return;
    // Leaves the line before the script is called, because the script may add entries or begin a
    // move that ends here again.
    const MoveData done = std::move(moveDataQueue.front());
    moveDataQueue.pop_front();
    const uint32_t before = moves_;
    CallGuarded([&] { done.luaCallback.func.Call(done.luaCallback.table, done.percent); });
    if (moveDataQueue.empty() || moves_ != before) return;  // the script has begun another one
    const MoveData next = moveDataQueue.front();
    Move(next.originX, next.percent, next.maxValue, next.isAnim);
}

void MovePosSlider::SetText(float curValue, float addValue, float greatest, bool isAnim) {
    if (!txt) return;
    curPercent = Share(curValue, greatest);
    targetPercent = Share(curValue + addValue, greatest);
    maxValue = greatest;
    if (isAnim) isOnlyTextAnim = true;
    RefreshText();
}

void MovePosSlider::Update() {
    if (!isMove && !isOnlyTextAnim) return;
    // A share of what is left, so the knob slows down towards its target: at speed 2, a frame of
    // 0.1 seconds covers a fifth of it. The clamp keeps a long frame from overshooting.
    const float share = engine::Clamp01(engine::Time::Delta() * speed);
    engine::RectTransform* knob = RectOf(slider.Get());
    if (isMove && knob) {
        const Vec2 place = glm::mix(knob->AnchoredPosition(), target, share);
        knob->SetAnchoredPosition(place);
        curPercent = engine::Lerp(curPercent, targetPercent, share);
        RefreshText();
        // The steps keep shrinking, so less than 1 unit away counts as arrived.
        if (std::fabs(place.x - target.x) < 1) EndMove();
    }
    if (!isOnlyTextAnim) return;
    curPercent = engine::Lerp(curPercent, targetPercent, share);
    if (targetPercent - curPercent < 0.00001f) {
        isOnlyTextAnim = false;
        curPercent = targetPercent;
    }
    RefreshText();
}

void MovePosSlider::RefreshText() {
    if (!txt) return;
    constexpr float inexact = 0.001f;  // three tenths of ten are three
    // Value rounds down and the last form rounds up: a quarter of 10 shows as 2 or as 3/10.
    const float value = maxValue * curPercent;
    if (textType == TextType::Percent) {
        txt->SetText(engine::Format("{0}%", curPercent));
    } else if (textType == TextType::Value) {
        txt->SetText(engine::Format("{0}", std::floor(value + inexact)));
    } else {
        txt->SetText(engine::Format("{0}/{1}", std::ceil(value - inexact), maxValue));
    }
}

void BindMovePosSlider(engine::script::Binder& binder) {
    using T = MovePosSlider;
    using engine::script::Overload;
    binder.Class<T>()
        .Methods<Overload<float, float>(&T::Move), Overload<float, float, bool>(&T::Move),
                 Overload<float, float, float, bool>(&T::Move), &T::MoveWithCallbackMulti,
                 &T::PlayTextAnimOnly, &T::SetText>()
        .TakesNil();
}
