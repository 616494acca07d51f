#include "core/Folders.h"
#include "exchange/SavFile.h"
#include "timing/windows/dialogs/SynchroChronoDlg.h"
#include "timing/windows/online/ChronoOnLineChild.h"
#include "ui/Files.h"
#include "ui/Openers.h"

Menu CChronoOnLineChild::MakeMenu()
{
    using enum Command;
    return {Popup("&Chronomètre",
                Entry("Connecter", Connect),
                Entry("Déconnecter", Disconnect),
                Separator,
                Entry("Lancer la Synchronisation ", Synchronise),
                Entry("Réinitialisation Horloge PC lors de la prochaine Impulsion", ResetClock),
                Separator,
                Entry("Beep Impulsions", BeepOnImpulse)),
        Popup("Co&urse",
            Entry("Accès aux Concurrents", Competitors),
            Entry("Gestion des Non-Traités", Untreated),
            Separator,
            Entry("Départ en Masse", MassStart),
            Entry("Validation de la dernière Arrivée (Ctrl-V)", ValidateFinish),
            Separator,
            Entry("Re-Génération des Temps Net à partir des Séquences", RegenerateTimes),
            Entry("Chargement des Séquences à partir d'un fichier de sauvegarde", Command::ImportSequences),
            Entry("Sauvegarde", Command::SaveBackup),
            Separator,
            Entry("Suppression des Temps", ClearTimes),
            Entry("Suppression des Départs", ClearStarts),
            Entry("Suppression des Arrivées", ClearFinishes)),
        Popup("&Options",
            Entry("Gestion Automatique des Dossards au Départ", AutoStart),
            Entry("Gestion Automatique des Dossards a l'Arrivée", AutoFinish),
            Entry("Gestion Multi-Dossards à l'Arrivée", MultiFinish),
            Separator,
            Entry("Duplication du dernier Départ", DuplicateLastStart),
            Entry("Duplication de la dernière Arrivée", DuplicateLastFinish),
            Separator,
            Entry("Gestion des Temps Inter", InterTimes),
            Entry("Gestion Parallèle Simple (Départ Commun)", ParallelSimple),
            Entry("Gestion Parallèle Totale", ParallelTotal),
            Entry("Gestion par Tours à Elimination", KnockOut),
            Separator,
            Entry("Affichage de la Barre d'Information des Ouvreurs", OuvreurBar),
            Entry("Prise de la Distance pour le calcul des Vitesses", SpeedDistance)),
        Popup("&Réseau",
            Entry("Réinitialisation du Réseau", Command::ResetNetwork),
            Entry("Synchronisation Live Internet", LiveSync)),
        Popup("&Tableau",
            Entry("En Course", BoardRace),
            Entry("Hors Course", BoardOffRace),
            Entry("Apres Course", BoardAfterRace),
            Separator,
            Entry("&Ré-Affichage", BoardRedraw)),
        Popup("&Editions",
            Entry("Edition des Résultats", Command::EditResults),
            Popup("Edition des Séquences",
                Entry("Toutes les Séquences", Command::PrintSequences),
                Entry("Départ", PrintStarts),
                Entry("Arrivée", PrintFinishes))),
        Popup("Out&ils",
            Entry("Calculatrice au 1000ième ...", Calculator),
            Entry("Calculatrice au format de temps de la discipline ...", RaceCalculator)),
        WindowMenu(),
        Popup("&Sortie", Entry("&Sortie Chronométrage On Line", LeaveTiming))};
}

void CChronoOnLineChild::AddCommands()
{
    const std::pair<Command, std::function<void()>> commands[] = {
        {Command::Synchronise, [this] { CSynchroChronoDlg(timing, device.get(), clock, this).exec(); }},
        {Command::RaceCalculator, [this] { ToggleCalculator(timing.GetResults().GetTimeColumnFormat()); }},
        {Command::ResetClock, [this] { timing.ResetClock(); }},
        {Command::Competitors, [this] { EditCompetitors(); }},
        {Command::MassStart, [this] { channels.Grid(Channel::Start).MassStart(); }},
        {Command::ValidateFinish, [this] { channels.ValidateFinish(); }},
        {Command::RegenerateTimes, [this] { RegenerateNetTimes(); }},
        {Command::ImportSequences, [this] { ImportSequences(); }},
        {Command::SaveBackup, [this] { SaveBackup(); }},

        {Command::ClearTimes, [this] { ClearRun({}, "Temps"); }},
        {Command::ClearStarts, [this] { ClearRun(Channel::Start, "Heures de Départ"); }},
        {Command::ClearFinishes, [this] { ClearRun(Channel::Finish, "Heures d'Arrivée"); }},

        {Command::ResetNetwork, [this] { ResetNetwork(); }},
        {Command::LiveSync, [this] { timing.SendLiveSync(); }},

        {Command::EditResults, [this] { EditResults(); }},
        {Command::PrintSequences, [this] { PrintSequences({}, "Edition des Séquences"); }},
        {Command::PrintStarts, [this] { PrintSequences(Channel::Start, "Edition des Séquences de Départ"); }},
        {Command::PrintFinishes, [this] { PrintSequences(Channel::Finish, "Edition des Séquences d'Arrivée"); }},
    };
    for (const auto& [command, run] : commands) OnCommand(this, command, run);
}

