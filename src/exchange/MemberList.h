#pragma once
#include <QDate>

/// Turns the federation's full member export, one line with tabs for each member and speciality, into an exchange file of
/// licensees that stands beside it. The user is told how it went.
bool ConvertMemberList(const QString& path, const QDate& today);

/// The name of a file with another suffix: "liste.txt" becomes "liste.pce", and so does "liste".
QString ExchangeFileName(const QString& path);
