#include "data/tables/SqlTable.h"
#include "Notices.h"
#include <gtest/gtest-spi.h>

// "Nom:char Tps:chrono Dossard:long" and one text a row, its cells separated by spaces, "-" for null
static CSqlTable Table(const QString& columns, const QStringList& rows)
{
    CSqlTable table("Resultat");
    for (const QString& column : columns.split(' ')) {
        const QString name = column.section(':', 0, 0), type = column.section(':', 1);
        if (type == "char") table.AddColumn({CSqlChar(20), name});
        else if (type == "chrono") table.AddColumn({CSqlChrono(), name, "[P10]%xs,%2f"});
        else if (type == "double") table.AddColumn({CSqlDouble(), name});
        else table.AddColumn({CSqlLong(), name});
    }
    for (const QString& row : rows) {
        const QStringList cells = row.split(' ');
        const int added = table.AddRow();
        for (int c = 0; c < cells.size(); ++c) table.SetCellString(added, c, cells[c] == "-" ? "" : cells[c]);
    }
    return table;
}

static QString Column(const CSqlTable& table, const QString& column)
{
    QStringList cells;
    for (int row = 0; row < table.GetNbRows(); ++row) cells << table.GetCell(row, column);
    return cells.join(' ');
}

TEST(SqlRecord, FindsFieldsByTheirExactName)
{
    CSqlRecord record;
    record.AddField({CSqlLong(), "Dossard"});
    record.AddField({CSqlChar(20), "Nom", "%.3s"});
    record.AddField({CSqlLong(7), "Dossard"});
    EXPECT_EQ(record.GetFieldIndex("dossard"), -1);
    EXPECT_EQ(record.GetFieldIndex("dossard", Qt::CaseInsensitive), 0);
    EXPECT_EQ(record.GetField("Nom")->GetWidth(), 21);

    record.SetLong("Dossard", 12);
    record.SetString("Nom", "Dupont");
    EXPECT_EQ(record.ToText("<>"), "12<>Dup<>7");
    EXPECT_FALSE(record.IsNull(-1));
    record.SetNull();
    EXPECT_TRUE(record.IsNull(-1)) << "no such field: whether all are null";
}

TEST(SqlRecord, FailsTheTestThatMisspellsAColumn)
{
    CSqlTable table = Table("Dossard:long Nom:char", {"12 Dupont"});
    const auto getCell = [&] { EXPECT_EQ(table.GetCell(0, "Dosard"), ""); };
    const auto setLong = [&] { table.GetRecord().SetLong("Dosard", 12); };
    EXPECT_NONFATAL_FAILURE(getCell(), "There is no \"Dosard\" among Dossard, Nom");
    EXPECT_NONFATAL_FAILURE(setLong(), "There is no \"Dosard\" among Dossard, Nom");
}

TEST(SqlRecord, CopiesValuesIntoOtherTypes)
{
    CSqlRecord source, target;
    source.AddField({CSqlLong(12), "Dossard"});
    source.AddField({CSqlChrono(62450), "Tps"});
    source.AddField({CSqlString(), "Nom"});
    target.AddField({CSqlChar(1), "Dossard"});
    target.AddField({CSqlLong(5), "Tps"});
    target.AddField({CSqlChar(4), "Nom"});
    source.SetString("Nom", "Dupont");
    source.CopyValuesByNameTo(target);
    EXPECT_EQ(target.ToText(), "1;62450;Dupo");
    source.SetNull();
    source.CopyValuesTo(target);
    EXPECT_TRUE(target.IsNull(-1));
}

TEST(SqlTable, AnswersOutOfRange)
{
    CSqlTable table = Table("Dossard:long Nom:char", {"12 Dupont"});
    table.SetColumnTitle("Nom", "Nom du coureur");
    EXPECT_EQ(table.GetCell(-1, "Nom"), "Nom du coureur");
    EXPECT_EQ(table.GetCell(0, 2), "");
    EXPECT_EQ(table.GetCellInt(10, "Dossard"), 0);
    EXPECT_TRUE(table.IsCellNull(10, "Dossard"));
    EXPECT_FALSE(table.SetCellString(0, 2, "x"));
    EXPECT_EQ(table.FindRowText(table.GetColumnIndex("Inconnu"), ""), -1);
    EXPECT_EQ(table.RowText(9, ";"), "Dossard;Nom");
}

