return require "Game/Controller" "TreasureProto"
