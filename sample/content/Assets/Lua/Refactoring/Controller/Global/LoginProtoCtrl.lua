return require "Game/Controller" "LoginProto"
