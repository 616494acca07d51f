#pragma once
#include "designer/dialogs/DiagramPropertyDlg.h"
#include "report/entities/ReportEntityPicture.h"
#include "ui/Pictures.h"
struct PictureFile;

/// Shows a picture file, or a crossed rectangle when there is none to be read.
class CPicturePreview : public QWidget {
public:
    void SetFile(const QString& name); // a path or a stored name
    QSize sizeHint() const override { return {280, 160}; }

protected:
    void paintEvent(QPaintEvent*) override;

private:
    std::shared_ptr<const PictureFile> picture;
};

/// The file of a picture, the anchor from which its place is counted, and whether its height follows the image.
class CReportPictureProperties : public CDiagramPropertyDlg {
public:
    CReportPictureProperties(CReportEntityPicture& picture, QWidget* parent);
    void SetValues() override;

private:
    void Browse();
    void Apply() override;

    CReportEntityPicture& picture;
    QLineEdit file;
    QToolButton browse;
    QComboBox anchor;
    QCheckBox adjustsHeight{"Ajustement automatique de la hauteur"};
    CPicturePreview preview;
};

QStringList AnchorLabels();             // of the anchors 1 to 9
QString AskPictureFile(QWidget* owner); // empty when that is cancelled
