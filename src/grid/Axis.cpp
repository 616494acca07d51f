#include "grid/Axis.h"
#include <algorithm>
#include <utility>

void Axis::Forget(int i) { starts.resize(std::min(starts.size(), size_t(i) + 1)); }

void Axis::Stretch(std::vector<int> filling)
{
    Relax();
    given = std::exchange(sizes, std::move(filling));
    Forget(0);
}

void Axis::Relax()
{
    if (given.empty()) return;
    sizes = std::exchange(given, {});
    Forget(0);
}

void Axis::StopFilling()
{
    fills = false;
    given.clear();
}

void Axis::SetCount(int count, int size)
{
    Relax();
    sizes.resize(size_t(count), size);
    fixed = std::min(fixed, count);
    Forget(count);
}

void Axis::Insert(int at, int size)
{
    Relax();
    sizes.insert(sizes.begin() + at, size);
    Forget(at);
}

void Axis::Remove(int at)
{
    Relax();
    sizes.erase(sizes.begin() + at);
    fixed -= at < fixed;
    Forget(at);
}

void Axis::Swap(int a, int b)
{
    Relax();
    std::swap(sizes[size_t(a)], sizes[size_t(b)]);
    Forget(std::min(a, b));
}

void Axis::Move(int from, int to)
{
    Relax();
    const int size = sizes[size_t(from)];
    sizes.erase(sizes.begin() + from);
    sizes.insert(sizes.begin() + (from < to ? to - 1 : to), size);
    Forget(std::min(from, to));
}

bool Axis::SetSize(int i, int size)
{
    if (i < 0 || i >= Count() || size < 0) return false;
    Relax();
    sizes[size_t(i)] = size;
    Forget(i);
    return true;
}

int Axis::Start(int i) const
{
    while (starts.size() <= size_t(i)) starts.push_back(starts.back() + sizes[starts.size() - 1]);
    return starts[size_t(i)];
}

int Axis::At(int position) const
{
    if (position >= Total()) return Count();
    return int(std::upper_bound(starts.begin(), starts.end(), position) - starts.begin()) - 1;
}

int Axis::FirstFrom(int position) const
{
    if (position > Total()) return Count();
    return int(std::lower_bound(starts.begin(), starts.end(), position) - starts.begin());
}

int Axis::Shown(int from, int step) const
{
    while (from >= 0 && from < Count() && sizes[size_t(from)] == 0) from += step;
    return from >= 0 && from < Count() ? from : -1;
}
