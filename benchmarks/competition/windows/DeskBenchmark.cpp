// What the registration desk does on a key with 100,000 licensees in its lists, beside the mere painting of its window.
#include "Bench.h"
#include "competition/Deletion.h"
#include "competition/windows/InsriptionAutomatiqueListe.h"
#include "Fixture.h"

namespace {

const QString foundBoats = "Bateaux correspondants à la  Recherche";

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

void CompareKey(const QString& work, QWidget& desk, Qt::Key key, std::function<void()> prepare = [] {})
{
    Compare(
        "desk, 100,000 licensees: " + work + " / painting it",
        {[&] { Press(desk, key); }, std::move(prepare)},
        [&] { desk.grab(); },
        AtMost(50));
}

void Search(CBase& base, const char* work, const char* field, const char* text)
{
    CDialogInsriptionAutomatiqueListe desk(base, nullptr);
    desk.show();
    Find<QLineEdit>(desk, field).setText(text);
    CompareKey(work, desk, Qt::Key_F3);
    Require(Find<CGridCtrlTable>(desk, foundBoats).GetRowCount() > 1, work);
}

void Register(CBase& base)
{
    CDialogInsriptionAutomatiqueListe desk(base, nullptr);
    desk.show();
    Find<QLineEdit>(desk, "Licence").setText("99999");
    Press(desk, Qt::Key_F3);
    auto& found = Find<CGridCtrlTable>(desk, foundBoats);
    found.SelectAll();
    found.Send(GCN_SELCHANGED, {1, 1});
    CompareKey("register", desk, Qt::Key_F2, [&] { DeleteBoats(base, base.GetIdEvenement(), {"K1H99999"}); });
    Require(base.driver.SelectInt("Select Count(*) From Resultat") > 500, "registration");
}

}

void Measure()
{
    Lists lists;
    Search(lists.base, "search a name", "Nom", "ab");
    Search(lists.base, "search a letter", "Nom", "a");
    Search(lists.base, "search a licence", "Licence", "12345");
    Search(lists.base, "search all", "Nom", "");
    Register(lists.base);
}
