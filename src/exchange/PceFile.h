#pragma once
#include "exchange/SavFile.h"

/// The federation's exchange files (.pce): competitions with their results, and reference lists. Import takes backups and
/// archives of them as well.
///
///     CPceFile file(base);
///     file.onCompetition = [&](const CSqlRecord& evenement) { view.SelectCompetition(evenement); };
///     file.Import("course.pce");
///     file.Export("copie.pce"); // the current competition
class CPceFile : public CSavFile {
public:
    using CSavFile::CSavFile;

    bool isDownloaded = false; // statements in the file are not run

    /// Answers whether all of the file was read. When it was, a quiet import leaves no log on the screen.
    bool Import(const QString& path, bool quiet = false);
    bool Export(const QString& path, bool withPoints = false);

private:
    bool Read(const QString& path);
    bool ImportArchive(const QString& path);
    bool ImportText(const QString& text, const QString& path);
};
