#pragma once
#include <cstdint>
#include <QEvent>

/// A notification of the page library to the parent widget of a document that has no callback.
///
///     bool Host::event(QEvent* event)
///     {
///         if (TyxMapMessage(doc, event->type()) != TYX_MSG_AUTO_PAGE_BREAK) return QWidget::event(event);
///         WriteColumnTitles(static_cast<TyxEvent*>(event)->document);
///         return true;
///     }
///
/// With the open flag TYX_OPEN_FIXED_MESSAGES the event's type is the TYX_MSG_ number itself.
class TyxEvent : public QEvent {
public:
    TyxEvent(int type, std::int32_t wParam, void* document) : QEvent(Type(type)), wParam(wParam), document(document) {}

    const std::int32_t wParam;
    void* const document;    // a TyxHandle
    std::int32_t answer = 0; // for the notifications that ask
};
