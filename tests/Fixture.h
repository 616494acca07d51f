#pragma once
#include "data/Base.h"
#include <QTemporaryDir>

/// A new competition database, which goes with the fixture:
///
///     Database database;
///     database.driver.Execute("Insert Into Evenement (Id) Values (1)");
class Database {
public:
    Database();
    QTemporaryDir folder;
    QString path;
    CSqlDriver driver;
};
