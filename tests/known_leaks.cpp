// The leak sanitizer asks for this. Mesa keeps the smoothed picture of a window that has been closed.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:swrast_dri.so\n";
}
