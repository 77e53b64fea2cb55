/*
 * Plays small guides through the GuideManager, with taps on a stage and Lua functions that stand
 * in for the game. A step waits for its active conditions, runs its active reactions, waits for
 * its complete conditions, runs its complete reactions and passes on to its next step. Tests start
 * a guide by its place, from 0 for Tap to 8 for Both, let time pass with Wait and then look at the
 * manager, the mask and the log that the scripts write. Quests and finished guides are Lua tables
 * that a test fills to move a guide on.
 */
#include "camera/input/input_manager.h"
#include "combat/ai/ai_manager_x.h"
#include "core/upper_rooms.h"
#include "engine/base/console.h"
#include "engine/base/time.h"
#include "engine/gfx/material.h"
#include "engine/ui/toggle.h"
#include "entity/manager/entity_manager.h"
#include "hud/guide/guide_behavior.h"
#include "hud/guide/guide_manager.h"
#include "hud/guide/guide_node.h"
#include "hud/guide/guide_step_x.h"
#include "ui/pointer_stage.h"
#include "world/level_manager.h"

namespace {

// Each child is a guide, by the number of its place.
constexpr const char* guides = R"json({
  "GuideConfig": { "allSteps": ["Tap/first", "Walk/only", "Short/only", "Ring/first", "Stuck/first", "Late/only", "Again/only", "Empty/only", "Both/only"] },
  "children": [
    { "name": "Tap", "children": [
      { "name": "first", "GuideStepX": { "stepIndex": 1, "nextStep": "../second", "canResume": true,
          "activeConditions": [{ "class": "ButtonAppearCondition", "buttonKey": "bag", "buttonId": 2 }],
          "activeReactions": [{ "class": "GuideReaction", "isForce": true, "comment": "tap", "dialogType": "ArrowUp" }],
          "completeConditions": [{ "class": "ButtonClickCondition" }] } },
      { "name": "second", "GuideStepX": { "stepIndex": 2 } } ] },
    { "name": "Walk", "children": [
      { "name": "only", "GuideStepX": {
          "activeReactions": [{ "class": "MoveGuideReaction", "destination": [0, 0, 10] }, { "class": "FreezeReaction", "freeze": true }],
          "completeConditions": [{ "class": "QuestCondition", "questId": 5, "questState": "Completed" }] } } ] },
    { "name": "Short", "children": [
      { "name": "only", "GuideStepX": { "activeReactions": [{ "class": "CompleteReaction" },
          { "class": "GuideReaction", "isForce": true }, { "class": "FreezeReaction", "freeze": true }, { "class": "ReturnMainReaction" }] } } ] },
    { "name": "Ring", "children": [
      { "name": "first", "GuideStepX": { "nextStep": "../second" } },
      { "name": "second", "GuideStepX": { "nextStep": "../first" } } ] },
    { "name": "Stuck", "children": [
      { "name": "first", "GuideStepX": { "nextStep": "../second" } },
      { "name": "second", "GuideStepX": { "activeConditions": [{ "class": "ButtonAppearCondition", "buttonKey": "nobody" }] } } ] },
    { "name": "Late", "children": [
      { "name": "only", "GuideStepX": { "activeReactions": [{ "class": "CommitReaction", "delay": 1, "questId": 7 }] } } ] },
    { "name": "Again", "children": [
      { "name": "only", "GuideStepX": { "canRecycling": true, "canRepeat": true, "stepType": "Manual",
          "completeConditions": [{ "class": "QuestCondition", "questId": 6 }] } } ] },
    { "name": "Empty", "children": [ { "name": "only", "GuideStepX": { "activeConditions": [null] } } ] },
    { "name": "Both", "children": [
      { "name": "only", "GuideStepX": {
          "activeConditions": [{ "class": "ButtonAppearCondition", "buttonKey": "bag", "buttonId": 2 }],
          "activeReactions": [{ "class": "GuideReaction", "isForce": true }],
          "completeConditions": [{ "class": "ButtonClickCondition" }, { "class": "QuestCondition", "questId": 9 }],
          "completeReactions": [{ "class": "CommitReaction", "questId": 9 }] } } ] } ] })json";

