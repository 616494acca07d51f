#pragma once
#include "designer/editor/Rulers.h"
#include "report/entities/DiagramEntity.h"
#include "ui/Window.h"

/// What the property dialogs share. Each is modeless, shows one entity, and writes to it on OK only; what the user chose
/// is then also what the next new entity starts from.
class CDiagramPropertyDlg : public CResizingDialog {
    Q_OBJECT
public:
    MeasureUnit measure = MeasureUnit::Centimetres; // in which it opens
    virtual void SetValues() = 0;                   // from the entity
    virtual void ShowPlace() {}                     // once that was moved; what is being typed stays
    void accept() override;
    const CDiagramEntity* GetEntity() const { return entity; }

Q_SIGNALS:
    void Applying(); // the entity is about to change
    void MeasureChosen(MeasureUnit unit);

protected:
    CDiagramPropertyDlg(int templateId, const CDiagramEntity* entity, QWidget* parent);
    void FillControls() override { SetValues(); }
    virtual void Apply() {}
    const CDiagramEntity* entity;
};

/// The dialog for that kind of entity; null when it has none.
std::unique_ptr<CDiagramPropertyDlg> MakePropertyDialog(CDiagramEntity& entity, QWidget* parent);
