#pragma once
#include "core/Folders.h"
#include "core/Profile.h"
#include <QDir>
#include <QTemporaryDir>

/// A computer with a home folder and settings of its own, on which the trial driver is what the test says.
class Station {
public:
    explicit Station(std::initializer_list<std::pair<const char*, const char*>> trial = {})
    {
        qputenv("ONDALIS_HOME", home.path().toUtf8());
        profile() = Profile(home.filePath("ondalis.ini"));
        for (const char* name : {"BRAND", "MODEL", "CODE", "MODE", "PROTOCOL", "CONFIGURED", "STARTED", "ENDED"})
            qunsetenv(Variable(name));
        for (const auto& [name, value] : trial) qputenv(Variable(name), value);
    }

    ~Station()
    {
        profile() = profileBefore;
        qputenv("ONDALIS_HOME", homeBefore);
    }

    /// Into the user's own folder of timing drivers.
    QString Install(const QString& file, const QString& as) const
    {
        QDir(home.path()).mkdir("Chrono");
        QFile::copy(FindFile(file), home.filePath("Chrono/" + as));
        return home.filePath("Chrono/" + as);
    }

    int Calls(const char* name) const { return qEnvironmentVariableIntValue(Variable(name)); }

private:
    static QByteArray Variable(const char* name) { return QByteArray("TRIAL_") + name; }

    const QTemporaryDir home;
    const QByteArray homeBefore = qgetenv("ONDALIS_HOME");
    const Profile profileBefore = profile();
};