TEST(SqlTable, AddsAndRemovesColumnsAndRows)
{
    CSqlTable table = Table("Dossard:long Nom:char", {"12 Dupont", "7 Martin"});
    EXPECT_FALSE(table.InsertColumnAt(3, {CSqlLong(), "x"}));
    EXPECT_TRUE(table.InsertColumnAt(0, {CSqlLong(5), "Clt"}));
    EXPECT_EQ(table.RowText(1, ";"), "5;7;Martin");

    CSqlRecord record;
    record.AddField({CSqlLong(1), "a"});
    table.InsertRowAt(-3, record);
    EXPECT_EQ(table.RowText(0, ";"), "1;;");
    EXPECT_TRUE(table.SetCell(0, "Nom", "@@null"));
    EXPECT_EQ(table.GetCell(0, "Nom"), "@@null");
    EXPECT_TRUE(table.SetCell(0, "Nom", "@@NULL"));
    EXPECT_TRUE(table.IsCellNull(0, "Nom"));

    table.SetNbRows(5);
    EXPECT_TRUE(table.IsRowNull(4));
    EXPECT_TRUE(table.GetRecord().IsNull(-1));
    table.SetNbRows(2);
    table.RemoveColumn("Dossard");
    table.RemoveColumn("Inconnu");
    EXPECT_EQ(table.RowText(1, ";"), "5;Dupont");

    CSqlTable other = Table("Clt:long", {"8", "9"});
    table.InsertRowsFrom(1, other);
    EXPECT_EQ(Column(table, "Clt"), "1 8 9 5");
    EXPECT_TRUE(table.IsCellNull(1, "Nom"));
    table.SetColumnsNull(0, 1, -1, 0);
    EXPECT_EQ(table.FindColumnWithNull({1, 0}), 1);
    EXPECT_EQ(Column(table, "Clt"), "   ");
}

TEST(SqlTable, NamesItsRowsInSql)
{
    CSqlTable table = Table("Code:long Dossard:long Nom:char", {"12 3 l'eau", "12 - x"});
    EXPECT_EQ(table.WhereClause(0), " Where ") << "which no database takes for every row";
    table.SetKeyColumns("Code, Nom");
    EXPECT_EQ(table.WhereClause(0), " Where `Code`=12 And `Nom`='l''eau'");
    EXPECT_EQ(table.OrderClause(), "Order By `Code`, `Nom`");
    table.SetKeyColumns("Dossard");
    EXPECT_EQ(table.WhereClause(1), " Where `Dossard` Is null");
}

TEST(SqlTable, SortsInAnOrderThatIsAlwaysTheSame)
{
    const struct {
        const char* values;
        const char* order;
        const char* names;
    } cases[] = {{"1 1 1 1 1", "Tps", "b c d e a"},
        {"1 1", "Tps", "b a"},
        {"2 1 2 1", "Tps", "b d c a"},
        {"3 - 1", "Tps", "c a b"},
        {"3 - 1", "Tps desc", "a c b"},
        {"3 2 1", "Tps Asc, Nom", "c b a"},
        {"1 1 2 2", "Tps, Nom Desc", "b a d c"},
        {"1 2 1 2", "Tps, Inconnu, Nom", "a c d b"},
        {"5", "Tps", "a"}};
    for (const auto& c : cases) {
        QStringList rows;
        for (const QString& value : QString(c.values).split(' ')) rows << value + " " + QChar('a' + int(rows.size()));
        CSqlTable table = Table("Tps:long Nom:char", rows);
        table.OrderBy(c.order);
        EXPECT_EQ(Column(table, "Nom"), c.names) << c.values << ' ' << c.order;
    }
    CSqlTable table = Table("Tps:long", {"2", "1"});
    table.SortByColumn(table.GetColumnIndex("Inconnu"));
    EXPECT_EQ(Column(table, "Tps"), "1 2") << "rows without a key are all equal";
}

