#pragma once
#include "pagelib/tyx.h"
#include <string>
#include <vector>

/// Fills a new document with everything that the library can place: each shape, pen style, hatch, gradient, shadow,
/// alignment and rotation, a header and a footer, nested bookmarks, three sizes of page, Greek text and signs.
/// Answers the words of its texts, in UTF-8.
std::vector<std::string> DrawSample(TyxHandle doc);
