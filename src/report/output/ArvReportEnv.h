#pragma once
#include <QStringList>

/// Where the document of a script report goes: into its preview, or as a table into a file.
struct CArvReportEnv {
    enum OutputKind { Preview = 1, Html = 5, Excel = 7, Text = 8, Unset = 255 };

    int outputKind = Unset;
    QChar separator = '\t'; // between the cells of a text
    QString outputFile = {};
    QStringList sections = {}; // whose labels are written; empty for all

    bool IsExport() const { return outputKind == Html || outputKind == Excel || outputKind == Text; }
};