class GuideTest : public PointerStage {
  protected:
    // The stage gets its files as pairs of path and text. The center names the guides and the
    // table of windows, and the table names the prefabs. The window's script writes whom it points
    // at into the same log as the game's functions, so one text shows the order of both.
    GuideTest()
        : PointerStage(
              {{"Assets/GameRoot/Config/StaticData/Prefab/StaticDataCenter.prefab.json",
                R"({"VoskStaticDataCenter": {"tables": "Assets/GameRoot/Config/StaticData/Tables.tables",
                    "envVar": ".", "guideConfig": "Assets/Guides.prefab"}, "EnvVar": {}})"},
               {"Assets/Guides.prefab.json", guides},
               {"Assets/GameRoot/Config/StaticData/Tables/uiTable.csv",
                "Id,prefabPath,persistLevel,playerCameraEnable\n"
                "GuideWindow,Assets/GameRoot/UI/GuideWindow.prefab,AlwaysExist,1\n"
                "MainWindowX,Assets/GameRoot/UI/MainWindowX.prefab,AlwaysExist,1\n"},
               {"Assets/GameRoot/UI/GuideWindow.prefab.json",
                R"({"RectTransform": {"anchorMin": [0, 0], "anchorMax": [1, 1], "sizeDelta": [0, 0]},
                    "Image": {"material": "Assets/Mask.mat", "color": "#000000ff"}, "GuideMaskNotify": {"duration": 0.5},
                    "GuideBehavior": {"maskNotify": "."}})"},
               {"Assets/Mask.mat.json", R"({"class": "Material", "shaderName": "Unlit"})"},
               {"Assets/Lua/Refactoring/UI/Guide/GuideWindowCtrl.lua",
                "return {new = function() return {OnInit = print, OnOpen = function(_, info, node) log = log "
                ".. 'guides to ' .. "
                "(node and node.buttonKey or 'nobody') .. ': ' .. info.dialogComment .. '\\n' end, OnClose = "
                "print} end}"}}) {
        engine::SceneObject* object = windows->Owner();
        object->AddComponent<LevelManager>();
        object->AddComponent<AIManagerX>();
        object->AddComponent<EntityManager>();
        object->AddComponent<InputManager>();
        manager = object->AddComponent<GuideManager>();
        Start(manager);
        upper_rooms::isGamePlaying = true;
        // Two functions answer out of the tables done and satisfied. Any other name gives a
        // function that logs its name and arguments and then calls the hook of that name, if there
        // is one: a commit for quest 7 becomes "OnCommitGuideState 7 0 0". Quest states are
        // compared as numbers, so an absent quest meets no state. Nothing here marks a guide as
        // done when it is saved; a test has to do that itself.
        Run(R"(done, satisfied = {}, {}
               Game = {Fight = setmetatable({
                   CheckGuideGroupComplete = function(group) return done[group] == true end,
                   IsQuestSatisfied = function(quest, state) return satisfied[quest] == state end},
               {__index = function(_, name) return function(...)
                   local words = {name}
                   for _, word in ipairs {...} do words[#words + 1] = tostring(word) end
                   log = log .. table.concat(words, " ") .. "\n"
                   if hooks[name] then hooks[name](...) end
               end end})})");
        bag = Box("bag", {200, 0});
        AddButton(bag);
        node = bag->AddComponent<GuideNode>();
        // Key and number are what the conditions in the guides ask for; both have to match.
        node->buttonKey = "bag";
        node->buttonId = 2;
        Step(2);
        // Drops what the setup has written, so that a test's log begins with its own lines.
        Log();
    }

    static engine::Button* AddButton(engine::SceneObject* object) {
        auto* button = object->AddComponent<engine::Button>();
        button->SetTargetGraphic(object->GetComponent<engine::Image>());
        return button;
    }
    // Brings guide 0, Tap, to the point where its first step shows the bag. A node with the bag's
    // key and number has to be there, and done.Tap must not be set.
    void StartPointing() {
        manager->StartGuide(0);
        Wait(0.3f);
        EXPECT_TRUE(manager->isForce);
        EXPECT_TRUE(IsMaskThere());
    }
    bool IsMaskThere() const { return windows->HasGuide(); }

    GuideManager* manager;
    // A plain pointer, unlike node: a test that destroys the bag doesn't touch it afterwards.
    engine::SceneObject* bag;
    engine::Ref<GuideNode> node;
};

