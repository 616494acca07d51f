#pragma once
#include <QString>

/// The federation's administrators may change official rows. They are recognised by a code in their settings; the one it
/// is compared with is a setting too.
bool IsAdministrationCode(const QString& code);
bool IsAdministrator();
