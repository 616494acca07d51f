#pragma once
#include <QObject>
#include <QThreadPool>

/// The paper record of the timing: each line is a document of its own on the default printer. They are printed in their
/// order, by a thread that nobody waits for.
class LinePrinter : public QObject {
    Q_OBJECT
public:
    explicit LinePrinter(QObject* parent = nullptr);
    ~LinePrinter() override; // the lines that are left get a few seconds

    void Print(const QString& title, const QString& text);

Q_SIGNALS:
    void Failed(const QString& reason); // once, until a line has been printed again

private:
    bool isFailing = false; // the worker's
    QThreadPool worker;
};
