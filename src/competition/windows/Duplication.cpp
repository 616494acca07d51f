#include "competition/windows/Duplication.h"
#include "competition/CompetitionList.h"
#include "competition/windows/FormerWearers.h"
#include "core/Text.h"
#include "data/OpenCompetition.h"

CDuplication::CDuplication(const CBase& base, QWidget* parent) : CResizingDialog(1060, parent)
{
    Build(TitleFor("Duplication / Fusion ", base),
        &mode,
        Group("Source", Row("Course n°", &source), Row("Manche n°", &from.run), Row(&from.kind, &from.split)),
        Group("Destination", Row("Manche n°", &to.run), Row(&to.kind, &to.split)),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);
    source.required = false;
    source.setPlaceholderText("colonne Id");
    for (TimeFields* fields : {&from, &to}) {
        fields->run.required = fields->split.required = false;
        fields->split.setAccessibleName("Inter");
        fields->kind.setSizePolicy(QSizePolicy::Maximum, QSizePolicy::Preferred); // the number stands beside it
        connect(&fields->kind.buttons, &QButtonGroup::idClicked, this, &CDuplication::EnableFields);
    }
    connect(&mode.buttons, &QButtonGroup::idClicked, this, &CDuplication::EnableFields);
    EnableFields();
}

void CDuplication::TimeFields::Enable(bool on)
{
    run.setEnabled(on);
    kind.setEnabled(on);
    split.setEnabled(on && kind.Value());
}

void CDuplication::EnableFields()
{
    source.setEnabled(mode.Value() >= Boats);
    from.Enable(mode.Value() >= BoatsAndRun);
    to.Enable(mode.Value() >= BoatsAndRun);
}

QString CDuplication::Missing() const
{
    if (mode.Value() < Boats) return {};
    if (source.Value() == 0) return "Numéro Course Vide ! ";
    if (mode.Value() < BoatsAndRun) return {};
    if (from.run.Value() == 0) return "Numéro Manche Vide ! ";
    if (to.run.Value() == 0) return "Numéro Manche Destination Vide ! ";
    if (from.LacksSplit()) return "Numéro Inter Vide ! ";
    if (to.LacksSplit()) return "Numéro Inter Destination Vide ! ";
    return {};
}

void CDuplication::accept()
{
    if (const QString missing = Missing(); !missing.isEmpty()) return Tell(this, missing, "Information Fusion");
    CResizingDialog::accept();
}

// Answers which boats will come without a bib.
QStringList CDuplication::AskWhoIsWho(CBase& base, int target)
{
    QStringList pairs, names;
    for (const OtherName& boat : ListOtherNames(base, source.Value(), target)) {
        pairs << QString("%1 : %2, ici %3").arg(QString::number(boat.bib), boat.name, boat.ownName);
        names << boat.name;
    }
    const QString question = "Bateaux sans licence qui ont ici un autre nom, sous le même dossard : %1.\n%2\n"
                             "S'agit-il des mêmes bateaux ?";
    const bool areSame =
        names.isEmpty() ||
        Ask(parentWidget(), question.arg(names.size()).arg(NameSome(pairs)), "Information Duplication/Fusion");
    knownBy = areSame ? KnownBy::Code : KnownBy::Name;
    return areSame ? QStringList() : names;
}

// Where the two races differ: Yes takes what the imported one says.
Answer CDuplication::AskWhichHolds(const QString& about, const QStringList& boats)
{
    const QString question = about + " : %1.\n%2\nPrendre ceux de la course importée ?";
    return Choose(parentWidget(), question.arg(boats.size()).arg(NameSome(boats)), "Information Duplication/Fusion");
}

