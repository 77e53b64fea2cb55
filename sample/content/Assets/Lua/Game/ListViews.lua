-- Lists whose rows a window's own script fills: the window's table has RowSize and ShowRow, or neither and gets rows as
-- high as their template.

local Calls = require "Game/Calls"

local function Size(window, cell, index)
    if window and window.RowSize then return window:RowSize(index) end
    return 60
end

local function Show(window, cell, index)
    if window and window.ShowRow then window:ShowRow(cell, index) end
end

return {
    table = Calls.Watch({GetHeightForCell = Size, UpdateCell = Show}, "LuaTableViewCtrl."),
    horizontal = Calls.Watch({GetWidthForCell = Size, UpdateCell = Show}, "LuaTableViewHCtrl."),
    tree = Calls.Watch({GetHeightForCell = Size, UpdateCell = Show}, "LuaTreeViewCtrl."),
}
