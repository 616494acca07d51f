#include "script/SqlReport.h"
#include "core/Folders.h"

CSqlReport::CSqlReport(QWidget* parent, const CBase& base, const QString& title) : CLuaReport(parent, base)
{
    script.Set("title", title);
    debugger.syntaxHint = "Les modèles s'écrivent en Lua : ceux de l'ancien langage ne fonctionnent plus.";
}

bool CSqlReport::Run(const QString& file)
{
    const QString path = FindFile(file);
    debugger.isDeferred = IsInTransaction();
    return Finish(script.RunFile(path.isEmpty() ? file : path, parameters));
}

bool RunTemplate(
    QWidget* parent, const CBase& base, const QString& file, const QString& title, const QStringList& parameters)
{
    auto report = std::make_unique<CSqlReport>(parent, base, title);
    report->parameters = parameters;
    const bool hasRun = report->Run(file);
    KeepWhileShown(std::move(report));
    return hasRun;
}
