#include "editions/windows/config/GridCtrlLogoParam.h"
#include "core/Folders.h"
#include "designer/dialogs/ReportPictureProperties.h"
#include "editions/config/LogoForms.h"
#include "grid/GridCells.h"
#include "ui/Files.h"

using enum CEditionSettings::LogoColumn;

CGridCtrlLogoParam::CGridCtrlLogoParam()
{
    logos.AddColumn({CSqlString(), "Name", "%s", "Fichier Image", 16});
    logos.AddColumn({CSqlLong(), "X", "%-d", "Pos. Horizontale", 9});
    logos.AddColumn({CSqlLong(), "Y", "%-d", "Pos. Verticale", 8});
    logos.AddColumn({CSqlLong(), "Width", "%-d", "Largeur", 6});
    logos.AddColumn({CSqlLong(), "Height", "%-d", "Hauteur", 6});
    logos.AddColumn({CSqlString(), "Anchor", "%s", "Encrage", 10});
    logos.AddColumn({CSqlString(), "Context", "%s", "Style", 6});
    editable = true;
    headerSort = selectionEnabled = false;
    SetFixedColumnCount(1);
    SetTable(&logos);

    SetColumnCell("Name", std::make_unique<CGridCellEditButton>());
    for (const int column : {X, Y, Width, Height}) {
        auto length = std::make_unique<CGridCellNumericSpin>();
        length->maximum = 9999;
        length->minimum = column <= Y ? -9999 : 0; // a centred logo may lie before the middle
        SetColumnCell(logos.GetColumnName(column), std::move(length));
    }
    auto anchors = std::make_unique<CGridCellCombo>();
    anchors->SetOptions(AnchorLabels());
    anchors->listOnly = true;
    SetColumnCell("Anchor", std::move(anchors));
}

void CGridCtrlLogoParam::SetLines(const CEditionSettings::LogoLines& lines)
{
    StopInPlaceEdit();
    logos.RemoveAllRows();
    logos.SetNbRows(int(lines.size()));
    for (int row = 0; row < lines.size(); ++row)
        for (int column = Ref; column <= Context; ++column)
            if (!lines[row][column].isEmpty()) logos.SetCellString(row, column, lines[row][column]);
    Refresh();
}

CEditionSettings::LogoLines CGridCtrlLogoParam::GetLines()
{
    StopInPlaceEdit();
    CEditionSettings::LogoLines lines(logos.GetNbRows());
    for (int row = 0; row < lines.size(); ++row)
        for (int column = Ref; column <= Context; ++column) lines[row] << logos.GetCell(row, column);
    return lines;
}

void CGridCtrlLogoParam::ChooseFile(int row)
{
    StopInPlaceEdit();
    const QString present = FindFile(logos.GetCell(TableRow(row), Ref));
    const QString path = AskFile(this,
        "Chargement Logo",
        present.isEmpty() ? QDir::homePath() : present,
        "Fichiers BMP,JPG, GIF (*.bmp, *.jpg, *.gif)|*.bmp; *.jpg; *.gif; *.png|Tous les fichiers (*.*)|*.*||");
    QMouseEvent release(QEvent::MouseButtonRelease, QPointF(-1, -1), QPointF(), Qt::LeftButton, {}, {});
    mouseReleaseEvent(&release); // the real one went to the dialog, and the button would stay down
    if (!path.isEmpty() && LogoForms::CanStore(path)) SetItemText(row, FindColumn("Name"), KeepPicture(path));
    Refresh();
}

CGridCell* CGridCtrlLogoParam::GetCell(int row, int column)
{
    CGridCell* cell = CGridCtrlTable::GetCell(row, column);
    if (cell && row >= rows.fixed && TableColumn(column) == Anchor)
        cell->text = AnchorLabels().value(cell->text.toInt() - 1, AnchorLabels().first());
    return cell;
}

bool CGridCtrlLogoParam::SetItemText(int row, int column, const QString& text)
{
    if (!LogoForms::CanStore(text)) return false;
    const auto code = [&text] { return QString::number(std::max<qsizetype>(AnchorLabels().indexOf(text), 0) + 1); };
    const int item = TableColumn(column);
    return CGridCtrlTable::SetItemText(row, column, item == Anchor ? code() : item == Ref ? StoredName(text) : text);
}
