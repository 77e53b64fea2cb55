return require "Game/Controller" "SocietyProto"