TEST_F(GuideTest, AStepPointsAtAControlUntilThePlayerTapsThatOneAndNoOther) {
    int taps = 0, others = 0;
    bag->GetComponent<engine::Button>()->onClick.Add([&] { ++taps; });
    AddButton(Box("other", {-200, 0}))->onClick.Add([&] { ++others; });
    // The first child of the canvas lies beneath the others, so the mask covers this button.
    windows->CanvasRoot()->Owner()->Find("other")->SetSiblingIndex(0);
    StartPointing();
    EXPECT_EQ(Log(),
              "OpenGuideLeftBottom\nOnGuiding\nguides to bag: tap\nOnGuideStep managers/Guides/Tap/first "
              "OnGoing\n");
    EXPECT_TRUE(manager->WillInterruptAI());
    Tap({-200, 0});
    EXPECT_EQ(others, 0);
    Tap({200, 0});
    EXPECT_EQ(taps, 1);
    Wait(1);
    // In "01 1" the 0 is the place of the guide and the 1 its stepIndex. The second step has no
    // conditions, so it runs through by itself right after the first. Only then is the whole guide
    // saved, and the closing "02 2" follows.
    EXPECT_EQ(Log(),
              "SendGuideAction 01 1\nOnGuideStep managers/Guides/Tap/first Completing\n"
              "OnGuideStep managers/Guides/Tap/first Completed\nOnGuiding\n"
              "OnGuideStep managers/Guides/Tap/second OnGoing\n"
              "SendGuideAction 02 1\nOnGuideStep managers/Guides/Tap/second Completing\n"
              "OnGuideStep managers/Guides/Tap/second Completed\nSaveGuideGroupComplete Tap\nSendGuideAction "
              "02 2\n");
    EXPECT_FALSE(IsMaskThere() || manager->IsGuiding() || manager->isForce);
    Tap({-200, 0});
    EXPECT_EQ(others, 1);
    // The log has shown the save, but the answer to CheckGuideGroupComplete comes from this table.
    Run("done.Tap = true");
    manager->StartGuide(0);
    EXPECT_FALSE(manager->IsGuiding()) << "once is enough";
}

