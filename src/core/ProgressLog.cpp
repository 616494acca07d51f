#include "core/ProgressLog.h"

static ProgressOpener opener;

void SetProgressOpener(ProgressOpener open) { opener = std::move(open); }

namespace {

// A line is printed once it is final, so that a counter takes one line.
class StandardError : public ProgressLog {
public:
    ~StandardError() override { Print(); }
    void AddLine(const QString& text, Kind) override
    {
        Print();
        last = text;
    }
    void SetLastLine(const QString& text, Kind) override { last = text; }

private:
    void Print() const
    {
        if (!last.trimmed().isEmpty()) fprintf(stderr, "%s\n", qPrintable(last));
    }
    QString last;
};

}

std::unique_ptr<ProgressLog> OpenProgressLog(const QString& title)
{
    return opener ? opener(title) : std::make_unique<StandardError>();
}
