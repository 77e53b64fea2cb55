return require "Game/Controller" "CreatureProto"
