#include "devices/handhelds/HandheldSender.h"
#include "core/Profile.h"
#include "devices/drivers/DllChrono.h"
#include "devices/handhelds/HandheldFrames.h"

static constexpr int rate = 4800, cradleWakes = 500, repeatAfter = 1000; // bits a second; milliseconds
static constexpr const char* writeFailure = "Erreur d'Ecriture sur le Port";

static QString Setting(const char* key, int number, const QString& missing = {})
{
    return profile().Text("PALMPILOT", key + QString::number(number), missing);
}

static CSqlTable Sorted(CSqlTable boats, const char* key, int run, const char* ofFirstRun)
{
    const QString rank = QString("Rang%1").arg(run);
    boats.OrderBy(Setting(key, run, run == 1 ? ofFirstRun : run == 2 ? "Heure_depart2,Rang2" : rank));
    return boats;
}

HandheldSender::HandheldSender()
{
    timer.setSingleShot(true);
    timer.setTimerType(Qt::PreciseTimer);
    connect(
        &timer, &QTimer::timeout, this, [this] { isWritten && !sendings.front().isAnswered ? GoOn() : WriteText(); });
    connect(&port, &CSerial::DataArrived, this, &HandheldSender::ReadAnswers);
    connect(&port, &CSerial::Lost, this, [this] {
        if (!sendings.empty()) End(writeFailure);
    });
}

// ---- What is to be sent

bool HandheldSender::Send(const CSqlTable& boats, const HandheldOrder& order)
{
    Stop();
    if (order.report.contains("DEPART")) PlanStartList(boats, order);
    if (order.NeedsGate() && !PlanConduitTexts(boats, order)) {
        End("Erreur de trame...");
        return true;
    }
    if (sendings.empty()) return false;

    nbDone = nbTexts = 0;
    for (const Sending& sending : sendings) nbTexts += int(sending.texts.size());
    Q_EMIT Progressed(nbDone, nbTexts);
    BeginSending();
    return true;
}

void HandheldSender::PlanStartList(const CSqlTable& boats, const HandheldOrder& order)
{
    const QString name = PortOfSetting(Setting("Port", order.handheld, QString::number(order.handheld)));
    if (name.isEmpty()) return;
    sendings.push_back({name, StartListFrames(Sorted(boats, "LISTE_DEPART_", order.run, "Dossard DESC")), false});
}

// False when the library is missing or makes no text of a record.
bool HandheldSender::PlanConduitTexts(const CSqlTable& boats, const HandheldOrder& order)
{
    QString name = PortOfSetting(Setting("PortRep", order.handheld));
    if (name.isEmpty()) name = PortOfSetting(Setting("Port", order.handheld));
    if (name.isEmpty() || profile().Number("PALMPILOT", "Slalom") != 1) return true;

    const int gate = GateValue(order.gate, order.isTeamRace);
    std::vector<TimingRecord> records;
    if (order.report.contains("RANG"))
        records = RankListRecords(Sorted(boats, "LISTE_RANG_", order.run, "Dossard"), order.run, gate);
    if (order.report.contains("MANCHE")) records.insert(records.begin(), GateRecord(order.run, gate));

    QStringList faults; // a conduit need not have the functions of a timing device
    const CDllChrono conduit(order.isTeamRace ? "palm_slalom_equipe" : "palm_slalom", &faults);
    conduit.InitDll();
    QList<QByteArray> texts;
    for (const TimingRecord& record : records) texts << conduit.GetSendData(record);
    sendings.push_back({name, texts, true});
    return !texts.contains(QByteArray());
}

// ---- The exchange

void HandheldSender::BeginSending()
{
    if (sendings.empty()) return End("Envoi Effectué ...");
    const Sending& sending = sendings.front();
    isWritten = false;
    received.clear();
    if (!port.Open({sending.port, QString::number(rate)}))
        return End("Erreur COM " + sending.port + "\n" + port.GetErrorText());
    timer.start(sending.isAnswered ? 0 : cradleWakes);
}

// A text without an answer is given the time that it takes on the line: closing the port would drop what still waits.
void HandheldSender::WriteText()
{
    const Sending& sending = sendings.front();
    const QByteArray& text = sending.texts.first();
    if (port.Write(text) != CSerial::Ok) return End(writeFailure);
    isWritten = true;
    timer.start(sending.isAnswered ? repeatAfter : int(text.size()) * 10 * 1000 / rate + 1);
}

void HandheldSender::GoOn()
{
    Q_EMIT Progressed(++nbDone, nbTexts);
    QList<QByteArray>& texts = sendings.front().texts;
    texts.removeFirst();
    if (!texts.isEmpty()) return WriteText();
    sendings.pop_front();
    port.Close();
    BeginSending();
}

void HandheldSender::ReadAnswers()
{
    constexpr int longestAnswer = 1024;
    received += port.Read();
    for (qsizetype end; (end = received.indexOf('\x03')) >= 0;) {
        const QByteArray answer = received.first(end + 1);
        received.remove(0, end + 1);
        const bool awaits = !sendings.empty() && sendings.front().isAnswered && isWritten;
        if (awaits && AnswersText(answer, sendings.front().texts.first())) GoOn();
    }
    received = received.right(longestAnswer);
}

void HandheldSender::Stop()
{
    timer.stop();
    sendings.clear();
    port.Close();
}

void HandheldSender::End(const QString& message)
{
    Stop();
    Q_EMIT Ended(message);
}
