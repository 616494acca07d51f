#include "competition/PastedSheet.h"
#include "competition/BibList.h"
#include "competition/CompetitionStore.h"
#include "competition/PastedTimes.h"
#include "competition/Registration.h"
#include "core/Number.h"
#include "core/Text.h"
#include "data/values/StatusText.h"
#include "results/BoardTimeFormat.h"
#include <algorithm>
#include <array>
#include <QRegularExpression>

static const QString ignored = "(à ignorer)", runTime = "Tps.Manche", startRank = "Rang Départ.Manche";
static const std::array offered{"Dossard",
    "Code_coureur",
    "Bateau",
    "Code_categorie",
    "Code_embarcation",
    "Code_age",
    "Division",
    "Numero_club",
    "Club",
    "Numero_comite_dept",
    "Comite_dept",
    "Numero_comite_reg",
    "Comite_reg",
    "Code_pays",
    "Equipe",
    "Critere",
    "Sexe",
    "Point",
    "Categorie",
    "Embarcation",
    "Age"};

QStringList PasteTitles(const CSqlTable& registered, int nbRuns)
{
    QStringList titles;
    for (const char* column : offered)
        if (const CSqlField* field = registered.GetColumn(column)) titles << field->GetTitle();
    for (const QString& value : {runTime, startRank}) {
        titles << QString();
        for (int run = 1; run <= nbRuns; ++run) titles << value + QString::number(run);
    }
    return titles << QString() << ignored;
}

// What a title means, whatever its capitals and accents: none for one that is ignored, and an empty column for one that is
// unknown.
static std::optional<Target> TargetOf(const QString& heading, int pasted, const CSqlTable& registered, int nbRuns)
{
    const QString title = PlainLetters(heading.trimmed());
    if (title == PlainLetters(ignored)) return {};
    for (const auto& [value, column] : {std::pair(runTime, "Tps_chrono"), {startRank, "Rang"}})
        if (title.startsWith(PlainLetters(value))) {
            const QString number = title.mid(value.size());
            const int run = number.isEmpty() && nbRuns == 1 ? 1 : LeadingInt(number);
            return Target{pasted, run > 0 ? column : "", run};
        }
    if (title == "nom" || title == "prenom") return Target{pasted, "Bateau"};
    for (const char* column : offered)
        if (const CSqlField* field = registered.GetColumn(column); field && PlainLetters(field->GetTitle()) == title)
            return Target{pasted, column};
    for (int c = 0; c < registered.GetNbColumns(); ++c) // as written: "TPS" or "RANG" may be those of a run
        if (registered.GetColumn(c)->GetTitle() == heading.trimmed())
            return Target{pasted, registered.GetColumnName(c)};
    return Target{pasted, {}};
}

std::vector<Target> TargetsOf(const CBase& base, const CSqlTable& pasted, const CSqlTable& registered)
{
    std::vector<Target> targets;
    for (int c = 0; c < pasted.GetNbColumns(); ++c)
        if (const auto target = TargetOf(pasted.GetColumn(c)->GetTitle(), c, registered, base.nbRuns))
            targets.push_back(*target);
    return targets;
}

// Each member of a crew has his part of every column. A surname that stands alone is everybody's.
static QString NameOf(const CSqlTable& pasted, int row, const std::vector<Target>& targets)
{
    QString last;
    std::vector<std::pair<QStringList, bool>> columns; // whether they are first names
    qsizetype members = 0;
    for (const Target& target : targets) {
        const QString cell = pasted.GetCell(row, target.pasted).simplified();
        if (target.column != "Bateau" || cell.isEmpty()) continue;
        const QString title = pasted.GetColumn(target.pasted)->GetTitle();
        columns.emplace_back(CrewOf(cell), PlainLetters(title.trimmed()) == "prenom");
        members = std::max(members, columns.back().first.size());
        last = cell;
    }
    if (columns.size() < 2) return last; // as it was written
    QStringList crew;
    for (qsizetype member = 0; member < members; ++member) {
        QStringList name;
        for (const auto& [names, areFirst] : columns) name << names.value(names.size() == 1 && !areFirst ? 0 : member);
        crew << name.join(' ').simplified();
    }
    return crew.join(" / ");
}