TEST(SqlTable, SortsEveryClassAsItCompares)
{
    CSqlTable table;
    table.AddColumn({CSqlLong(), "Id"});
    table.AddColumn({CSqlShort(), "short"});
    table.AddColumn({CSqlChrono(), "chrono", "[P1000]"});
    table.AddColumn({CSqlChronoOk0(), "hour", "[P1000]"});
    table.AddColumn({CSqlClt(), "rank"});
    table.AddColumn({CSqlDouble(), "double"});
    table.AddColumn({CSqlNote(), "note"});
    table.AddColumn({CSqlChar(9), "char"});
    table.AddColumn({CSqlDate(), "date"});
    const QStringList texts =
        QString("|0|-0|1|2|-1|-2.5|2.5|Abd|Abd-2|Abs|Out|Nt|Chute|2024/05/17|1999/12/31").split('|');
    for (int status : {-300, -350}) // the second has no place of its own among all values
        for (int column = 1; column < table.GetNbColumns(); ++column)
            for (bool descending : {false, true}) {
                table.RemoveAllRows();
                Random random(7);
                for (int row = 0; row < 200; ++row) {
                    table.GetRecord().SetNull();
                    table.AddRow();
                    table.SetCellInt(row, 0, row);
                    if (const QString& text = texts[random.Next() % texts.size()]; !text.isEmpty())
                        table.SetCellString(row, column, text);
                }
                if (column == 2 || column == 3) table.SetCellInt(5, column, status);
                CSqlTable expected = table;
                expected.SortWith([&](int a, int b) {
                    const CSqlData &x = *table.GetCellData(a, column), &y = *table.GetCellData(b, column);
                    if (x.IsNull() || y.IsNull()) return int(y.IsNull()) - int(x.IsNull());
                    return descending ? x.Compare(y) : -x.Compare(y);
                });
                table.SortByColumn(column, descending);
                EXPECT_EQ(Column(table, "Id"), Column(expected, "Id")) << column << descending;
            }
}

TEST(SqlTable, ShufflesByItsSeed)
{
    CSqlTable table = Table("Dossard:long", {"1", "2", "3", "4", "5"});
    table.Shuffle(Random(1));
    EXPECT_EQ(Column(table, "Dossard"), "1 3 2 5 4"); // 41 18467 6334 26500 19169
}

TEST(SqlTable, FindsRowsInSortedColumns)
{
    CSqlTable table = Table("Dossard:long", {"9", "-", "3", "-", "7", "1", "-", "-"});
    const int dossard = 0;
    EXPECT_EQ(table.FindRow(dossard, CSqlLong()), 1);
    table.OrderBy("Dossard");
    for (int bib : {1, 3, 7, 9}) EXPECT_EQ(table.GetCellInt(table.FindRowSorted(dossard, CSqlLong(bib)), dossard), bib);
    EXPECT_EQ(table.FindRowSorted(dossard, CSqlLong(4)), -1);
    EXPECT_GE(table.FindRowSorted(dossard, CSqlLong()), 4);
    table.SwapRows(0, 7); // a database puts its nulls first
    table.SwapRows(1, 6);
    table.SwapRows(2, 5);
    table.SwapRows(3, 4);
    EXPECT_EQ(Column(table, "Dossard"), "    9 7 3 1");
    table.SwapRows(4, 7);
    table.SwapRows(5, 6);
    for (int bib : {1, 3, 7, 9}) EXPECT_EQ(table.GetCellInt(table.FindRowSorted(dossard, CSqlLong(bib)), dossard), bib);
}

