#pragma once
#include <optional>
#include <string>

/// The path that the user chooses, or nothing. A name without an extension gets that of the chosen type, before the
/// user is asked whether to replace the file.
namespace tyx {

class DocData;

std::optional<std::string> ShowOpenFileDialog(const DocData& document, const std::string& initialName);
std::optional<std::string> ShowSaveFileDialog(const DocData& document, const std::string& initialName);

}
