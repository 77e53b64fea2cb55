-- The game's design tables, as their authors write them.

local Tables = {}

function Tables.ReadFile(name)
    local file = assert(io.open(contentFolder .. name, "rb"))
    local text = file:read "*a"
    file:close()
    return text
end

-- A cell may stand in quotes; then two of them mean one.
local function CellsOf(line)
    local cells, at = {}, 1
    while at <= #line + 1 do
        local cell, next = line:match('^"(.-)"%f[,\0]()', at)
        if cell then
            cell = cell:gsub('""', '"')
        else
            cell, next = line:match("^([^,]*)()", at)
        end
        cells[#cells + 1], at = cell, next + 1
    end
    return cells
end

-- The rows by id. Numbers are numbers; what is left out is missing.
function Tables.Read(name)
    local rows, columns = {}, nil
    for line in Tables.ReadFile("Assets/GameRoot/Config/StaticData/Tables/" .. name .. ".csv"):gmatch "[^\r\n]+" do
        local cells = CellsOf(line)
        if columns then
            local row = {}
            for i, column in ipairs(columns) do
                if cells[i] and cells[i] ~= "" then row[column] = tonumber(cells[i]) or cells[i] end
            end
            rows[row.Id] = row
        else
            columns = cells
        end
    end
    return rows
end

-- The entries of a list in one cell.
function Tables.List(cell)
    local entries = {}
    for entry in tostring(cell or ""):gmatch "[^|]+" do entries[#entries + 1] = tonumber(entry) or entry end
    return entries
end

return Tables
