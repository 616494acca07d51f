#include "Tool.h"
#include <gtest/gtest.h>
#include <QProcess>

QByteArray ToolOutput(const QString& command, const QString& file)
{
    QStringList words = QProcess::splitCommand(command).replaceInStrings("FILE", file);
    const QString program = words.takeFirst();
    QProcess tool;
    auto environment = QProcessEnvironment::systemEnvironment();
    environment.insert("LC_ALL", "C.UTF-8"); // in French, ImageMagick makes pictures with few colours transparent
    tool.setProcessEnvironment(environment);
    tool.setStandardInputFile(file);
    tool.start(program, words);
    EXPECT_TRUE(tool.waitForFinished(100'000) && tool.exitCode() == 0)
        << qPrintable(command) << ": " << tool.readAllStandardError().constData();
    return tool.readAllStandardOutput();
}
