#include "editions/ReportDefinition.h"
#include "data/tables/SqlTable.h"
#include "User.h"

TEST(PrintableColumns, FollowTheRace)
{
    CSqlTable results;
    for (const char* column : {"Tps1", "Tps2", "Tps2 Inter1", "Tps2 Inter2"}) results.AddColumn({CSqlLong(), column});
    const auto codes = [&](int nbRuns) {
        QStringList codes;
        for (const PrintableColumn& column : PrintableColumns(nbRuns, results))
            if (column.code.startsWith("Tps")) codes << column.code + "=" + column.name;
        return codes.join(", ");
    };
    std::map<QString, QString> justified;
    for (const PrintableColumn& column : PrintableColumns(1, results)) justified[column.code] = column.justification;
    EXPECT_EQ(justified["Tps1"] + justified["Club"] + justified["Dossard"], "RR");
    EXPECT_EQ(codes(0), "Tps=Temps Total");
    EXPECT_EQ(codes(2),
        "Tps1=Temps Manche 1, Tps2=Temps Manche 2, Tps=Temps Total, Tps2 Inter1=Temps Inter 1 Manche 2, "
        "Tps2 Inter2=Temps Inter 2 Manche 2");
}
