#pragma once
#include "data/SqlDriver.h"
#include <QTemporaryDir>

/// A new competition database in a folder of its own, which goes with the fixture.
class Database {
public:
    Database();
    QTemporaryDir folder;
    CSqlDriver driver;
};
