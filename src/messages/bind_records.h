#pragma once

namespace engine::script {
class Binder;
}

// The key-value records, rows and tables.
void BindRecords(engine::script::Binder& binder);
