#pragma once
#include <QLibrary>

/// A library that is loaded when it is first needed, so that it does not slow down every start of the program.
///
///     struct LibTiff : LateLibrary {
///         LibTiff() : LateLibrary("tiff", 6) {}
///         LATE_FUNCTION(TIFF, Close);
///     };
class LateLibrary {
public:
    bool isComplete = true; // else none of its functions may be called

protected:
    explicit LateLibrary(const QString& name, int version = -1) : library(name, version) {}
    QFunctionPointer Find(const char* name)
    {
        const QFunctionPointer function = library.resolve(name);
        isComplete = isComplete && function;
        return function;
    }

private:
    QLibrary library;
};

#define LATE_FUNCTION(prefix, name)                                                                                    \
    decltype(&prefix##name) name = reinterpret_cast<decltype(&prefix##name)>(Find(#prefix #name))