// Answers false after Escape.
bool CDuplication::AskForBibs(CBase& base, int target)
{
    const int imported = source.Value();
    QStringList pairs;
    for (const OtherName& boat : ListUnclearBibs(base, imported, target))
        pairs << QString("%1 : ici %2, là-bas %3").arg(QString::number(boat.bib), boat.ownName, boat.name);
    const Answer answer = pairs.isEmpty()
                              ? Answer::No
                              : AskWhichHolds("Dossards que porte un autre bateau dans la course importée", pairs);
    if (answer == Answer::Cancelled) return false;
    changed.unclear = answer == Answer::Yes ? BibsOf::Source : BibsOf::Target;
    const auto ask = [&](CBase& race, const std::vector<Boat>& boats, GivenBibs::RanWith& ran) {
        const auto runs = AskForFormerWearers(parentWidget(), GivenBibs(race, boats));
        if (runs) ran = *runs;
        return runs.has_value();
    };
    CBase other(base);
    return ask(base, ListUnclearHeirs(base, imported, target, changed.unclear), changed.ranWith) &&
           (mode.Value() == Boats ||
               (other.SelectEvenement(imported) && other.LoadEpreuves(imported) > 0 &&
                   ask(other, ListKeepers(base, imported, target, changed.unclear), changed.ranThere)));
}

// Answers false after Escape.
bool CDuplication::AskForPlaces(CBase& base, int target)
{
    const QStringList boats = ListOtherPlaces(base, source.Value(), target, knownBy);
    const Answer answer =
        boats.isEmpty() ? Answer::Yes : AskWhichHolds("Bateaux dont la catégorie ou le club changerait", boats);
    changed.keepsPlaces = answer == Answer::No;
    return answer != Answer::Cancelled;
}

bool CDuplication::AgreesToReplace(CBase& base, int target)
{
    const int imported = source.Value(), kind = mode.Value();
    const QStringList without = kind == RunByBib ? QStringList() : AskWhoIsWho(base, target);
    if (kind != RunByBib && !(AskForBibs(base, target) && AskForPlaces(base, target))) return false;
    const int bibs = kind == RunByBib ? 0 : CountReplacedBibs(base, imported, target, knownBy, changed.unclear);
    const auto [statuses, times, penalties] =
        kind == RunByBib        ? ListReplaced(base, imported, {From().run}, target, {To().run}, KnownBy::Bib)
        : kind == BoatsAndTimes ? ListReplaced(base, imported, target, knownBy)
        : kind >= BoatsAndRun   ? ListReplaced(base, imported, From(), target, To(), knownBy)
                                : ReplacedResults();
    QStringList losses;
    const auto name = [&](const char* what, const QStringList& which) {
        if (!which.isEmpty()) losses << QString("%1 : %2.\n").arg(what).arg(which.size()) + NameSome(which);
    };
    name("Bateaux importés sans dossard, qu'un autre porte ici", without);
    if (bibs) losses << QString("Dossards qui seront remplacés par d'autres : %1.").arg(bibs);
    name("Temps qui seront remplacés par d'autres", statuses + times);
    name("Pénalités qui seront remplacées par d'autres", penalties);
    if (base.GetCodeActivite() != "FRE" && IsOpenElsewhere(base, {target}))
        losses << "Un autre poste chronomètre cette course : attendez qu'aucun bateau n'y soit en course.";
    const QString question = "Importation depuis la compétition %1.\n%2\nVoulez-vous continuer ?";
    return losses.isEmpty() || Ask(parentWidget(),
                                   question.arg(NameCompetition(base, imported), losses.join('\n')),
                                   "Information Duplication/Fusion");
}

bool Merge(CBase& base, const CDuplication& choice, int target)
{
    const int source = choice.source.Value();
    const KnownBy by = choice.GetKnownBy();
    const ChangedBibs& bibs = choice.GetChangedBibs();
    switch (choice.mode.Value()) {
    case CDuplication::BoatsAndTimes: return MergeBoatsAndAllTimes(base, source, target, by, bibs);
    case CDuplication::BoatsAndRun:
        return MergeBoatsAndTimes(base, source, choice.From(), target, choice.To(), by, bibs);
    case CDuplication::RunByBib: return MergeRunByBib(base, source, choice.From().run, target, choice.To().run);
    default: return MergeRegistrations(base, source, target, by, bibs);
    }
}
