#pragma once
#include "data/documents/IniDocument.h"
#include "report/style/Units.h"

/// The paper, margins, fonts and logos in a file of reports. A value holds for all of them, unless the report that the
/// prefix names has its own: [MARGIN], then [SLALOM_DEPART_MANCHE::MARGIN]. Lengths are tenths of a millimetre. A deleted
/// key is absent at once.
///
///     CEditionSettings settings;
///     settings.OpenOwn("EDITION_SLA.INI");
///     settings.SetPrefix(code);
///     settings.SetMarginLeft(150);
///     settings.Save();
class CEditionSettings : public CIniDocument {
public:
    CEditionSettings() { forgetsDeletedKeys = true; }
    bool OpenOwn(const QString& name);   // the user's file, else the shipped one, which is saved as the user's
    void SetPrefix(const QString& code); // empty: none
    int GetNumber(const QString& section, const QString& key, int missing) const; // also for what is no number

    int GetMarginLeftFirst() const { return Read(leftFirst); }
    int GetMarginRightFirst() const { return Read(rightFirst); }
    int GetMarginTopFirst() const { return Read(topFirst); }
    int GetMarginBottomFirst() const { return Read(bottomFirst); }
    int GetMarginLeft() const { return Read(left); }
    int GetMarginRight() const { return Read(right); }
    int GetMarginTop() const { return Read(top); }
    int GetMarginBottom() const { return Read(bottom); }
    int GetPageOrientation() const { return Read(orientation); } // 1 portrait, 2 landscape
    int GetPageFormat() const { return Read(format); }           // 8 A3, 9 A4, 11 A5
    QString GetContextEveryRow() const { return Read(everyRow); }
    QString GetContextRupture() const { return Read(rupture); }
    QString GetContextHeader() const { return Read(header); }
    QString GetContextFirstHeader() const { return Read(firstHeader); }
    QString GetContextTrailer() const { return Read(trailer); }

    // A report keeps only what differs from the value of all
    void SetMarginLeftFirst(int value) { Write(leftFirst, value); }
    void SetMarginRightFirst(int value) { Write(rightFirst, value); }
    void SetMarginTopFirst(int value) { Write(topFirst, value); }
    void SetMarginBottomFirst(int value) { Write(bottomFirst, value); }
    void SetMarginLeft(int value) { Write(left, value); }
    void SetMarginRight(int value) { Write(right, value); }
    void SetMarginTop(int value) { Write(top, value); }
    void SetMarginBottom(int value) { Write(bottom, value); }
    void SetPageOrientation(int value) { Write(orientation, value); }
    void SetPageFormat(int value) { Write(format, value); }
    void SetContextEveryRow(const QString& font) { Write(everyRow, font); }
    void SetContextRupture(const QString& font) { Write(rupture, font); }
    void SetContextHeader(const QString& font) { Write(header, font); }
    void SetContextFirstHeader(const QString& font) { Write(firstHeader, font); }
    void SetContextTrailer(const QString& font) { Write(trailer, font); }

    void CopyFrom(const CEditionSettings& source); // the values of its report, and all its logos
    void CopySection(const QString& section, const CIniDocument& source, const QString& sourceSection);

    // ---- Logos

    enum LogoColumn { Ref, X, Y, Width, Height, Anchor, Context, Left, Top, Right, Bottom }; // the last: x, y, x2, y2
    static constexpr int noEdge = 999990;                                                    // of a logo without a size

    using LogoLines = QList<QStringList>; // of a set, as they are stored: the items from Ref to Context
    QStringList GetLogoSections() const;
    LogoLines GetLogoLines(const QString& section) const;
    void SetLogoLines(const QString& section, const LogoLines& lines);
    QString GetPageLogos(int page) const { return GetString("PAGE", LogoKey(page)); } // a section; empty: none
    void SetPageLogos(int page, const QString& section);

    CSqlTable logos;
    void LoadLogos(const QString& section);
    void ComputeLogoPositions(int pageWidth, int pageHeight);

    struct PlacedLogo {
        QString file;
        PageRect place;
    };
    /// The set of that page, as it prints. The picture gives a size that is missing; one that cannot be read is left out.
    std::vector<PlacedLogo> PlaceLogos(int page, QSize paper);
    PageRect PlaceLogo(int row, QSize pixels, QSize paper) const; // one of `logos`, whose picture has that many pixels

private:
    template <class Value> struct Key {
        const char *section, *name;
        Value missing;
    };
    static constexpr Key<int> leftFirst{"MARGIN", "LEFTFIRST", 100}, rightFirst{"MARGIN", "RIGHTFIRST", 100},
        topFirst{"MARGIN", "TOPFIRST", 100}, bottomFirst{"MARGIN", "BOTTOMFIRST", 100}, left{"MARGIN", "LEFT", 100},
        right{"MARGIN", "RIGHT", 100}, top{"MARGIN", "TOP", 100}, bottom{"MARGIN", "BOTTOM", 100},
        orientation{"PAGE", "ORIENTATION", 1}, format{"PAGE", "FORMAT", 9};
    static constexpr Key<const char*> everyRow{"CONTEXT", "EveryRow", "'Arial Narrow' S 10 VCE"},
        rupture{"CONTEXT", "Rupture", "'Arial Narrow' B S 12"}, header{"CONTEXT", "Header", "'Times New Roman' B S 14"},
        firstHeader{"CONTEXT", "FirstHeader", "'Arial Narrow' S 8"},
        trailer{"CONTEXT", "Trailer", "'Arial Narrow' S 6 I"};

    int Read(const Key<int>& key) const;
    QString Read(const Key<const char*>& key) const;
    void Write(const Key<int>& key, int value);
    void Write(const Key<const char*>& key, const QString& value);
    void Override(const QString& section, const QString& key, const QString& value, bool isCommon);
    static const char* LogoKey(int page) { return page == 1 ? "LogoPage1" : "LogoPage2"; }
    QStringList GetLogoLine(const QString& section, const QString& key) const; // empty: there is none
    int LogoNumber(int row, LogoColumn column) const;
    PageRect Anchored(int row, QSize size, QSize paper) const;

    QString prefix;
};
