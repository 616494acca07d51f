#pragma once
#include <string>

/// A document file names other files from its own folder, with backslashes.
namespace tyx {

/// Takes either slash. Without a base file, the name counts from the current folder.
std::string ResolveRelativePath(const std::string& baseFile, std::string storedName);

/// The target's whole path when the two have no folder in common. Both paths are absolute.
std::string MakeRelativePath(const std::string& baseFile, const std::string& target);

}
