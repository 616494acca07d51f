#pragma once
#include "data/Base.h"

/// A copy for another window that prints or writes the current competition: its record is read again, since its name or its
/// type may have been changed. Where the database does not answer it stays as it is known.
CBase AsStored(const CBase& known);
