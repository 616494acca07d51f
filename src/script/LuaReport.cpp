#include "script/LuaReport.h"
#include "data/Base.h"
#include "designer/preview/ReportPreviewDialog.h"

CLuaReport::CLuaReport(QWidget* parent, const CBase& base, const char* scriptName)
    : CLuaReport(parent, std::make_unique<CBase>(base), scriptName)
{}

CLuaReport::CLuaReport(QWidget* parent, std::unique_ptr<CBase> copy, const char* scriptName)
    : CLuaEngine(parent, scriptName, copy.get()), copy(std::move(copy))
{}

CLuaReport::~CLuaReport() = default;

bool CLuaReport::Print(const QString& parameter)
{
    if (!script.HasFunction("print")) return debugger.Report({.message = "la fonction report.print manque"}), false;
    const bool isPrinted = script.Call("print", {parameter}).has_value();
    for (Preview* preview : GetPreviews()) preview->RedrawObject();
    return isPrinted;
}

bool CLuaReport::OnSave(Preview& preview) { return script.Ask("OnSave", {HandleOf(preview)}, false); }

void RunScript(QWidget* parent, const CBase& base, const QString& path)
{
    auto report = std::make_unique<CLuaReport>(parent, base);
    if (report->script.RunFile(path)) report->Print({});
    KeepWhileShown(std::move(report));
}
