-- The game as the command framework sees it: every frame, and once when its managers are there.

Game = require "Game/Game"
Game.OnInitOK = require "Game/Calls".Listener "Game.OnInitOK"
