return require "Game/Controller" "PlayerInfo"
