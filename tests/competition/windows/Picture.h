#pragma once
#include "User.h"

/// Keeps two pictures of a window in the folder that $PICTURES names.
inline void Picture(QWidget& window, const QString& name)
{
    const QString folder = qEnvironmentVariable("PICTURES");
    if (folder.isEmpty()) return;
    window.grab().save(folder + "/" + name + ".png");
    const QSize grown = window.size();
    window.resize(window.minimumSizeHint());
    window.grab().save(folder + "/" + name + "-natural.png");
    window.resize(grown);
}
