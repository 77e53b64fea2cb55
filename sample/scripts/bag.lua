-- Opens the backpack as soon as a player could:
--     ./play --run sample/scripts/bag.lua
StartRoutine(function()
    while not SceneObject.FindByName "LoginWindow" do WaitFrames(1) end
    require("Bag/BagWindow").Open()
end)
