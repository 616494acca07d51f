#include "timing/impulses/SequenceStore.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"

static QString Origin(Channel channel) { return SqlText(QChar(channelNames[channel].origin)); }
static QString TextOrNull(const QString& text) { return text.isEmpty() ? "null" : SqlText(text); }

static constexpr const char *sequences = "Resultat_Chrono", *entries = "Resultat_Chrono_Saisie";

QString SequenceStore::From(const char* table, int run) const
{
    return QString(" From %1 Where Code_evenement = %2 And Code_manche = %3").arg(table).arg(competition).arg(run);
}

std::vector<Sequence> SequenceStore::Read(int run) const
{
    enum { Origine, Heure, Source, Dossard, Reserve, Seq, DossardAnc, SeqAvant, HeureRecue, HeureNotee, Propose };
    const char* withTakes = "Resultat_Chrono Left Join Resultat_Chrono_Prise Using (Code_evenement, Code_manche, Seq)";
    const auto table = driver.SelectTable(
        "Select Origine, Heure, Provenance, Dossard, Reserve, Seq, Dossard_anc, Seq_avant, Heure_recue, Heure_notee, "
        "Propose" +
        From(withTakes, run) + " Order By Seq");
    std::vector<Sequence> rows;
    for (int row = 0; table && row < table->GetNbRows(); ++row)
        if (const auto channel = ChannelNamed(&ChannelNames::origin, table->GetCell(row, Origine)))
            rows.push_back({*channel,
                table->GetCellInt(row, Heure),
                ProvenanceOf(table->GetCell(row, Source)),
                NormalBib(table->GetCell(row, Dossard)),
                table->IsCellNull(row, Reserve) ? -1 : table->GetCellInt(row, Reserve),
                table->GetCellInt(row, Seq),
                run,
                table->GetCell(row, DossardAnc),
                table->GetCellInt(row, SeqAvant),
                table->GetCellInt(row, HeureRecue),
                table->GetCellInt(row, HeureNotee),
                table->GetCellInt(row, Propose) == 1});
    return rows;
}

int SequenceStore::GetLastSeq() const
{
    return driver.SelectInt("Select Max(Seq) From Resultat_Chrono Where Code_evenement = " +
                            QString::number(competition) + ForUpdate(driver));
}

int SequenceStore::GetLastOfGroup(const Sequence& row) const
{
    const qint64 first = row.Number() * seqStep;
    return driver.SelectInt("Select Max(Seq)" + From(sequences, row.run) +
                            QString(" And Seq Between %1 And %2").arg(first).arg(first + seqStep - 1) +
                            ForUpdate(driver));
}

int SequenceStore::Find(const Sequence& row) const
{
    return driver.SelectInt("Select Min(Seq)" + From(sequences, row.run) +
                            QString(" And Seq >= %1 And Heure = %2").arg(row.seq).arg(row.time) + " And Origine = " +
                            Origin(row.channel) + " And Coalesce(Dossard, '') = " + SqlText(row.bib));
}

bool SequenceStore::Replace(const QString& table, const QString& columns, const QStringList& rows) const
{
    constexpr qsizetype together = 100; // a server takes as long for one
    for (qsizetype first = 0; first < rows.size(); first += together)
        if (!driver.Execute("Replace Into " + table + " (Code_evenement, Code_manche, " + columns + ") Values (" +
                            rows.mid(first, together).join("), (") + ")"))
            return false;
    return true;
}

bool SequenceStore::Write(const std::vector<Sequence>& all) const
{
    QStringList rows;
    const auto add = [&](const Sequence& row) {
        rows << QStringList{QString::number(competition),
            QString::number(row.run),
            QString::number(row.seq),
            Origin(row.channel),
            QString::number(row.time),
            SqlText(row.provenance),
            TextOrNull(row.bib),
            TextOrNull(row.formerBib),
            row.HasReserve() ? QString::number(row.reserve) : "null"}
                    .join(", ");
    };
    for (const Sequence& row : all) {
        if (row.twin) add(row.MakeTwin());
        add(row);
    }
    return Replace(sequences, "Seq, Origine, Heure, Provenance, Dossard, Dossard_anc, Reserve", rows);
}

bool SequenceStore::WritePast(const std::vector<Sequence>& all) const
{
    QStringList rows;
    for (const Sequence& row : all)
        rows << QString("%1, %2, %3, %4, %5, %6, %7")
                    .arg(competition)
                    .arg(row.run)
                    .arg(row.seq)
                    .arg(row.takenFrom)
                    .arg(row.sent)
                    .arg(row.noted)
                    .arg(int(row.isProposed));
    return Replace("Resultat_Chrono_Prise", "Seq, Seq_avant, Heure_recue, Heure_notee, Propose", rows);
}

bool SequenceStore::Delete(int run, std::optional<Channel> only) const
{
    return Delete(run, only ? " And Origine = " + Origin(*only) : QString()) &&
           driver.Execute("Update Resultat_Chrono_Prise Set Propose = 0 Where Code_evenement = " +
                          QString::number(competition) + " And Code_manche = " + QString::number(run));
}

bool SequenceStore::Delete(const std::vector<Sequence>& rows) const
{
    QStringList seqs;
    for (const Sequence& row : rows) seqs << QString::number(row.seq) << QString::number(row.FirstSeq());
    return rows.empty() || Delete(rows[0].run, " And Seq In (" + seqs.join(", ") + ")");
}

bool SequenceStore::Delete(int run, const QString& which) const
{
    return driver.Execute("Delete" + From(sequences, run) + which) &&
           driver.Execute("Delete" + From("Resultat_Chrono_Prise", run) + " And Seq Not In (Select Seq" +
                          From(sequences, run) + ")");
}

// ---- What was entered

QHash<QString, Entry> SequenceStore::ReadEntries(int run) const
{
    enum { Dossard, Time, Seq, Heure, Replaces };
    const auto table = driver.SelectTable("Select Dossard, Tps_chrono, Seq, Heure, Remplace" + From(entries, run));
    QHash<QString, Entry> all;
    for (int row = 0; table && row < table->GetNbRows(); ++row)
        all.insert(table->GetCell(row, Dossard),
            {table->GetCellInt(row, Time),
                table->GetCellInt(row, Seq),
                table->GetCellInt(row, Heure),
                table->GetCellInt(row, Replaces) != 0,
                true});
    return all;
}

bool SequenceStore::Write(int run, const QMap<QString, Entry>& all) const
{
    QStringList rows;
    for (const auto& [bib, entry] : all.asKeyValueRange())
        rows << QString("%1, %2, ").arg(competition).arg(run) + SqlText(bib) +
                    QString(", %1, %2, %3, %4").arg(entry.time).arg(entry.seq).arg(entry.hour).arg(int(entry.replaces));
    return Replace(entries, "Dossard, Tps_chrono, Seq, Heure, Remplace", rows);
}

bool SequenceStore::DeleteEntries(int run, const QString& bib) const
{
    return driver.Execute("Delete" + From(entries, run) + (bib.isEmpty() ? "" : " And Dossard = " + SqlText(bib)));
}
