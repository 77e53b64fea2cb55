// Part of the tests under sanitizers: libraries stay loaded. Graphics drivers are unloaded at the end, and
// memory that only they pointed to would count as a leak, without a name to suppress it by.

extern "C" int dlclose(void*) noexcept {
    return 0;
}
