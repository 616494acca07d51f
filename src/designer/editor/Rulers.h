#pragma once
#include <QtWidgets>

/// What rulers and column widths are read in; in the order of the lists that offer them.
enum class MeasureUnit { Pixels, Inches, Centimetres };
double PixelsPer(MeasureUnit unit);

/// A scale along the page that follows the zoom and the scrolling of the editor, with a mark where the mouse is.
class CRuler : public QWidget {
public:
    static constexpr int thickness = 24;
    explicit CRuler(Qt::Orientation direction);
    void SetUnit(MeasureUnit newUnit);
    void SetView(double newZoom, int newOffset); // how far the page begins before the ruler, in screen pixels
    void SetMark(std::optional<int> position, bool isDragging = false);
    QString GetMarkText() const; // its place on the page; empty without a mark

protected:
    void paintEvent(QPaintEvent*) override;

private:
    void DrawScale(QPainter& painter, int length) const;
    void DrawMark(QPainter& painter) const;
    QPoint At(int along, int fromPage) const;

    const Qt::Orientation direction;
    MeasureUnit unit = MeasureUnit::Centimetres;
    double zoom = 1;
    int offset = 0;
    std::optional<int> mark;
    bool marksDragging = false;
};

/// Where the two rulers meet: it shows their unit, and a click asks for another.
class CCornerBox : public QToolButton {
    Q_OBJECT
public:
    CCornerBox();
    void SetUnit(MeasureUnit newUnit);
    QSize sizeHint() const override { return {CRuler::thickness, CRuler::thickness}; }

Q_SIGNALS:
    void UnitChosen(MeasureUnit unit);

private:
    MeasureUnit unit = MeasureUnit::Centimetres;
};
