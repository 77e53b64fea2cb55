#pragma once
// Files are replaced, not written over, since whoever looks at one has checked its bytes and trusts them (FileView). Scripts
// write over theirs all the same. Such a file gets a place of its own on the disk, and from then on is read, not mapped.

#include <cstddef>
#include <string>

namespace engine {

// Comes before opening it to write; `keeps`: with what is in it. False, with errno, when it can't be done.
bool PrepareToWriteOver(const std::string& path, bool keeps);

// Of an open file. Null, with errno, when it can't be mapped; errno is 0 when it has to be read.
const void* MapFile(int file, size_t size);

}  // namespace engine
