/*
 * Goes through the developers' menu as a finger would, opening windows by their buttons and
 * waiting for what they show. The first test visits the level list and the character viewer, the
 * viewer twice. The second leaves the game for the showcase and returns, after which the scripts,
 * the login window and the static tables must all be there again.
 */
#include "engine/ui/selectable.h"
#include "entity/model/actor.h"
#include "finger.h"
#include "in_level.h"
#include "resources/loaders/z_behaviour.h"
#include "start/first_scene.h"
#include "world/game.h"

namespace {

class DevMenuTest : public InLevel {
  protected:
    DevMenuTest() : InLevel(1001) { WholeGame::Run(Finger() + "windows:OpenWindow(true, 'DevButton')"); }
    void Click(const std::string& button) {
        Play(0.5);  // sooner, it would count as a slip
        WholeGame::Run("Part '" + button + "':GetComponent(Button):Click()");
    }
    // The window that has the button is the part of the path before the first slash:
    // "DevMenu/panel/load" waits for DevMenu, clicks, then waits for the window named second.
    void Open(const std::string& button, const std::string& window) {
        PlayUntil("windows:IsOpen '" + button.substr(0, button.find('/')) + "'");
        Click(button);
        PlayUntil("windows:IsOpen '" + window + "'");
    }
};

TEST_F(DevMenuTest, ItsToolsLookIntoTheLevelAndItsCharacters) {
    Open("DevButton/open", "DevMenu");
    Open("DevMenu/panel/load", "DevLoad");
    for (const std::string thing : {"meadow", "Mira"})
        PlayUntil("Part 'DevLoad/panel/list/names':GetComponent(Text).text:find '" + thing + "'");

    Open("DevButton/open", "DevMenu");
    Open("DevMenu/panel/viewer", "DevCharacterViewer");
    PlayUntil("SceneObject.FindByName 'DevStage'");
    PlayUntil("SceneObject.FindByName 'DevStage':FindDeep 'SwordsmanMale'");
    // The dropdown is made some time after the stage, and the next line takes the first child
    // without asking whether there is one.
    PlayUntil("SceneObject.FindByName 'SkinAndAttach'.children.Count == 1");
    WholeGame::Run("SceneObject.FindByName 'SkinAndAttach'.children[0]:GetComponent(Dropdown).value = 2");
    PlayUntil("SceneObject.FindByName 'DevStage':FindDeep 'TideSword'");
    Click("DevCharacterViewer/panel/close");
    PlayUntil("not SceneObject.FindByName 'DevStage'");

    // A second visit must build up the stage again after closing has removed it.
    Open("DevButton/open", "DevMenu");
    Open("DevMenu/panel/viewer", "DevCharacterViewer");
    PlayUntil("SceneObject.FindByName 'DevStage'");
    PlayUntil("SceneObject.FindByName 'AnimatorCtrl'.children.Count > 0");
}

TEST_F(DevMenuTest, TheShowcaseTakesTheGamesPlaceAndLeadsBackToIt) {
    Open("DevButton/open", "DevMenu");
    Click("DevMenu/panel/showcase");
    // The click only asks for the change. It is carried out here, at a moment when no button is
    // being handled.
    FirstScene::ChangeIfAsked();
    EXPECT_TRUE(game::IsShowcase());
    Play(0.1);
    PlayUntil([] { return game::Controlled() && game::Controlled()->IsAttacking(); });

    engine::World::Get().FindObject("back")->GetComponent<engine::Button>()->Click();
    FirstScene::ChangeIfAsked();
    EXPECT_FALSE(game::IsShowcase());
    // The scripts start anew after the change, so nothing can be asked of them before this.
    PlayUntil([] { return TarnGame::LuaManager::initOk; });
    PlayUntil("UIManager.Instance:IsOpen 'LoginWindowV2'");
    EXPECT_TRUE(
        WholeGame::Ask<bool>("StaticDataManager.Instance.DataCenter.teleportTable:FindGroup(1001) ~= nil"));
    // Taking down the showcase must not be mistaken for the end of the program.
    EXPECT_FALSE(Corvel::ZBehaviour::IsApplicationQuited());
}

}  // namespace
