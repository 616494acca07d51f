#pragma once
#include "devices/board/TableauSerie.h"
#include "grid/GridCtrl.h"
#include "ui/Window.h"

/// A line board on the screen, to try its pages or to feed a television. It never takes the keyboard. A right click
/// chooses its font and colours, which all simulators share.
class CToolSimulateur : public CResizingDialog, public BoardSimulator {
public:
    CToolSimulateur(int nbLines, int nbColumns, QWidget* parent);
    void ShowRows(const QStringList& rows) override;

private:
    QSize BoardSize() const; // of all lines and columns in the present font
    void ApplySettings();
    void OfferMenu();
    void ChooseFont();
    void ChooseColour(const char* key, const QColor& present);

    const int nbColumns;
    CGridCtrl grid;
};