// There is one place for a waiting guide. While Walk runs, 5, 1 and 0 are asked for, and just the
// last, Tap, follows; the others are dropped. A guide that waits is checked again when its turn
// comes, and one with a manual step doesn't make others wait at all.
TEST_F(GuideTest, OneMoreGuideWaitsUntilTheRunningOneIsOver) {
    manager->StartGuide(1);
    Wait(0.3f);
    manager->StartGuide(5);
    manager->StartGuide(1);
    manager->StartGuide(0);
    EXPECT_EQ(manager->runningStep->Group()->name, "Walk");
    Run("satisfied[5] = 2");  // "Completed"
    Wait(0.5f);
    EXPECT_EQ(manager->runningStep->Group()->name, "Tap") << "the last one that asked";
    EXPECT_FALSE(manager->resumingStep);

    // An interrupted guide is kept: true puts it aside, and false brings the same guide back at
    // once, without a Wait.
    manager->InterruptGuide(true);
    Wait(0.3f);
    EXPECT_FALSE(manager->IsGuiding());
    manager->InterruptGuide(false);
    EXPECT_EQ(manager->runningStep->Group()->name, "Tap");

    manager->ClearGuides();
    manager->StartGuide(1);
    Wait(0.3f);
    manager->StartGuide(1);
    // Walk waits behind itself here. The hook marks it as done while its first run ends, so the
    // second request finds it finished and falls away.
    Run("hooks.SaveGuideGroupComplete = function(group) done[group] = true end satisfied[5] = 2");
    Wait(0.5f);
    EXPECT_FALSE(manager->IsGuiding() || manager->resumingStep) << "it was done when its turn came again";
    Run("hooks, done, satisfied = {}, {}, {}");

    manager->StartGuide(1);
    Wait(0.3f);
    manager->StartGuide(5);
    manager->StopGuide(false);
    Wait(0.3f);
    // The key is the guide's place and the stepIndex: 5 and 0 for Late, with no trace of guide 1,
    // which was stopped before it.
    EXPECT_EQ(manager->runningStep->StepKey(), "50") << "by its own number";
    manager->ClearGuides();

    manager->StartGuide(6);
    Wait(0.3f);
    manager->StartGuide(1);
    EXPECT_EQ(manager->runningStep->Group()->name, "Walk") << "a manual step makes room";
    // Leaving the game also forgets the waiting step, so nothing begins afterwards.
    manager->OnLeaveGame();
    Wait(0.3f);
    EXPECT_FALSE(manager->IsGuiding() || manager->resumingStep);
}

// Reactions and script hooks can end, start or stop a guide while the manager is still busy with a
// step. Whatever they do, the state afterwards has to belong to one guide or to none, with a mask
// only if a guide is running.
TEST_F(GuideTest, WhatScriptsDoInsideOfAStepLeavesOneGuideOrNone) {
    manager->StartGuide(2);
    Wait(0.3f);
    EXPECT_FALSE(manager->IsGuiding() || manager->isForce || IsMaskThere())
        << "it was over before it could point";
    // CompleteReaction is the first in the list, so the guide is saved before its own OnGoing is
    // logged. The reactions behind it differ: ShowMainUI still comes, while pointing and freezing
    // leave no line, as nobody would be left to undo them.
    EXPECT_EQ(
        Log(),
        "OpenGuideLeftBottom\nOnGuiding\nSaveGuideGroupComplete Short\nSendGuideAction 20 2\nShowMainUI\n"
        "OnGuideStep managers/Guides/Short/only OnGoing\n");

    // Starts Tap from inside the end of Short. The rest of Short's reactions must not take the new
    // guide or its mask away. The name is compared so that other guides don't start Tap when they
    // end.
    Run("hooks.SaveGuideGroupComplete = function(group) if group == 'Short' then "
        "GuideManager.Instance:StartGuide(0) end end");
    manager->StartGuide(2);
    Wait(0.3f);
    EXPECT_EQ(manager->runningStep->Group()->name, "Tap");
    EXPECT_TRUE(manager->IsGuiding() && IsMaskThere());
    // The hooks are emptied first, because StopGuide may report a step itself and would come back
    // in here.
    Run("hooks.OnGuideStep = function() hooks = {} GuideManager.Instance:StopGuide(false) end");
    Tap({200, 0});
    Wait(0.3f);
    // A running step with a previous one would be the second step of Tap, begun although the guide
    // was stopped during the first. No running step is fine as well.
    EXPECT_FALSE(manager->runningStep && manager->runningStep->HasPrevious())
        << "nothing follows on a stopped step";
}

