#include "grid/GridCells.h"
#include "core/Number.h"
#include "grid/GridCtrl.h"
#include "ui/MaskEdit.h"
#include "ui/Theme.h"

static QWidget* DigitsOnly(QWidget* editor, bool withSign = false)
{
    static_cast<QLineEdit*>(editor)->setValidator(new WholeNumber(editor, withSign));
    if (!withSign) editor->setInputMethodHints(Qt::ImhDigitsOnly);
    return editor;
}

QWidget* CGridCellNumeric::CreateEditor(const CellPlace& place) { return DigitsOnly(CGridCell::CreateEditor(place)); }

// ---- Check box

static int BoxSize(const CellPlace& place) { return place.grid.style()->pixelMetric(QStyle::PM_IndicatorWidth); }

QRect CGridCellCheck::GetBox(const CellPlace& place) const
{
    const QRect room = CGridCell::GetTextRect(place);
    const int size = BoxSize(place), margin = place.style.margin;
    if (2 * margin + size >= room.width()) return {};
    QRect box(0, 0, size, size);
    const bool centred = state & GCS_CENTERIMAGE && *place.style.format & DT_CENTER;
    if (centred) box.moveCenter(room.center());
    else if (boxAtLeft || state & GCS_CENTERIMAGE) box.moveLeft(room.left() + margin);
    else box.moveRight(room.right() - margin);
    if (*place.style.format & DT_VCENTER) box.moveTop(room.center().y() - size / 2);
    else box.moveTop(room.top());
    return box;
}

QRect CGridCellCheck::GetTextRect(const CellPlace& place) const
{
    const QRect room = CGridCell::GetTextRect(place), box = GetBox(place);
    if (box.isEmpty() || state & GCS_CENTERIMAGE) return room;
    const int taken = box.width() + 2 * place.style.margin;
    return room.adjusted(boxAtLeft ? taken : 0, 0, boxAtLeft ? 0 : -taken, 0);
}

QSize CGridCellCheck::GetCellExtent(const CellPlace& place) const
{
    return CGridCell::GetCellExtent(place) + QSize(BoxSize(place) + 2 * place.style.margin, 0);
}

void CGridCellCheck::Draw(QPainter& painter, const CellPlace& place)
{
    CGridCell::Draw(painter, place);
    const QRect box = GetBox(place);
    if (!box.isEmpty())
        theThemeHelper.DrawCheckBox(painter, box, checked ? CThemeHelper::Checked : CThemeHelper::Normal);
}

void CGridCellCheck::OnClick(const CellPlace& place, QPoint point)
{
    if (GetBox(place).contains(point + place.area.topLeft())) OnSpaceKey(place);
}

void CGridCellCheck::OnSpaceKey(const CellPlace& place)
{
    checked = !checked;
    place.grid.Refresh();
    place.grid.Send(GCN_CHECKCHANGED, {place.row, place.column}, text, this);
}

// ---- Cells with a strip

QRect GridCellWithStrip::GetStrip(const CellPlace& place) const
{
    const int width = place.grid.style()->pixelMetric(QStyle::PM_ScrollBarExtent);
    if (place.printing || place.area.width() <= width || !HasStrip(place)) return {};
    return place.area.adjusted(place.area.width() - width, 0, 0, 0);
}

bool GridCellWithStrip::IsInStrip(const CellPlace& place, QPoint point) const
{
    return GetStrip(place).contains(point + place.area.topLeft());
}

QRect GridCellWithStrip::GetTextRect(const CellPlace& place) const
{
    return CGridCell::GetTextRect(place).adjusted(0, 0, -GetStrip(place).width(), 0);
}

QRect GridCellWithStrip::GetEditorRect(const CellPlace& place) const
{
    return place.area.adjusted(0, 0, -GetStrip(place).width(), 0);
}

QSize GridCellWithStrip::GetCellExtent(const CellPlace& place) const
{
    return CGridCell::GetCellExtent(place) + QSize(place.grid.style()->pixelMetric(QStyle::PM_ScrollBarExtent), 0);
}

void GridCellWithStrip::Draw(QPainter& painter, const CellPlace& place)
{
    const QRect strip = GetStrip(place);
    CGridCell::Draw(painter, place);
    if (!strip.isEmpty()) DrawStrip(painter, strip, place);
}

// ---- Choice

int CGridCellCombo::AddOption(const QString& option)
{
    if (!options.contains(option)) options << option;
    return int(options.indexOf(option));
}

