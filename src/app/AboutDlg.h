#pragma once
#include "data/Base.h"
#include "image/RasterImage.h"
#include "ui/Banner.h"
#include "ui/Window.h"

/// Versions of the program, of its database and of the drivers of timing devices; who owns it, and the terms of its use.
class CAboutDlg : public CResizingDialog {
public:
    CAboutDlg(CBase& base, QWidget* parent);

private:
    void Animate();
    QLabel picture, versions, notices;
    CHyperLink site;
    QListWidget drivers;
    CRasterImage animation;
};