TEST_F(GuideTest, AGuideEndsWithTheWindowThatItPointsInto) {
    StartPointing();
    // Off and on again without a frame between them doesn't count as closing.
    bag->SetActive(false);
    bag->SetActive(true);
    Wait(0.3f);
    EXPECT_TRUE(manager->IsGuiding()) << "it was only opened anew";
    // Still active, but so far off in depth that it counts as not shown. The step falls back to
    // NotStart instead of ending, so it points again once the bag is back.
    engine::RectOf(bag)->SetAnchoredPosition3D({200, 0, -5000});
    Wait(0.3f);
    EXPECT_FALSE(manager->isForce || IsMaskThere());
    EXPECT_EQ(manager->runningStep->CurrentStepState(), StepState::NotStart) << "it may go on later";
    engine::RectOf(bag)->SetAnchoredPosition3D({200, 0, 0});
    Wait(0.3f);
    EXPECT_TRUE(manager->isForce && IsMaskThere());
    bag->Destroy();
    Wait(0.3f);
    EXPECT_FALSE(manager->isForce || IsMaskThere());
}

// The button's own listener may hide or destroy the control before the guide looks at the tap. The
// tap has to complete the step in each of the three cases.
TEST_F(GuideTest, ATapCountsEvenIfItPutsTheControlAway) {
    using Way = void (*)(engine::SceneObject*);
    const Way ways[] = {[](engine::SceneObject* object) { object->SetActive(false); },
                        [](engine::SceneObject* object) { object->Destroy(); },
                        [](engine::SceneObject* object) {
                            object->SetActive(false);
                            object->Destroy();
                        }};
    // Goes away first, so that the node made in the loop is the only one with this key and number.
    bag->Destroy();
    for (const Way& putAway : ways) {
        engine::SceneObject* object = Box("bag", {200, 0});
        // The copy holds the function pointer itself and not a reference to the loop's variable.
        AddButton(object)->onClick.Add([=] { putAway(object); });
        auto* hook = object->AddComponent<GuideNode>();
        hook->buttonKey = "bag";
        hook->buttonId = 2;
        Step(2);
        StartPointing();
        // Emptied, so that the check below sees just what follows the tap.
        Log();
        Tap({200, 0});
        Wait(0.5f);
        // The difference is the index of the way, 0 to 2, and names the case that failed.
        EXPECT_TRUE(Log().starts_with("SendGuideAction 01 1")) << &putAway - ways;
        // The step has been tapped but its guide may still run; cleared, guide 0 can start anew in
        // the next pass.
        manager->ClearGuides();
    }
}

// The node stands on the bag, while its button is a child that is still hidden. The step begins to
// point when that child shows and not already when the node is there.
TEST_F(GuideTest, AStepPointsAtAControlOnceItShows) {
    engine::SceneObject* button = Box("late", {});
    AddButton(button);
    bag->GetComponent<engine::Button>()->DestroyNow();
    // False keeps the local position of 0, 0, so the button ends up at the bag's place, where the
    // tap at 200, 0 hits it.
    button->SetParent(bag, false);
    button->SetActive(false);
    node->DestroyNow();
    // Made anew, because the old node has already lived with the button that was taken away.
    node = bag->AddComponent<GuideNode>();
    node->buttonKey = "bag";
    node->buttonId = 2;
    Step(2);
    manager->StartGuide(0);
    Wait(0.3f);
    EXPECT_FALSE(manager->isForce);
    button->SetActive(true);
    Wait(0.3f);
    EXPECT_TRUE(manager->isForce);
    Tap({200, 0});
    EXPECT_TRUE(manager->IsGuidingNodeClicked());
}

// The step in Both needs a tap and quest 9. After the tap the control goes, hidden in the first
// pass and destroyed in the second. The guide has to keep the tap and wait for the quest alone,
// without a mask over the screen.
TEST_F(GuideTest, AStepThatAlsoWaitsForSomethingElseRemembersTheTap) {
    const auto hide = [&] { engine::RectOf(bag)->SetAnchoredPosition3D({200, 0, -5000}); };
    // Destroying comes second, since the bag is needed in both passes.
    for (const bool isGone : {false, true}) {
        // Otherwise quest 9 would still be met from the pass before, and the step would not wait.
        Run("satisfied = {}");
        manager->StartGuide(8);
        Wait(0.3f);
        ASSERT_TRUE(manager->isForce);
        Tap({200, 0});
        isGone ? bag->Destroy() : hide();
        Wait(1);
        EXPECT_TRUE(manager->IsGuiding());
        EXPECT_FALSE(manager->isForce) << "there is nothing left that he could tap";
        // The condition names no state, and 0 is the one that meets it.
        Run("satisfied[9] = 0");
        Wait(0.5f);
        EXPECT_FALSE(manager->IsGuiding()) << isGone;
        if (!isGone) engine::RectOf(bag)->SetAnchoredPosition3D({200, 0, 0});
        Step(2);
    }
}

