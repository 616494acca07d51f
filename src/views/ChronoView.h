#pragma once
#include "ui/Banner.h"
#include "ui/Colours.h"

/// Lines under a caption, the newest on top: what a timing window has heard and done. It never takes the keyboard.
class CChronoView : public QWidget {
public:
    explicit CChronoView(int limit = 1000);                                // the oldest lines beyond it are dropped
    void AddLine(const QString& text, const CellColours& colours = {});    // a coloured one as a message
    void AddMessage(const QString& text, const CellColours& colours = {}); // whole, on as many rows as it needs

    // ---- As a list of boats

    void InsertBoat(int boat, const QString& text); // on top
    void AppendBoat(int boat, const QString& text); // at the end, whatever the limit
    void RemoveBoat(int boat);

    CWndBanner caption{{}, 13};
    QListWidget lines;

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void Insert(int row, const QString& text, int boat);
    void Fit(QListWidgetItem& item) const;

    const int limit;
    QHash<int, QListWidgetItem*> boats;
    QTimer showsLast;
};

/// Fills a pane of a timing window with a thin title strip and, below it, its list or grid.
void StackPane(QWidget& pane, CWndBanner& strip, QFrame& content);
