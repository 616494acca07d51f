#include "devices/StartListSender.h"
#include "core/Notify.h"
#include "core/Text1252.h"
#include "data/OrpaDoc.h"
#include <QDeadlineTimer>
#include <QEventLoop>
#include <QTimer>
#include <sys/ioctl.h>

static bool Refuse(const QString& why)
{
    Notify(why, "Information");
    return false;
}

bool StartListSender::Open(const TimingPort& timing)
{
    if (timing.dll.isEmpty()) return Refuse("Aucun chronomètre sélectionné.");
    if (!port.Open({timing.port, timing.vitesse, timing.bits, timing.parite, timing.stop, timing.flux})) {
        if (CSerial().Open(timing.port) != CSerial::Taken) return Refuse(port.GetErrorText());
        return Refuse(
            "Le port série est déjà ouvert. (Vous devez fermer l'application qui l'utilise. (Si vous êtes dans "
            "la fenêtre de résultat, vous devez en sortir.))");
    }
    const DriverLibrary& library = device.emplace(timing.dll).library;
    if (!library.IsLoaded()) return false;
    device->InitDll();
    opening = library.Find(DRIVER_FUNCTION(GetTrameDebutLstCompetitor));
    ofBoat = library.Find(DRIVER_FUNCTION(GetTrameLstCompetitor));
    closing = library.Find(DRIVER_FUNCTION(GetTrameFinLstCompetitor));
    return (opening && ofBoat && closing) || Refuse("Le chronomètre choisi ne permet pas cette fonctionnalité !");
}

template <class Function, class... Given> static QByteArray FrameOf(Function* function, const Given&... given)
{
    constexpr size_t longestFrame = 4096;
    std::array<char, longestFrame + 1> frame{}; // its terminator is beyond the driver's reach
    function(given..., frame.data());
    return frame.data();
}

static qint64 CountUnsent(const CSerial& port)
{
    int inSystem = 0;
    ioctl(port.Descriptor(), TIOCOUTQ, &inSystem);
    return port.GetNbUnsent() + inSystem;
}

// A frame counts once it has left: closing the port drops what still waits. The patience is for a handshake that stalls.
bool StartListSender::Write(const QByteArray& frame)
{
    constexpr std::chrono::seconds patience(10);
    constexpr int lookAgainAfter = 10; // milliseconds
    if (port.Write(frame) != CSerial::Ok) return false;
    QDeadlineTimer end(patience);
    for (qint64 unsent = CountUnsent(port); unsent > 0 && port.IsOpen();) {
        if (end.hasExpired()) return false;
        QEventLoop pause;
        QTimer::singleShot(lookAgainAfter, &pause, &QEventLoop::quit);
        if (pause.exec(QEventLoop::ExcludeUserInputEvents) != 0) return false; // the program ends
        if (const qint64 before = std::exchange(unsent, CountUnsent(port)); unsent < before)
            end.setRemainingTime(patience);
    }
    return port.IsOpen();
}

void StartListSender::Send(const CSqlTable& boats)
{
    const int bib = boats.GetColumnIndex("Dossard"), name = boats.GetColumnIndex("Bateau");
    const auto text = [&](int row, int column) { return To1252(boats.GetCell(row, column)).toStdString(); };
    bool isSent = Write(FrameOf(opening));
    for (int row = 0; isSent && row < boats.GetNbRows(); ++row)
        isSent = Write(FrameOf(ofBoat, text(row, bib), text(row, name), std::string("  ")));
    isSent = isSent && Write(FrameOf(closing));
    port.Close();
    Notify(isSent ? QString("%1 concurrents transférés").arg(boats.GetNbRows()) : "Erreur d'Ecriture sur le Port",
        "Information");
}
