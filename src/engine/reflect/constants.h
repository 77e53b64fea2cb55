#pragma once

// In a struct: scripts see all its `static constexpr` values, as StructName.value. The build lists them.
#define TARN_CONSTANTS(Struct)
