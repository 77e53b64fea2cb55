return require "Game/Controller" "GameProto"
