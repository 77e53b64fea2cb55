return require "Game/Controller" "CaptureProto"
