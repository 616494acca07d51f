#include "pagelib/preview/windows/UsageDialog.h"
#include "pagelib/preview/Dialogs.h"
#include "pagelib/preview/Texts.h"
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QVBoxLayout>

namespace tyx {

UsageDialog::UsageDialog(const DocData& document) : QDialog(OwnerOfDialogs(document))
{
    setWindowTitle(GuiText(document, TextId::Usage));
    auto* column = new QVBoxLayout(this);
    column->setSizeConstraint(QLayout::SetFixedSize);
    for (const auto& [title, text] :
        {std::pair(TextId::Mouse, TextId::MouseUsage), std::pair(TextId::Keyboard, TextId::KeyboardUsage)}) {
        auto* group = new QGroupBox(GuiText(document, title), this);
        auto* lines = new QLabel(GuiText(document, text).trimmed(), group);
        lines->setTextFormat(Qt::PlainText);
        (new QVBoxLayout(group))->addWidget(lines);
        column->addWidget(group);
    }
    auto* ok = new QPushButton(GuiText(document, TextId::Ok), this);
    ok->setDefault(true);
    connect(ok, &QPushButton::clicked, this, &QDialog::accept);
    column->addWidget(ok, 0, Qt::AlignHCenter);
}

}
