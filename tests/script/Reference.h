#pragma once
#include "core/Folders.h"
#include "script/modules/Modules.h"
#include "User.h"
#include <gtest/gtest.h>

/// What the script writer's page holds in the element of that id.
inline QString ReferencePart(const QString& tag, const QString& id)
{
    QFile page(FindFile("EFS.htm"));
    EXPECT_TRUE(page.open(QFile::ReadOnly));
    const QString start = QString("<%1 id=\"%2\">").arg(tag, id);
    return QString(page.readAll()).section(start, 1).section("</" + tag + '>', 0, 0);
}

/// The section of each of these modules names, in bold, exactly its functions and constants.
inline void ExpectInReference(const std::vector<const LuaModule*>& modules)
{
    std::map<QString, QSet<QString>> offered;
    for (const LuaModule* module : modules)
        for (const LuaField& field : module->fields) offered[module->name] << field.name;
    for (const auto& [module, fields] : offered) {
        QSet<QString> named;
        for (const auto& bold : QRegularExpression("<b>(\\w+)</b>").globalMatch(ReferencePart("section", module)))
            named << bold.captured(1);
        EXPECT_EQ((fields - named).values().join(' '), "") << "not in the reference of " << qPrintable(module);
        EXPECT_EQ((named - fields).values().join(' '), "") << "not in the module " << qPrintable(module);
    }
}
