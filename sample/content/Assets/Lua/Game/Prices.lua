-- What a merchant pays; the server reads this file, too.

local share = 0.25 -- of what he asks

return {ForSale = function(price, count) return math.floor(price * count * share + 0.5) end}
