#pragma once
// The performance profiler.

#include "core/singleton.h"

class PerfManager : public VoskSlimSingleton<PerfManager> {};
