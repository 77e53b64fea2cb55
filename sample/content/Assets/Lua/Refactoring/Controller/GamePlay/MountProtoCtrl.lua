return require "Game/Controller" "MountProto"
