// Linked into every program that is built with the sanitizers.

// At a program's end, the leak check also searches the thread-local variables of libraries that
// were loaded later, such as the graphics driver. The sanitizer guesses their address from what
// lies in front of them, and guesses wrong whenever they happen to start a page: it then reads at
// random and crashes with "Tracer caught signal 11". Without the guess they are still searched, as
// memory that the dynamic linker has allocated.
extern "C" const char* __asan_default_options() { return "intercept_tls_get_addr=0"; }
