return require "Game/Controller" "AchieveProto"
