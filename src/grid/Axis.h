#pragma once
#include <cstddef>
#include <vector>

/// The heights of a grid's rows or the widths of its columns, in pixels. A size of 0 hides one. The first ones may be
/// fixed: they stay in view while the others scroll. Positions count from the start of the first, as if nothing scrolled.
class Axis {
public:
    int fixed = 0;

    int Count() const { return int(sizes.size()); }
    void SetCount(int count, int size); // of the new ones
    void Insert(int at, int size);
    void Remove(int at);
    void Swap(int a, int b);
    void Move(int from, int to); // ends just before the one that stood at `to`

    int Size(int i) const { return i >= 0 && i < Count() ? sizes[size_t(i)] : -1; }
    bool SetSize(int i, int size); // false: no such entry, or a negative size
    int Start(int i) const;        // the sizes of all before it together; Start(Count()) is the whole
    int Total() const { return Start(Count()); }
    int FixedSize() const { return Start(fixed); }

    // Sizes that fill a room stand in for the given ones, which come back with the next change.
    bool fills = false; // until the user sizes one
    int Given(int i) const { return given.empty() ? Size(i) : given[size_t(i)]; }
    void Stretch(std::vector<int> filling);
    void StopFilling(); // the sizes stay as they are seen

    int At(int position) const;          // which covers this position; Count() behind the last
    int FirstFrom(int position) const;   // the first that starts there or later
    int Shown(int from, int step) const; // the first that is not hidden, going on from this one by 1 or -1; -1: none

private:
    void Forget(int i); // the positions behind this entry
    void Relax();

    std::vector<int> sizes, given;
    mutable std::vector<int> starts{0}; // as many as are known
};
