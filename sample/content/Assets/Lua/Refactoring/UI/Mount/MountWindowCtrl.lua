return require "Game/CompanionWindow" "mount"
