#pragma once

#include <cstdlib>
#include <random>

// How long a soak run lasts.
inline double SoakSeconds() {
    const char* longer = std::getenv("TARN_SOAK_SECONDS");
    return longer ? std::atof(longer) : 60;
}

// Runs with the same one go alike.
inline unsigned SoakSeed() {
    const char* known = std::getenv("TARN_SOAK_SEED");
    return known ? static_cast<unsigned>(std::atoll(known)) : std::random_device{}();
}