void CChronoOnLineChild::AddModeCommands()
{
    const auto add = [this](Command command, Mode mode) {
        const TimingModes& modes = timing.GetModes();
        const auto toggle = [=, this, &modes] {
            channels.EndEdits(); // their pane may go
            timing.SetMode(mode, !modes.IsOn(mode));
        };
        OnCommand(this, command, toggle, [=, &modes](QAction& item) {
            item.setChecked(modes.IsOn(mode));
            item.setEnabled(mode != Mode::MultiFinish || !modes.IsOn(Mode::AutoFinish));
        });
    };
    add(Command::BeepOnImpulse, Mode::Beep);
    add(Command::AutoStart, Mode::AutoStart);
    add(Command::AutoFinish, Mode::AutoFinish);
    add(Command::MultiFinish, Mode::MultiFinish);
    add(Command::DuplicateLastStart, Mode::DuplicateLastStart);
    add(Command::DuplicateLastFinish, Mode::DuplicateLastFinish);
    add(Command::InterTimes, Mode::InterTimes);
    add(Command::ParallelSimple, Mode::ParallelSimple);
    add(Command::ParallelTotal, Mode::ParallelTotal);
    add(Command::KnockOut, Mode::KnockOut);
}

// ---- The whole run

void CChronoOnLineChild::ClearRun(std::optional<Channel> only, const QString& what)
{
    const QString elsewhere =
        isClient ? "\n\nLes ordinateurs reliés perdent aussi les temps et les pénalités de cette manche." : "";
    const QString lost = QString("%1\nBateaux qui perdent leurs temps et leurs pénalités : %2.")
                             .arg(windowTitle())
                             .arg(timing.CountCleared());
    if (!Ask(this, "Confirmation Suppression des " + what + " ?\n\n" + lost) ||
        !Ask(this, "Attention : Re-Confirmation de la Suppression des " + what + " ?" + elsewhere))
        return;
    if (only) return timing.ClearRun(only);
    hour = EvenClock(); // a rehearsal may have shown that the computer's was wrong
    timing.OnHourSet(SwitchedOn(clock));
    timing.ClearRun();
    if (device && !timing.GetClockCorrection()) device->impulseClock.ResetOrigin(timing.Now());
}

void CChronoOnLineChild::RegenerateNetTimes()
{
    if (Ask(this,
            "Confirmation de la Re-Génération des Temps Net à partir des séquences ?",
            "Information Chronométrage"))
        timing.RegenerateNetTimes();
}

void CChronoOnLineChild::ImportSequences()
{
    const QString folder = TimingSettings::FromProfile().backupFolder;
    const QString path = AskFile(this, "Importation des Séquences ...", folder, "Tous les fichiers (*.)|*.*||");
    if (path.isEmpty()) return;
    const QString question = timing.GetImportQuestion(path);
    if (question.isEmpty() || Ask(this, question)) timing.ImportSequences(path);
}

void CChronoOnLineChild::ResetNetwork()
{
    if (isClient) ConnectPeers();
    else Tell(this, "Le réseau n'est pas actif ! Pas de réouverture possible ! ", "Erreur", Icon::Error);
}

// ---- Other windows get a copy of the base: timing goes on with its own, whatever they load or choose

void CChronoOnLineChild::SaveBackup()
{
    CBase base(timing.GetBase());
    const QString proposed = TemporaryFolder() + QString("SOS%1.SAV").arg(base.GetIdEvenement());
    const QString path = AskNewFile(this, "Sauvegarde Course", proposed, "Tous les Fichiers (*.*)|*.*||");
    if (!path.isEmpty()) CSavFile(base).SaveCompetition(path);
}

void CChronoOnLineChild::EditCompetitors()
{
    CBase base(timing.GetBase());
    openers.registration(this, base);
    timing.FollowRegistration();
    timing.SendLiveSync();
}

void CChronoOnLineChild::EditResults()
{
    if (const QString activity = timing.GetBase().GetCodeActivite(); activity != "FRE")
        openers.editions(this, timing.GetBase(), activity + "_RESULTAT");
}

void CChronoOnLineChild::PrintSequences(std::optional<Channel> only, const QString& title)
{
    CBase base(timing.GetBase());
    QStringList parameters{QString::number(timing.GetRun())};
    if (only) parameters << QChar(channelNames[*only].origin);
    openers.runTemplate(this, base, "Sequence.arv", title, parameters);
}
