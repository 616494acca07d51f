#include "timing/race/GlobalLog.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"

GlobalLog::GlobalLog(CSqlDriver& driver, int competition, int run)
    : driver(driver),
      beginning(QString("Insert Into Log_Global (Code_evenement, Code_manche, Valeur) Values (%1, %2, ")
                    .arg(competition)
                    .arg(run))
{
    delay.setSingleShot(true);
    delay.setInterval(500);
    delay.callOnTimeout([this] {
        if (tries.GetNbRefused() == 0) tries.Store([this] { return Write(); });
    });
}

void GlobalLog::Add(const QString& text)
{
    constexpr int columnSize = 255, mostWaiting = 10000;
    waiting << text.left(columnSize).replace(QChar::Null, QChar::Space); // it would end the statement
    if (waiting.size() > mostWaiting) waiting.removeFirst();
    if (!delay.isActive()) delay.start();
}

bool GlobalLog::Write()
{
    const auto insert = [this](const QString& text) { return driver.Execute(beginning + SqlText(text) + ")"); };
    if (!waiting.isEmpty() && !TryTransaction(driver, [&] { return std::ranges::all_of(waiting, insert); }))
        return false;
    waiting.clear();
    return true;
}
