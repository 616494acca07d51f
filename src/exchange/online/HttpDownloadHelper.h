#pragma once
#include "exchange/online/Wait.h"
class QIODevice;

/// Fetches what a URL names. Both calls answer false for an error page and for a body shorter than announced. One that
/// announces no length may be cut unnoticed: the caller checks what it holds.
///
///     HttpDownloadHelper http{.agent = "ONDALIS"};
///     if (!http.DownloadToText("https://example.org/version", text)) log.AddLine(http.failure);
struct HttpDownloadHelper {
    QString user{}, password{}, agent{}, referrer{};
    Patience patience = usualPatience;
    QString failure{}; // of the last download, for the user

    bool DownloadToText(const QString& url, QString& text);                // appends to it; 1 MB at most
    bool DownloadToFile(const QString& url, QIODevice& file, qint64 most); // stops once it has written more bytes
};
