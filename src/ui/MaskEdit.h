#pragma once
#include "data/values/Chrono.h"
#include <QtWidgets>

/// An edit where each position takes one kind of character; typing overwrites and steps over the fixed characters:
///     edit.SetMask("29:59:99.999", "__:__:__.___", "00:00:00.000");
/// A separator closes a group of digits that is not full: "9:30" and "9h30" give 09:30.
class CMaskEdit : public QLineEdit {
    Q_OBJECT
    Q_PROPERTY(QString text READ GetText WRITE setText USER true)
public:
    explicit CMaskEdit(QWidget* parent = nullptr);

    /// The mask has one character a position: '0' to '9' the largest digit; 'L' a letter, 'A' or a digit, 'a' or a
    /// space; '?' a letter or a space; '{' a digit, a space or a sign; '[' a space or a sign; '}' anything; '!' a space;
    /// '"' to '+' a digit, of at most 0 to 9 once the position before it is at its maximum: "2%" takes 00 to 23.
    /// In the layout '_' is typed and everything else is fixed. The extra characters are taken at every typed position.
    /// An empty mask makes it a plain edit.
    void SetMask(
        const QString& mask, const QString& layout = {}, const QString& initial = {}, const QString& extra = {});
    QString GetText() const; // an erased digit reads 0, so that the others keep their places
    QString whenReplaced;    // what typing starts from when the whole text is selected; empty: that text

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    enum class Answer { Taken, Refused, Wrong };
    Answer Check(qsizetype position, QChar typed) const;
    bool IsFixed(qsizetype position) const { return position < layout.size() && layout[position] != '_'; }
    bool TakesDigit(qsizetype position) const;
    void Overwrite(qsizetype position, QChar character);
    void Type(QChar character);
    void Put(QChar character);
    bool IsSeparator(QChar typed) const;
    void CloseGroup(const QString& lastDigit);
    void EraseBack();
    void TakePasted(const QString& text);

    QString mask, layout, extra;
    QString tooLarge; // the digit that was just refused: it may still be the last of its group
    bool isTyping = false;
};

/// A cell that is pasted brings its line break along, and several cells their tabs: they stay one text, without either.
///     edit.setValidator(new OneLine(&edit));
struct OneLine : QValidator {
    using QValidator::QValidator;
    State validate(QString& text, int&) const override;
};

struct Capitals : OneLine { // only
    using OneLine::OneLine;
    State validate(QString& text, int& caret) const override;
};

struct WholeNumber : OneLine { // nothing but digits
    explicit WholeNumber(QObject* parent, bool withSign = false) : OneLine(parent), withSign(withSign) {}
    State validate(QString& text, int& caret) const override;

private:
    const bool withSign;
};

/// A race time, typed freely and rewritten in its format when the focus leaves.
class CChronoEdit : public QLineEdit {
    Q_OBJECT
    Q_PROPERTY(QString text READ GetText WRITE setText USER true)
public:
    explicit CChronoEdit(QWidget* parent = nullptr);
    int Value() const; // milliseconds or a status, see data/values/Chrono.h
    QString GetText() const { return FormatChrono(Value(), format); } // also before the focus leaves
    void SetValue(int time);
    QString format = "%2hh%2m:%2s.%3f";

protected:
    void focusOutEvent(QFocusEvent* event) override;

private:
    int value = 0;
};
