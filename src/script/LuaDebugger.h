#pragma once
#include "script/machine/LuaVirtualMachine.h"
#include <QSet>
class CGridCtrlMessage;

/// What a script tells the user: its errors, with file and line, and what it traces. Traces, and the errors of events, go
/// to a window that blocks no other and leaves the keyboard where it is.
class CLuaDebugger {
public:
    CLuaDebugger();
    ~CLuaDebugger();

    bool isModal = true;     // else every error goes to that window
    bool isDeferred = false; // the box comes once the caller has returned, and ended its transaction
    QString scriptName;      // in its title
    QString syntaxHint;      // follows a syntax error

    void Report(const LuaFault& fault);      // in a message box
    void ReportAside(const LuaFault& fault); // once for a line of the script, however often it fails
    void Trace(const QString& text);
    void ShowTrace(); // before the other windows, if there is one
    bool IsInBox() const { return isInBox; }

private:
    QString Describe(const LuaFault& fault) const;
    CGridCtrlMessage& Log();

    std::unique_ptr<CGridCtrlMessage> log;
    QSet<QString> reported;
    bool isInBox = false;
};
