#pragma once
// Unpacking a zip archive that came from outside. For threads that wait for it.

#include <cstdint>
#include <functional>
#include <stop_token>
#include <string>

namespace engine {

struct Unpacking {
    std::string archive;
    std::string folder;  // made when it is missing
    std::stop_token stop = {};
    // Begins with 0, then once for each entry, folders included.
    std::function<void(uint64_t reached, uint64_t all)> onStep = {};
};

// Empty, or why it couldn't be done. Files of the same names are replaced, but not before all of the archive
// has been unpacked beside them: one that is damaged, leads out of the folder or is there to fill the disk
// changes nothing. Only one thread at a time may unpack the same archive into the same folder.
std::string Unpack(const Unpacking& unpacking);

}  // namespace engine
