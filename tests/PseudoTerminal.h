#pragma once
#include <functional>
#include <QString>
struct termios;

/// Lets the program handle its events until something holds. False when it still does not after half a minute.
bool WaitUntil(const std::function<bool()>& holds);

/// The far end of a serial cable: a device that the program finds under the name of a port.
///
///     PseudoTerminal device("COM3");
///     device.Send("I000701 10:00:00.000 0*34\r");
///     EXPECT_EQ(device.Receive(1), "\x06");
class PseudoTerminal {
public:
    explicit PseudoTerminal(const QString& port = "COM3"); // a link in $ONDALIS_PORTS, which is this process's own
    ~PseudoTerminal() { Unplug(); }
    Q_DISABLE_COPY_MOVE(PseudoTerminal)

    void Unplug();
    void PlugIn(); // another device under the same name

    void Send(const QByteArray& bytes);
    QByteArray Receive(qsizetype count); // waits for so many, and answers all that came
    termios Line() const;                // as the program has set it

    const QString path;
    int descriptor = -1; // never blocks
};
