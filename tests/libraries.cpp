// Graphics drivers are unloaded with the last window, and what they had left then looks like a leak of
// unknown origin. So in the tests libraries stay loaded, and every leak that is told is one.
extern "C" int dlclose(void*) { return 0; }
