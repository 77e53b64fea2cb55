#pragma once

namespace engine::script {
class Binder;
}

// Events, their centre, and the scripts' own requests
void BindEvents(engine::script::Binder& binder);
