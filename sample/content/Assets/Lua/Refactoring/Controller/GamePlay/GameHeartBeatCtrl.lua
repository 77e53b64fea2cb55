return require "Game/Controller" "GameHeartBeat"
