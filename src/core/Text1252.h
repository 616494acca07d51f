#pragma once
#include <QString>

/// Windows-1252, for files and devices whose other side expects it.
QString From1252(const QByteArray& bytes);      // reads UTF-8 as well
QString FromPlain1252(const QByteArray& bytes); // one character a byte, for a stream that is cut anywhere
QByteArray To1252(const QString& text);         // a letter that has no place in it loses its accent, others become '?'
QByteArray To1252OrUtf8(const QString& text);   // for files that only this program reads: From1252 gives the same text