// The commit at the end of a step calls a script, which can reach back into the manager. The same
// end must not run twice, and it must not finish a run that the script has just begun.
TEST_F(GuideTest, WhatAStepDoesInTheEndHappensOnce) {
    GiveScripts("bag", bag);
    // Hides the control and asks for the next step while this one is still completing.
    Run("hooks.OnCommitGuideState = function() bag:SetActive(false) "
        "GuideManager.Instance:JumpToNextStep() end");
    manager->StartGuide(8);
    Wait(0.3f);
    Tap({200, 0});
    Run("satisfied[9] = 0");
    Log();
    Wait(0.5f);
    // The action follows directly on the commit; a second commit would stand between them.
    EXPECT_TRUE(Log().starts_with("OnCommitGuideState 9 0 0\nSendGuideAction 80 1\n"));
    EXPECT_FALSE(manager->IsGuiding());

    bag->SetActive(true);
    // The hook removes itself, or the new run would restart too. It also clears the quest, or the
    // new run would be over as soon as it is tapped.
    Run("hooks.OnCommitGuideState = function() hooks = {} GuideManager.Instance:StopGuide(false) "
        "satisfied = {} GuideManager.Instance:StartGuide(8) end");
    manager->StartGuide(8);
    Wait(0.3f);
    Tap({200, 0});
    Run("satisfied[9] = 0");
    Wait(0.5f);
    EXPECT_TRUE(manager->IsGuiding() && manager->isForce) << "it has begun anew";
    // It is the same step object in both runs, so the ending of the first must notice that the
    // step has begun again.
    EXPECT_EQ(manager->runningStep->CurrentStepState(), StepState::OnGoing);
}

// The mask passes a press on to the control, which then has to hear exactly one release, whether
// the finger slides off or the mask goes in the middle of the press.
TEST_F(GuideTest, WhateverIsPressedThroughTheMaskIsLetGo) {
    std::string heard;
    bag->AddComponent<engine::EventTrigger>()->entries = {
        {engine::UiEventKind::PointerDown, {[&](engine::UiEvent&) { heard += "down "; }}},
        {engine::UiEventKind::PointerUp, {[&](engine::UiEvent&) { heard += "up "; }}}};
    StartPointing();
    Press({200, 0});
    MoveTo({-200, 0});
    Release({-200, 0});
    // The exchange empties the text, so the second half begins with nothing heard.
    EXPECT_EQ(std::exchange(heard, ""), "down up ") << "the finger has slid off";
    Press({200, 0});
    // The release comes with the closing of the window. When the finger is lifted later, it adds
    // no second one.
    windows->CanvasRoot()->Owner()->FindDeep("GuideWindow")->SetActive(false);
    EXPECT_EQ(heard, "down up ") << "the mask has gone";
    Release({200, 0});
    EXPECT_EQ(heard, "down up ");
}

