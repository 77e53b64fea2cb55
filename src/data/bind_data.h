#pragma once

namespace engine::script {
class Binder;
}

// Shows the scripts the static data: its manager, the centre with all tables, their rows and groups.
void BindData(engine::script::Binder& binder);
