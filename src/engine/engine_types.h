#pragma once

namespace engine {

// Makes the engine's classes findable by name, for templates, windows and scripts. Once, before content is
// read.
void RegisterEngineTypes();

}  // namespace engine
