return require "Game/Controller" "TowerProto"
