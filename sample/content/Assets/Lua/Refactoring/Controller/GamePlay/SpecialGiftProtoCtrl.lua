return require "Game/Controller" "SpecialGiftProto"
