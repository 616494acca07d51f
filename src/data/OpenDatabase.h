#pragma once
#include "core/Profile.h"
#include "data/Base.h"

/// Connects the driver to the database that the settings name, ready to use: a new one holds the reference lists; one
/// whose texts an older release wrote in Windows-1252 is converted, and its old file is kept. Answers why it could not,
/// in words for the user; an empty text when it is open.
///
///     QString reason = OpenDatabase(driver, CSqlDriver::Sqlite, profile());
QString OpenDatabase(CSqlDriver& driver, int engine, const Profile& settings);

/// Why the database refused what was asked of it last, in words for the user.
QString DescribeRefusal(const CSqlDriver& driver);

/// What the user is told when the base could not be read, and what was therefore not done: "Rien n'a été exporté".
QString DescribeFailure(const CBase& base, const QString& undone);
