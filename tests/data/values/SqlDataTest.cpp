#include "data/values/SqlData.h"
#include "data/tables/HeapSort.h"
#include "Notices.h"

// Every class reads, prints, writes its literal and its plain text.
TEST(SqlData, ReadsAndPrints)
{
    CSqlShort small;
    CSqlLong number;
    CSqlDouble points;
    CSqlNote note;
    CSqlClt rank;
    CSqlChrono chrono;
    CSqlChronoOk0 hour;
    CSqlChar name(5);
    CSqlString text;
    CSqlText longText;
    CSqlDate date;
    CSqlDatetime datetime;
    CSqlSmallDatetime minutes;
    CSqlPeriod period;
    const struct {
        CSqlData& value;
        const char* read;
        const char* format;
        const char* shown;
        const char* sql;
        const char* plain;
    } cases[] = {{small, "70000", "", "4464", "4464", "4464"},
        {small, "-1", "%03d", "-01", "-1", "-1"},
        {number, "12abc", "", "12", "12", "12"},
        {number, "abc", "%ld pts", "0 pts", "0", "0"},
        {number, "", "%ld pts", "", "null", ""},
        {points, "12,5", "", "12.50", "12.500000", "12.500000"},
        {points, "1e2", "%.0lf", "100", "100.000000", "100.000000"},
        {points, "", "", "", "null", ""},
        {note, "15.5", "", "15.500000", "15.500000", "15.500000"},
        {note, "-600.05", "", "Abs", "-600.050000", "Abs"},
        {note, "dsq", "%.1lf", "Dsq", "-800.000000", "Dsq"},
        {rank, "3", "", "3", "3", "3"},
        {rank, "0", "%ld", "", "0", "0"},
        {chrono, "62.45", "[P10]%xs,%2f", "62,45", "62450", "62450"},
        {chrono, "Abd-2", "", "Abd-2", "-502", "-502"},
        {chrono, "Nt", "", "Nt", "0", ""},
        {hour, "0930", "[P59000]%ok0%2hh%2m", "09h30", "34200000", "34200000"},
        {name, "Dossards", "", "Dossa", "'Dossa'", "Dossa"},
        {name, "l'eau", "%-7s|", "l'eau  |", "'l''eau'", "l'eau"},
        {name, "", "", "", "null", ""},
        {text, "l'eau d'ici", "", "l'eau d'ici", "'l''eau d''ici'", "l'eau d'ici"},
        {text, "", "", "", "null", ""},
        {longText, "", "", "", "''", ""},
        {date, "29/02/24", "", "29/02/2024", "'2024/02/29'", "2024/02/29"},
        {date, "", "", "", "null", ""},
        {datetime,
            "17/05/2024 14:03:09.5",
            "",
            "17/05/2024 14:03:09.5",
            "'2024/05/17 14:03:09.5'",
            "2024/05/17 14:03:09.5"},
        {minutes, "2024/05/17 14:03:09", "", "17/05/2024 14:03", "'2024/05/17 14:03'", "2024/05/17 14:03"},
        {period, "90", "", "0:01:30", "0:01:30", "0/90000"},
        {period, "1:02:03", "%D j %2h:%2m", "0 j 01:02", "1:02:03", "0/3723000"},
        {period, "5", "%-h %3f", "5 000", "5:00:00", "0/18000000"}};
    for (const auto& c : cases) {
        c.value.SetString(c.read, c.format);
        EXPECT_EQ(c.value.Format(c.format), c.shown) << c.value.GetTypeName() << ' ' << c.read;
        EXPECT_EQ(c.value.GetSqlValue(), c.sql) << c.value.GetTypeName() << ' ' << c.read;
        EXPECT_EQ(c.value.GetPlainText(), c.plain) << c.value.GetTypeName() << ' ' << c.read;

        CSqlCell copy(c.value); // what the plain text says comes back from it
        copy->SetPlainText(c.plain);
        EXPECT_EQ(copy->GetPlainText(), c.plain) << c.value.GetTypeName() << ' ' << c.read;
    }
}

TEST(SqlData, HasItsOwnIdeaOfNull)
{
    EXPECT_EQ(CSqlDouble().GetDouble(), -9999.99);
    EXPECT_EQ(CSqlNote().Format(), "Nt");
    EXPECT_EQ(CSqlNote().GetDouble(), -900);
    EXPECT_FALSE(CSqlClt().IsNull());
    EXPECT_EQ(CSqlClt().GetSqlValue(), "-1");
    EXPECT_TRUE(CSqlChrono(0).IsNull());

    CSqlChronoOk0 midnight;
    EXPECT_TRUE(midnight.IsNull());
    midnight.SetLong(0);
    EXPECT_FALSE(midnight.IsNull());

    CSqlLong number(12);
    number.SetNull();
    EXPECT_EQ(number.GetLong(), 0) << "not what its field held in the row before";

    CSqlClt rank;
    rank.SetNull();
    EXPECT_EQ(rank.GetSqlValue(), "null");
    EXPECT_EQ(CSqlCell(rank)->GetSqlValue(), "-1") << "a copy is never null";
}

