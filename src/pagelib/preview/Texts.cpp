#include "pagelib/preview/Texts.h"
#include "pagelib/base/CodePage.h"
#include "pagelib/core/DocData.h"
#include "pagelib/preview/Translations.h"
#include <QLocale>
#include <QStringDecoder>

namespace tyx {

static int LanguageOfUser()
{
    const QLocale::Language language = QLocale(QLocale().uiLanguages().value(0)).language();
    const auto wanted = language == QLocale::NorwegianNynorsk ? QLocale::NorwegianBokmal : language;
    const auto found = std::ranges::find(translations, wanted, &Translation::language);
    return found == translations.end() ? 0 : int(found - translations.begin());
}

static QString Lookup(const GuiLanguage& language, int index)
{
    if (!language.usesHostTexts)
        return translations[language.chosen ? *language.chosen : LanguageOfUser()].texts[index];
    const auto found = language.hostTexts.find(index);
    return found == language.hostTexts.end() ? QString() : HostText(found->second);
}

QString GuiText(const DocData& document, TextId id, std::initializer_list<int> numbers)
{
    QString text = Lookup(document.language, int(id));
    for (const int number : numbers) {
        const auto at = qsizetype(std::min<std::size_t>(text.indexOf("%u"), text.indexOf("%d")));
        if (at >= 0) text.replace(at, 2, QString::number(number));
    }
    return text;
}

QString HostText(std::string_view bytes) { return QString::fromStdString(CharsetToUtf8(bytes, defaultCharset)); }

QString HostName(std::string_view bytes)
{
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString decoded = utf8(QByteArrayView(bytes.data(), std::ssize(bytes)));
    return utf8.hasError() ? HostText(bytes) : decoded;
}

QString OnOneLine(QString text, int mostBytes)
{
    text.truncate(mostBytes);
    std::ranges::replace_if(text, [](QChar character) { return character.category() == QChar::Other_Control; }, u' ');
    while (text.toUtf8().size() > mostBytes) text.chop(1);
    return text;
}

}
