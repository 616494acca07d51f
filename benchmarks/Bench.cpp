#include "Bench.h"
#include "core/ProgressLog.h"
#include <QtWidgets>

namespace {

constexpr int fewestRounds = 5, mostRounds = 2000;

double TimeOnce(const Work& work)
{
    work.prepare();
    QElapsedTimer timer;
    timer.start();
    work.run();
    return double(timer.nsecsElapsed()) / 1e6;
}

struct SilentLog : ProgressLog {
    void AddLine(const QString&, Kind) override {}
    void SetLastLine(const QString&, Kind) override {}
};

/// Nobody is there to answer: the benchmark would stand still for ever.
struct NoQuestions : QObject {
    bool eventFilter(QObject* object, QEvent* event) override
    {
        const auto* window = event->type() == QEvent::Show ? qobject_cast<QWidget*>(object) : nullptr;
        if (!window || window->windowModality() != Qt::ApplicationModal) return false; // a progress bar is not
        const auto* box = qobject_cast<const QMessageBox*>(window);
        qFatal("a question: %s", qPrintable(box ? box->text() : window->windowTitle()));
    }
};

}

void Report(const Figure& figure, Limit limit)
{
    QTextStream(stdout) << figure.work << '\t' << figure.unit << '\t' << figure.ours << '\t' << figure.baseline << '\t'
                        << limit.value << '\t' << int(limit.isRatio) << '\n';
}

std::vector<double> TimeInTurns(const std::vector<Work>& works)
{
    for (const Work& work : works) TimeOnce(work); // fills the caches
    std::vector<std::vector<double>> times(works.size());
    const QDeadlineTimer end(1000 * qint64(works.size()));
    for (int round = 0; round < fewestRounds || (round < mostRounds && !end.hasExpired()); ++round)
        for (size_t i = 0; i < works.size(); ++i) times[i].push_back(TimeOnce(works[i]));
    std::vector<double> medians;
    for (const auto& ofOne : times) medians.push_back(Percentile(ofOne, 50));
    return medians;
}

double Time(const Work& work) { return TimeInTurns({work})[0]; }

void Compare(const QString& work, const Work& ours, const Work& baseline, Limit limit)
{
    const auto medians = TimeInTurns({ours, baseline});
    Report({work, medians[0], medians[1]}, limit);
}

double Percentile(std::vector<double> values, double percent)
{
    std::ranges::sort(values);
    return values.empty() ? 0 : values[std::min(size_t(double(values.size()) * percent / 100), values.size() - 1)];
}

void Require(bool succeeded, const char* what)
{
    if (!succeeded) qFatal("failed: %s", what);
}

int main(int argc, char** argv)
{
    const QTemporaryDir home;
    qputenv("ONDALIS_HOME", home.path().toUtf8());
    qputenv("XDG_RUNTIME_DIR", home.path().toUtf8());
    qputenv("QT_QPA_PLATFORM", "offscreen");
    qputenv("QT_LOGGING_RULES", "default.warning=false"); // every window would say that there is no screen to size it
    QApplication app(argc, argv);
    NoQuestions noQuestions;
    app.installEventFilter(&noQuestions);
    SetProgressOpener([](const QString&) { return std::make_unique<SilentLog>(); });
    Measure();
}
