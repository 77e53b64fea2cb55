return require "Game/Controller" "SoulProto"
