return require "Game/Controller" "EquipImproveProto"
