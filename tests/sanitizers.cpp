// Part of the tests under sanitizers. Mesa draws on threads of its own in ways that the thread sanitizer
// can't follow, and keeps the smoothed picture of a window that has been closed.

extern "C" const char* __lsan_default_suppressions() {
    return "leak:swrast_dri.so\n";
}

// Libraries' own variables of a thread; the leak sanitizer ends in those of Mesa's window otherwise.
extern "C" const char* __asan_default_options() {
    return "intercept_tls_get_addr=0";
}

extern "C" const char* __tsan_default_suppressions() {
    return "called_from_lib:swrast_dri.so\nrace:swrast_dri.so\ndeadlock:libEGL_mesa.so\ndeadlock:libLLVM\n";
}

// Libraries stay loaded, since one that is gone has no name to suppress by.
extern "C" int dlclose(void*) noexcept {
    return 0;
}
