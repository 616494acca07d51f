// The application object that the library makes for painting lasts until the process ends, and so does Qt's
// configuration of fontconfig. The leak sanitizer cannot follow the offsets that it keeps in place of pointers.
extern "C" const char* __lsan_default_suppressions() { return "leak:libfontconfig.so"; }