TEST_F(GuideTest, GuidesThatCanNotGoOnEndWithAWord) {
    std::string said;
    // Only warnings are gathered, so other messages can't disturb the comparisons.
    const int hearing = engine::console::Subscribe([&](const engine::LogMessage& message) {
        if (message.kind == engine::LogKind::Warning) said += std::string(message.text) + "\n";
    });
    // In Ring each step names the other as its next and none has a condition, so the guide would
    // go round without end if nobody stopped it.
    manager->StartGuide(3);
    Wait(1);
    EXPECT_FALSE(manager->IsGuiding()) << "two steps that follow each other";
    manager->StartGuide(4);
    // The second step of Stuck waits for a button that nobody has. The limit is 10 seconds: after
    // 5 it waits without a word, after 5 + 6 = 11 it has given up and says so.
    Wait(5);
    EXPECT_TRUE(manager->IsGuiding());
    EXPECT_EQ(said, "");
    Wait(6);
    EXPECT_FALSE(manager->IsGuiding());
    EXPECT_TRUE(said.starts_with("当前引导 second 等待10秒")) << said;
    said.clear();
    manager->StartGuide(99);
    EXPECT_EQ(said, "cannot find guide 99, out of array\n");

    StartPointing();
    // A control that takes no taps could not complete the step, so the mask must let taps reach
    // the others again.
    bag->GetComponent<engine::Button>()->SetInteractable(false);
    int others = 0;
    AddButton(Box("other", {-200, 0}))->onClick.Add([&] { ++others; });
    windows->CanvasRoot()->Owner()->Find("other")->SetSiblingIndex(0);
    Step();
    Tap({-200, 0});
    EXPECT_EQ(others, 1) << "the guided control takes no taps any more";
    windows->HideGuide();
    Wait(0.3f);
    EXPECT_FALSE(manager->isForce) << "without its window nothing tells the player what to do";
    // The listener writes into a local variable and has to go before the test returns. The checks
    // here are EXPECT and not ASSERT, which would leave early and skip this line.
    engine::console::Unsubscribe(hearing);
}

TEST_F(GuideTest, WhatADelayedReactionBelongsToMayBeOver) {
    manager->StartGuide(5);
    Wait(0.5f);
    manager->StopGuide(false);
    manager->StartGuide(1);
    Wait(1.5f);
    EXPECT_EQ(Log().find("OnCommitGuideState"), std::string::npos);
    manager->StopGuide(false);
    manager->StartGuide(5);
    Wait(0.8f);
    EXPECT_EQ(manager->runningStep->CurrentStepState(), StepState::OnGoing);
    Wait(0.8f);
    EXPECT_NE(Log().find("OnCommitGuideState 7 0 0\n"), std::string::npos);
    EXPECT_FALSE(manager->IsGuiding());
}

TEST_F(GuideTest, AStepThatSendsThePlayerSomewhereHoldsTheBattle) {
    manager->StartGuide(1);
    Wait(0.2f);
    // The destination is at 10: 8.5 is 1.5 away and within the range of 2, while 7 is 3 away.
    EXPECT_TRUE(manager->IsMoveGuideSuccess({0, 0, 8.5f}, 2));
    EXPECT_FALSE(manager->IsMoveGuideSuccess({0, 0, 7}, 2));
    // Stopping sets the scene's AI running again, which the freeze had halted. From then on no
    // place counts as reached, not even the destination itself.
    manager->StopGuide(false);
    EXPECT_EQ(Log(),
              "OpenGuideLeftBottom\nOnGuiding\nSetSceneAIRunning false\nOnGuideStep "
              "managers/Guides/Walk/only OnGoing\n"
              "SetSceneAIRunning true\n");
    EXPECT_FALSE(manager->IsMoveGuideSuccess({0, 0, 10}, 2));
}

TEST_F(GuideTest, TimeThatAStepSlowsGoesOnWhenTheGuideIsOver) {
    const auto slow = std::make_shared<TimeScaleReaction>();
    slow->freeze = true;
    // Takes the place of Walk's own reactions. The step still waits for quest 5, so it can't end
    // by itself while the scale is checked.
    manager->GetGuideStep(1)->activeReactions = {slow};
    for (const bool leaves : {false, true}) {
        manager->StartGuide(1);
        Wait(0.3f);
        EXPECT_LT(engine::Time::Scale(), 1);
        // Both ways out have to bring the time back to exactly 1.
        leaves ? manager->OnLeaveGame() : manager->StopGuide(true);
        Wait(0.3f);
        EXPECT_EQ(engine::Time::Scale(), 1);
    }
}