bool CGridCellCombo::HasStrip(const CellPlace& place) const { return place.grid.IsEditable(*this); }

void CGridCellCombo::DrawStrip(QPainter& painter, const QRect& strip, const CellPlace&) const
{
    theThemeHelper.DrawComboButton(painter, strip);
}

QWidget* CGridCellCombo::CreateEditor(const CellPlace&)
{
    auto* combo = new QComboBox;
    combo->setEditable(!listOnly);
    combo->setInsertPolicy(QComboBox::NoInsert);
    combo->setMaxVisibleItems(8);
    combo->addItems(options);
    if (listOnly && !options.contains(text)) combo->insertItem(0, text); // what is there must not get lost
    combo->setCurrentIndex(combo->findText(text));
    if (listOnly) return combo;
    combo->setCompleter(nullptr); // a typed text may be the start of another
    combo->setEditText(text);
    return combo;
}

void CGridCellCombo::OnClick(const CellPlace& place, QPoint point)
{
    if (!IsInStrip(place, point)) return;
    CGridCtrl& grid = place.grid;
    grid.StartCellEdit({place.row, place.column});
    if (auto* combo = qobject_cast<QComboBox*>(grid.GetEditor())) combo->showPopup();
}

// ---- Button

void CGridCellEditButton::OnClickDown(const CellPlace& place, QPoint point)
{
    if (!IsInStrip(place, point)) return;
    place.grid.Refresh();
    place.grid.Send(GCN_BUTTONCLICK, {place.row, place.column}, text, this);
}

void CGridCellEditButton::DrawStrip(QPainter& painter, const QRect& strip, const CellPlace& place) const
{
    const bool pushed = IsInStrip(place, place.grid.GetPressedPoint({place.row, place.column}));
    theThemeHelper.DrawPushButton(painter, strip, pushed ? CThemeHelper::Pushed : CThemeHelper::Normal);
    painter.setPen(place.grid.palette().color(QPalette::ButtonText));
    painter.drawText(strip, Qt::AlignCenter, "...");
}

// ---- Arrows that count

static bool IsUpper(const QRect& strip, int y) { return y <= strip.center().y(); }

QWidget* CGridCellNumericSpin::CreateEditor(const CellPlace& place)
{
    return DigitsOnly(CGridCell::CreateEditor(place), minimum < 0);
}

bool CGridCellNumericSpin::ValidateEdit(const QString& typed) const
{
    const int value = LeadingInt(typed);
    return value >= minimum && value <= maximum;
}

void CGridCellNumericSpin::OnClick(const CellPlace& place, QPoint point)
{
    if (!IsInStrip(place, point) || !place.grid.IsEditable(*this)) return;
    const int value = LeadingInt(text);
    const bool up = IsUpper(GetStrip(place), point.y() + place.area.top());
    const int next = up ? (value < maximum ? value + 1 : maximum) : (value > minimum ? value - 1 : minimum);
    place.grid.FinishCellEdit(place.row, place.column, QString::number(next));
}

void CGridCellNumericSpin::DrawStrip(QPainter& painter, const QRect& strip, const CellPlace& place) const
{
    const QPoint pressed = place.grid.GetPressedPoint({place.row, place.column});
    const int pushed = IsInStrip(place, pressed) ? (IsUpper(strip, pressed.y() + place.area.top()) ? 1 : 2) : 0;
    const QRect upper = strip.adjusted(0, 0, 0, -strip.height() / 2),
                lower(upper.bottomLeft() + QPoint(0, 1), strip.bottomRight());
    theThemeHelper.DrawScrollArrow(
        painter, upper, Qt::UpArrow, pushed == 1 ? CThemeHelper::Pushed : CThemeHelper::Normal);
    theThemeHelper.DrawScrollArrow(
        painter, lower, Qt::DownArrow, pushed == 2 ? CThemeHelper::Pushed : CThemeHelper::Normal);
}

// ---- Mask

void CGridCellMaskEdit::SetMask(const QString& newMask, const QString& newLayout, const QString& whenEmpty)
{
    mask = newMask;
    layout = newLayout;
    initial = whenEmpty;
}

QWidget* CGridCellMaskEdit::CreateEditor(const CellPlace&)
{
    auto* edit = new CMaskEdit;
    edit->SetMask(mask, layout, text.isEmpty() ? initial : text);
    edit->whenReplaced = initial;
    return edit;
}
