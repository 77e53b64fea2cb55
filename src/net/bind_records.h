#pragma once

namespace engine::script {
class Binder;
}

// ByteBuffer, the key-value records, rows and tables.
void BindRecords(engine::script::Binder& binder);
