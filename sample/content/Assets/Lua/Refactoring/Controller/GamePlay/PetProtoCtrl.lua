return require "Game/Controller" "PetProto"
