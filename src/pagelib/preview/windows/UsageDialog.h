#pragma once
#include <QDialog>

namespace tyx {

class DocData;

/// Tells what the mouse and the keys do in the preview.
class UsageDialog : public QDialog {
public:
    explicit UsageDialog(const DocData& document);
};

}
