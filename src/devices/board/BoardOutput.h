#pragma once
#include <QString>

/// Where the pages of a line board write. Lines and columns count from 1, up to `farthest`.
class BoardOutput {
public:
    static constexpr int farthest = 999, allLines = -1;
    virtual ~BoardOutput() = default;

    virtual void PutText(const QString& text, int line, int column) = 0; // it is seen once its line is sent
    virtual void SendLine(int line) = 0;
    virtual void EraseLine(int line) = 0; // and sends it
    virtual QString GetDriverCode() const = 0;
};