static qsizetype CountSeats(const CSqlTable& pasted, int row, const std::vector<Target>& targets)
{
    static const QRegularExpression type("^[CK](\\d)", QRegularExpression::CaseInsensitiveOption);
    qsizetype seats = std::max(CountPaddlers(NameOf(pasted, row, targets)), qsizetype(1));
    for (const Target& target : targets)
        if (target.column.endsWith("ategorie") || target.column.endsWith("mbarcation"))
            seats = std::max(seats, type.match(pasted.GetCell(row, target.pasted)).captured(1).toLongLong());
    return seats;
}

// Each paddler of a crew may have a column of his own. The number of their club, beside them, is shorter.
static QString NumberOf(const CSqlTable& pasted, int row, const std::vector<Target>& targets)
{
    QStringList cells;
    for (const Target& target : targets)
        if (target.column == "Code_coureur") cells << pasted.GetCell(row, target.pasted).simplified();
    cells.removeAll({});
    if (cells.size() < 2) return cells.value(0);
    QStringList numbers = CrewOf(cells.join('/'));
    numbers.removeDuplicates();
    for (const qsizetype seats = CountSeats(pasted, row, targets); numbers.size() > seats;)
        numbers.erase(std::ranges::min_element(numbers.rbegin(), numbers.rend(), {}, &QString::size).base() - 1);
    return numbers.join(" / ");
}

QString CellOf(const CSqlTable& pasted, int row, const std::vector<Target>& targets, const QString& column)
{
    if (column == "Code_coureur") return NumberOf(pasted, row, targets);
    if (column == "Bateau") return NameOf(pasted, row, targets);
    QString text;
    for (const Target& target : targets)
        if (!target.run && target.column == column) text = pasted.GetCell(row, target.pasted);
    return text.simplified();
}

QString NumberText(QString text)
{
    static const QRegularExpression number("^[+-]?[.,]?[0-9]");
    text.removeIf([](QChar character) { return character.isSpace(); });
    return text.contains(number) ? text : QString();
}

QStringList CrewOf(const QString& names)
{
    QStringList crew;
    for (const QString& name : names.split('/')) crew << name.simplified();
    return crew;
}

qsizetype CountPaddlers(const QString& names)
{
    static const QRegularExpression between("[/&+]|\\s(-|–|et)\\s", QRegularExpression::CaseInsensitiveOption);
    return names.split(between, Qt::SkipEmptyParts).size();
}

QString FindAge(const CBase& base, const QString& text)
{
    const CSqlTable& ages = *base.GetTable("Age");
    const QString plain = PlainLetters(text);
    for (int row = 0; row < ages.GetNbRows() && !plain.isEmpty(); ++row)
        for (const char* column : {"Libelle", "Code"})
            if (PlainLetters(ages.GetCell(row, column)) == plain) return ages.GetCell(row, "Code");
    return {};
}

bool IsCut(const CSqlField& field, const QString& text)
{
    CSqlField copy = field;
    copy->SetString(text);
    return copy->GetPlainText() != text;
}

QString DescribeCut(const CSqlField& field, const QStringList& texts)
{
    QStringList cut;
    for (const QString& text : texts)
        if (field->IsText() && IsCut(field, text)) cut << text;
    if (cut.isEmpty()) return {};
    constexpr int most = 30;
    return QString("Trop long, %1 caractères au plus :\n%2")
        .arg(field->GetSize() - 1)
        .arg((cut.mid(0, most) + QStringList(cut.size() > most, "...")).join(", "));
}

// Of categories that neither the list nor the race has by that name, and so are called by their codes alone.
static QStringList ListNewCategories(CBase& base, const CSqlTable& pasted, const std::vector<Target>& targets)
{
    const auto isPasted = [&](const char* column) {
        return std::ranges::any_of(targets, [&](const Target& target) { return target.column == column; });
    };
    if (!isPasted("Categorie") || isPasted("Code_categorie")) return {};
    QStringList names;
    for (int row = 0; row < pasted.GetNbRows(); ++row) names << CellOf(pasted, row, targets, "Categorie");
    names.removeDuplicates();
    names.removeIf([&, list = LoadCategories(base)](const QString& name) {
        for (int known = 0; known < list.GetNbRows(); ++known)
            if (BareCode(list.GetCell(known, "Libelle")) == BareCode(name)) return true;
        return !FindAge(base, name).isEmpty();
    });
    for (QString& name : names) name = KnownSpelling(base, "Code_categorie", name);
    return names;
}

