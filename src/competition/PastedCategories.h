#pragma once
#include "competition/PastedSheet.h"
#include <QHash>
#include <QSet>

/// The categories, types of boat, ages and sexes of a pasted sheet. It has some of them, by code or by name and in any
/// spelling; the others follow from these, and from what was known of the boat.
class PastedCategories {
public:
    PastedCategories(CBase& base, const std::vector<Target>& targets);

    /// A text for a column as it is to be stored. Codes stand as the lists or the race have them; what is not there yet is
    /// spelled as it first was here.
    QString SpellingOf(const QString& column, const QString& text);

    /// Completes a boat that has the cells of its line already; `before` is the boat without them.
    void Complete(const CSqlRecord& before, CSqlRecord& boat);

private:
    bool IsPasted(const QString& column) const { return pasted.contains(column); }
    bool Says(const CSqlRecord& boat, const char* column) const { return IsPasted(column) && !boat.IsNull(column); }
    const CSqlTable& ListOf(const QString& name) const;

    void FollowSex(CSqlRecord& boat) const;
    static void KeepFullType(const CSqlRecord& before, CSqlRecord& boat);
    void FollowCode(const CSqlRecord& before, CSqlRecord& boat, const QString& name) const;
    void FollowName(CSqlRecord& boat, const QString& name);

    void FollowType(const CSqlRecord& before, CSqlRecord& boat) const;
    void FollowCategory(const CSqlRecord& before, CSqlRecord& boat) const;
    QString AgeOfCategory(const CSqlRecord& before, const CSqlRecord& boat) const;
    QString AgeInsteadOfCategory(const CSqlRecord& boat) const;
    bool IsFullType(const QString& type) const;
    void TakeAge(const CSqlRecord& before, CSqlRecord& boat, const QString& age);
    QString CategoryOf(const QString& type, const QString& age);

    CBase& base;
    const CSqlTable categories;                                   // of the lists and of the race
    QHash<std::pair<QString, QString>, int> rowsByName;           // by list and Libelle
    QSet<QString> pasted;                                         // columns
    QHash<std::pair<QString, QString>, QString> spellings, usual; // by column and text, by type and age
};
