#include "timing/run/Outlets.h"
#include "core/Number.h"
#include "data/values/Chrono.h"
#include "devices/link/InfoTrameTCPIP.h"
#include "results/TimedBibs.h"

void Outlets::AfterStep(std::function<void()> call)
{
    QMetaObject::invokeMethod(&calls, std::move(call), Qt::QueuedConnection);
}

// ---- Lines

void Outlets::OpenBackup(const FileOwner& whose)
{
    owner.emplace(whose);
    if (settings.keepsBackup && !TryBackup(settings.backupFolder))
        ReplaceBackup(
            "Attention Ouverture du fichier de Sauvegarde des Impulsions " + backup.GetPath() + " Impossible !!!");
    hasNewBackup = false; // the opening completes any file
}

bool Outlets::TryBackup(const QString& folder)
{
    backupFolder = folder;
    const QString path = owner->FindPath(folder + "sosImpulsion" + QString::number(competition) + ".txt",
        [this](const QString& taken, const QString& other) {
            listener.Log(taken + " est de " + other + ", et reste tel quel.");
        });
    if (!backup.Open(path, *owner)) return false;
    listener.Log("->" + path);
    listener.Log("Fichier de sauvegarde des impulsions OK ...");
    return true;
}

void Outlets::ReplaceBackup(const QString& failure)
{
    hasNewBackup = backupFolder != settings.waitingFolder && TryBackup(settings.waitingFolder);
    if (!hasNewBackup) listener.Log("Erreur arrêt sauvegarde fichier !!!");
    TellFailure(failure + (hasNewBackup ? "\n" + backup.GetPath() +
                                              " le remplace. Rebranchez son disque : il sera complété à la prochaine "
                                              "ouverture de la manche."
                                        : ""));
}

void Outlets::SyncBackup()
{
    if (!backup.Sync()) ReplaceBackup("Attention Erreur d'acces sur le fichier de Sauvegarde !!!");
}

void Outlets::Print(const Sequence& row, const QString& shownBib)
{
    Print(channelNames[row.channel].line + QString(row.provenance) + FormatChrono(row.time, sequenceTimeFormat) +
          " Dos." + shownBib + " Seq." + QString::number(row.Number()));
}

void Outlets::PrintNetTime(const QString& time, const QString& bib) { Print("**" + time + " Dos." + bib); }

void Outlets::Print(const QString& text)
{
    static int counter = 0; // since the program started
    if (!settings.printsLines) return;
    const QString number = QString::number(++counter);
    AfterStep([=, this] { listener.PrintLine("Sequence " + number, number + ") " + text); });
}

// ---- The other computers

void Outlets::Send(const Frame& frame, const QString& logLine)
{
    if (!settings.isClient || isMute || frame.bib > aboveAllBibs) return; // who has no bib is known here alone
    listener.SendFrame({competition, frame.bib, frame.run, frame.code, frame.time, frame.extra});
    if (!logLine.isEmpty()) listener.Log(logLine);
}

void Outlets::SendLogged(const Frame& frame)
{
    Send(
        frame, QString("Reseau : Envoi %1 %2 %3 (%4)").arg(frame.code).arg(frame.bib).arg(frame.time).arg(frame.extra));
}

Outlets::Frame Outlets::GetWithdrawal(const Sequence& row, const QString& bib)
{
    const bool isStart = row.Timed() == Channel::Start;
    if (row.time < 0) return {row.run, 'A', LeadingInt(bib), ChronoNone, TypedExtra(ofSeveral)}; // but no passage
    return {row.run, isStart ? '$' : channelNames[row.channel].frame, LeadingInt(bib), 0, -1};
}

// ---- The operator

void Outlets::Refuse(const QString& text, const QString& caption)
{
    AfterStep([=, this] { listener.Refuse(text, caption); });
}

void Outlets::TellFailure(const QString& text)
{
    AfterStep([=, this] { listener.TellFailure(text); });
}

void Outlets::TellOnce(bool& wasTold, const QString& text)
{
    if (std::exchange(wasTold, true)) return;
    listener.Log(text.section('\n', 0, 0));
    TellFailure(text);
}
