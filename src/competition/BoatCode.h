#pragma once
#include <QString>
#include <span>

/// The code by which a competition knows a boat: its type and the licences of its crew, "K1012345"; "EXT000004" when a
/// member has none.
QString MakeBoatCode(const QString& boatType, std::span<const int> licences, int externalNumber);

QString PaddedClubNumber(const QString& number); // "123" is 0123

/// The code of a pasted boat: its own, "TMP123456" for a bare number, and "EXT13" without one.
QString PastedBoatCode(const QString& text, int& nextExternalNumber);
