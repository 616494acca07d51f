#pragma once
#include "data/engines/SqlDriver.h"
#include <functional>

/// Writing while a race is on: what was committed survives a power cut, and neither a database that is held or gone nor
/// a message about it keeps the program from taking the next impulse.

/// For as long as a timing window is open.
class DurableCommits {
public:
    explicit DurableCommits(CSqlDriver& driver) : engine(driver.GetEngine()) { engine.SetDurableCommits(true); }
    ~DurableCommits() { engine.SetDurableCommits(false); }
    Q_DISABLE_COPY(DurableCommits)

private:
    CSqlEngine& engine;
};

/// Meanwhile a statement waits 50 ms for a locked file, 1 s for a server's lock and 3 s for a server that is silent, and
/// its failure is told to nobody: it stands in GetLastError.
class BriefWaits {
public:
    explicit BriefWaits(CSqlDriver& driver);
    ~BriefWaits();
    Q_DISABLE_COPY(BriefWaits)

private:
    CSqlEngine& engine;
    bool showedErrors;
};

/// Ends a query whose rows nobody else may write, or add, before the transaction is over, if there is one.
QString ForUpdate(const CSqlDriver& driver);

/// One transaction with brief waits, committed when `work` answers true and none of its statements failed, not even a
/// query. Within the transaction of a long operation, which could roll it back, it is not even begun.
bool TryTransaction(CSqlDriver& driver, const std::function<bool()>& work);
