#pragma once

#include <cstddef>

// How many times this thread has asked for memory with `new`.
size_t Allocations();
