#pragma once

namespace engine::script {
class Binder;
}

// The launcher, its files, the device's own side and the server zones
void BindLauncher(engine::script::Binder& binder);
