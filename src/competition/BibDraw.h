#pragma once
#include "data/Base.h"
#include <QSet>

/// The automatic assignment of bibs: category after category, in each first the boats without points, drawn at random,
/// then the others from the most points to the fewest. The boats are rows of Resultat; only the table changes. One whose bib
/// alone is known keeps that, and so do those of a category that is not drawn.

struct DrawCategory {
    QString code;
    int order = 0; // categories are drawn in this order; in a descent equal ones are drawn together
    int boats = 0;
    int emptyBibs = 0; // left free after it
    int firstBib = -1, lastBib = -1;
};

/// The order and gaps that reproduce the present bibs. A descent without bibs starts in the order usual there.
std::vector<DrawCategory> ProposeCategories(const CSqlTable& boats, const QString& activity, bool veteransAmongSeniors);

/// The gaps inside the present ranges, when every boat has a bib.
std::vector<int> ProposeMissingBibs(const CSqlTable& boats, const std::vector<DrawCategory>& categories);

struct BibDraw {
    int firstBib = 1;
    int emptyBibs = 0; // after a category that asks for none of its own
    QSet<int> missing; // never given
};

/// Two categories have the same place in the order. Only in a descent are they drawn all the same.
bool HasTies(const std::vector<DrawCategory>& categories, const QString& activity);

/// False, and nothing changed, when there are ties.
bool DrawBibs(CBase& base, CSqlTable& boats, std::vector<DrawCategory> categories, const BibDraw& draw, Random random);

enum class RemainingOrder { Random, PointsDescending, PointsAscending, List };
/// Gives the boats that have no bib those from `first` on that nobody wears; the table may be sorted for it.
void DrawRemaining(
    CSqlTable& boats, int first, RemainingOrder order, Random random, const QSet<int>& wornByOthers = {});
