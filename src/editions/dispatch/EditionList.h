#pragma once
#include <QString>
#include <vector>

class CIniDocument;

/// The reports that a settings file offers, in groups:
///
///     [EDITION]
///     Section1=Departs|Listes de départ
///     [Departs]
///     Edition1=SLALOM_DEPART_CATEGORIE|Départs par catégorie
struct EditionList {
    explicit EditionList(const CIniDocument& file);

    /// The first code that begins so; else the first that holds what follows the first "_", so that "SLA_RESULTAT"
    /// finds a result too. Empty without one.
    QString FindCode(const QString& beginning) const;

    struct Entry {
        QString code, label;
    };
    struct Group {
        QString label;
        std::vector<Entry> editions;
    };
    std::vector<Group> groups;
};
