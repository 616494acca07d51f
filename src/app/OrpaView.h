#pragma once
#include <QtWidgets>
class COrpaDoc;

/// The picture that fills the main frame at the start: "ondalis.jpg" beside the program or in the home folder.
class COrpaView : public QWidget {
public:
    explicit COrpaView(COrpaDoc& document);

protected:
    void paintEvent(QPaintEvent*) override;

private:
    const QPixmap picture;
};
