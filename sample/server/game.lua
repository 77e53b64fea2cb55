-- The sample game's server. Players log in with a name, choose a role, and live in two levels with each other. It listens
-- on this machine only, and keeps the heroes in the folder that it is given. Whoever sends what he may not is told so and has
-- to leave.

local Clients = require "clients"
require "world"
require "heroes"
require "fights"
require "bags"
require "pets"
require "teams"
require "quests"
require "chat"
require "bots"
require "saved"

Clients.Serve(port)
