#pragma once
#include "grid/GridCtrl.h"

/// For a grid's GCN_GETDISPINFO: the number of its rows stands in its corner, in the colours of a title.
void ShowRowCount(const GridDispInfo& notice);
