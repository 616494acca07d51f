// The application object that the library makes for painting lasts until the process ends, and so does Qt's
// configuration of fontconfig. The leak sanitizer cannot follow the offsets that it keeps in place of pointers.
// CUPS 2.4 loses a few names of bins, and an option for the colours, with each printer description that it reads.
// A key event that is made without an application object makes a keyboard, which then has no owner.
extern "C" const char* __lsan_default_suppressions()
{
    return "leak:libfontconfig.so\nleak:_ppdCacheCreateWithPPD\nleak:cupsAddOption\nleak:QInputDevice";
}
