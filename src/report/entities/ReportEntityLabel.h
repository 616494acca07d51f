#pragma once
#include "report/entities/DiagramEntity.h"
#include "report/entities/ReportEntitySettings.h"

class QFont;
struct PlacedText;
struct TextLook;

/// A text. With line feeds it is broken between words and begins at the top; without, it is one line.
class CReportEntityLabel : public CDiagramEntity {
public:
    CReportEntityLabel();
    QString GetTypeName() const override { return QStringLiteral("report_label"); }
    QString GetText() const override { return text; }
    void SetText(const QString& value) override { text = value; }
    void Correct(const QString& typed); // by the user: a name that has grown would be cut where its cell ends

    QFont FontAt(int size) const;                             // in pixels of the page
    int FitFontSize(QSize room, const QString& sample) const; // its own size, or the largest that fits; 2 at least
    bool IsWhole() const;                                     // nothing of its text is cut
    QSize Inset() const;                                      // between each edge and its text
    void Draw(PageCanvas& canvas) const override;

    ReportFont font = EntitySettings().font;
    int alignment = EntitySettings().alignment;
    int rotation = 0; // in tenths of a degree against the clock
    bool autoFit = false;
    QSize fitAllowance{0, 0};   // of its room, what fitting leaves unused
    Stroke border{.on = false}; // not drawn with a width of 0
    int borderSpacing = 2;      // between the frame and the text
    QSize spacing{0, 0};        // around the text without a frame

    /// One text was broken into the label above and this one: what stood between them.
    std::optional<QString> joint{};

private:
    std::unique_ptr<CDiagramEntity> Copy() const override { return std::make_unique<CReportEntityLabel>(*this); }
    QString OwnFields() const override;
    void ReadOwnFields(TokenReader& fields) override;
    bool HasFrame() const { return border.on && border.width > 0; }
    TextLook LookAt(int size) const;
    PlacedText Placed() const;

    QString text;
};

/// The place of a data field in a template. It shows its title.
class CReportEntityField : public CDiagramEntity {
public:
    CReportEntityField() : CDiagramEntity({0, 0}) { title = "Fieldname"; }
    QString GetTypeName() const override { return QStringLiteral("report_field"); }
    void Draw(PageCanvas& canvas) const override;

    ReportFont font = EntitySettings().font;
    int alignment = EntitySettings().alignment;

private:
    std::unique_ptr<CDiagramEntity> Copy() const override { return std::make_unique<CReportEntityField>(*this); }
    QString OwnFields() const override;
    void ReadOwnFields(TokenReader& fields) override;
};
