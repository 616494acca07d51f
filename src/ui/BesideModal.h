#pragma once
class QWidget;

/// Lets a window without a parent, just shown, be used while a modal dialog stands, and outlive it.
void StandBesideModalDialog(QWidget& window);
