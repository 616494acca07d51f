#include "Tool.h"
#include <gtest/gtest.h>
#include <QProcess>

QByteArray ToolOutput(const QString& command, const QString& file)
{
    QStringList words = QProcess::splitCommand(command).replaceInStrings("FILE", file);
    const QString program = words.takeFirst();
    QProcess tool;
    tool.setStandardInputFile(file);
    tool.start(program, words);
    EXPECT_TRUE(tool.waitForFinished(100'000) && tool.exitCode() == 0)
        << qPrintable(command) << ": " << tool.readAllStandardError().constData();
    return tool.readAllStandardOutput();
}
