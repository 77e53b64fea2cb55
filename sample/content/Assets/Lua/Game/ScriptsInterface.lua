-- The list of server zones has arrived.

local ScriptsInterface = {zones = {}}

function ScriptsInterface.LuaFuncOnZoneLoad(zones) ScriptsInterface.zones = zones or {} end

return ScriptsInterface
