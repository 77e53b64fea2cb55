-- Voice messages: the player hears one at a time, in a quieter game.

local Event = require "Game/Event"
local Game = require "Game/Game"
local Tips = require "Game/Tips"

local Voices = {
    line = nil, -- of the chat: it is heard, or will be in a moment
    onChanged = Event(),
    hasBegun = false, -- the last recording has
    isSpeaking = false, -- it goes on
}
local isHeard = false
local patience = 8 -- seconds, for a clip that comes slowly
local clips = 0 -- fetched so far

local function Manager() return TarnGame.VoiceManager.Instance end

local function SetGameVolume(name)
    TarnGame.WwiseManager.Instance:SetRTPCValue("talk_RTPC", StaticDataManager.Instance.DataCenter.envVar[name])
end

-- Listening

local function FallSilent(line)
    if Voices.line ~= line then return end
    if isHeard and not Voices.isSpeaking then SetGameVolume "NotTalkWwiseVolume" end
    Voices.line, isHeard = nil, false
    Voices.onChanged()
end

function Voices.Stop()
    local wasHeard = isHeard
    FallSilent(Voices.line)
    if wasHeard then Manager():StopPlayAudio() end
end

local function Hear(line)
    isHeard = true
    SetGameVolume "TalkWwiseVolume"
end

local function Fetch(line)
    local due = Time.real + patience
    local function Waits() return Voices.line == line and Time.real < due end
    local isOver = false
    local function Take(_, path) line.path, isOver = path, true end
    clips = clips + 1
    while Waits() and not Manager():DownloadFileByUrlManul(line.clip, tostring(clips), line, Take) do
        WaitFrames(1) -- another one is on its way
    end
    while Waits() and not isOver do WaitFrames(1) end
end

-- A second tap ends it.
function Voices.Play(line)
    local wasChosen = Voices.line == line
    Voices.Stop()
    if wasChosen then return end
    Voices.line = line
    Voices.onChanged()
    StartRoutine(function()
        if not line.path then Fetch(line) end
        if Voices.line ~= line then return end
        if line.path then Manager():StartPlayAudio(line.path, line, Hear, FallSilent) end
        if isHeard then return end
        FallSilent(line)
        Tips.Show "这条语音听不到了"
    end)
end

-- Recording

-- The client asks before each recording, and begins it at once if it can. It ends the clip that is heard, and forgets the one
-- that is on its way.
function Voices.CheckMicrophone()
    Voices.hasBegun = false
    if not isHeard then FallSilent(Voices.line) end
    StartRoutine(function()
        WaitFrames(1)
        if not Voices.hasBegun then Tips.Show "没有可用的麦克风" end
    end)
end

function Voices.Begin() Voices.hasBegun, Voices.isSpeaking = true, true end
function Voices.End() Voices.isSpeaking = false end

Game.onLogin:Add(Voices.Stop)

return Voices
