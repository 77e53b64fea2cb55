-- Lists whose rows a window's own script fills: the window's table has RowSize and ShowRow, or neither and gets rows as
-- high as their template.

local function Size(window, cell, index)
    if window and window.RowSize then return window:RowSize(index) end
    return 60
end

local function Show(window, cell, index)
    if window and window.ShowRow then window:ShowRow(cell, index) end
end

return {
    table = {GetHeightForCell = Size, UpdateCell = Show},
    horizontal = {GetWidthForCell = Size, UpdateCell = Show},
    tree = {GetHeightForCell = Size, UpdateCell = Show},
}
