#pragma once
#include <functional>
#include <QString>
#include <vector>

/// A benchmark is a program of one file, which defines Measure; tools/bench shows what it reports.
///
///     void Measure()
///     {
///         Compare("load 5,000 boats", [&] { Load(); }, [&] { LoadWithTheBareLibrary(); }, Ratio(3));
///         Report({"sort 100,000 rows", Time({[&] { table.Sort(); }, [&] { Shuffle(table); }})}, AtMost(200));
///     }
void Measure(); // in a QApplication without a screen, with a home folder of its own

/// What is timed, and what is done before each round without being timed.
struct Work {
    template <class Run> Work(Run run, std::function<void()> prepare = [] {}) : run(run), prepare(std::move(prepare)) {}
    std::function<void()> run, prepare;
};

struct Limit {
    double value = 0; // 0: the figure is only shown
    bool isRatio = false;
};
inline Limit Ratio(double toBaseline) { return {toBaseline, true}; }
inline Limit AtMost(double inItsUnit) { return {inItsUnit, false}; }

struct Figure {
    QString work;
    double ours, baseline = 0;
    const char* unit = "ms";
};

void Report(const Figure& figure, Limit limit = {});

/// The median of as many rounds as fit into a second, five at least, in milliseconds.
double Time(const Work& work);
std::vector<double> TimeInTurns(const std::vector<Work>& works);

/// Times both in turns, so that a busy machine slows them alike, and reports.
void Compare(const QString& work, const Work& ours, const Work& baseline, Limit limit = {});

double Percentile(std::vector<double> values, double percent);

/// Ends the benchmark when what it times did not succeed.
void Require(bool succeeded, const char* what);
