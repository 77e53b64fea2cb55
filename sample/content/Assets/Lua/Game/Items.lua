-- How windows show items.

local Items = {}

local colors = {white = "#e3e8f0", green = "#7ddc7a", blue = "#6db6ff", purple = "#c79bff", orange = "#ffb45a"}

-- Of its name, by how good it is.
function Items.ColorOf(row) return colors[row.Color] or colors.white end

return Items
