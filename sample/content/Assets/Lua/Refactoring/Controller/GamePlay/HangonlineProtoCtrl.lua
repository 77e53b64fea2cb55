return require "Game/Controller" "HangonlineProto"
