return require "Game/Controller" "GemCompoundProto"
