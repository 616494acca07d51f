#pragma once
#include "script/LuaReport.h"

/// A template: an ".ARV" file, which is a Lua chunk that prints as it runs. It finds report.title, and its parameters as
/// "...".
class CSqlReport : public CLuaReport {
public:
    CSqlReport(QWidget* parent, const CBase& base, const QString& title);
    QStringList parameters;
    bool Run(const QString& file); // as FindFile finds it; false after an error, which is told
};

bool RunTemplate(
    QWidget* parent, const CBase& base, const QString& file, const QString& title, const QStringList& parameters);
