#include "core/Notify.h"

static Notifier notifier;

void SetNotifier(Notifier show) { notifier = std::move(show); }

void Notify(const QString& text, const QString& caption, Icon icon)
{
    if (notifier) notifier(text, caption, icon);
    else fprintf(stderr, "%s: %s\n", qPrintable(caption), qPrintable(text.trimmed()));
}
