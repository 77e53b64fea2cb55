#pragma once

#include <cstdlib>

// How long a soak run lasts.
inline double SoakSeconds() {
    const char* longer = std::getenv("TARN_SOAK_SECONDS");
    return longer ? std::atof(longer) : 60;
}
