-- Opens the backpack as soon as a player could:
--     ./play --run sample/scripts/bag.lua
StartRoutine(function()
    while not UIManager.Instance:IsOpen "LoginWindowV2" do WaitFrames(1) end
    UIManager.Instance:OpenWindow(true, "BagWindow")
end)
