#include "exchange/Sections.h"
#include "core/Number.h"
#include "results/FinalRun.h"
#include <QRegularExpression>

// ---- Sections that are not about one kind of data

static bool ReadVersion(PceImport& file)
{
    static const QRegularExpression old("(?<!\\d)1\\.2");
    if (file.lines.ReadLine() && file.lines.Line().contains(old)) file.suffix = "01";
    file.isOurs = file.suffix.isEmpty() && file.lines.Line().startsWith("ONDALIS");
    return true;
}

static bool ReadStatements(PceImport& file)
{
    Transaction transaction(file.base.driver);
    while (file.lines.ReadRow())
        if (!file.isTrusted) file.hasSkipped = true;
        else if (!file.base.driver.GetEngine().ExecuteForeign(file.lines.Line())) return false;
    return transaction.Commit();
}

// ---- All sections

template <auto read, const char* origin> static bool WithOrigin(PceImport& file) { return read(file, origin); }
static constexpr char sla[] = "SLA", des[] = "DES", mar[] = "MAR", mer[] = "MER", fre[] = "FRE";

static constexpr struct {
    const char* name;
    bool (*read)(PceImport& file);
    bool isOfCompetition = false;
} sections[] = {
    {"version", ReadVersion},
    {"en-tete", ReadHeader},
    {"inscrits", ReadRegistrations, true},
    {"logiciel", ReadSettings, true},
    {"resultats_run", ReadFreestyleRuns, true},
    {"resultats", ReadResults, true},
    {"bateaux_sla", WithOrigin<ReadBoats, sla>},
    {"bateaux_des", WithOrigin<ReadBoats, des>},
    {"bateaux_mar", WithOrigin<ReadBoats, mar>},
    {"bateaux_mer", WithOrigin<ReadBoats, mer>},
    {"bateaux_fre", WithOrigin<ReadBoats, fre>},
    {"juges_sla", WithOrigin<ReadJudges, sla>},
    {"juges_des", WithOrigin<ReadJudges, des>},
    {"juges_mar", WithOrigin<ReadJudges, mar>},
    {"juges_mrt", WithOrigin<ReadJudges, mer>},
    {"licencies", ReadLicensees},
    {"Date_valeur", ReadValidity},
    {"officiels", ReadOfficials, true},
    {"complement", ReadDetails, true},
    {"coefficient", ReadCoefficients},
    {"epreuve", ReadRaceCodes},
    {"freestyle_parametre", ReadFreestyleSettings},
    {"freestyle_figures", ReadFreestyleFigures},
    {"freestyle_bonus", ReadFreestyleBonus},
    {"freestyle_figures_bonus", ReadFreestyleFiguresBonus},
    {"en-tete01", ReadOldHeader},
    {"en tete01", ReadOldHeader},
    {"inscrits01", ReadRegistrations, true},
    {"resultats01", ReadOldResults, true},
    {"sql", ReadStatements},
    {"csv", ReadTableRows},
};

static const auto* FindSection(const QString& name)
{
    const auto* const at = std::find_if(std::begin(sections), std::end(sections), [&](const auto& section) {
        return name.compare(QLatin1String(section.name), Qt::CaseInsensitive) == 0;
    });
    return at == std::end(sections) ? nullptr : at;
}

// ---- What their readers share

bool PceImport::ReadSection()
{
    if (!lines.ReadHeader()) {
        Reject("Erreur Début Section");
        ShowRejected();
        return false;
    }
    const auto* section = FindSection(lines.Section() + suffix);
    if (section && !section->isOfCompetition && !End()) return false;
    const QString opening = "Import Section [" + lines.Section() + "]";
    Say(opening);
    const bool isRead = !section || section->read(*this);
    while (!section && lines.ReadRow()) {}
    if (said == opening) Count();
    ShowRejected();
    return isRead;
}

bool PceImport::Begin(const std::function<bool()>& storeHeading)
{
    before = base.GetIdEvenement();
    competition.emplace(base.driver);
    hasOfficials = false;
    saysTotal = false;
    Transaction heading(base.driver);
    return storeHeading() && heading.Commit();
}

bool PceImport::End()
{
    if (!competition) return true;
    // What the program writes ends with the officials and their details. The last line end may be lost where it is copied.
    const bool isCut = isOurs && lines.AtEnd() && (!hasOfficials || lines.EndsInRow());
    if (isCut) log.AddLine("Ce fichier a été coupé : exportez ou copiez-le à nouveau.", ProgressLog::Failure);
    const bool isStored = !isCut && competition->Commit();
    competition.reset();
    if (isStored) {
        SayTotal();
        if (onCompetition) onCompetition(*base.GetTableRecord("Evenement"));
    } else {
        base.SelectEvenement(before);
        base.InitCurrentEvent();
    }
    return isStored;
}

// A start list has no totals to tell how they are made, and files of other programs do not either.
void PceImport::SayTotal()
{
    const QString activity = base.GetCodeActivite();
    if (saysTotal || base.nbRuns < 2 || activity == "FRE" || LastRunCounts(base)) return;
    const bool isBest = base.GetTableRecord("Epreuve")->GetString("Calcul_Total") == "M";
    log.AddLine("Le temps total de cette course sera " +
                    QString(isBest ? "le meilleur temps des manches." : "la somme des manches."),
        ProgressLog::Warning);
}

void PceImport::Say(const QString& text) { log.AddLine(said = text); }
void PceImport::SayInstead(const QString& text) { log.SetLastLine(said = text); }
void PceImport::Count() { log.SetLastLine(QString("%1  Ligne = %2").arg(said).arg(lines.Number())); }

void PceImport::Reject(const QString& message)
{
    rejected << QString("%1 : Erreur Section %2 Ligne %3 Fichier %4")
                    .arg(FormatNumber(message, qint64(lines.Number())), lines.Section())
                    .arg(lines.Number())
                    .arg(fileName);
}

void PceImport::ShowRejected()
{
    constexpr qsizetype most = 20;
    for (const QString& message : rejected.mid(0, most)) log.AddLine(message, ProgressLog::Failure);
    if (rejected.size() > most) log.AddLine(QString("... + %1").arg(rejected.size() - most), ProgressLog::Failure);
    rejected.clear();
}

static QString WithLineBreaks(QString text) { return text.replace("<BR>", "\r\n"); }

QStringList PceImport::Fields() const
{
    QStringList fields = lines.Fields();
    if (lines.Line().contains("<BR>")) std::ranges::transform(fields, fields.begin(), WithLineBreaks);
    return fields;
}

// Another section begins where a known name says so: a competition may be called "[Finale]".
QString PceImport::ReadValue()
{
    if (isShort) return {};
    const bool isRead = lines.ReadValue();
    const auto header = LineReader::HeaderName(lines.Line());
    isShort = !isRead || (header && (FindSection(*header) || FindSection(*header + suffix)));
    return isShort ? QString() : WithLineBreaks(lines.Line());
}

bool PceImport::IsComplete()
{
    if (isShort) Reject("Section [" + lines.Section() + "] non complète ...");
    return !isShort;
}

bool PceImport::HasCompetition()
{
    const bool wasThere = created < 0; // before this file
    if (wasThere) base.InitCurrentEvent();
    if (base.GetIdEpreuve() < 0 || (wasThere && isDownloaded)) {
        Reject("Aucune Course Sélectionnée ! ");
        return false;
    }
    if (wasThere)
        completed = QString("n°%1 ").arg(base.GetIdEvenement()) +
                    base.GetTableRecord("Evenement")->GetString("Nom").simplified();
    return true;
}
