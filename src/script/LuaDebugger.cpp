#include "script/LuaDebugger.h"
#include "core/Notify.h"
#include "ui/GridCtrlMessage.h"

static constexpr int longestText = 1000; // a script may hand over megabytes

CLuaDebugger::CLuaDebugger() = default;
CLuaDebugger::~CLuaDebugger() = default;

QString CLuaDebugger::Describe(const LuaFault& fault) const
{
    const QString place = fault.line ? QString("%1, ligne %2").arg(fault.file).arg(fault.line) : scriptName;
    QString text = "Erreur dans " + place + " :\n" + fault.message.left(longestText);
    for (const QString& caller : fault.callers) text += "\nappelé par " + caller;
    if (fault.kind == LuaFault::Syntax && !syntaxHint.isEmpty()) text += "\n\n" + syntaxHint;
    return text;
}

void CLuaDebugger::Report(const LuaFault& fault)
{
    if (!isModal) return ReportAside(fault);
    const auto show = [text = Describe(fault)] { Notify(text, "Erreur de script", Icon::Error); };
    if (isDeferred) return QTimer::singleShot(0, show);
    const QScopedValueRollback waiting(isInBox, true);
    show();
}

void CLuaDebugger::ReportAside(const LuaFault& fault)
{
    const QString key =
        QString("%1 %2 %3").arg(fault.kind).arg(fault.line).arg(fault.line ? fault.file : fault.message);
    if (reported.contains(key)) return;
    reported << key;
    for (const QString& line : Describe(fault).split('\n', Qt::SkipEmptyParts))
        Log().AddLine(line, ProgressLog::Failure);
}

void CLuaDebugger::Trace(const QString& text)
{
    for (const QString& line : text.left(longestText).split('\n')) Log().AddLine(line);
}

void CLuaDebugger::ShowTrace()
{
    if (log) log->BringToFront();
}

CGridCtrlMessage& CLuaDebugger::Log()
{
    if (!log || log->IsCancelled()) // the user has closed it, but has yet to hear of this
        log = std::make_unique<CGridCtrlMessage>("Script " + scriptName);
    return *log;
}
