// Linked into every program whose end is checked for leaks.
#ifdef __SANITIZE_ADDRESS__
// Thread storage of libraries loaded later: the sanitizer takes some of its addresses for
// another allocator's and then crashes in its leak check. Without its bookkeeping it
// still finds that memory through the linker's.
extern "C" [[gnu::visibility("default")]] const char* __asan_default_options() {
  return "intercept_tls_get_addr=0";
}
#endif
