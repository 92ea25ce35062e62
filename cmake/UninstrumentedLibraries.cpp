// What ThreadSanitizer doesn't report, in any program that is built for it: it can't see the atomic operations of
// Debian's libraries.
extern "C" const char* __tsan_default_suppressions()
{
    return "race:libopenal.so\n" // Hands events to a thread of its own, in a ring without locks.
           "race:librsvg-2.so\n" // Shares a picture's filters among threads of its own.
           "race:_dri.so\n";     // Mesa counts by whom a frame's fence is still needed.
}

// Tests compare what programs write.
extern "C" const char* __tsan_default_options()
{
    return "print_suppressions=0";
}
