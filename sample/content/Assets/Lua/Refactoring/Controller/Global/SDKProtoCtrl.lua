return require "Game/Controller" "SDKProto"
