// What the registration desk does on a key with 100,000 licensees in its lists, beside the mere painting of its window.
#include "competition/windows/InsriptionAutomatiqueListe.h"
#include "core/Notify.h"
#include "Fixture.h"
#include <benchmark/benchmark.h>

namespace {

struct Lists : Database {
    Lists()
    {
        AddCompetition("SLA");
        const QString numbers = "With Recursive n(i) As (Select 1 Union All Select i + 1 From n Where i < 100000) ",
                      name = "Char(65 + i % 26, 65 + i / 26 % 26, 65 + i / 676 % 26) || 'IN'";
        driver.Execute(numbers +
                       "Insert Into Liste_Coureur (Matric, Origine, Nom, Prenom, Sexe, Naissance, Club, Pagaie_EVI, "
                       "Etat_certificat_CK) Select i, 'Orpa', " +
                       name + ", 'Paul', 'M', '1999/06/15', 'CK ' || (i % 700), 'PAGV', 'OUI' From n");
        driver.Execute(
            numbers +
            "Insert Into Liste_Bateaux (Numero, Origine, Code_embarcation, Code_age, Club, Division, "
            "Classement) Select 'K1H' || i, 'SLA', 'K1H', 'S', 'CK ' || (i % 700), 'N' || (i % 4), i % 900 From n");
        driver.Execute(numbers +
                       "Insert Into Liste_Bateaux_Coureur (Numero, Matric, Origine, Indice) Select 'K1H' || i, i, "
                       "'SLA', 1 From n");
        BoatSearch search;
        search.club = "CK 12";
        const auto found = SearchBoats(base, search);
        for (int row = 0; row < 500; ++row) {
            found->CopyRowToRecord(row);
            RegisterListedBoat(base, found->GetRecord(), {});
        }
    }
};

Lists& TheLists()
{
    static Lists lists;
    return lists;
}

template <class Widget> Widget& Find(QWidget& window, const QString& name)
{
    for (auto* widget : window.findChildren<QWidget*>())
        if (auto* found = dynamic_cast<Widget*>(widget); found && found->accessibleName() == name) return *found;
    qFatal("no %s", qPrintable(name));
}

void Press(QWidget& window, Qt::Key key)
{
    QKeyEvent press(QEvent::KeyPress, key, {});
    QApplication::sendEvent(window.focusWidget(), &press);
    window.grab();
}

void Key(benchmark::State& state, const char* field, const char* text)
{
    CDialogInsriptionAutomatiqueListe desk(TheLists().base, nullptr);
    desk.show();
    Find<QLineEdit>(desk, field).setText(text);
    for (auto _ : state) Press(desk, Qt::Key_F3);
    state.counters["rows"] = Find<CGridCtrlTable>(desk, "Bateaux correspondants à la  Recherche").GetRowCount() - 1;
}
BENCHMARK_CAPTURE(Key, SearchName, "Nom", "ab")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Key, SearchLetter, "Nom", "a")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Key, SearchLicence, "Licence", "12345")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Key, SearchAll, "Nom", "")->Unit(benchmark::kMillisecond);

void Register(benchmark::State& state)
{
    CDialogInsriptionAutomatiqueListe desk(TheLists().base, nullptr);
    desk.show();
    Find<QLineEdit>(desk, "Licence").setText("99999");
    Press(desk, Qt::Key_F3);
    auto& found = Find<CGridCtrlTable>(desk, "Bateaux correspondants à la  Recherche");
    found.SelectAll();
    found.Send(GCN_SELCHANGED, {1, 1});
    for (auto _ : state) Press(desk, Qt::Key_F2);
    state.counters["boats"] = TheLists().driver.SelectInt("Select Count(*) From Resultat");
}
BENCHMARK(Register)->Unit(benchmark::kMillisecond);

void PaintOnly(benchmark::State& state)
{
    CDialogInsriptionAutomatiqueListe desk(TheLists().base, nullptr);
    desk.show();
    for (auto _ : state) desk.grab();
}
BENCHMARK(PaintOnly)->Unit(benchmark::kMillisecond);

}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication app(argc, argv);
    SetNotifier([](const QString& text, auto&&...) { qWarning("%s", qPrintable(text)); });
    benchmark::Initialize(&argc, argv);
    TheLists();
    benchmark::RunSpecifiedBenchmarks();
}
