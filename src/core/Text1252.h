#pragma once
#include <QString>

/// Windows-1252, for files and devices whose other side expects it.
QString From1252(const QByteArray& bytes); // reads UTF-8 as well
QByteArray To1252(const QString& text);    // '?' where a character has no place in it
bool Fits1252(const QString& text);
