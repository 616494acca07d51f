#include "terminal/LogFormatter.h"
#include "core/Text1252.h"

QString LogFormatter::Format(const QByteArray& bytes)
{
    QByteArray shown;
    for (const char byte : bytes) {
        if (std::exchange(isReturnPending, byte == '\r') && byte != '\n') shown += '\n';
        if (isReturnPending) continue;
        if (keepsControlCharacters || uchar(byte) >= ' ' || byte == '\n' || byte == '\t') shown += byte;
        else shown += '[' + QByteArray(1, byte).toHex().toUpper() + ']';
    }
    return FromPlain1252(shown);
}
