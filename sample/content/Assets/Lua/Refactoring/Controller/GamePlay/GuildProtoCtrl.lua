return require "Game/Controller" "GuildProto"
