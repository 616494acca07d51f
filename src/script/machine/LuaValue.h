#pragma once
#include "script/machine/LuaHandles.h"
#include <QString>
#include <stdexcept>
#include <variant>
#include <vector>

/// A value of which the script chooses the type. Tables and functions read as nil.
struct LuaValue : std::variant<std::monostate, bool, double, QString, LuaHandle> {
    using variant::variant;
    LuaValue(int number) : variant(double(number)) {}
    LuaValue(const char* text) : variant(QString(text)) {}

    template <class T> const T* As() const { return std::get_if<T>(this); } // null for another type
    bool IsNil() const { return index() == 0; }
    int ToInt() const;      // a number without its fraction; true is 1, all else 0
    QString ToText() const; // of a text or a number; else empty
};

/// A table with named fields, for a script: LuaRecord{{"label", text}, {"width", 120}}
using LuaRecord = std::vector<std::pair<QString, LuaValue>>;

/// As the last parameter of a function: all the arguments that are left.
struct LuaRest : std::vector<LuaValue> {};

/// What a function of a module throws; the script gets it as an error of the line that called.
struct LuaError : std::runtime_error {
    explicit LuaError(const QString& text) : runtime_error(text.toStdString()) {}
};
