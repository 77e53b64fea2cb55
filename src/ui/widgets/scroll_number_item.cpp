/*
 * Rolls a digit by sliding scrollRoot down each frame and wrapping it at the background's height.
 * DoAnim starts the roll, and Update runs the timer and moves on from START to MID to STOPPED.
 * Each change goes through Enter, which resets timer and position, swaps the pictures and, at
 * STOPPED, calls the script.
 */
#include "ui/widgets/scroll_number_item.h"

#include "engine/base/format.h"
#include "engine/base/time.h"
#include "engine/script/binder.h"
#include "ui/widgets/ui_helper.h"

void ScrollNumberItem::Describe(engine::TypeBuilder<ScrollNumberItem>& type) {
    using T = ScrollNumberItem;
    type.Fields<&T::scrollBg, &T::scrollRoot, &T::number1, &T::number2, &T::line1, &T::line2,
                &T::numberIdFormat, &T::blurBgId, &T::normalBgId, &T::blurNumberSlowId, &T::blurNumberFastId,
                &T::slowSpeed, &T::fastSpeed, &T::stoppingSpeed, &T::duration, &T::slowDuration>();
}

void ScrollNumberItem::Started() {
    // The height after which the roll repeats. Without a background it stays 0, and MovePanel then
    // never wraps.
    if (scrollBg) bgHeight = engine::RectOf(scrollBg->Owner())->Size().y;
}

void ScrollNumberItem::Destroyed() {
    table = {};
    callback = {};
    // Set directly and not through Enter, which would change pictures and look for a callback.
    step = Step::STOPPED;
}

void ScrollNumberItem::DoAnim(int value, const engine::script::Table& owner,
                              const engine::script::Function& whenDone) {
    // A new roll during an old one replaces its value and callback, so the old callback is not
    // called.
    endValue = value;
    table = owner;
    callback = whenDone;
    Enter(Step::START);
}

void ScrollNumberItem::Stop(int value) {
    if (value >= 0) endValue = value;
    // There is no check of the present step: a Stop on a digit that already stands calls the
    // script again.
    Enter(Step::STOPPED);
}

void ScrollNumberItem::SetImage(const engine::Ref<engine::Image>& image, const std::string& id) {
    if (image) UIHelper::SetGuiImage(image->GetTransform(), id);
}

void ScrollNumberItem::Enter(Step next) {
    step = next;
    timer = 0;
    if (scrollRoot) scrollRoot->SetLocalPosition(engine::zero3);
    if (step == Step::START) {
        SetImage(scrollBg, blurBgId);
        SetImage(number1, blurNumberFastId);
        SetImage(number2, blurNumberFastId);
        for (const auto& line : {line1, line2}) {
            if (line) line->SetActive(false);
        }
    } else if (step == Step::MID) {
        SetImage(number1, blurNumberSlowId);
        SetImage(number2, blurNumberSlowId);
    } else {
        curNumber1 = endValue;
        SetImage(scrollBg, normalBgId);
        SetImage(number1, engine::Format(numberIdFormat, curNumber1));
        // Comes last, so a DoAnim from within the callback is not undone by the rest of this step.
        if (table && callback) callback.Call(table);
    }
}

void ScrollNumberItem::MovePanel(float speed) {
    if (!scrollRoot) return;
    engine::Vec3 place = scrollRoot->LocalPosition();
    place.y -= engine::Time::Delta() * speed;
    // Keeps the part beyond a full height, so the roll doesn't jerk: with a height of 100, -130
    // becomes -30.
    if (bgHeight > 0 && place.y <= -bgHeight) place.y = -engine::Repeat(-place.y, bgHeight);
    scrollRoot->SetLocalPosition(place);
}

void ScrollNumberItem::Update() {
    if (step == Step::STOPPED) return;
    const bool isFast = step == Step::START;
    const float whole = isFast ? duration : slowDuration;
    timer += engine::Time::Delta();
    // A length of 0 counts as over, so that part ends on its first Update.
    const float share = whole > 0 ? engine::Clamp01(timer / whole) : 1;
    // The second part starts at the speed where the first one ends: by default 2000 to 1500, then
    // 1500 to 1000.
    MovePanel(isFast ? engine::Lerp(fastSpeed, slowSpeed, share)
                     : engine::Lerp(slowSpeed, stoppingSpeed, share));
    if (share >= 1) Enter(isFast ? Step::MID : Step::STOPPED);
}

void BindScrollNumberItem(engine::script::Binder& binder) {
    binder.Class<ScrollNumberItem>().Methods<&ScrollNumberItem::DoAnim, &ScrollNumberItem::Stop>().TakesNil();
}
