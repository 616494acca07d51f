#pragma once
#include "report/output/ArvReportEnv.h"
#include "script/LuaEngine.h"

/// The engine of a report, or of the report menu. It works on a copy of the base: the user goes on to other competitions
/// while its pages are open.
///
///     auto report = std::make_unique<CLuaReport>(this, base);
///     if (report->script.RunFile(path)) report->Print(parameter);
///     KeepWhileShown(std::move(report));
class CLuaReport : public CLuaEngine {
public:
    CLuaReport(QWidget* parent, const CBase& base, const char* scriptName = "report");
    ~CLuaReport() override;

    /// For an export the script prints into a document without a window, and Print writes the file.
    void SetEnvironment(const CArvReportEnv& given) { environment = given; }
    bool IsExport() const { return environment.IsExport(); }

    bool Print(const QString& parameter); // by the script's function print; false after an error, which was told
    bool OnSave(Preview& preview) override;

protected:
    bool Finish(bool isPrinted); // shows the pages; half of them could pass for the whole, so after an error they go

private:
    CLuaReport(QWidget* parent, std::unique_ptr<CBase> copy, const char* scriptName);
    bool Export(const LuaValue& printed);

    const std::unique_ptr<CBase> copy;
    CArvReportEnv environment;
};

void RunScript(QWidget* parent, const CBase& base, const QString& path); // one of the folder Script
