-- What loading costs, for developers. The window's BundleWatcher does the work, also while the window is closed.

return require "Game/Panel" {}
