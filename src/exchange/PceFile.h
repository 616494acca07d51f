#pragma once
#include "core/Clock.h"
#include "exchange/online/Wait.h"
#include "exchange/SavFile.h"
class QWidget;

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

    using Question = std::function<bool(const QString& text, const QString& caption)>; // true for yes

    /// Asked once, before anything is stored, when a file holds statements or rows for any table. Without it, and after a
    /// no, they are left out. What the program ships needs no question.
    Question mayChangeDatabase;
    bool isDownloaded = false; // as after a no, and stored competitions stay as they are

    /// Answers whether all of the file was read. When it was, a quiet import leaves no log on the screen.
    bool Import(const QString& path, bool quiet = false);
    bool Export(const QString& path, bool withPoints = false);
    static QString ExportedPath(const QString& path); // the file that Export writes: it may add ".pce"

    // ---- Over the network, with the servers of the settings. Each answers false while it is under way already

    Patience patience = usualPatience;

    /// Sends an exported file of the current competition and the documents with it; answers whether all arrived.
    bool TransferResultsFtp(const QString& path, const QStringList& documents, const Clock& clock);
    bool DownloadFederationBase(const Question& ask); // and imports it
    /// Answers whether a newer version is installed now. The owner is handed to the library that an update may bring.
    bool CheckSoftwareUpdate(const Question& ask, const QString& programFolder, QWidget* owner);

private:
    bool Read(const QString& path);
    bool ImportArchive(const QString& path);
    bool ImportText(const QString& text, const QString& path);
    bool IsTrusted(const QString& path) const;
    bool InstallUpdate(const QString& archive, const QString& programFolder, QWidget* owner);
    static bool RunUpdateLibrary(const QString& folder, QWidget* owner);

    bool isTrusted = false; // the file that is being read
};
