return require "Game/Controller" "ProfessionProto"
