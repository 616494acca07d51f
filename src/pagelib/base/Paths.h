#pragma once
#include <string>

/// A document file names other files from its own folder, with backslashes.
namespace tyx {

/// Takes either slash. Without a base file, the name counts from the current folder.
std::string ResolveRelativePath(const std::string& baseFile, std::string storedName);

/// The same for a file that is to be read. Another system may have written its name: one that does not exist is also
/// tried in any letter case, and as Windows-1252.
std::string FindStoredFile(const std::string& baseFile, const std::string& storedName);

/// The target's whole path when the two have no folder in common. Both paths are absolute.
std::string MakeRelativePath(const std::string& baseFile, const std::string& target);

/// The same for a picture's name, which stays as it is unless it is a whole path.
std::string StoredName(const std::string& baseFile, const std::string& name);

}
