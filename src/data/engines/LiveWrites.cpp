#include "data/engines/LiveWrites.h"

BriefWaits::BriefWaits(CSqlDriver& driver)
    : engine(driver.GetEngine()), showedErrors(std::exchange(engine.showErrors, false))
{
    engine.SetBriefWaits(true);
}

BriefWaits::~BriefWaits()
{
    engine.SetBriefWaits(false);
    engine.showErrors = showedErrors;
}

// SQLite's transactions see to that by themselves.
QString ForUpdate(const CSqlDriver& driver)
{
    return driver.GetCode() == CSqlDriver::MySql && driver.GetTransactionLevel() > 0 ? " For Update" : "";
}

bool TryTransaction(CSqlDriver& driver, const std::function<bool()>& work)
{
    if (driver.GetTransactionLevel() > 0) return false;
    const BriefWaits brief(driver);
    const Reading reading(driver);
    Transaction transaction(driver);
    return reading.IsWhole() && work() && reading.IsWhole() && transaction.Commit();
}
