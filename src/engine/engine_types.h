#pragma once

namespace engine {

struct FoundClasses;

// The engine's classes, enumerations and bindings, as the build has found them.
const FoundClasses& EngineClasses();

// Makes the engine's classes findable by name, for templates, windows and scripts. Once, before content is
// read.
void RegisterEngineTypes();

}  // namespace engine
