// The library of an update: it changes a file before that is installed, and reports a failure.
#include <fstream>

extern "C" [[gnu::visibility("default")]] int autoUpdate(const char* folder, void*)
{
    std::ofstream(std::string(folder) + "/notes", std::ios::app) << "+library";
    return 1;
}
