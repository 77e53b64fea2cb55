return require "Game/Controller" "RankProto"
