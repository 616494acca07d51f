#include "timing/race/GlobalLog.h"
#include "data/engines/LiveWrites.h"
#include "data/values/SqlText.h"

GlobalLog::GlobalLog(CSqlDriver& driver, int competition, int run)
    : driver(driver), beginning(QString("(%1, %2, ").arg(competition).arg(run))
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
    if (waiting.isEmpty()) return true;
    QStringList rows; // in one statement: a distant server takes as long for each
    for (const QString& text : waiting) rows << beginning + SqlText(text) + ")";
    const QString insert = "Insert Into Log_Global (Code_evenement, Code_manche, Valeur) Values " + rows.join(", ");
    if (!TryTransaction(driver, [&] { return driver.Execute(insert); })) return false;
    waiting.clear();
    return true;
}
