/*
 * Declares a function that takes the script binder by reference, for which a forward declaration
 * is enough.
 */
#pragma once

namespace engine::script {
class Binder;
}

void BindNetwork(engine::script::Binder& binder);