template <class Value> static QStringList Sorted(const QStringList& texts)
{
    std::vector<Value> values(size_t(texts.size()));
    for (size_t i = 0; i < values.size(); ++i) values[i].SetString(texts[qsizetype(i)]);
    QStringList sorted;
    for (int i :
        HeapSort(int(values.size()), [&](int a, int b) { return -values[size_t(a)].Compare(values[size_t(b)]); }))
        sorted << values[size_t(i)].Format();
    return sorted;
}

TEST(SqlData, Compares)
{
    EXPECT_EQ(Sorted<CSqlLong>({"2147483647", "-2", "", "0"}), QStringList({"", "-2", "0", "2147483647"}));
    EXPECT_EQ(Sorted<CSqlClt>({"3", "-1", "1", "2"}), QStringList({"1", "2", "3", ""}));
    EXPECT_EQ(Sorted<CSqlNote>({"5", "-600", "7", "-900"}), QStringList({"Nt", "Abs", "7.000000", "5.000000"}));
    EXPECT_EQ(Sorted<CSqlString>({"b", "Ab", "é", "a", "A"}), QStringList({"A", "Ab", "a", "b", "é"}));
    EXPECT_EQ(Sorted<CSqlDate>({"2024/05/17", "1975/12/31"}), QStringList({"31/12/1975", "17/05/2024"}));

    CSqlBlob none, some;
    some.SetData("x");
    EXPECT_EQ(none.Compare(some), -1);
    EXPECT_NE(some.Compare(some), 0);
}

TEST(SqlData, Computes)
{
    const struct {
        char operation;
        int a, b;
        const char* result;
    } cases[] = {{'*', 4, 9, "36"},
        {'+', 4, 9, "13"},
        {'-', 4, 9, "-5"},
        {'/', 9, 4, "2"},
        {'M', 4, 9, "9"},
        {'m', 4, 9, "4"},
        {'x', 4, 9, ""},
        {'/', 4, 0, ""},
        {'+', 2000000000, 2000000000, "2147483647"}};
    for (const auto& c : cases) {
        CSqlLong result;
        result.Compute(c.operation, CSqlLong(c.a), CSqlLong(c.b));
        EXPECT_EQ(result.Format(), c.result) << c.operation;
    }
    CSqlLong result(1);
    result.Compute('M', CSqlLong(), CSqlLong(9));
    EXPECT_TRUE(result.IsNull());
    result.Compute('+', CSqlLong(1), 2.9);
    EXPECT_EQ(result.GetLong(), 3);

    CSqlChrono time;
    time.Compute('-', CSqlChrono(500), CSqlChrono(500));
    EXPECT_FALSE(time.IsNull());

    CSqlString text, first, second;
    first.SetString("Dupont");
    second.SetString("Martin");
    text.Compute('m', first, second);
    EXPECT_EQ(text.Format(), "Dupont");
    text.Compute('M', first, second);
    EXPECT_EQ(text.Format(), "Martin");
}

TEST(SqlData, SaysWhatItCannotDo)
{
    CSqlString text;
    EXPECT_EQ(text.GetLong(), 0);
    text.SetDouble(1);
    CSqlLong(1).Concat("x");
    EXPECT_EQ(TakeNotices(),
        QStringList({"CSqlData::GetLong Fonction virtuelle pure !",
            "CSqlData::Set Fonction virtuelle pure !",
            "CSqlData::Concat Fonction virtuelle pure !"}));
}

TEST(SqlData, MovesDates)
{
    CSqlDatetime date;
    date.SetString("28/02/2024 23:10");
    date.AddDays(1);
    EXPECT_EQ(date.GetSqlValue(), "'2024/02/29 00:00:00.0'");
    EXPECT_EQ(date.GetNbDaysSince1900(), 45349);
    EXPECT_EQ(date.GetDayOfWeek(), 4);
    date.SetNow([] { return QDateTime({2024, 5, 17}, {14, 3, 9, 250}); });
    EXPECT_EQ(date.GetSqlValue(), "'2024/05/17 14:03:09.0'");
}
