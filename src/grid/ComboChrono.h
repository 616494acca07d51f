#pragma once
#include "grid/ComboTable.h"
#include "grid/GridInput.h"

/// Takes the status of a run or a time: "ab" becomes "Abs", "10245" becomes "1:02.45".
class CComboChrono : public CComboTable {
public:
    explicit CComboChrono(QString format, int maxLength = -1, bool withDisqualified = true, QWidget* parent = nullptr);

protected:
    void Complete() override;

private:
    const QString format; // of times, see data/values/Chrono.h
    CSqlTable choice;
};

/// The same as an editor of grid cells.
class CInputInfoComboChrono : public CInputInfo {
public:
    explicit CInputInfoComboChrono(QString format, int maxLength = -1, bool withDisqualified = true)
        : format(std::move(format)), maxLength(maxLength), withDisqualified(withDisqualified)
    {}
    QWidget* CreateEditor(const QString& text) const override;

private:
    const QString format;
    const int maxLength;
    const bool withDisqualified;
};
