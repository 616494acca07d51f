#include "terminal/Terminal.h"
#include "core/Text1252.h"

Terminal::Terminal(
    const QString& programFolder, const QString& userFolder, FilterHost& host, const PortHardware& hardware)
    : file(FindSettingsFile(programFolder, userFolder), false),
      settings(LoadPortSettings(file)),
      options(LoadOptions(file)),
      ports(hardware),
      filters(programFolder, file, host),
      hardware(hardware)
{
    history.Load(file);
    connect(&ports, &Ports::ForwardingLost, this, &Terminal::StateChanged);
    connect(&ports, &Ports::PrimaryLost, this, [this] {
        isWaiting = true;
        Q_EMIT StateChanged();
    });
}

Terminal::~Terminal()
{
    ports.Close();
    filters.Unload();
    history.Save(file);
}

void Terminal::Start()
{
    filters.Reload();
    if (settings.port == 0) {
        settings.port = DetectSerialPort(hardware);
        SavePortSettings(settings, file, settings);
    }
    ports.Connect(settings);
    ShowInfo();
    Q_EMIT StateChanged();
}

void Terminal::Poll()
{
    if (isWaiting && ports.Retry()) OnConnected();
    LogArrived();
    if (idlePolls == 1) LogHeldBack();
    idlePolls = std::min(idlePolls + 1, longIdle);
}

// ---- The connection

void Terminal::Connect()
{
    ports.Connect(settings);
    OnConnected();
}

void Terminal::OnConnected()
{
    isWaiting = !ports.IsOpen();
    if (content != Content::Data) ShowInfo();
    Q_EMIT StateChanged();
}

void Terminal::Disconnect()
{
    ports.Close();
    isWaiting = false;
    Q_EMIT StateChanged();
}

void Terminal::StopWaiting()
{
    if (isWaiting) Disconnect();
}

void Terminal::ChangeSettings(const PortSettings& wanted, const Options& newOptions, const QStringList& tickedFilters)
{
    SavePortSettings(settings, file, wanted);
    options = newOptions;
    SaveOptions(options, file);
    filters.SaveTicked(tickedFilters);

    const bool wasOpen = ports.IsOpen();
    isWaiting = false;
    if (!ports.Connect(settings) || !wasOpen) ShowInfo();
    if (idlePolls <= 1) LogHeldBack(); // else it would be unloaded with them
    filters.Reload();
    Q_EMIT StateChanged();
}

// ---- Sending

void Terminal::SendLine(const QString& line)
{
    static constexpr const char* lineEnds[] = {"", "\r", "\n", "\r\n"};
    Send(line, lineEnds[settings.append]);
}

void Terminal::SendTyped(const QString& text) { Send(text, {}); }

void Terminal::Send(const QString& text, const QByteArray& lineEnd)
{
    if (!ports.IsOpen()) return;
    if (!options.immediateMode && !text.isEmpty()) history.Add(text);
    const QByteArray bytes = filters.Transmit(To1252(text) + lineEnd);
    if (bytes.isEmpty() || !ports.Write(bytes) || !settings.localEcho) return;
    LogArrived(); // it came before this line
    LogText echo;
    Format(echo, bytes, LogRun::Sent);
    Log(echo);
    idlePolls = 0;
}

// ---- The log

void Terminal::ClearLog()
{
    content = Content::Nothing;
    formatter.Restart();
    Q_EMIT LogCleared();
}

void Terminal::ShowInfo()
{
    QString text = "Kestrin is initialized and ready.\nType a string in the edit line (below) and press <Enter>\n"
                   "(or wait for the remote device to send data).";
    if (!ports.IsOpen())
        text = ("Failed to initialize the port.\nPlease verify the COM port settings.\n" + ports.FailureReason())
                   .trimmed();
    ClearLog();
    Q_EMIT Logged({{text, LogRun::Info}});
    content = Content::Info;
    idlePolls = longIdle;
}

void Terminal::LogArrived()
{
    constexpr qsizetype pieceSize = 260; // the most that a filter gets at once
    LogText text;
    for (const auto& [bytes, isForwarded] : ports.TakeArrived()) {
        for (qsizetype at = 0; at < bytes.size(); at += pieceSize)
            Format(text, bytes.mid(at, pieceSize), isForwarded ? LogRun::Sent : LogRun::Received);
        idlePolls = 0;
    }
    Log(text);
}

void Terminal::LogHeldBack()
{
    LogText rest;
    Format(rest, {}, LogRun::Received);
    Log(rest);
    idlePolls = longIdle;
}

void Terminal::Format(LogText& text, const QByteArray& bytes, LogRun::Colour colour)
{
    if (content == Content::Info) ClearLog();
    content = Content::Data;
    formatter.keepsControlCharacters = options.fontType == Options::Unifont;
    AddRun(text, formatter.Format(filters.Receive(bytes)), colour);
}

void Terminal::Log(const LogText& text)
{
    if (!text.isEmpty()) Q_EMIT Logged(text);
}
