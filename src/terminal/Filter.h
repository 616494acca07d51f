#pragma once
#include "terminal/kestrin_filter.h"
#include <QPointer>

/// What filters can ask of the main window.
class FilterHost {
public:
    virtual QObject* MainWidget() = 0;
    virtual QObject* CreateFilterWindow(const QString& filter, int height) = 0;
    virtual int PortDescriptor() const = 0;

protected:
    ~FilterHost() = default;
};

/// The library of one filter (see kestrin_filter.h), loaded for as long as this object lives.
class Filter {
public:
    Filter(const QString& path, const QString& name);
    ~Filter();
    Q_DISABLE_COPY_MOVE(Filter)

    bool IsValid() const { return receive || transmit; }
    bool Start(FilterHost& host, const QString& settingsFile); // false: it refuses

    QByteArray Receive(const QByteArray& text) const { return Pass(receive, text); }
    QByteArray Transmit(const QByteArray& text) const { return Pass(transmit, text); }
    bool Configure() const;

private:
    using TextEntry = decltype(&flt_Receive);
    static QByteArray Pass(TextEntry entry, QByteArray text);
    static intptr_t Answer(uint32_t message, intptr_t parameter);

    const QString name;
    void* const library;
    TextEntry receive = nullptr, transmit = nullptr;

    bool isStarted = false;
    kestrin_window window{};
    QByteArray settingsPath; // the filter may keep pointers to both
    QList<QPointer<QObject>> children;
};
