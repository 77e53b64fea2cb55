-- What an item looks like before it is used: weapons and clothes on the player's role, a pet or a mount as it comes. A
-- studio takes the picture (UI/Studio/Preview.picture).

local Addons = require "Game/Addons"
local Items = require "Game/Items"

local Preview = {}

local layer, user = GameConst.Layers.Name.TeleStudioTalkCopy, "Preview"
local rolePlace, petPlace, mountPlace = 0, 1, 2 -- of the studio's camera
local roleSide, creatureSide = 12, -50 -- how far they are turned

local function ShowWorn(studio, look)
    studio:SetStudioCamera(rolePlace)
    studio:CreateDressMainRole(false, true)
    local role = studio:GetActor()
    local record = role.DetailData
    record[look.equipId ~= 0 and "clothes_id" or "horcruxes_id"] = look.Id
    role:ReloadAppearance(record)
end

local creatures = {
    pet = function(studio, id)
        studio:SetStudioCamera(petPlace)
        studio:CreateDressPet(id, false)
    end,
    mount = function(studio, id)
        studio:SetStudioCamera(mountPlace)
        studio:CreateDressMount(id, false, false)
    end,
}

-- Whether there is something to see.
function Preview.Show(row)
    Preview.Hide()
    local look = row.Type == "itEquip" and StaticDataManager.Instance.DataCenter.fashionTable:findItemWithId(Items.LookOf(row.Id))
    local ShowCreature = row.Type ~= "itEquip" and creatures[row.SubType]
    if not look and not ShowCreature or row.SubType == "mount" and not Addons.AreHere() then return false end
    local studio = TeleStudioManager.Instance:QueryStudio(layer, user)
    if look then ShowWorn(studio, look) else ShowCreature(studio, row.Param1) end
    studio.seat.localEuler = Vector3(0, look and roleSide or creatureSide, 0)
    return true
end

function Preview.Hide() TeleStudioManager.Instance:UnloadStudio(layer, user) end

return Preview
