return require "Game/Controller" "MailProto"
