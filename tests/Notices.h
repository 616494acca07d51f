#pragma once
#include "core/Notify.h"
#include <gtest/gtest.h>
#include <QString>
#include <QStringList>

/// What the program told the user since the last call. A test that leaves a notice unread fails.
QStringList TakeNotices();
