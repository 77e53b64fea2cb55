/*
 * Goes back and forth between choosing and creating a role and checks that no objects pile up and
 * that touch works again. It also checks that the creation window is open while the camera of the
 * windows is still off, and that the camera comes on later. Both tests end the session first and
 * wait for the login window.
 */
#include "in_level.h"

namespace {

class RoleCreation : public InLevel {
  protected:
    static void GoTo(const std::string& state, double seconds) {
        WholeGame::Run("GameStateManager.Instance:SwitchTo '" + state + "'");
        PlayUntil("UIManager.Instance:IsOpen '" + state +
                  "Window' and not GameStateManager.Instance.IsLoading");
        Play(seconds);
    }
};

// Once before the heroes have come, once while they greet, and once afterwards.
TEST_F(RoleCreation, LeavesNothingOverWheneverThePlayerGoesBack) {
    WholeGame::Run("require 'Network/Session'.End()");
    PlayUntil("UIManager.Instance:IsOpen 'LoginWindowV2'");
    // One full round before counting, so that what the first visit leaves loaded belongs to the
    // baseline.
    GoTo("CreateRole", 6);
    GoTo("SelectRole", 2);
    const size_t objects = CountObjects(engine::World::Get().Roots());
    for (const double seconds : {0.0, 1.0, 6.0}) {
        WholeGame::Run("GameStateManager.Instance:SwitchTo 'CreateRole'");
        Play(0.1);
        // With 0 seconds this is left out, and he turns back a tenth of a second after the switch,
        // without waiting for the window or the end of loading.
        if (seconds > 0) GoTo("CreateRole", seconds);
        GoTo("SelectRole", 2);
        EXPECT_LE(CountObjects(engine::World::Get().Roots()), objects) << seconds;
        EXPECT_TRUE(WholeGame::Ask<bool>("UIManager.Instance:IsUIRootCanvasActiveTouch()")) << seconds;
    }
}

TEST_F(RoleCreation, ShowsTheHeroFirstAndItsWindowAfterHisGreeting) {
    WholeGame::Run("require 'Network/Session'.End()");
    PlayUntil("UIManager.Instance:IsOpen 'LoginWindowV2'");
    WholeGame::Run("GameStateManager.Instance:SwitchTo 'CreateRole'");
    // Single frames, so that the checks below see the game just as loading ends. The limit of 1800
    // frames is one minute of game time.
    for (int i = 0; i < 1800 && WholeGame::Ask<bool>("GameStateManager.Instance.IsLoading"); ++i)
        engine::RunFrame(1.0 / 30);
    EXPECT_TRUE(WholeGame::Ask<bool>("UIManager.Instance:IsOpen 'CreateRoleWindow'"));
    EXPECT_FALSE(WholeGame::Ask<bool>("UIManager.Instance.UICamera.enabled"));
    PlayUntil("UIManager.Instance.UICamera.enabled");
}

}  // namespace
