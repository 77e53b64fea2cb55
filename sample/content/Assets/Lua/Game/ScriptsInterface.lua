-- The list of server zones has arrived.

local Calls = require "Game/Calls"

local ScriptsInterface = {zones = {}}

function ScriptsInterface.LuaFuncOnZoneLoad(zones) ScriptsInterface.zones = zones or {} end

return Calls.Watch(ScriptsInterface, "ScriptsInterface.")
