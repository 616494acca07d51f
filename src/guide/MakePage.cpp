// Makes a page of a guide that is written in Markdown: MakePage guide.md page.css guide.htm
// Its headings get the names by which links call them. One that leads nowhere is an error.
#include <iostream>
#include <md4c-html.h>
#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QSet>
#include <QUrl>

static QString Read(const QString& path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()) : QString();
}

static QString ToHtml(const QString& markdown)
{
    const QByteArray text = markdown.toUtf8();
    QByteArray html;
    const auto add = [](const MD_CHAR* part, MD_SIZE size, void* all) {
        static_cast<QByteArray*>(all)->append(part, qsizetype(size));
    };
    md_html(text.constData(), MD_SIZE(text.size()), add, &html, MD_DIALECT_GITHUB, 0);
    return QString::fromUtf8(html);
}

// "L'heure de départ" is called "lheure-de-départ".
static QString NameOf(QString heading)
{
    static const QRegularExpression tags("<[^>]*>|&[a-z]+;"),
        punctuation("[^\\w\\- ]", QRegularExpression::UseUnicodePropertiesOption);
    return heading.remove(tags).remove(punctuation).toLower().replace(' ', '-');
}

static QSet<QString> NameHeadings(QString& html)
{
    static const QRegularExpression heading("<h(\\d)>(.*?)</h");
    QSet<QString> names;
    for (auto found = heading.match(html); found.hasMatch(); found = heading.match(html, found.capturedEnd())) {
        const QString name = NameOf(found.captured(2));
        html.insert(found.capturedEnd(1), " id=\"" + name + '"');
        names << name;
    }
    return names;
}

static QSet<QString> NamesIn(const QString& path)
{
    QString html = ToHtml(Read(path));
    return NameHeadings(html);
}

static QStringList FindLostLinks(const QString& html, const QString& guide)
{
    static const QRegularExpression link("(?:href|src)=\"([^\"]*)\"");
    QStringList lost;
    for (const auto& found : link.globalMatch(html)) {
        const QString target = QUrl::fromPercentEncoding(found.captured(1).toUtf8());
        if (target.contains("://")) continue;
        const QString file = target.section('#', 0, 0), name = target.section('#', 1);
        const QString path = file.isEmpty() ? guide : QFileInfo(guide).dir().filePath(file);
        if (!QFile::exists(path) || (!name.isEmpty() && !NamesIn(path).contains(name))) lost << target;
    }
    return lost;
}

int main(int, char** arguments)
{
    const QString guide = arguments[1];
    QString html = ToHtml(Read(guide));
    NameHeadings(html);
    for (const QString& lost : FindLostLinks(html, guide)) {
        std::cerr << arguments[1] << ": nothing is called " << lost.toStdString() << '\n';
        return 1;
    }
    static const QRegularExpression toOtherGuide("(href=\"[^\":]*)\\.md"), title("<h1[^>]*>(.*?)</h1>"),
        toSource("<a href=\"\\.\\./[^>]*>(.*?)</a>"); // which is not installed
    html.replace(toSource, "\\1").replace(toOtherGuide, "\\1.htm").replace("« ", "«\u00a0").replace(" »", "\u00a0»");
    const QString page = "<!DOCTYPE html>\n<html>\n<head>\n<meta charset=\"utf-8\">\n<title>" +
                         title.match(html).captured(1) + "</title>\n<style>\n" + Read(arguments[2]) +
                         "</style>\n</head>\n<body>\n" + html + "</body>\n</html>\n";
    QFile file(arguments[3]);
    return file.open(QIODevice::WriteOnly) && file.write(page.toUtf8()) > 0 && file.flush() ? 0 : 1;
}
