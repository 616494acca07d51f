#pragma once
#include "pagelib/core/GuiLanguage.h"
#include <array>
#include <QLocale>

namespace tyx {

struct Translation {
    QLocale::Language language;
    const char* texts[GuiLanguage::hostTextCount]; // UTF-8, in the order of TextId
};

extern const std::array<Translation, GuiLanguage::count> translations; // in the order of the host's numbers

}
