#pragma once

// Makes the classes and asset kinds of the static data findable by name. Call it once, at the start.
void RegisterDataTypes();
