#pragma once
#include <csetjmp>

/// Runs calls to a library that reports an error by longjmp to that place; false when it did. The jump passes every
/// destructor by, so the work and what it calls must hold no object that has one.
template <class Work> [[gnu::noinline]] bool CatchJump(std::jmp_buf& place, const Work& work)
{
    if (setjmp(place)) return false;
    work();
    return true;
}
