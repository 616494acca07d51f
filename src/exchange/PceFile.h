#pragma once
#include "exchange/SavFile.h"

/// The federation's exchange files (.pce): competitions with their results, and reference lists.
///
///     CPceFile file(base);
///     file.onCompetition = [&](const CSqlRecord& evenement) { view.SelectCompetition(evenement); };
///     file.Import("course.pce");
///     file.Export("copie.pce"); // the current competition
class CPceFile : public CSavFile {
public:
    using CSavFile::CSavFile;

    bool isDownloaded = false; // statements in the file are not run

    bool Import(const QString& path, bool quiet = false); // a backup too; whether all of it was read
    bool Export(const QString& path, bool isExchange = true, bool withPoints = false); // or else a backup
};
