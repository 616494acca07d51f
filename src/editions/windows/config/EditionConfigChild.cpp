#include "editions/windows/config/EditionConfigChild.h"
#include "grid/GridCtrlTable.h"

CEditionConfigChild::CEditionConfigChild(int templateId) : CResizingView(templateId)
{
    setContentsMargins(10, 10, 10, 10);
}

bool CEditionConfigChild::OnKey(const QKeyEvent& key)
{
    auto* dialog = dynamic_cast<CResizingDialog*>(window());
    return dialog && dialog->OnKey(key);
}

void CEditionConfigChild::keyPressEvent(QKeyEvent* event)
{
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    event->setAccepted(isEnter && !qobject_cast<QPushButton*>(focusWidget()));
}

void CEditionConfigChild::ShowNote()
{
    QPalette colours = note.palette();
    colours.setColor(QPalette::Window, Colours::paleAccent);
    note.setPalette(colours);
    note.setBackgroundRole(QPalette::Window);
    note.setAutoFillBackground(true);
    note.setMargin(6);
    note.setText("Les réglages de cette page ne sont pas enregistrés et ne changent pas l'édition.");
}

void CEditionConfigChild::ShowRowMenu(CGridCtrlTable& grid, int row, const QString& newOne, const QString& one)
{
    grid.StopInPlaceEdit();
    CSqlTable* table = grid.GetTable();
    if (!table) return;
    const int at = grid.TableRow(row);
    const QString number = at < 0 ? QString() : " n°" + QString::number(at + 1);
    QMenu menu(&grid);
    menu.addAction(
        at < 0 ? "Ajout " + newOne + " en dernière position" : "Insertion " + newOne + " en position" + number,
        [=] { table->InsertRowAt(at < 0 ? table->GetNbRows() : at, CSqlRecord()); });
    menu.addAction("Suppression " + one + number, [=] { table->RemoveRowAt(at); })->setEnabled(at >= 0);
    menu.exec(QCursor::pos());
    grid.Refresh();
}
