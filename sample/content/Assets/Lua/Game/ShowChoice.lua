-- How a button or a row among several shows whether it is the chosen one:
--     ShowChoice(row, row == self.chosen)

local chosen, other = Color(0.33, 0.48, 0.74), Color(0.2, 0.26, 0.4)

return function(part, isChosen) part:GetComponent(Image).color = isChosen and chosen or other end
