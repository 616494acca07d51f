#pragma once
#include "devices/board/BoardOutput.h"
#include "devices/board/BoardPort.h"
#include "devices/drivers/DriverLibrary.h"

/// The driver of a line board, with its link, as the output of the pages. It keeps what the lines hold.
class LineDriver : public BoardOutput {
public:
    explicit LineDriver(const QString& name, Clock clock = SteadyClock); // of a file in Tableau/
    bool Bind();                                                         // first of all; false: the user was told

    void PutText(const QString& text, int line, int column) override;
    void SendLine(int line) override;
    void EraseLine(int line) override;
    QString GetDriverCode() const override;

    BoardPort link;
    std::function<void(const QStringList& lines)> mirror; // a simulator, which does not wait for the port

private:
    QString& Line(int line);

    const QString name;
    const DriverLibrary library;
    QStringList lines;
};
