return require "Game/Controller" "ArtifactProto"
