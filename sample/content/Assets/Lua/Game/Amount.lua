-- A number that the player chooses in a copy of UI/Common/Amount.prefab, by its buttons or by typing:
--     self.amount = Amount(self.amountPart, self.uiEventRegister, function(count) ... end)
--     self.amount:Begin(99)

local Amount = {}
Amount.__index = Amount

-- From 1 to the most. A field that the player is typing in stays as it is.
function Amount:Set(value, isTyping)
    self.value = math.max(math.min(value, self.most), 1)
    if not isTyping then self.field:SetTextSilently(tostring(self.value)) end
    self.onChanged(self.value)
end

function Amount:Begin(most)
    self.most = math.max(most, 1)
    self:Set(1)
end

return function(part, events, onChanged)
    local self = setmetatable({field = part:Find("field"):GetComponent(InputField), onChanged = onChanged, value = 1, most = 1}, Amount)
    local function OnTap(name, change)
        events:AddRawClick(part:Find(name):GetComponent(Button), function() self:Set(change()) end)
    end
    OnTap("less", function() return self.value - 1 end)
    OnTap("more", function() return self.value + 1 end)
    OnTap("most", function() return self.most end)
    events:AddEditChange(self.field, function() self:Set(tonumber(self.field.text) or 1, true) end)
    self.field.onEndEdit:Add(function() self:Set(self.value) end)
    return self
end
