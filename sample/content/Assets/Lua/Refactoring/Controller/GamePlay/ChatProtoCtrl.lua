return require "Game/Controller" "ChatProto"
