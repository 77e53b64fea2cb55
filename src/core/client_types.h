#pragma once

namespace engine {
struct FoundClasses;
}

// The client's classes, enumerations and bindings, as the build has found them.
const engine::FoundClasses& ClientClasses();

// Makes every class findable that templates, windows, tables and scripts name. Once, before content is read
// or packed.
void RegisterClientTypes();
