return require "Game/Controller" "BosshomeProto"
