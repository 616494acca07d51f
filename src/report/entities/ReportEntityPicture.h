#pragma once
#include "report/entities/DiagramEntity.h"
#include "report/entities/ReportEntitySettings.h"

struct PictureFile;

/// A picture from a file, which is read when it is first drawn. One that cannot be read leaves its place empty.
class CReportEntityPicture : public CDiagramEntity {
public:
    CReportEntityPicture() : CDiagramEntity({0, 0}) {}
    QString GetTypeName() const override { return QStringLiteral("picture"); }

    const QString& GetFileName() const { return fileName; }
    void SetFileName(const QString& name); // a path or a stored name; the file is looked at anew
    const PictureFile* Image() const;      // null when it cannot be read
    void AdjustHeightToImage(bool reload);
    void AdjustWidthToImage();

    PageRect GetImageRect() const; // where the adjust mode puts it; the entity's own rectangle stays
    void Draw(PageCanvas& canvas) const override;

    Stroke border = EntitySettings().border; // kept, but not drawn
    int anchor = 1;                          // 1 to 8 from the top left corner with the clock, 9 the centre
    int adjustMode = ADJUST_PICTURE_ALL;

private:
    std::unique_ptr<CDiagramEntity> Copy() const override { return std::make_unique<CReportEntityPicture>(*this); }
    QString OwnFields() const override;
    void ReadOwnFields(TokenReader& fields) override;

    QString fileName;
    mutable std::shared_ptr<const PictureFile> image;
};

/// The distances that are stored for a place on a page: from the edges, or from the middle, that the anchor names.
QPoint OffsetFromAnchor(int anchor, const PageRect& place, QSize page);
