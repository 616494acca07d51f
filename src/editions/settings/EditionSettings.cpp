#include "editions/settings/EditionSettings.h"
#include "core/Folders.h"
#include "core/Number.h"
#include "report/drawing/PictureFile.h"

bool CEditionSettings::OpenOwn(const QString& name)
{
    const QString path = FindFile(name);
    const bool isThere = Open(path);
    if (!path.startsWith(HomeFolder())) SaveAs(HomeFolder() + name);
    return isThere;
}

void CEditionSettings::SetPrefix(const QString& code) { prefix = code.isEmpty() ? code : code + "::"; }

// ---- Values

int CEditionSettings::GetNumber(const QString& section, const QString& key, int missing) const
{
    static const QRegularExpression number(R"(^\s*[-+]?\d)");
    const QString text = GetString(section, key);
    return text.contains(number) ? LeadingInt(text) : missing;
}

int CEditionSettings::Read(const Key<int>& key) const
{
    return GetNumber(prefix + key.section, key.name, GetNumber(key.section, key.name, key.missing));
}

QString CEditionSettings::Read(const Key<const char*>& key) const
{
    return GetString(prefix + key.section, key.name, GetString(key.section, key.name, key.missing));
}

void CEditionSettings::Write(const Key<int>& key, int value)
{
    Override(key.section, key.name, QString::number(value), value == GetNumber(key.section, key.name, key.missing));
}

void CEditionSettings::Write(const Key<const char*>& key, const QString& value)
{
    Override(key.section, key.name, value, value == GetString(key.section, key.name, key.missing));
}

void CEditionSettings::Override(const QString& section, const QString& key, const QString& value, bool isCommon)
{
    if (isCommon && !prefix.isEmpty()) DeleteKey(prefix + section, key);
    else SetString(prefix + section, key, value);
}

void CEditionSettings::CopyFrom(const CEditionSettings& source)
{
    for (const auto& key :
        {format, orientation, leftFirst, rightFirst, topFirst, bottomFirst, left, right, top, bottom})
        Write(key, source.Read(key));
    for (const auto& key : {everyRow, rupture, header, firstHeader, trailer}) Write(key, source.Read(key));
    for (const int page : {1, 2}) SetPageLogos(page, source.GetPageLogos(page));
    for (const QString& section : GetLogoSections())
        while (HasSection(section)) DeleteSection(section);
    for (const QString& section : source.GetLogoSections()) CopySection(section, source, section);
}

void CEditionSettings::CopySection(const QString& section, const CIniDocument& source, const QString& sourceSection)
{
    for (const QString& key : source.GetKeys(sourceSection))
        SetString(section, key, source.GetString(sourceSection, key));
}

// ---- Logos

QStringList CEditionSettings::GetLogoSections() const
{
    QStringList found = GetSections().filter(QRegularExpression("^LOGO"));
    found.removeDuplicates();
    return found;
}

QStringList CEditionSettings::GetLogoLine(const QString& section, const QString& key) const
{
    QStringList items = GetSubString(section, key, '|', true);
    if (!items.isEmpty()) items.resize(Context + 1);
    return items;
}

CEditionSettings::LogoLines CEditionSettings::GetLogoLines(const QString& section) const
{
    LogoLines lines;
    for (const QString& key : GetKeys(section))
        if (const QStringList items = GetLogoLine(section, key); key.startsWith("LOGO") && !items.isEmpty())
            lines << items;
    return lines;
}

void CEditionSettings::SetLogoLines(const QString& section, const LogoLines& lines)
{
    QStringList written;
    for (QStringList items : lines) {
        const QString key = "LOGO" + QString::number(written.size() + 1);
        if (items != GetLogoLine(section, key))
            SetString(section, key, items.replaceInStrings("|", " ").join('|') + '|');
        written << key;
    }
    for (const QString& key : GetKeys(section))
        if (key.startsWith("LOGO") && !written.contains(key)) DeleteKey(section, key);
}

