#pragma once
#include "devices/board/BoardPort.h"
#include "devices/drivers/DriverLibrary.h"

/// The driver of a board, with its link. What it lacks is not called, so one that did not load can be asked too. The
/// operations are those of a matrix driver, which scripts use; LineDriver has those of the other kind.
///
///     BoardDriverDll driver("Moklu.so");
///     if (!driver.Load() || !driver.Connect("COM3:9600:8:N:1:NONE")) return false;
///     driver.SetText(1, 1, "DUPONT");
///     driver.Refresh(1, 1);
class BoardDriverDll {
public:
    explicit BoardDriverDll(const QString& name); // of a file in Tableau/
    bool Load();                                  // false: it is no matrix driver

    /// To a port, "COM3:9600:8:N:1:NONE" or the same with a path, or over a network, "IP:TCP:10.0.0.5:4001".
    bool Connect(const QString& configuration);
    const QString& GetErrorText() const { return errorText; } // why one of these two failed

    QString GetMarque() const;
    LineChoices GetConfig() const { return LineChoicesOf(library); }
    bool HasSettings() const { return library.Has("SetConfig"); }
    void SetConfig(void* parent) const; // its own window, over that widget

    void SetMatrix(int lines, int columns, int option);
    void SetText(int line, int column, const QString& text);
    void Clear(int first, int last);
    void Refresh(int first, int last); // a last line below 0: to the end
    void SpecialCommands(const QString& command) const;

    const DriverLibrary library;
    BoardPort link;

private:
    template <class Function, class... Given> void Call(DriverFunction<Function> function, Given&&... given) const
    {
        if (auto* call = library.Find(function)) call(given...);
    }
    int LastLine(int last) const;

    const QString name;
    QString errorText;
    int nbLines = 0; // of its matrix, or as far as it was written
};

/// Whether it has what every board's driver has, and these functions too. If so it is told where the program is.
bool StartBoardDriver(const DriverLibrary& library, std::initializer_list<const char*> functions);
