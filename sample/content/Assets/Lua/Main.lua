-- The command framework's own start-up begins here, in an interpreter of its own. The ordinary one begins with
-- Refactoring/Core/main.lua.

Network = require "Network/Network"

function Main() print("The command framework's scripts are running") end
