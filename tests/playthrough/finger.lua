-- A finger that touches what is on the screen, where it is. Parts go by their paths: "BagWindow/panel/close".

windows = UIManager.Instance

function Part(path) return SceneObject.FindByName(path:match "^[^/]+"):Find(path:match "/(.*)") end

-- On the screen.
function Middle(part)
    local rect = part.transform.rect
    local middle = Vector3(rect.x + rect.width / 2, rect.y + rect.height / 2, 0)
    return windows.UICamera:WorldToScreenPoint(part.transform:PointToWorld(middle))
end

-- From a place on the screen, where it may stay at the end.
function Drag(from, x, y, seconds)
    Input.BeginTouch(from.x, from.y)
    for step = 1, 5 do
        WaitFrames(1)
        Input.MoveTouch(from.x + x * step / 5, from.y + y * step / 5)
    end
    Wait(seconds or 0)
    Input.EndTouch(from.x + x, from.y + y)
    for _ = 1, 5 do Wait(0.06) end -- a tap that comes sooner counts as a slip; one long frame isn't all of it
end

-- A part or its path.
function Tap(part) Drag(Middle(type(part) == "string" and Part(part) or part), 0, 0) end
