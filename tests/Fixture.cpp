#include "Fixture.h"
#include "data/SqlSqlite.h"
#include <gtest/gtest.h>
#include <QFile>

Database::Database() : path(folder.filePath("ondalis.db3"))
{
    auto sqlite = std::make_unique<CSqlSqlite>();
    QFile schema(SHIPPED "/schema.sql");
    EXPECT_TRUE(sqlite->Open(path) && schema.open(QIODevice::ReadOnly));
    EXPECT_TRUE(sqlite->Execute("Begin;" + QString::fromUtf8(schema.readAll()) + "Commit;"));
    driver.SetEngine(std::move(sqlite), CSqlDriver::Sqlite);
}
