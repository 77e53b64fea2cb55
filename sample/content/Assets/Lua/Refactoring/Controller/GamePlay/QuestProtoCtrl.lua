return require "Game/Controller" "QuestProto"
