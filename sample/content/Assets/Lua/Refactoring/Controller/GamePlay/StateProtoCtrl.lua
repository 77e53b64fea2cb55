return require "Game/Controller" "StateProto"
