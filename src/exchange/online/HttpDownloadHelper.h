#pragma once
#include "exchange/online/Wait.h"
class QIODevice;

/// Fetches what a URL names. Both calls answer true only for the whole body of an answer that is no error.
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
