#pragma once
#include "pagelib/preview/print/DevMode.h"
#include <map>
#include <optional>
#include <set>
#include <vector>

namespace tyx {

using JobOptions = std::map<std::string, std::string>; // in the words of CUPS: "sides" "two-sided-long-edge"

/// What a printer can do. As it is made, it takes any paper and can do nothing special: so does a file.
struct Printer {
    struct Paper {
        std::int16_t id;
        std::string keyword;
        Size size;
        Rect margins; // what cannot be printed along each edge
    };
    struct Bin {
        std::int16_t id;
        std::string keyword, name; // the name is UTF-8
    };
    struct Resolution {
        std::int16_t x, y;
        std::string keyword;
    };

    void AddPaper(const std::string& keyword, Size size, const Rect& margins); // both give it its number
    void AddBin(const std::string& keyword, const std::string& name);

    const Paper* FindPaper(Size size) const; // to within 0.9 mm
    const Bin* FindBin(const std::string& keyword) const;
    Rect GetMargins(const DevMode& mode) const; // of the sheet, as it is turned

    /// What it makes of a wish: each value that it cannot follow stays as it is in `before`.
    DevMode Merge(const DevMode& wanted, DevMode before) const;

    JobOptions GetOptions(const DevMode& mode) const; // all but paper and copies
    std::string GetMedia(const DevMode& mode) const;  // the paper

    std::string name, driver;
    std::vector<Paper> papers;
    Size smallestPaper{1, 1}, largestPaper{INT32_MAX, INT32_MAX}; // of any other size
    Rect customMargins;
    std::vector<Bin> bins;
    std::vector<Resolution> resolutions;
    std::set<JobOptions::value_type> choices; // of its own options, and how many pages share a sheet
    DevMode defaults;                         // whose fields tell the rest

private:
    const Paper* PaperOf(const DevMode& mode) const;
    void MergePaper(const DevMode& wanted, DevMode& mode) const;
    void MergeQuality(const DevMode& wanted, DevMode& mode) const;
};

}