void CEditionSettings::SetPageLogos(int page, const QString& section)
{
    if (section.compare(GetPageLogos(page).trimmed(), Qt::CaseInsensitive) != 0)
        SetString("PAGE", LogoKey(page), section);
}

void CEditionSettings::LoadLogos(const QString& section)
{
    logos.RemoveAllRows();
    if (logos.GetNbColumns() == 0) {
        for (const char* name : {"Ref", "X", "Y", "Width", "Height", "Anchor", "Context"})
            logos.AddColumn({CSqlString(), name});
        for (const char* name : {"x", "y", "x2", "y2"}) logos.AddColumn({CSqlLong(), name});
    }
    for (QStringList items : GetLogoLines(section)) {
        if (QString& file = items[Ref]; file.startsWith(".\\")) {
            const QString found = FindFile(file);
            file = found.isEmpty() ? ProgramFolder() + file.mid(2).replace('\\', '/') : found;
        }
        const int row = logos.GetNbRows();
        logos.SetNbRows(row + 1);
        for (int column = Ref; column <= Context; ++column) logos.SetCellString(row, column, items[column]);
    }
}

int CEditionSettings::LogoNumber(int row, LogoColumn column) const
{
    return Bounded(LeadingInt(logos.GetCell(row, column)));
}

// The two edges in one direction; `side` is 'B' the beginning of the page, 'M' its middle, 'E' its end.
static std::pair<int, int> Edges(char side, int offset, int size, int page)
{
    if (size <= 0) return {offset, side == 'B' ? CEditionSettings::noEdge : page - offset};
    const int start = side == 'B' ? offset : side == 'M' ? offset + (page - size) / 2 : page - offset - size;
    return {start, start + size};
}

PageRect CEditionSettings::Anchored(int row, QSize size, QSize paper) const
{
    // Across and down, for the anchors 1 to 9: clockwise from the top left, then the middle. Any other counts as 1.
    static constexpr const char* sides[] = {"BB", "MB", "EB", "EM", "EE", "ME", "BE", "BM", "MM"};
    const int anchor = LogoNumber(row, Anchor);
    const char* side = sides[anchor >= 1 && anchor <= 9 ? anchor - 1 : 0];
    const auto [x, x2] = Edges(side[0], LogoNumber(row, X), size.width(), paper.width());
    const auto [y, y2] = Edges(side[1], LogoNumber(row, Y), size.height(), paper.height());
    return {x, y, x2, y2};
}

void CEditionSettings::ComputeLogoPositions(int pageWidth, int pageHeight)
{
    for (int row = 0; row < logos.GetNbRows(); ++row) {
        const PageRect place =
            Anchored(row, {LogoNumber(row, Width), LogoNumber(row, Height)}, {pageWidth, pageHeight});
        logos.SetCellInt(row, Left, place.left);
        logos.SetCellInt(row, Top, place.top);
        logos.SetCellInt(row, Right, place.right);
        logos.SetCellInt(row, Bottom, place.bottom);
    }
}

static QSize Completed(QSize size, QSize pixels)
{
    if (!size.isEmpty()) return size;
    if (size.width() <= 0 && size.height() <= 0) return pixels * 254 / dpi;
    return pixels.scaled(
        size.width() > 0 ? size.width() : farthest, size.height() > 0 ? size.height() : farthest, Qt::KeepAspectRatio);
}

PageRect CEditionSettings::PlaceLogo(int row, QSize pixels, QSize paper) const
{
    return Anchored(row, Completed({LogoNumber(row, Width), LogoNumber(row, Height)}, pixels), paper);
}

std::vector<CEditionSettings::PlacedLogo> CEditionSettings::PlaceLogos(int page, QSize paper)
{
    LoadLogos(GetPageLogos(page));
    std::vector<PlacedLogo> placed;
    for (int row = 0; row < logos.GetNbRows(); ++row) {
        const QString file = logos.GetCell(row, Ref);
        if (const auto picture = PictureFile::Load(file))
            placed.push_back({file, PlaceLogo(row, picture->size, paper)});
    }
    return placed;
}
