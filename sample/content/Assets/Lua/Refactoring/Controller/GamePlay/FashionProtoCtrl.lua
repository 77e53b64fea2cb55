return require "Game/Controller" "FashionProto"
