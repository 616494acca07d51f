#include "script/LuaReport.h"
#include "data/ExportName.h"
#include "designer/preview/ReportPreviewDialog.h"
#include "report/drawing/MissingPictures.h"
#include "report/output/DocumentFiles.h"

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
    script.Set("outputKind", environment.outputKind);
    script.Set("separator", QString(environment.separator));
    script.Set("outputFile", environment.outputFile);
    script.Set("sections", environment.sections);
    const std::optional<LuaValue> printed = script.Call("print", {parameter});
    return Finish(printed.has_value()) && (!IsExport() || Export(*printed));
}

bool CLuaReport::Finish(bool isPrinted)
{
    if (!isPrinted) Close();
    for (Preview* preview : GetPreviews()) {
        preview->document.subject = ExportName(*copy);
        preview->RedrawObject();
        if (const QString missing = DescribeMissingPictures(); !missing.isEmpty())
            preview->status.state.setText(missing);
    }
    if (isPrinted) debugger.ShowTrace();
    return isPrinted;
}

bool CLuaReport::Export(const LuaValue& printed)
{
    const LuaHandle* handle = printed.As<LuaHandle>();
    const ReportDocument* document = handle ? machine.handles.Find<ReportDocument>(*handle) : nullptr;
    if (!document) return debugger.Report({.message = "report.print ne rend pas de document à exporter"}), false;
    return ExportDocument(*document, environment);
}

bool CLuaReport::OnSave(Preview& preview) { return script.Ask("OnSave", {HandleOf(preview)}, false); }

void RunScript(QWidget* parent, const CBase& base, const QString& path)
{
    auto report = std::make_unique<CLuaReport>(parent, base);
    if (parent) parent->setCursor(Qt::WaitCursor); // not the whole program's: the script may open dialogs
    if (report->script.RunFile(path)) report->Print({});
    else report->Close();
    if (QWidget* stillThere = report->GetParent()) stillThere->unsetCursor();
    KeepWhileShown(std::move(report));
}
