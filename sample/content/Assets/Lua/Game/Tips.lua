-- Short messages that float up over all windows, and the quiet line at the bottom of the main window that tells what the
-- player's role does by itself.

local Game = require "Game/Game"
local Session = require "Network/Session"
local Sounds = require "Game/Sounds"
local Views = require "Game/Views"

local Tips = {
    places = {panel = nil, since = {}}, -- which name of a place is seen, and when each was shown last
}

local most, apart = 3, 0.55 -- so many at a time, and so many seconds from one to the next
local rise, seconds, fading = 150, 1.65, 0.5
local waiting, shownAt, isShowing, last = {}, {}, false, 0

local function Float(line, text)
    line:Find("text"):GetComponent(Text).text = text
    line.transform.localPosition = Vector3(0, 0, 0)
    line:GetComponent(CanvasGroup).alpha = 1
    line:SetActive(true)
    TweenHelper.DoLocalMoveByLinear(line, Vector3(0, rise, 0), seconds)
    Wait(seconds - fading)
    if not IsNull(line) then TweenHelper.DOFadeTo(line, 0, fading, Tips, function() line:SetActive(false) end) end
end

local function ShowWaiting()
    isShowing = true
    while #waiting > 0 do
        local text = table.remove(waiting, 1)
        last = last % most + 1
        if Tips.window then StartRoutine(Float, Tips.window.tips:Find("tip" .. last), text) end
        Wait(apart)
    end
    isShowing = false
end

-- The same message comes at most once a second, and of too many the oldest are left out.
function Tips.Show(text)
    local now = Time.now
    for said, time in pairs(shownAt) do
        if now - time >= 1 then shownAt[said] = nil end
    end
    if shownAt[text] then return end
    shownAt[text] = now
    waiting[#waiting + 1] = text
    if #waiting > most then table.remove(waiting, 1) end
    if not isShowing then StartRoutine(ShowWaiting) end
end

Session.Notify = Tips.Show

-- Great moments, one after the other

local glories, isCelebrating = {}, false

local function CelebrateWaiting()
    isCelebrating = true
    while #glories > 0 do
        local glory, window = table.remove(glories, 1), Tips.window
        if window then
            Sounds.Play "Play_UI_glory"
            window.gloryTitle.text, window.gloryText.text = glory.title, glory.text
            window.glory:SetActive(true)
            window.glory:GetComponent(CanvasGroup).alpha = 1
            window.glory.transform.localScale = Vector3(1.4, 1.4, 1)
            TweenHelper.DoScale(window.glory, 1, 1, 1, 0.2, nil, nil)
            TarnGame.UIEffectHelper.CreateTopEffect(window.glory.transform, "glory")
            Wait(2)
            if not IsNull(window.glory) then TweenHelper.DOFadeTo(window.glory, 0, fading, nil, nil) end
            Wait(fading)
            if not IsNull(window.glory) then window.glory:SetActive(false) end
        end
    end
    isCelebrating = false
end

function Tips.Celebrate(title, text)
    glories[#glories + 1] = {title = title, text = text}
    if not isCelebrating then StartRoutine(CelebrateWaiting) end
end

-- The player lies there until he gets up again.
function Tips.ShowDeath(isDead)
    require "Game/Scenery".ShowDeath(isDead)
    local window = Tips.window
    if not window then return end
    window.death:SetActive(isDead)
    if not isDead then return end
    Views.ShowWindows()
    StartRoutine(function()
        for second = 4, 1, -1 do
            if IsNull(window.death) or not window.death.active then return end
            window.deathText.text = second .. " 秒后在出生点醒来"
            Wait(1)
        end
    end)
end

Game.onLogin:Add(function()
    glories = {}
    Tips.ShowDeath(false)
end)

-- One thing may be part of another, such as a walk during a fight: the first of these that goes on is told.
local deeds, doing = {"自动战斗中", "跟随队长中", "自动寻路中"}, {}

local function ShowDeed()
    local text = ""
    for kind = #deeds, 1, -1 do text = doing[kind] and deeds[kind] or text end
    if Session.window then Session.window.deed.text = text end
end

function Tips.ShowAuto(isShown, kind)
    doing[kind] = isShown
    ShowDeed()
end

function Tips.EndAuto()
    doing = {}
    ShowDeed()
end

return Tips
