#include "report/output/Cups.h"
#include "core/LateLibrary.h"
#include <cups/cups.h>
#include <QElapsedTimer>

namespace {

// With all that it needs itself, it would cost every start of the program several milliseconds.
struct LibCups : LateLibrary {
    LibCups() : LateLibrary("cups", 2) {}
    LATE_FUNCTION(ipp, Port);
    LATE_FUNCTION(ipp, NewRequest);
    LATE_FUNCTION(ipp, GetStatusCode);
    LATE_FUNCTION(ipp, Delete);
    LATE_FUNCTION(http, Connect2);
    LATE_FUNCTION(http, SetTimeout);
    LATE_FUNCTION(http, Close);
    LATE_FUNCTION(cups, Server);
    LATE_FUNCTION(cups, Encryption);
    LATE_FUNCTION(cups, SetPasswordCB2);
    LATE_FUNCTION(cups, DoRequest);
    LATE_FUNCTION(cups, GetNamedDest);
    LATE_FUNCTION(cups, GetDests2);
    LATE_FUNCTION(cups, FreeDests);
    LATE_FUNCTION(cups, AddOption);
    LATE_FUNCTION(cups, CreateJob);
    LATE_FUNCTION(cups, StartDocument);
    LATE_FUNCTION(cups, WriteRequestData);
    LATE_FUNCTION(cups, GetResponse);
    LATE_FUNCTION(cups, CancelJob2);
    LATE_FUNCTION(cups, LastError);
    LATE_FUNCTION(cups, LastErrorString);
};

const LibCups& libCups()
{
    static const LibCups functions;
    return functions;
}

// The library's own connection would wait for ever on a server that hangs, or for a password on a terminal that nobody
// sees.
http_t* Connect(const LibCups& cups, int patience = 10) // in seconds
{
    cups.SetPasswordCB2([](auto...) -> const char* { return nullptr; }, nullptr);
    http_t* server =
        cups.Connect2(cups.Server(), cups.Port(), nullptr, AF_UNSPEC, cups.Encryption(), 1, 1000 * patience, nullptr);
    cups.SetTimeout(server, patience, nullptr, nullptr);
    return server;
}

/// A printer with the options that the user has stored for it.
class Destination {
public:
    explicit Destination(const QString& name)
    {
        if (!server) return;
        found = cups.GetNamedDest(server, name.isEmpty() ? nullptr : name.toUtf8().constData(), nullptr);
        count = found ? 1 : name.isEmpty() ? cups.GetDests2(server, &found) : 0;
    }
    Destination(const Destination&) = delete;
    ~Destination()
    {
        cups.FreeDests(count, found);
        cups.Close(server);
    }

    bool Exists() const { return count == 1; }
    QString Name() const { return found->name; }

    void Set(const QString& option, const QString& value)
    {
        found->num_options = cups.AddOption(option.toUtf8(), value.toUtf8(), found->num_options, &found->options);
    }

    // The server's reason when it fails; nothing of the job stays then.
    std::optional<QString> Print(const QByteArray& title, const QByteArray& pdf)
    {
        const int job = cups.CreateJob(server, found->name, title, found->num_options, found->options);
        if (job && Send(job, title, pdf)) return {};
        const QString reason =
            IsSuccess(cups.LastError()) ? "la liaison avec le serveur a été coupée" : cups.LastErrorString();
        if (job) cups.CancelJob2(server, found->name, job, 0);
        return reason;
    }

private:
    static bool IsSuccess(ipp_status_t status) { return status < IPP_STATUS_REDIRECTION_OTHER_SITE; }

    // Only an answer counts: when the connection breaks, the library's last error may be that of the request before.
    bool Send(int job, const QByteArray& title, const QByteArray& pdf)
    {
        const bool isSent =
            cups.StartDocument(server, found->name, job, title, CUPS_FORMAT_PDF, 1) == HTTP_STATUS_CONTINUE &&
            cups.WriteRequestData(server, pdf.constData(), pdf.size()) == HTTP_STATUS_CONTINUE;
        ipp_t* answer = cups.GetResponse(server, QByteArray("/printers/") + found->name);
        const bool isTaken = IsSuccess(cups.GetStatusCode(answer)); // not without one
        cups.Delete(answer);
        return isSent && isTaken;
    }

    const LibCups& cups = libCups();
    http_t* server = Connect(cups);
    cups_dest_t* found = nullptr;
    int count = 0;
};

}

bool PrintServerAnswers()
{
    constexpr int patience = 3;
    const LibCups& cups = libCups();
    if (!cups.isComplete) return true;
    QElapsedTimer asked;
    asked.start();
    if (http_t* server = Connect(cups, patience)) {
        cups.Delete(cups.DoRequest(server, cups.NewRequest(IPP_OP_CUPS_GET_DEFAULT), "/"));
        cups.Close(server);
    }
    return asked.elapsed() < 1000 * patience;
}

QString SendToPrinter(
    const QString& printer, const QString& title, const QByteArray& pdf, const QMap<QString, QString>& options)
{
    const QString missing = printer.isEmpty() ? "Aucune Imprimante par défaut n'est définie !"
                                              : "L'imprimante " + printer + " est introuvable !";
    if (!libCups().isComplete) return missing;
    Destination destination(printer);
    if (!destination.Exists()) return missing;
    for (const auto& [option, value] : options.asKeyValueRange()) destination.Set(option, value);
    const auto refusal = destination.Print(title.toUtf8(), pdf);
    return refusal ? "Impression impossible sur " + destination.Name() + " : " + *refusal : QString();
}
