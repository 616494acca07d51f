#pragma once
class QWidget;

/// A control that stores what is typed into it only once that is over: a grid, while a cell is open.
class TypingPlace {
public:
    /// What a person does next ends it as Enter does. False: the text is refused, and stays open.
    virtual bool FinishTyping() = 0;

protected:
    ~TypingPlace() = default;
};

/// The same wherever the keyboard is in the window of `anywhere`, before a command does its work.
bool FinishTyping(const QWidget& anywhere);

/// A click on `part` leaves the keyboard where somebody types in its frame. Where nobody does, `usual` gets it.
void LeaveTypingAlone(QWidget& part, QWidget& usual);
