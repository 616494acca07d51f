#include "timing/impulses/SequenceStore.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"

static QString Origin(Channel channel) { return SqlText(QChar(channelNames[channel].origin)); }
static QString TextOrNull(const QString& text) { return text.isEmpty() ? "null" : SqlText(text); }

QString SequenceStore::From(int run) const
{
    return QString(" From Resultat_Chrono Where Code_evenement = %1 And Code_manche = %2").arg(competition).arg(run);
}

std::vector<Sequence> SequenceStore::Read(int run) const
{
    enum { Origine, Heure, Source, Dossard, Reserve, Seq, DossardAnc };
    const auto table = driver.SelectTable(
        "Select Origine, Heure, Provenance, Dossard, Reserve, Seq, Dossard_anc" + From(run) + " Order By Seq");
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
                table->GetCell(row, DossardAnc)});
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
    return driver.SelectInt("Select Max(Seq)" + From(row.run) +
                            QString(" And Seq Between %1 And %2").arg(first).arg(first + seqStep - 1) +
                            ForUpdate(driver));
}

int SequenceStore::Find(const Sequence& row) const
{
    return driver.SelectInt(
        "Select Min(Seq)" + From(row.run) + QString(" And Seq >= %1 And Heure = %2").arg(row.seq).arg(row.time) +
        " And Origine = " + Origin(row.channel) + " And Coalesce(Dossard, '') = " + SqlText(row.bib));
}

bool SequenceStore::Write(const Sequence& row) const
{
    const QStringList values{QString::number(competition),
        QString::number(row.run),
        QString::number(row.seq),
        Origin(row.channel),
        QString::number(row.time),
        SqlText(row.provenance),
        TextOrNull(row.bib),
        TextOrNull(row.formerBib),
        row.HasReserve() ? QString::number(row.reserve) : "null"};
    return driver.Execute("Replace Into Resultat_Chrono (Code_evenement, Code_manche, Seq, Origine, Heure, Provenance, "
                          "Dossard, Dossard_anc, Reserve) Values (" +
                          values.join(", ") + ")");
}

bool SequenceStore::Delete(int run, std::optional<Channel> only) const
{
    return driver.Execute("Delete" + From(run) + (only ? " And Origine = " + Origin(*only) : ""));
}
