#include "report/output/XhtmlWriter.h"
#include "report/drawing/PageCanvas.h"
#include "report/drawing/TextLayout.h"
#include "report/drawing/Typeface.h"
#include "report/entities/ReportEntityGrid.h"
#include "report/ReportDocument.h"
#include <QRegularExpression>

namespace {

// XML has no way to write the other control characters.
QString Escaped(QString text)
{
    text.removeIf([](QChar c) { return (c < ' ' && c != '\n' && c != '\t') || c.unicode() >= 0xFFFE; });
    return text.toHtmlEscaped();
}

QString Millimetres(double length) { return QString::number(length, 'f', 1) + "mm"; }
QString Length(double pixels) { return Millimetres(pixels * 25.4 / dpi); }
QString Color(ColorRef color) { return ToQColor(color).name(); }

QString Place(const PageRect& area)
{
    return "position:absolute;left:" + Length(area.left) + ";top:" + Length(area.top) +
           ";width:" + Length(area.Width()) + ";height:" + Length(area.Height()) + ';';
}

// Other computers have the families that ours stand for.
QString Families(const Typeface& face)
{
    static const QHash<QString, QString> usual{{"Liberation Sans Narrow", "'Arial Narrow',sans-serif"},
        {"Liberation Serif", "'Times New Roman',serif"},
        {"Liberation Mono", "'Courier New',monospace"}};
    static const QRegularExpression unsafe("[^\\w -]", QRegularExpression::UseUnicodePropertiesOption);
    return '\'' + QString(face.family).remove(unsafe) + "'," + usual.value(face.family, "Arial,sans-serif");
}

QString Font(const TextLook& look)
{
    QString style = QString("font:%1%2%3px/%4px %5;color:%6;")
                        .arg(look.face->italic ? "italic " : "", look.face->bold ? "bold " : "")
                        .arg(look.pixels)
                        .arg(look.LineHeight())
                        .arg(Families(*look.face), Color(look.color));
    if (look.underline || look.strikeOut)
        style += QString("text-decoration:%1 %2;")
                     .arg(look.underline ? "underline" : "", look.strikeOut ? "line-through" : "");
    return style;
}

// Left to itself, a browser prints on its own paper, runs each page over into a second one, and leaves out the grounds
// of white texts. The padding moves no label: it keeps a table off the edges of the paper.
QString PrintStyle(QSizeF paper)
{
    return "<style type=\"text/css\" media=\"print\">\n@page{size:" + Millimetres(paper.width()) + ' ' +
           Millimetres(paper.height()) +
           ";margin:0}\n"
           "body{margin:0;print-color-adjust:exact}\n"
           "body>p{display:none}\n"
           "body>div{min-height:0!important;padding:6mm;box-sizing:border-box;box-decoration-break:clone}\n"
           "body>p+div{break-before:page}\n</style>\n";
}

// A telephone has no font as narrow as ours: there a text would run into the next cell, or lose the end of a time.
constexpr char fitTexts[] = "<script type=\"text/javascript\">\n"
                            "const texts = [...document.querySelectorAll('div>p')];\n"
                            "const fits = texts.map(text => text.clientWidth / text.scrollWidth);\n"
                            "texts.forEach((text, i) => text.style.fontSize = "
                            "parseFloat(text.style.fontSize) * fits[i] + 'px');\n</script>\n";

// The last cell of a short row, such as a heading, takes the columns that are left.
QString Table(const TextRows& rows)
{
    qsizetype columns = 0;
    for (const QStringList& row : rows) columns = std::max(columns, row.size());
    QString html =
        "<table border=\"1\" cellpadding=\"2\" style=\"border-collapse:collapse;font:9pt Arial,sans-serif;\">\n";
    for (const QStringList& row : rows) {
        html += "<tr>";
        for (qsizetype i = 0; i < row.size(); ++i) {
            const qsizetype span = i + 1 < row.size() ? 1 : columns - i;
            html += (span > 1 ? QString("<td colspan=\"%1\">").arg(span) : "<td>") + Escaped(row[i]) + "</td>";
        }
        html += "</tr>\n";
    }
    return html + "</table>\n";
}

class XhtmlCanvas : public PageCanvas {
public:
    QString html;

private:
    void Fill(const PageRect& area, const Backdrop& ground) override
    {
        const QString paint = ground.mode == 'S' ? Color(ground.color)
                                                 : QString("linear-gradient(to %1,%2,%3)")
                                                       .arg(ground.mode == 'R' ? "bottom" : "right",
                                                           Color(ground.gradientStart),
                                                           Color(ground.gradientEnd));
        html += "<div style=\"" + Place(area) + "background:" + paint + ";\"></div>\n";
    }

