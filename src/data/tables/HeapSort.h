#pragma once
#include <cstddef>
#include <numeric>
#include <utility>
#include <vector>

/// The row numbers 0 to count-1 in decreasing order of `compare`. The steps are fixed: rows that compare equal always end
/// in the same order, which printed lists rely on, and any comparison is safe, even one that contradicts itself.
template <class Compare> std::vector<int> HeapSort(int count, Compare compare)
{
    std::vector<int> rows(static_cast<size_t>(count));
    std::iota(rows.begin(), rows.end(), 0);
    const auto at = [&](int position) -> int& { return rows[static_cast<size_t>(position - 1)]; };

    const auto siftDown = [&](int k, int size) {
        while (k <= size / 2) {
            const int left = 2 * k, right = left + 1;
            if (left == size) {
                if (compare(at(k), at(left)) > 0) std::swap(at(k), at(left));
                return;
            }
            int next;
            if (compare(at(k), at(left)) > 0 && compare(at(left), at(right)) <= 0) next = left;
            else if (compare(at(k), at(right)) > 0 && compare(at(right), at(left)) <= 0) next = right;
            else return;
            std::swap(at(k), at(next));
            k = next;
        }
    };

    for (int k = count / 2; k >= 1; --k) siftDown(k, count);
    for (int size = count - 1; size >= 1; --size) {
        std::swap(at(1), at(size + 1));
        siftDown(1, size);
    }
    return rows;
}
