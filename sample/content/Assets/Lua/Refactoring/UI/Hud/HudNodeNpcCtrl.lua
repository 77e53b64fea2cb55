return require "Game/HeadBoard"
