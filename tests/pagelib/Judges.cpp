#include "Judges.h"
#include <fstream>
#include <sstream>

std::string Judges::Path(std::string_view name) const { return folder.path().toStdString().append("/").append(name); }

void Judges::Put(std::string_view name, std::string_view bytes) const { std::ofstream(Path(name)) << bytes; }

std::string Judges::Get(std::string_view name) const
{
    std::ostringstream bytes;
    bytes << std::ifstream(Path(name)).rdbuf();
    return bytes.str();
}

Judges::Verdict Judges::Run(const std::string& shellCommand) const
{
    const int status = std::system(("cd '" + Path("") + "' && { " + shellCommand + "\n} > .output 2>&1").c_str());
    return {WEXITSTATUS(status), Get(".output")};
}

std::string Judges::FaultsOfPdf(const std::string& name, const std::string& password) const
{
    const Verdict verdict = Run("qpdf --check --password='" + password + "' " + name);
    return verdict.status == 0 && !Contains(verdict.output, "WARNING") ? "" : verdict.output;
}

int CountOf(std::string_view text, std::string_view part)
{
    int count = 0;
    for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + part.size())) ++count;
    return count;
}