TEST_F(GuideTest, TheMaskClosesInOnTheControl) {
    engine::RectOf(bag)->SetSizeDelta({90, 60});
    StartPointing();
    engine::SceneObject* window = windows->CanvasRoot()->Owner()->FindDeep("GuideWindow");
    window->GetComponent<GuideBehavior>()->StartNotifyAnimation();
    // Held for the whole test, so the animation has to go on writing into this same material.
    const engine::Material& material = *window->GetComponent<engine::Image>()->GetMaterial();
    EXPECT_NEAR(material.GetVector("_Center").x, 200, 0.01f);
    const float first = material.GetFloat("_Slider");
    EXPECT_GT(first, 300);
    // The prefab sets a duration of 0.5. After 0.25 seconds the mask is still closing; after 0.65
    // it has arrived, so the values can be compared exactly.
    Wait(0.25f);
    EXPECT_LT(material.GetFloat("_Slider"), first);
    EXPECT_GT(material.GetFloat("_Slider"), 300);
    Wait(0.4f);
    EXPECT_EQ(material.GetFloat("_Slider"), 60);
    // The prefab's color has an alpha of 1, so the 0.6 comes from the mask.
    EXPECT_FLOAT_EQ(window->GetComponent<engine::Image>()->GetColor().a, 0.6f);

    auto& mask = *window->GetComponent<GuideMaskNotify>();
    mask.StartAnimation();
    Wait(0.4f);
    engine::RectOf(bag)->SetAnchoredPosition({100, 0});
    // For the same node a new start keeps the progress and just takes over the new place. For
    // another node, further down, the mask opens wide again and closes in from there.
    mask.StartAnimation();
    EXPECT_LT(material.GetFloat("_Slider"), 300) << "it goes on";
    EXPECT_NEAR(material.GetVector("_Center").x, 100, 0.01f) << "where the control is now";
    manager->guidingNode = Box("other", {-200, 0})->AddComponent<GuideNode>();
    mask.StartAnimation();
    Step();
    EXPECT_GT(material.GetFloat("_Slider"), 800) << "it begins anew for another one";
    EXPECT_NEAR(material.GetVector("_Center").x, -200, 0.01f);
}

// InvokeManually has to count as the player's tap for a button and for a toggle.
TEST_F(GuideTest, ScriptsCompleteAGuidedActionForThePlayer) {
    for (const bool isToggle : {false, true}) {
        if (isToggle) {
            // Removed at once, so that the button and the toggle aren't on the object together.
            // The node is made anew to meet the toggle.
            bag->GetComponent<engine::Button>()->DestroyNow();
            bag->AddComponent<engine::Toggle>();
            node->DestroyNow();
            node = bag->AddComponent<GuideNode>();
            node->buttonKey = "bag";
            node->buttonId = 2;
            Step(2);
        }
        StartPointing();
        Run("GuideManager.Instance.guidingNode:InvokeManually()");
        EXPECT_TRUE(manager->IsGuidingNodeClicked());
        manager->ClearGuides();
    }
}

TEST_F(GuideTest, ConditionsAndReactionsAlsoServeOutsideOfSteps) {
    ConditionCollection all;
    const auto quest = std::make_shared<QuestCondition>();
    quest->questId = 8;
    all.requiredConditions = {quest};
    auto* reactions = bag->AddComponent<ReactionCollection>();
    // An empty entry, as a config may leave one, is passed over.
    reactions->reactions = {std::make_shared<ReturnMainReaction>(), nullptr};
    all.reactionCollection = reactions;
    EXPECT_FALSE(all.CheckAndReact());
    Run("satisfied[8] = 0");
    EXPECT_TRUE(all.CheckAndReact());
    // One line for two checks: the first, with the quest still open, has set nothing off.
    EXPECT_EQ(Log(), "ShowMainUI\n");
}

}  // namespace
