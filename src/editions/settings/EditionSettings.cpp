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

// ---- Logos

void CEditionSettings::LoadLogos(const QString& section)
{
    logos.RemoveAllRows();
    if (logos.GetNbColumns() == 0) {
        for (const char* name : {"Ref", "X", "Y", "Width", "Height", "Anchor", "Context"})
            logos.AddColumn({CSqlString(), name});
        for (const char* name : {"x", "y", "x2", "y2"}) logos.AddColumn({CSqlLong(), name});
    }
    for (const QString& key : GetKeys(section)) {
        QStringList items = GetSubString(section, key, '|', true);
        if (!key.startsWith("LOGO") || items.isEmpty()) continue;
        if (QString& file = items[Ref]; file.startsWith(".\\")) {
            const QString found = FindFile(file);
            file = found.isEmpty() ? ProgramFolder() + file.mid(2).replace('\\', '/') : found;
        }
        const int row = logos.GetNbRows();
        logos.SetNbRows(row + 1);
        for (int column = Ref; column <= Context; ++column) logos.SetCellString(row, column, items.value(column));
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
    static constexpr const char* sides[] = {"BB", "BB", "MB", "EB", "EM", "EE", "ME", "BE", "BM", "MM"};
    const int anchor = LogoNumber(row, Anchor);
    const char* side = sides[anchor >= 1 && anchor <= 9 ? anchor : 1];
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

std::vector<CEditionSettings::PlacedLogo> CEditionSettings::PlaceLogos(int page, QSize paper)
{
    LoadLogos(GetString("PAGE", page == 1 ? "LogoPage1" : "LogoPage2"));
    std::vector<PlacedLogo> placed;
    for (int row = 0; row < logos.GetNbRows(); ++row) {
        const QString file = logos.GetCell(row, Ref);
        if (const auto picture = PictureFile::Load(file))
            placed.push_back({file,
                Anchored(row, Completed({LogoNumber(row, Width), LogoNumber(row, Height)}, picture->size), paper)});
    }
    return placed;
}