    void Text(const PlacedText& text) override
    {
        QStringList lines;
        for (const PlacedText::Line& line : text.lines) lines << Escaped(line.text);
        const PageRect space = text.rotation
                                   ? text.Block()
                                   : PageRect{text.room.left, text.Block().top, text.room.right, text.room.bottom};
        QString style = Place(space) + "margin:0;white-space:pre;" + (text.overflows ? "overflow:hidden;" : "") +
                        Font(text.look) + "text-align:";
        style += text.alignment & TextAlign::Center  ? "center;"
                 : text.alignment & TextAlign::Right ? "right;"
                                                     : "left;";
        if (text.rotation) {
            const QPointF pivot = QRectF(text.room.ToQRect()).center() - QPointF(space.left, space.top);
            style += "transform-origin:" + Length(pivot.x()) + ' ' + Length(pivot.y()) + ";transform:rotate(" +
                     QString::number(text.rotation / -10.0, 'f', 1) + "deg);";
        }
        html += "<p style=\"" + style + "\">" + lines.join('\n') + "</p>\n";
    }

    // The browser gives the rows their height, so the page grows with them.
    void Grid(const PageRect&, const BoundGrid& grid) override { html += Table(grid.CellTexts()); }

    void Figure(const QPainterPath&, const Stroke&, const ShapeFill&) override {}
    void Image(const PageRect&, const PictureFile&) override {}
};

}

QByteArray MakeXhtml(const ReportDocument& document, const QString& title)
{
    XhtmlCanvas canvas;
    QString& html = canvas.html;
    html = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n"
           "<!DOCTYPE html PUBLIC \"-//W3C//DTD XHTML 1.0 Strict//EN\" "
           "\"http://www.w3.org/TR/xhtml1/DTD/xhtml1-strict.dtd\">\n"
           "<HTML xmlns=\"http://www.w3.org/1999/xhtml\">\n<HEAD>\n";
    html += "<TITLE>" + Escaped(title) + "</TITLE>\n";
    html += "<meta http-equiv=\"content-type\" content=\"text/html;charset=UTF-8\" />\n";
    const QSizeF paper = document.GetPageMillimetres();
    html += PrintStyle(paper) + "</HEAD>\n<BODY>\n";
    for (int number = 1; number <= document.GetPageCount(); ++number) {
        if (number > 1)
            html += "<p style=\"page-break-after: always;  height: 1px; margin-top: 5px; margin-bottom: 5px\" />";
        html += "<div style=\"width: " + Millimetres(paper.width()) + "; min-height: " + Millimetres(paper.height()) +
                "; margin: 0px; position: relative;\">\n";
        WalkPage(*document.FindPage(number), canvas);
        html += "</div>\n";
    }
    html += QString(fitTexts) + "</BODY>\n</HTML>\n";
    return html.toUtf8().replace("\n", "\r\n");
}

QByteArray MakeXhtmlTable(const TextRows& rows, const QString& title)
{
    const QString html = "<!DOCTYPE html>\n<html xmlns=\"http://www.w3.org/1999/xhtml\" lang=\"fr\">\n<head>\n"
                         "<meta http-equiv=\"content-type\" content=\"text/html;charset=UTF-8\" />\n<title>" +
                         Escaped(title) + "</title>\n</head>\n<body>\n" + Table(rows) + "</body>\n</html>\n";
    return html.toUtf8();
}
