#pragma once
#include <QFont>
#include <QIcon>

/// The terminal's colours, pictures and fonts. It needs no file for any of them.

inline const QString productName = "Kestrin", productTitle = "Kestrin 2.4";

void ApplyAppearance(); // once, before the first window

QIcon AppIcon();
QIcon SendIcon();

void AddPrivateFont(const QString& programFolder); // its unifont.ttf, unless that family is installed
bool HasUnifont();
QFont LogFont(int fontType);
