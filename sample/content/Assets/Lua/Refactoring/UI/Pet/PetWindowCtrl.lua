return require "Game/CompanionWindow" "pet"
