return require "Game/Controller" "SkillProto"
