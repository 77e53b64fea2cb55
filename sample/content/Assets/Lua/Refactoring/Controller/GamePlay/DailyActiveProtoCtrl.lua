return require "Game/Controller" "DailyActiveProto"
