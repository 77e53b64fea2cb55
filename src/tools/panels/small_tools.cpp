#include "tools/panels/small_tools.h"

#include "core/game_const.h"
#include "engine/base/time.h"
#include "engine/scene/scene_object.h"
#include "engine/ui/text.h"

void FPSTextShowContorller::Describe(engine::TypeBuilder<FPSTextShowContorller>& type) {
    type.Fields<&FPSTextShowContorller::CacheText, &FPSTextShowContorller::TimeStep>();
    type.Fields<&FPSTextShowContorller::Value>(engine::fieldRuntime | engine::fieldReadOnly);
}

void FPSTextShowContorller::Started() {
    if (GameConst::IsDebug) return;
    if (CacheText) CacheText->Owner()->SetActive(false);
    SetEnabled(false);
}

void FPSTextShowContorller::Update() {
    ++Count;
    TimeTotalNum += engine::Time::UnscaledDelta();
    if (TimeTotalNum < TimeStep) return;
    Value = static_cast<float>(Count) / TimeTotalNum;
    Count = 0;
    TimeTotalNum = 0;
    if (CacheText) CacheText->SetText(engine::Format("FPS: {0:N0}", Value));
}

void TestData::TestChange() {
    intProperty.SetData(2);
    arrayProperty.SetItem(3, 4);
}
