#include "exchange/MemberList.h"
#include "core/Notify.h"
#include "core/Text1252.h"
#include "exchange/LineWriter.h"
#include <QFile>

namespace {

enum Column { Code, Name, FirstName, State, Birth, Sex, Club, Department, Region, Certificate, Paddle, Speciality };
const int positions[] = {0, 2, 3, 4, 6, 7, 24, 25, 26, 35, 37, 39}; // in the member export
const int nbFields = 40;

using Row = QStringList; // by Column

std::vector<Row> ReadRows(const QString& text)
{
    std::vector<Row> rows;
    const QStringList lines = text.split('\n');
    for (qsizetype i = 1; i < lines.size(); ++i) { // after the header
        const QStringList fields = lines[i].split('\t');
        if (fields.size() < nbFields) continue;
        Row row;
        for (int position : positions) row << fields[position].trimmed();
        rows.push_back(row);
    }
    std::stable_sort(
        rows.begin(), rows.end(), [](const Row& a, const Row& b) { return a[Code].toInt() < b[Code].toInt(); });
    return rows;
}

// "6901 - CANOE-KAYAK LYON": the name, then the number.
QStringList NameAndNumber(const QString& text)
{
    const qsizetype dash = text.indexOf('-');
    if (dash < 0 || dash + 1 == text.size()) return {"???", "???"};
    return {text.mid(dash + 1).trimmed(), text.left(dash).trimmed()};
}

void WriteMember(LineWriter& lines, const Row& row, const QStringList& paddles)
{
    const QString sex = row[Sex] == "F" ? "F" : "M";
    const bool hasCertificate = row[Certificate].startsWith("CERTIFAPS=O");
    // The export knows one certificate, and registrations ask for the other.
    lines.WriteRow(QStringList{row[Code], row[Name], row[FirstName], sex, row[Birth]} + NameAndNumber(row[Club]) +
                   NameAndNumber(row[Department]) + NameAndNumber(row[Region]) + QStringList{row[State]} + paddles +
                   QStringList{hasCertificate ? "O" : "N", hasCertificate ? "OUI" : "NON"});
}

}

QString ExchangeFileName(const QString& path)
{
    return (path.endsWith(".txt", Qt::CaseInsensitive) ? path.chopped(4) : path) + ".pce";
}

bool ConvertMemberList(const QString& path, const QDate& today)
{
    const char* const caption = "Information Transfert";
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) {
        Notify("Le fichier " + path + " ne peut pas être ouvert ! ", caption, Icon::Error);
        return false;
    }

    LineWriter lines;
    lines.WriteHeader("date_valeur");
    lines.WriteValue(today.toString("yyyy/MM/dd"));
    lines.WriteHeader("licencies");
    const std::vector<Row> rows = ReadRows(From1252(file.readAll()));
    const QStringList specialities{"EVI", "MER", "ECA"}, none{"", "", ""};
    QStringList paddles = none;
    for (size_t i = 0; i < rows.size(); ++i) {
        const qsizetype speciality = specialities.indexOf(rows[i][Speciality].left(3));
        if (speciality >= 0) paddles[speciality] = rows[i][Paddle];
        if (i + 1 < rows.size() && rows[i + 1][Code] == rows[i][Code]) continue;
        WriteMember(lines, rows[i], paddles);
        paddles = none;
    }

    return lines.SaveAndTell(ExchangeFileName(path), caption);
}
