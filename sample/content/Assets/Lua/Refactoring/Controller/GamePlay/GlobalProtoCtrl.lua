return require "Game/Controller" "GlobalProto"
