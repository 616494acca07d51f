#include "designer/dialogs/DiagramPropertyDlg.h"
#include "designer/dialogs/ReportGridProperties.h"
#include "designer/dialogs/ReportPictureProperties.h"
#include "designer/dialogs/ShapeProperties.h"
#include "designer/dialogs/TextProperties.h"

CDiagramPropertyDlg::CDiagramPropertyDlg(int templateId, const CDiagramEntity* entity, QWidget* parent)
    : CResizingDialog(templateId, parent), entity(entity)
{
    ok.SetText("OK");
    cancel.SetText("Cancel");
}

void CDiagramPropertyDlg::accept()
{
    if (!ReadControls()) return;
    Q_EMIT Applying();
    Apply();
    done(Accepted);
}

template <class Entity, class Dialog>
static std::unique_ptr<CDiagramPropertyDlg> MakeFor(CDiagramEntity& entity, QWidget* parent)
{
    auto* own = dynamic_cast<Entity*>(&entity);
    return own ? std::make_unique<Dialog>(*own, parent) : nullptr;
}

std::unique_ptr<CDiagramPropertyDlg> MakePropertyDialog(CDiagramEntity& entity, QWidget* parent)
{
    for (const auto make : {MakeFor<CReportEntityBox, CReportBoxProperties>,
             MakeFor<CReportEntityEllipse, CReportEllipseProperties>,
             MakeFor<CReportEntityLine, CReportLineProperties>,
             MakeFor<CReportEntityField, CReportFieldProperties>,
             MakeFor<CReportEntityLabel, CReportLabelProperties>,
             MakeFor<CReportEntityGrid, CReportGridProperties>,
             MakeFor<CReportEntityPicture, CReportPictureProperties>})
        if (auto dialog = make(entity, parent)) return dialog;
    return nullptr;
}
