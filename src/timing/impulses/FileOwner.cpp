#include "timing/impulses/FileOwner.h"
#include "core/Text1252.h"
#include "data/Base.h"
#include <QFile>
#include <QFileInfo>

static const QString mark = "#\tCourse\t";

static QString LineOf(const CBase& competition)
{
    const auto value = [&](const char* field) { return (*competition.GetTableField("Evenement", field))->Format(); };
    const QString line = mark + value("Nom").simplified() + '\t' + value("Date_debut");
    return From1252(To1252(line)); // as it is read back
}

FileOwner::FileOwner(const CBase& competition) : line(LineOf(competition)) {}

QString FileOwner::FindOther(const QString& path) const
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QString first = From1252(file.readLine(1000)).remove('\r').remove('\n');
    if (!first.startsWith(mark) || first == line) return {};
    return "« " + first.section('\t', 2, 2) + " » du " + first.section('\t', 3, 3);
}

QString FileOwner::FindPath(const QString& path, const Tell& tell) const
{
    QString own = path;
    for (int number = 2;; ++number) {
        const QString other = FindOther(own);
        if (other.isEmpty()) return own;
        tell(own, other);
        own = path.chopped(4) + '-' + QString::number(number) + ".txt";
    }
}
