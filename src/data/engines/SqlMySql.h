#pragma once
#include "data/engines/SqlEngine.h"

struct st_mysql;
struct st_mysql_res;

/// A database on a MySQL or MariaDB server. Statements are those that SQLite takes: table names are put into the server's
/// spelling, and a column whose name begins with Tps, Heure, Duree or Clt holds a time or a rank.
class CSqlMySql : public CSqlEngine {
public:
    CSqlMySql();
    ~CSqlMySql() override;
    bool Connect(const QString& host, const QString& database, const QString& user, const QString& password) override;
    bool Close() override;
    bool IsOpen() const override { return server != nullptr; }
    QString GetVersion() override;
    int GetLastInsertId() override { return lastInsertId; }
    int GetLowerCaseTableNames(); // the program works with 0 and 2
    void LoadCatalogue(CSqlBase& catalogue) override;
    void SetBriefWaits(bool brief) override;
    void SetMark(const QString& mark, bool on) override;
    bool IsMarkedElsewhere(const QString& mark) override;
    bool ReadClock(QDateTime& now) override;

protected:
    std::unique_ptr<Result> Query(const QString& statement) override;
    bool Run(const QString& statement) override;
    bool RunForeign(const QString& statement) override;
    bool InsertValues(
        const QString& table, const QStringList& columns, const std::vector<const CSqlData*>& values) override;
    QStringList InsertRows(const QString& head, const CSqlTable& table) override;
    const char* ClassName() const override { return "CSqlMySql"; }
    QString DeclaredType(const CSqlData& value) const override;
    QString DatabaseError() const override;
    bool HasRolledBack() const override;
    bool IsDeadlock() const override;
    QString Sentence(const QString& operation) const override;

private:
    struct Release {
        void operator()(st_mysql* server) const;
        void operator()(st_mysql_res* rows) const;
    };
    using Rows = std::unique_ptr<st_mysql_res, Release>;
    class Cursor;
    bool Send(const QByteArray& statement, Rows& rows);
    bool SendLockWaits();
    bool SendMarks();
    bool AllowSeveral(bool several);
    bool Exchange(const QByteArray& statement, Rows& rows);
    QStringList ReadTableNames();

    std::unique_ptr<st_mysql, Release> server;
    QHash<QString, QString> spelling; // of the tables, by their names in lower case
    int lastInsertId = 0;
    bool waitsBriefly = false;
    bool allowsSeveral = true; // statements at once
    quint64 briefSession = 0;  // the one that was told so: a connection that is taken up again is another
    QStringList marks;
    quint64 markedSession = 0; // that has them all
};
