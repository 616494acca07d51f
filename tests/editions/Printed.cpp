#include "Printed.h"
#include "core/Folders.h"
#include "report/entities/ReportEntityLabel.h"
#include "report/entities/ReportEntityPicture.h"
#include "report/entities/ReportShapes.h"
#include "report/output/DocumentFiles.h"
#include "Starter.h"

KnownColumns::KnownColumns()
{
    const QString runs = "Tps_chrono1|M1|R|6,PenaM1|Pén.|R|4,Tps_chrono2|M2|R|6,PenaM2|Pén.|R|4,Tps|Total|R|7,",
                  boat = "Dossard|Dos|R|4,Bateau|Bateau||28,Club|Club||24,";
    const std::pair<QString, QString> layouts[] = {
        {"SLALOM_RESULTAT_COURSE", "Cltc|Clt|R|3," + boat + runs + "@ECART_RUPTURE_TOTAL|Écart|R|6"},
        {"SLALOM_RESULTAT_SCRATCH",
            "Clt|Clt|R|3," + boat + "Code_categorie|Cat.||5,Cltc|Rang|R|4," + runs + "@ECART_TOTAL|Écart|R|6"}};
    for (const char* name : {"EDITION_SLA.INI", "EDITION_SLA2.INI"}) {
        QFile shipped(ProgramFolder() + name);
        EXPECT_TRUE(shipped.open(QFile::ReadOnly));
        QString file = QString::fromUtf8(shipped.readAll());
        for (const auto& [code, columns] : layouts) {
            QString section;
            for (int number = 0; const QString& column : columns.split(','))
                section += QString("Column%1=%2\n").arg(++number).arg(column);
            file.replace(QRegularExpression("(\\[" + code + "\\][^\\[]*?)Column1=[^\\[]*"), "\\1" + section + '\n');
        }
        Write(name, file.toUtf8());
    }
}

static bool IsInBody(const CDiagramEntity& object) { return object.section != "Header" && object.section != "Trailer"; }

static QStringList Lines(const ReportDocument& document, int only, bool bodyOnly)
{
    QStringList lines;
    for (int page = only ? only : 1; page <= (only ? only : document.GetPageCount()); ++page) {
        std::map<int, std::map<int, QString>> cells;
        for (const CDiagramEntity* object : document.FindPage(page)->GetData())
            if (!object->GetText().isEmpty() && (!bodyOnly || IsInBody(*object)))
                cells[object->GetRect().top][object->GetRect().left] = object->GetText();
        for (const auto& [top, ofLine] : cells) {
            QStringList texts;
            for (const auto& [left, text] : ofLine) texts << text;
            lines << texts.join('|');
        }
    }
    return lines;
}

QStringList LinesOf(const ReportDocument& document, int page) { return Lines(document, page, false); }
QStringList BodyOf(const ReportDocument& document, int page) { return Lines(document, page, true); }

static void ExpectGoodPage(const ReportDocument& document, const CDiagramEntityContainer& page)
{
    const PageMargins& margins = page.margins;
    const QRect within = PageRect{document.ToPixels(margins.left),
        document.ToPixels(margins.top),
        document.ToPixels(document.GetPageWidth() - margins.right),
        document.ToPixels(document.GetPageHeight() - margins.bottom)}
                             .Shrunk(-1, -1)
                             .ToQRect();
    std::vector<const CDiagramEntity*> placed;
    int lastHeading = -1, lastText = -1;
    for (const CDiagramEntity* object : page.GetData()) {
        const auto* label = dynamic_cast<const CReportEntityLabel*>(object);
        const QRect place = object->GetRect().ToQRect();
        if (const auto* box = dynamic_cast<const CReportEntityBox*>(object); box && box->fill.on)
            lastHeading = place.bottom();
        if (label ? label->GetText().isEmpty() : !dynamic_cast<const CReportEntityPicture*>(object)) continue;

        const std::string text = object->GetText().toStdString();
        EXPECT_TRUE(within.contains(place)) << text << " leaves the margins";
        EXPECT_TRUE(!label || label->IsWhole()) << text << " is cut";
        EXPECT_TRUE(!label || label->font.size >= 5) << text << " is too small";
        for (const CDiagramEntity* other : placed)
            if (place.intersects(other->GetRect().ToQRect()))
                ADD_FAILURE() << text << " overlaps " << other->GetText().toStdString();
        placed.push_back(object);
        if (label && IsInBody(*object)) lastText = std::max(lastText, place.top());
    }
    EXPECT_GT(lastText, lastHeading) << "it is empty, or ends with a heading";
}

void ExpectGoodPages(const ReportDocument& document, const QString& name)
{
    for (int page = 1; page <= document.GetPageCount(); ++page) {
        SCOPED_TRACE(name.toStdString() + ", page " + std::to_string(page));
        ExpectGoodPage(document, *document.FindPage(page));
    }
    const QString path = PicturePath(name + ".pdf");
    EXPECT_TRUE(path.isEmpty() || name.isEmpty() || WritePdf(document, path));
}
