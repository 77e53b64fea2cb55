return require "Game/Controller" "TradeProto"
