#pragma once
#include <QString>

/// Turns the pieces of a stream into the log's text: a byte is one character of Windows-1252, and CR, LF and CR-LF are
/// each one "\n", however the stream was cut.
class LogFormatter {
public:
    QString Format(const QByteArray& bytes);
    void Restart() { isReturnPending = false; }

    bool keepsControlCharacters = false; // else the byte 7 reads "[07]"

private:
    bool isReturnPending = false; // only the next byte tells whether a line feed belongs to it
};
