#pragma once
#include <memory>
#include <QFont>
#include <QFontMetricsF>
#include <vector>

/// Measures texts as fast as long lists need it: it adds up the widths of their letters, which it knows by heart.
/// Kerning is left out, so that a text may need a little less.
class TextRuler {
public:
    QSize Size(const QFont& font, const QString& text); // of one line

private:
    struct Letters {
        explicit Letters(const QFont& font);
        QFont font;
        QFontMetricsF metrics;
        int height;
        std::vector<float> widths;
    };
    std::vector<std::unique_ptr<Letters>> fonts; // the last used first
};
