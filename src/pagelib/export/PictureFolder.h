#pragma once
#include "pagelib/base/TyxError.h"
#include "pagelib/export/WrittenPictures.h"

namespace tyx {

/// The folder beside an exported file that holds its pictures: "a.html.img" for "a.html", made with the first one.
/// Files that are there already stay, for an older export may need them; those of an export that fails are taken back.
class PictureFolder {
public:
    explicit PictureFolder(RfwStream& target);
    PictureFolder(const PictureFolder&) = delete;
    ~PictureFolder();

    bool IsPossible() const { return !path.empty(); } // a stream without a name has none

    struct Added {
        std::string path; // the whole one, unless it failed
        TyxError error = TyxError::None;
    };
    Added Add(const PictureFile& picture); // under a number that no file there has
    void Keep();                           // at the end of the export; does nothing when the target cannot be flushed

private:
    RfwStream& target;
    std::string path;
    std::vector<std::string> added;
    unsigned number = 0;
    bool isNew = false;
};

}
