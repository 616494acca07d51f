// What the writers of the formats read.
#include "pagelib/api/Property.h"

using namespace tyx;
using namespace tyx::form;

PROPERTY(DocExportType, Number, &ExportOptions::type)
PROPERTY(Compression, Number, &ExportOptions::compression)
PROPERTY(ExportNonPrintableObjects, Number, &ExportOptions::nonPrintableObjects)
PROPERTY(DocExportPictureQuality, Number, &ExportOptions::pictureQuality)
PROPERTY(DocExportPictureResolution, Number, &ExportOptions::pictureResolution)
PROPERTY(MailAutoAttachDocType, Number, &ExportOptions::mailAttachmentType)
SETTER(TyxSetTitle, Bytes, &PdfSettings::title)
SETTER(TyxSetAuthor, Bytes, &PdfSettings::author)
SETTER(TyxSetSubject, Bytes, &PdfSettings::subject)
SETTER(TyxSetKeywords, Bytes, &PdfSettings::keywords)
SETTER(TyxSetCreator, Bytes, &PdfSettings::creator)

GETTER(TyxGetPDFVersion, Number, &PdfSettings::version)
PROPERTY(EmbedAllFonts, Bit<PdfSettings::EmbedAllFonts>, &PdfSettings::flags)
PROPERTY(SubsetAllFonts, Bit<PdfSettings::SubsetAllFonts>, &PdfSettings::flags)
PROPERTY(FastWebView, Bit<PdfSettings::FastWebView>, &PdfSettings::flags)
PROPERTY(UseTempFiles, Bit<PdfSettings::SpoolPages | PdfSettings::SpoolBody>, &PdfSettings::flags)
PROPERTY(Encryption, Number, &ExportOptions::encryption)
PROPERTY(EncryptionKeyLength, Number, &PdfSettings::keyLength)
PROPERTY(Protection, Number, &PdfSettings::permissions)
SETTER(TyxSetUserPassword, Bytes, &PdfSettings::userPassword)
SETTER(TyxSetOwnerPassword, Bytes, &PdfSettings::ownerPassword)

PROPERTY(HtmlScale, Real, &HtmlOptions::scale)
PROPERTY(HtmlWordSpacing, Real, &HtmlOptions::wordSpacing)
PROPERTY(HtmlRtfLineSpacing, Number, &HtmlOptions::rtfLineSpacing)
PROPERTY(HtmlCopyImages, Number, &HtmlOptions::copyImages)
PROPERTY(HtmlPageBorders, Number, &HtmlOptions::pageBorders)
PROPERTY(HtmlPageSeparators, Number, &HtmlOptions::pageSeparators)
PROPERTY(XmlPictureExport, Number, &ExportOptions::xmlPictures)
PROPERTY(OdtTextWidthScale, Hundredths, &OdtOptions::textWidthScale)
PROPERTY(OdtTextPtSizeScale, Real, &OdtOptions::textPtSizeScale)
PROPERTY(OdtLineHeight, Hundredths, &OdtOptions::lineHeight)
PROPERTY(OdtAutoTextboxHeight, Number, &OdtOptions::autoTextboxHeight)
PROPERTY(OdtPositionProtect, Number, &OdtOptions::positionProtect)

PROPERTY(JpegExportOptions, Number, &PictureExportSettings::jpegOptions)
PROPERTY(TiffExportOptions, Number, &PictureExportSettings::tiffOptions)
PROPERTY(GifExportOptions, Number, &PictureExportSettings::gifOptions)
PROPERTY(BmpExportOptions, Number, &PictureExportSettings::bmpOptions)
PROPERTY(PnmExportOptions, Number, &PictureExportSettings::pnmOptions)
SETTER(TyxSetPictureExportColorDepth, Number, &PictureExportSettings::colorDepth)
SETTER(TyxSetPictureExportDither, Number, &PictureExportSettings::dither)

void TyxSetPDFVersion(TyxHandle doc, int32_t version)
{
    SetProperty<Number>(doc, &PdfSettings::version, version);
    TyxSetEncryptionKeyLength(doc, version == 1300 ? 40 : 128);
}

void TyxSetFontControl(TyxHandle doc, const char* name, const char* substitute, int32_t embed, int32_t subset)
{
    if (!name) return;
    OnDocument(doc, [&](DocData& document) {
        document.exportOptions.pdf.fontControls.push_back(
            {name, std::string(TextOf(substitute)), embed != 0, subset != 0});
    });
}

void TyxResetFontControl(TyxHandle doc)
{
    OnDocument(doc, [](DocData& document) { document.exportOptions.pdf.fontControls.clear(); });
}
