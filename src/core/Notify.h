#pragma once
#include <functional>
#include <QString>

/// How code without windows tells the user what happened. The program shows it, tests collect it;
/// until somebody listens it goes to the standard error.
enum class Icon { Information, Warning, Error };

using Notifier = std::function<void(const QString& text, const QString& caption, Icon icon)>;

void Notify(const QString& text, const QString& caption = "ONDALIS", Icon icon = Icon::Information);
void SetNotifier(Notifier show);
