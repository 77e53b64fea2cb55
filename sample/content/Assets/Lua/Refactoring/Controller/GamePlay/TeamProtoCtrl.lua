return require "Game/Controller" "TeamProto"
