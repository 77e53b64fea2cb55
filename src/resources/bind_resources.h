#pragma once

namespace engine::script {
class Binder;
}

// Loading assets by their paths
void BindResources(engine::script::Binder& binder);
