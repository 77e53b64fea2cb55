return require "Game/Controller" "SpecialActivityProto"
