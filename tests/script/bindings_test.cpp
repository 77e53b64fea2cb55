#include "script/bindings.h"

#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "engine/script/state.h"
#include "messages/events/time_events.h"

namespace {

TEST(Bindings, WhatAScriptForgetsIsAnErrorNotACrash) {
    engine::SceneObject::Create("events")->AddComponent<TarnGame::EventManager>();
    engine::script::State state;
    BindAll(state);
    for (const char* mistake : {
             "EventCenter.StaticRegister('name', nil)",
             "EventCenter.Self:RegisterEvent('name', nil)",
             "EventCenter.Self:OnEventWaitTime(nil, 1)",
             "EventCenter.Self:StartUpdate(nil)",
             "SceneObject.Create('part'):AddComponent(LayoutElement):SetMin(2, 10)",
         }) {
        EXPECT_THROW(state.RunText(mistake, "=test"), engine::script::ScriptError) << mistake;
    }
    engine::World::Get().Clear();
}

}  // namespace
