#pragma once
#include <QTemporaryDir>
#include <string>
#include <string_view>

/// A folder for the files of one test, and the independent tools that judge them:
///
///     Judges judges;
///     judges.Put("a.pdf", bytes);
///     EXPECT_EQ(judges.Run("pdftotext a.pdf -").output, "Bonjour\n\n\f");
class Judges {
public:
    struct Verdict {
        int status;
        std::string output; // with the errors
    };

    std::string Path(std::string_view name) const;
    void Put(std::string_view name, std::string_view bytes) const;
    std::string Get(std::string_view name) const;
    Verdict Run(const std::string& shellCommand) const; // in the folder

    /// What qpdf has against a file; empty when it has not even a warning.
    std::string FaultsOfPdf(const std::string& name, const std::string& password = {}) const;

private:
    QTemporaryDir folder;
};

inline bool Contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }
int CountOf(std::string_view text, std::string_view part);
