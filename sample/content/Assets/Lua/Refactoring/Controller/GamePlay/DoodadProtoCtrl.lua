return require "Game/Controller" "DoodadProto"
