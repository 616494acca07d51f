#pragma once
#include <QtWidgets>

/// What the colours of a grid mean, in one line if the screen has room for it:
/// Legend legend{{orange, "Problème Niveau Pagaie"}, {{}, "* = Invité"}};
class Legend : public QWidget {
public:
    struct Entry {
        QColor colour; // invalid: the text stands alone
        QString text;
    };
    Legend(std::initializer_list<Entry> entries);
};
