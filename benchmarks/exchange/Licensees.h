#pragma once
#include <QString>

/// A federation list of 60,000 licensees; `asColumns`: the same rows as their table has them.
inline QByteArray Licensees(bool asColumns = false)
{
    QByteArray list = asColumns ? "" : "[licencies]\n";
    for (int i = 1; i <= 60000; ++i) {
        const QByteArray origin = asColumns ? "ONDALI;" : "";
        const int club = 7000 + i % 900, department = i % 95;
        list += QString("%1;%2NOM%3;Prénom;%4;15/06/1999;CANOE KAYAK %5;%5;COMITE DEPARTEMENTAL %6;CD%6;"
                        "COMITE REGIONAL %7;CR%7%8\r\n")
                    .arg(i)
                    .arg(origin)
                    .arg(i * 7919 % 60000)
                    .arg(i % 3 ? "H" : "D")
                    .arg(club)
                    .arg(department)
                    .arg(department % 20)
                    .arg(asColumns ? ";;;;;;;;;" : ";")
                    .toLatin1();
    }
    return list;
}
