#pragma once
// Everything that can be referred to by handle and lives at the moment, for whoever looks for what is never
// released. It walks through all of it.

#include <vector>

namespace engine {

class Object;

std::vector<Object*> AllObjects();  // in no particular order

}  // namespace engine
