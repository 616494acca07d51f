#include "pagelib/export/odt/OdtPackage.h"
#include "pagelib/export/Markup.h"
#include "pagelib/export/odt/OdtCommonStyles.h"

namespace tyx {

namespace {

constexpr std::string_view extendedProperties =
    "http://schemas.openxmlformats.org/officeDocument/2006/extended-properties";

constexpr std::pair<std::string_view, std::string_view> namespaces[] = {
    {"office", "urn:oasis:names:tc:opendocument:xmlns:office:1.0"},
    {"style", "urn:oasis:names:tc:opendocument:xmlns:style:1.0"},
    {"text", "urn:oasis:names:tc:opendocument:xmlns:text:1.0"},
    {"table", "urn:oasis:names:tc:opendocument:xmlns:table:1.0"},
    {"draw", "urn:oasis:names:tc:opendocument:xmlns:drawing:1.0"},
    {"fo", "urn:oasis:names:tc:opendocument:xmlns:xsl-fo-compatible:1.0"},
    {"meta", "urn:oasis:names:tc:opendocument:xmlns:meta:1.0"},
    {"number", "urn:oasis:names:tc:opendocument:xmlns:datastyle:1.0"},
    {"svg", "urn:oasis:names:tc:opendocument:xmlns:svg-compatible:1.0"},
    {"chart", "urn:oasis:names:tc:opendocument:xmlns:chart:1.0"},
    {"dr3d", "urn:oasis:names:tc:opendocument:xmlns:dr3d:1.0"},
    {"form", "urn:oasis:names:tc:opendocument:xmlns:form:1.0"},
    {"script", "urn:oasis:names:tc:opendocument:xmlns:script:1.0"},
    {"config", "urn:oasis:names:tc:opendocument:xmlns:config:1.0"},
    {"manifest", "urn:oasis:names:tc:opendocument:xmlns:manifest:1.0"},
    {"xlink", "http://www.w3.org/1999/xlink"},
    {"dc", "http://purl.org/dc/elements/1.1/"},
    {"dcterms", "http://purl.org/dc/terms/"},
    {"math", "http://www.w3.org/1998/Math/MathML"},
    {"dom", "http://www.w3.org/2001/xml-events"},
    {"xforms", "http://www.w3.org/2002/xforms"},
    {"xsd", "http://www.w3.org/2001/XMLSchema"},
    {"xsi", "http://www.w3.org/2001/XMLSchema-instance"},
    {"ooo", "http://openoffice.org/2004/office"},
    {"ooow", "http://openoffice.org/2004/writer"},
    {"oooc", "http://openoffice.org/2004/calc"},
    {"w", "http://schemas.openxmlformats.org/wordprocessingml/2006/main"},
    {"ex", extendedProperties},
};

/// `prefixes` have a blank on either side.
OdtNode& Declare(OdtNode& root, std::string_view prefixes)
{
    for (const auto& [prefix, name] : namespaces)
        if (prefixes.find(std::string(" ").append(prefix) + ' ') != prefixes.npos)
            root.SetAttribute(std::string("xmlns:").append(prefix), name);
    return root;
}

OdtNode& AddRoot(OdtNode& part, std::string_view name, std::string_view prefixes)
{
    part.AppendDeclaration();
    return Declare(Add(part, name), prefixes);
}

OdtNode& AddStyledRoot(OdtNode& part, std::string_view name)
{
    constexpr std::string_view prefixes =
        " office style text table draw fo xlink dc meta number svg chart dr3d math form script ooo ooow oooc dom ";
    return AddRoot(part, name, prefixes).SetAttribute("office:version", "1.0");
}

OdtNode& AddContentRoot(OdtNode& part)
{
    OdtNode& root = Declare(AddStyledRoot(part, "office:document-content"), " xforms xsd xsi ");
    Add(root, "office:scripts");
    return root;
}

std::string Meta()
{
    const std::tm now = LocalTime();
    char digits[32];
    const std::string_view time(digits, std::strftime(digits, sizeof digits, "%Y-%m-%dT%H:%M:%S", &now));
    CCompactXMLDocument part;
    OdtNode& root = AddRoot(part, "office:document-meta", " office dc dcterms meta ex ");
    OdtNode& meta = Add(root.SetAttribute("xmlns", extendedProperties), "office:meta");
    Add(meta, "meta:generator").AppendText("TYX-ODF Converter v1.0.0");
    for (const char* name : {"meta:creation-date", "dc:date", "meta:print-date"}) Add(meta, name).AppendText(time);
    Add(meta, "meta:editing-cycles").AppendText("1");
    return part.Serialize();
}

std::string Settings()
{
    CCompactXMLDocument part;
    OdtNode& settings =
        Add(AddRoot(part, "office:document-settings", " office xlink config w ooo "), "office:settings");
    for (const char* name : {"ooo:view-settings", "ooo:configuration-settings"})
        Add(settings, "config:config-item-set", {{"config:name", name}});
    return part.Serialize();
}

std::string Manifest()
{
    CCompactXMLDocument part;
    OdtNode& root = AddRoot(part, "manifest:manifest", " manifest ");
    const auto add = [&](std::string_view type, std::string_view path) {
        Add(root, "manifest:file-entry", {{"manifest:media-type", type}, {"manifest:full-path", path}});
    };
    add("application/vnd.oasis.opendocument.text", "/");
    for (const char* path : {"content.xml", "meta.xml", "styles.xml", "settings.xml"}) add("text/xml", path);
    return part.Serialize();
}

}

COdtContent::COdtContent()
    : root(AddContentRoot(*this)),
      fontFaces(Add(root, "office:font-face-decls")),
      automaticStyles(Add(root, "office:automatic-styles"))
{
    OdtNode& text = Add(Add(root, "office:body"), "office:text", {{"text:use-soft-page-breaks", "true"}});
    Add(text, "office:forms", {{"form:automatic-focus", "false"}, {"form:apply-design-mode", "false"}});
    OdtNode& sequences = Add(text, "text:sequence-decls");
    for (const char* sequence : {"Illustration", "Table", "Text", "Drawing"})
        Add(sequences, "text:sequence-decl", {{"text:display-outline-level", "0"}, {"text:name", sequence}});
}

COdtStyles::COdtStyles()
    : root(AddStyledRoot(*this, "office:document-styles")),
      fontFaces(Add(root, "office:font-face-decls")),
      styles(Add(root, "office:styles")),
      automaticStyles(Add(root, "office:automatic-styles")),
      masterStyles(Add(root, "office:master-styles"))
{
    AddCommonStyles(styles);
}

OdtPackage::OdtPackage(RfwStream& target) : archive(target)
{
    AddFontFace("Tahoma1", "Tahoma");
    AddFontFace("Times New Roman", "'Times New Roman'");
    AddFontFace("Arial", "Arial");
    AddFontFace("Arial Unicode MS", "'Arial Unicode MS'");
    AddFontFace("MS Mincho", "'MS Mincho'");
    AddFontFace("Tahoma", "Tahoma");
}

void OdtPackage::DeclareFont(const std::string& name) { AddFontFace(name, name); }

void OdtPackage::AddFontFace(const std::string& name, std::string_view family)
{
    if (!fonts.insert(name).second) return;
    for (OdtNode* faces : {&content.fontFaces, &styles.fontFaces})
        Add(*faces, "style:font-face", {{"style:name", name}, {"svg:font-family", family}});
}

std::string OdtPackage::AddPicture(const PictureFile& picture)
{
    if (!picture) return {};
    const std::string reference = Numbered("Pictures/", ++pictureCount).append(picture.GetExtension());
    archive.Add(reference, picture.bytes);
    return reference;
}

void OdtPackage::AddContent()
{
    const std::string xml = content.Serialize();
    const std::size_t endOfText = xml.rfind("</office:text>");
    pages.Add(std::string_view(xml).substr(endOfText));
    archive.Add("content.xml", std::string_view(xml).substr(0, endOfText), pages);
}

void OdtPackage::Complete()
{
    archive.Add("meta.xml", Meta());
    archive.Add("settings.xml", Settings());
    archive.Add("styles.xml", styles.Serialize());
    AddContent();
    archive.Add("META-INF/manifest.xml", Manifest());
    archive.Close();
}

}
