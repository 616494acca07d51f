#pragma once
#include <QtWidgets>

/// How the cells of a column are typed: makes the editor for one cell, with its text. The grid places it, owns it and
/// reads it through its USER property. See CGridTable::SetColumnInput.
class CInputInfo {
public:
    virtual ~CInputInfo() = default;
    virtual QWidget* CreateEditor(const QString& text) const = 0;
    bool tabGoesOn = true; // to the next cell; else it only ends the edit
};

enum class InputStyle {
    Any,
    Number, // a bib or a total: what else is typed there is refused as a whole
    Digits,
    Capitals
};

/// A text, at most `limit` characters long; 0 or less: any length.
class CInputInfoEdit : public CInputInfo {
public:
    explicit CInputInfoEdit(InputStyle style = InputStyle::Any, int limit = -1) : style(style), limit(limit) {}
    QWidget* CreateEditor(const QString& text) const override;

private:
    const InputStyle style;
    const int limit;
};

/// A text that follows a mask (ui/MaskEdit.h). What the cell lacks comes from the template, at its end or its beginning.
class CInputInfoMaskEdit : public CInputInfo {
public:
    CInputInfoMaskEdit(QString mask, QString layout, QString whenEmpty, bool fillsEnd)
        : mask(std::move(mask)), layout(std::move(layout)), whenEmpty(std::move(whenEmpty)), fillsEnd(fillsEnd)
    {
        tabGoesOn = false;
    }
    QWidget* CreateEditor(const QString& text) const override;

private:
    const QString mask, layout, whenEmpty;
    const bool fillsEnd;
};

/// A race time or a status, in a format of data/values/Chrono.h.
class CInputInfoChronoEdit : public CInputInfo {
public:
    explicit CInputInfoChronoEdit(QString format, int limit = -1) : format(std::move(format)), limit(limit) {}
    QWidget* CreateEditor(const QString& text) const override;

private:
    const QString format;
    const int limit;
};
