#pragma once
#include "terminal/FilterChain.h"
#include "terminal/History.h"
#include "terminal/LogFormatter.h"
#include "terminal/LogText.h"
#include "terminal/Options.h"
#include "terminal/Ports.h"

/// The terminal without its window: from the ports through the filters into the log, and a typed line the other way.
/// The window connects to the signals, calls Start, and then Poll at every pollInterval.
class Terminal : public QObject {
    Q_OBJECT
public:
    static constexpr std::chrono::milliseconds pollInterval{200};

    Terminal(const QString& programFolder, const QString& userFolder, FilterHost& host,
        const PortHardware& hardware = realHardware);
    ~Terminal() override;

    void Start();
    void Poll();

    void Connect(); // and waits for a port that cannot be opened
    void Disconnect();
    void StopWaiting();
    bool IsWaiting() const { return isWaiting; }
    QString StatusText() const { return isWaiting ? "Waiting for port..." : ports.StatusText(); }

    void SendLine(const QString& line);  // with the chosen line end
    void SendTyped(const QString& text); // without
    void ClearLog();

    /// Stores all three, then connects and loads the filters anew.
    void ChangeSettings(const PortSettings& wanted, const Options& newOptions, const QStringList& tickedFilters);

    Profile file;
    PortSettings settings;
    Options options;
    History history;
    Ports ports;
    FilterChain filters;

Q_SIGNALS:
    void StateChanged(); // what IsWaiting, StatusText or ports.IsOpen answer
    void LogCleared();
    void Logged(const LogText& text);

private:
    enum class Content { Nothing, Info, Data };
    static constexpr int longIdle = 5;

    void OnConnected();
    void ShowInfo();
    void Send(const QString& text, const QByteArray& lineEnd);
    void LogArrived();
    void LogHeldBack(); // by the filters
    void Format(LogText& text, const QByteArray& bytes, LogRun::Colour colour);
    void Log(const LogText& text);

    const PortHardware& hardware;
    LogFormatter formatter;
    Content content = Content::Nothing; // of the log
    bool isWaiting = false;
    int idlePolls = longIdle; // since the last data
};
