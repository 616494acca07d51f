#pragma once
#include "grid/GridCell.h"

/// Cells with their own editors. A grid takes one with SetCellType, a bound grid one for a whole column with
/// SetColumnCell.

/// A check box beside the text. A click on it or the space bar turns it (GCN_CHECKCHANGED).
class CGridCellCheck : public CGridCell {
public:
    bool checked = false;
    bool boxAtLeft = true;
    int GetCheck() const { return checked; }

    bool IsReadOnly() const override { return true; }
    void Draw(QPainter& painter, const CellPlace& place) override;
    QSize GetCellExtent(const CellPlace& place) const override;
    QRect GetTextRect(const CellPlace& place) const override;
    QWidget* CreateEditor(const CellPlace&) override { return nullptr; }
    void OnClick(const CellPlace& place, QPoint point) override;
    void OnSpaceKey(const CellPlace& place) override;

private:
    QRect GetBox(const CellPlace& place) const; // empty: no room
};

/// Digits only.
class CGridCellNumeric : public CGridCell {
public:
    QWidget* CreateEditor(const CellPlace& place) override;
};

/// A cell with a strip for buttons at its right.
class GridCellWithStrip : public CGridCell {
public:
    void Draw(QPainter& painter, const CellPlace& place) override;
    QSize GetCellExtent(const CellPlace& place) const override;
    QRect GetTextRect(const CellPlace& place) const override;
    QRect GetEditorRect(const CellPlace& place) const override;

protected:
    virtual void DrawStrip(QPainter& painter, const QRect& strip, const CellPlace& place) const = 0;
    virtual bool HasStrip(const CellPlace& /*place*/) const { return true; }
    QRect GetStrip(const CellPlace& place) const; // empty: no room
    bool IsInStrip(const CellPlace& place, QPoint point) const;
};

/// A choice of texts, or any other text unless it is a list only.
class CGridCellCombo : public GridCellWithStrip {
public:
    bool listOnly = false;
    LeaveOn arrows = LeaveOn::Nothing; // which keys go to the next cell
    void SetOptions(const QStringList& texts) { options = texts; }
    int AddOption(const QString& option); // its place; the same text is kept once

    QWidget* CreateEditor(const CellPlace& place) override;
    QRect GetEditorRect(const CellPlace& place) const override { return place.area; }
    LeaveOn GetLeaveKeys(bool) const override { return arrows; }
    void OnClick(const CellPlace& place, QPoint point) override; // the button opens the list

protected:
    bool HasStrip(const CellPlace& place) const override;
    void DrawStrip(QPainter& painter, const QRect& strip, const CellPlace& place) const override;

private:
    QStringList options;
};

/// A text with a button "..." that the window answers (GCN_BUTTONCLICK).
class CGridCellEditButton : public GridCellWithStrip {
public:
    void OnClickDown(const CellPlace& place, QPoint point) override;

protected:
    void DrawStrip(QPainter& painter, const QRect& strip, const CellPlace& place) const override;
};

/// A number between two limits, with arrows that count.
class CGridCellNumericSpin : public GridCellWithStrip {
public:
    int minimum = 0, maximum = 100;

    QWidget* CreateEditor(const CellPlace& place) override;
    bool ValidateEdit(const QString& text) const override;
    void OnClick(const CellPlace& place, QPoint point) override;

protected:
    void DrawStrip(QPainter& painter, const QRect& strip, const CellPlace& place) const override;
};

/// A text whose characters follow a mask, see ui/MaskEdit.h.
class CGridCellMaskEdit : public CGridCell {
public:
    void SetMask(const QString& newMask, const QString& newLayout, const QString& whenEmpty);
    QWidget* CreateEditor(const CellPlace& place) override;

private:
    QString mask, layout, initial;
};