// By run, a text for each line.
static std::map<int, QStringList> TimesOf(const CBase& base, const CSqlTable& pasted)
{
    std::map<int, QStringList> times;
    for (const Target& target : TargetsOf(base, pasted, *base.GetTable("Resultat"))) {
        if (!target.run || target.column != "Tps_chrono") continue;
        QStringList& texts = times[target.run] = {};
        for (int row = 0; row < pasted.GetNbRows(); ++row) texts << pasted.GetCell(row, target.pasted).trimmed();
    }
    return times;
}

static QString DescribeUnreadTime(const CBase& base, const CSqlTable& pasted)
{
    const QString mistake = "Le temps \"%1\" de la ligne n°%2 n'est pas compris !\nVeuillez le corriger dans la liste "
                            "copiée ...",
                  statuses = "\nUn abandon s'écrit « Abd », une absence « Abs ».";
    for (const auto& [run, times] : TimesOf(base, pasted))
        for (int line = 0; const QString& time : times)
            if (++line; !ReadPastedTime(time, GetRunTimeFormat(base)))
                return mistake.arg(time, QString::number(line)) + (time[0].isLetter() ? statuses : "");
    return {};
}

QString DescribeDoubts(const CBase& base, const CSqlTable& pasted)
{
    DoubtfulTimes found;
    for (const auto& [run, times] : TimesOf(base, pasted)) found.merge(FindDoubtfulTimes(base, run, times));
    QStringList doubtful;
    for (const auto& [oddness, line] : found) doubtful << line;
    return doubtful.isEmpty() ? QString()
                              : QString("Temps à vérifier : %1.\n").arg(doubtful.size()) + NameSome(doubtful) +
                                    "\nVoulez-vous continuer ?";
}

bool HasBoatForTitles(CBase& base, const CSqlTable& pasted, const CSqlTable& registered)
{
    QSet<QString> codes; // a category that only this race has may be called as a column is
    for (const char* list : {"Embarcation", "Categorie"})
        for (const QString& code : ListCodes(*base.GetTable(list))) codes << BareCode(code);
    return std::ranges::any_of(TargetsOf(base, pasted, registered), [&](const Target& target) {
        return target.column.isEmpty() && codes.contains(BareCode(pasted.GetColumn(target.pasted)->GetTitle()));
    });
}

QString DescribeMistake(CBase& base, const CSqlTable& pasted, const CSqlTable& registered)
{
    const std::vector<Target> targets = TargetsOf(base, pasted, registered);
    for (const Target& target : targets) {
        if (target.column.isEmpty())
            return QString(
                "La colonne \"%1\" n°%2 n'est pas une colonne de Concurrents !\nVeuillez cliquer sur cette "
                "colonne pour lui attribuer une valeur correcte ...\nSi la première ligne est un bateau, la case "
                "« Utilisation de la première ligne pour les entêtes » ne doit pas être cochée.")
                .arg(pasted.GetColumn(target.pasted)->GetTitle())
                .arg(target.pasted + 1);
        const QString missing = target.run ? DescribeMissingRun(base, base.GetIdEvenement(), target.run) : QString();
        if (!missing.isEmpty()) return missing;
    }
    const CSqlField& member = *base.GetTable("Resultat_Equipe")->GetColumn("Nom");
    for (int row = 0; row < pasted.GetNbRows(); ++row)
        for (const Target& target : targets) {
            if (target.run) continue;
            const QString text = CellOf(pasted, row, targets, target.column),
                          line = QString("Ligne %1 : ").arg(row + 1);
            const CSqlField& field = *registered.GetColumn(target.column);
            if (target.column == "Dossard" && LeadingInt(NumberText(text)) > BibList::highestBib)
                return line + "un dossard a cinq chiffres au plus, et non " + text + ".";
            if (field->IsText() && IsCut(field, text))
                return line + QString("ce texte est trop long pour la colonne \"%1\".\n").arg(field.GetTitle()) + text;
            if (target.column == "Bateau")
                for (const QString& name : CrewOf(text))
                    if (IsCut(member, name))
                        return line + "ce nom est trop long. Séparez les équipiers par « / ».\n" + name;
        }
    const QString tooLong =
        DescribeCut(*registered.GetColumn("Code_categorie"), ListNewCategories(base, pasted, targets));
    if (!tooLong.isEmpty())
        return tooLong + "\nRaccourcissez-les, ou donnez leurs codes dans une colonne « Categ. ».\nSi les bateaux sont "
                         "déjà inscrits, retirez la colonne « Catégorie ».";
    return DescribeUnreadTime(base, pasted);
}
