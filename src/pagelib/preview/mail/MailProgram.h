#pragma once
#include <string>
#include <vector>

/// The user's mail program, reached through xdg-email.
namespace tyx {

bool FindMailProgram();

/// Waits two seconds at most, since the tool may last as long as the program: false when it has failed by then.
bool OpenDraft(const std::string& mailtoAddress, const std::vector<std::string>& files);

}
