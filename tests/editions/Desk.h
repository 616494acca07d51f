#pragma once
#include "editions/dispatch/EditionDispatch.h"
#include "Printed.h"

struct DeskAnswers {
    QString condition = {}; // every boat
    int run = 1, phase = 32, freestyleRun = 1;
    QString boat = {};    // the first
    QString cancels = {}; // a prompt, by its name in `asked`
    bool isInRun = false; // in whose window they are asked
};

/// An organiser who has an answer to every prompt, and what comes of it:
///
///     Desk desk({.run = 2});
///     const auto printed = desk.Print(race.base, "SLALOM_RESULTAT_MANCHE"); // null when nothing was printed
class Desk : public EditionDesk {
public:
    explicit Desk(DeskAnswers answers = {}) : answers(std::move(answers)) {}
    virtual ~Desk() = default;

    std::unique_ptr<Printed> Print(const CBase& competition, const QString& code)
    {
        auto printed = std::make_unique<Printed>();
        ReportOptions options = printed->options;
        bool isOpened = false;
        options.openDocument = [&](const QString&) { return isOpened = true, &printed->document; };
        PrintEdition(competition, code, *this, options);
        return isOpened ? std::move(printed) : nullptr;
    }

    DeskAnswers answers;
    QStringList asked; // "criteria", "run" ..., and what was sent or run
    int proposedRun = 0;

private:
    bool Confirms(const QString& prompt) { return (asked << prompt).last() != answers.cancels; }
    bool SelectCriteria(CSqlTableChrono& boats) override
    {
        boats.selection.condition = answers.condition;
        return Confirms("criteria");
    }
    bool IsInRun() const override { return answers.isInRun; }
    bool AskRun(CBase& race) override
    {
        proposedRun = race.currentRun;
        race.currentRun = std::min(answers.run, race.nbRuns);
        return Confirms("run");
    }
    bool AskPhase(CBase& race) override
    {
        race.currentRun = answers.phase;
        race.phaseLabel = answers.phase == 1 ? "Finale" : "Eliminatoire";
        return Confirms("phase");
    }
    std::optional<int> AskFreestyleRun(int) override
    {
        return Confirms("freestyle run") ? std::optional(answers.freestyleRun) : std::nullopt;
    }
    std::optional<QString> AskBoat(const CSqlTable& boats) override
    {
        if (!Confirms("boat")) return {};
        return answers.boat.isEmpty() ? boats.GetCell(0, "Code_coureur") : answers.boat;
    }
    void SendToHandhelds(const CSqlTableChrono& boats, const QString&) override { asked << "handhelds " + Bibs(boats); }
    void SendToTimer(const CSqlTable& boats) override { asked << "timer " + Bibs(boats); }
    bool RunTemplate(CBase& race, const QString& file, const QStringList& parameters) override
    {
        const CSqlTable* boats = race.GetTable("CHRONO");
        asked << file + "(" + parameters.join(',') + ")" + (boats ? " " + Bibs(*boats) : "");
        return true;
    }
    static QString Bibs(const CSqlTable& boats)
    {
        QStringList bibs;
        for (int row = 0; row < boats.GetNbRows(); ++row) bibs << boats.GetCell(row, "Dossard");
        return bibs.join(',');
    }
};

/// The next message holds these words.
inline void WillBeTold(const QString& words)
{
    WillUse([=](QDialog& box) {
        EXPECT_TRUE(dynamic_cast<QMessageBox&>(box).text().contains(words)) << qPrintable(words);
        box.accept();
    });
}
