-- The player looks at his hero from near by a pinch, and sees no windows then.

local Views = {}

-- Leads him out again, for what he has to see. The camera refuses the next step while it moves.
function Views.ShowWindows()
    StartRoutine(function()
        local cameras, movies = CameraManager.Instance, Vosk.Manager.CutSceneManager.Instance
        while cameras.CurrentViewStrategy > 0 and GameStateManager.Instance.IsGamePlaying do
            if movies.CurrentMovieName == "" then cameras:ChangeViewStrategy(true) end
            WaitFrames(1)
        end
    end)
end

return Views