TEST(SqlTable, SelectsByConditions)
{
    const CSqlTable table = Table("Dossard:long Nom:char Sexe:char Categ:char Tps:chrono",
        {"1 Dupont F V1 62,45", "12 DUPUIS H S -", "13 Ledup F S 61,00", "- O'Brien H V1 Abd"});
    const struct {
        const char* condition;
        const char* names; // null: it does not parse
    } cases[] = {{"Dossard > 10 AND Sexe = 'F' OR Categ = 'V1'", "Dupont Ledup O'Brien"},
        {"Dossard>10", "DUPUIS Ledup"},
        {"Dossard<=12", "Dupont DUPUIS O'Brien"},
        {"Dossard IN (1, 12,99)", "Dupont DUPUIS"},
        {"Categ Not In (V1, 'X')", "DUPUIS Ledup"},
        {"Nom like 'dup'", "Dupont DUPUIS"},
        {"Nom = 'O''Brien'", "O'Brien"},
        {"Nom In ('O''Brien')", "O'Brien"},
        {"Dossard = ''", "O'Brien"},
        {"Nom!=Ledup and Tps < 63.00", "Dupont"},
        {"Dossard IN(1,12)", nullptr},
        {"Dossard In (1", nullptr},
        {"dossard = 1", nullptr},
        {"Dossard = 1 Sexe = F", nullptr},
        {"", nullptr}};
    for (const auto& c : cases) {
        const auto selected = table.Select(c.condition);
        ASSERT_EQ(selected != nullptr, c.names != nullptr) << c.condition;
        if (selected) {
            EXPECT_EQ(Column(*selected, "Nom"), c.names) << c.condition;
        }
    }
}

TEST(SqlTable, SelectsWithRowNumbers)
{
    CSqlTable table = Table("Code:long Dossard:long", {"1 5", "2 6", "3 5"});
    table.SetKeyColumns("Dossard");
    const auto selected = table.Select("Dossard = 5", 0);
    EXPECT_EQ(Column(*selected, "@@rowid"), "0 2");
    EXPECT_EQ(selected->WhereClause(1), " Where `Dossard`=5");
    EXPECT_EQ(table.SelectColumns("Dossard,Code")->RowText(1, ";"), "6;2");
    EXPECT_EQ(table.SelectColumns("Dossard, Inconnu, Code")->RowText(1, ";"), "6");
}

TEST(SqlTable, Ranks)
{
    CSqlTable table =
        Table("Dossard:long Tps:chrono Clt:long Sexe:char", {"1 62,50 - F", "2 61,00 - H", "3 61,00 9 F", "4 - - F"});
    table.SetRanking(2, "Tps", true);
    EXPECT_EQ(Column(table, "Clt"), "3 1 1 4");
    table.SetRanking(2, "Tps, Dossard", true);
    EXPECT_EQ(Column(table, "Clt"), "3 1 2 4");
    table.SetRanking(2, "Tps", true, "Sexe = F");
    EXPECT_EQ(Column(table, "Clt"), "2 1 1 3") << "the second row keeps its cell";
    table.SetRanking(2, "Tps, Dossard", false);
    EXPECT_EQ(Column(table, "Dossard"), "2 3 1 4");
}

TEST(SqlTable, Groups)
{
    using enum CSqlTable::Aggregated;
    const CSqlTable table = Table("Dossard:long Pts:double Tps:long", {"4 1.5 10", "4 2 5", "7 3 -"});
    const auto groups = table.Aggregate({0}, {{Count}, {Sum, 1}, {Avg, 1}, {Max, 2}, {Min, 2}, {Prod, 1}});
    EXPECT_EQ(groups->RowText(-1, ";"), "Dossard;Count(*);Sum(Pts);Avg(Pts);Max(Tps);Min(Tps);Prod(Pts)");
    EXPECT_EQ(groups->RowText(0, ";"), "4;2;3.50;1.75;10;5;3.00");
    EXPECT_EQ(groups->RowText(1, ";"), "7;1;3.00;3.00;;;3.00");
    EXPECT_EQ(CSqlTable().Aggregate({0}, {{Count}})->GetNbRows(), 0);
}
