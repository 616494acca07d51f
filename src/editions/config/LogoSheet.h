#pragma once
#include "editions/settings/EditionSettings.h"

class CReportEntityPicture;
class ReportDocument;

/// A set of logos as pictures on the first page of a document, where they can be moved, and back. A page holds pixels,
/// which are coarser than the stored lengths: so what was not changed is given back as it was read.
class LogoSheet {
public:
    LogoSheet(ReportDocument& document, CEditionSettings& settings, const QString& section); // sets the paper too
    void KeepProportions(); // within their frames, as reports print them; after any of them has changed
    CEditionSettings::LogoLines GetLines() const;

private:
    struct Logo {
        QStringList line;
        PageRect pixels;
        int anchor;
    };
    void Add(const QStringList& line, const CEditionSettings& settings);
    std::vector<CReportEntityPicture*> Pictures() const;
    QStringList LineOf(const CReportEntityPicture& picture) const;

    ReportDocument& document;
    QHash<QString, Logo> loaded; // by the title of their picture, which undoing and copying keep
};
