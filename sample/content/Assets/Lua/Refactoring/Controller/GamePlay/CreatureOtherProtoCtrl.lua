return require "Game/Controller" "CreatureOtherProto"
