-- The game's scripts begin here. What the client calls stands in global tables: Game, Network and a few others.

Game = require "Game/Game"
Game.Fight = require "Game/Fight"
Game.Movies = require "Game/Movies"
Game.ProtoManager = require "Game/ProtoManager"
Network = require "Network/Network"
require "Network/Session"
require "Game/Hero"
require "Game/Quests"
require "Game/Team"
require "Game/Chat"
require "Game/Guides"
ScriptsInterface = require "Game/ScriptsInterface"
LuaTableViewCtrl = require "Game/ListViews".table
LuaTableViewHCtrl = require "Game/ListViews".horizontal
LuaTreeViewCtrl = require "Game/ListViews".tree

if Settings.Bool "devMenu" then UIManager.Instance:OpenWindow(true, "DevButton") end

print("The scripts are running")
