return require "Game/Controller" "RedDotProto"
