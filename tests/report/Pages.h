#pragma once
#include "report/entities/ReportEntityLabel.h"
#include "report/Rdi.h"
#include "Tool.h"
#include "User.h"
#include <gtest/gtest.h>

using enum PositionCode;

inline void PrintTo(const PageRect& rect, std::ostream* out)
{
    *out << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom;
}

/// A document, and a folder for what goes into it or comes out.
class ReportTest : public testing::Test {
protected:
    template <class Entity = CReportEntityLabel> Entity& Last() const
    {
        return dynamic_cast<Entity&>(*document.GetObjectAt(document.GetObjectCount() - 1));
    }
    template <class Entity> Entity& Put(const PageRect& place)
    {
        document.AddObject(std::make_unique<Entity>());
        Last<Entity>().SetRectFromCorners(place);
        return Last<Entity>();
    }

    /// Red on the left, blue on the right, and green above both. A PNG has a hole in its middle.
    QString MakePicture(const QString& name, QSize size = {400, 200}) const
    {
        QImage image(size, QImage::Format_ARGB32);
        image.fill(Qt::red);
        QPainter painter(&image);
        painter.fillRect(image.rect().translated(size.width() / 2, 0), Qt::blue);
        painter.fillRect(QRect(0, 0, size.width(), size.height() / 4), Qt::green);
        painter.setCompositionMode(QPainter::CompositionMode_Clear);
        if (name.endsWith(".png"))
            painter.fillRect(QRect(QPoint(size.width(), size.height()) / 3, size / 3), Qt::black);
        EXPECT_TRUE(image.save(Path(name)));
        return Path(name);
    }

    QString Path(const QString& name) const { return folder.filePath(name); }

    QTemporaryDir folder;
    ReportDocument document;
    const RdiDoc doc = &document;
};

inline QString TextOfPdf(const QString& file)
{
    return QString(ToolOutput("pdftotext -layout FILE -", file)).simplified();
}
