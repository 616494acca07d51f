#pragma once
#include "report/style/Looks.h"
#include "report/style/Units.h"
#include <memory>

class CDiagramEntityContainer;
class PageCanvas;
class TokenReader;
struct CArvContext;

/// Whatever lies on a page: it has a rectangle, draws itself in pixels of the page, and is one line of the page text.
class CDiagramEntity {
public:
    CDiagramEntity() = default;
    CDiagramEntity& operator=(const CDiagramEntity&) = delete;
    virtual ~CDiagramEntity() = default;

    virtual QString GetTypeName() const { return QStringLiteral("basic"); }
    std::unique_ptr<CDiagramEntity> Clone() const; // on no page, without number or section

    int GetIndex() const { return index; } // its identifier in the document; -1 until it is added
    CDiagramEntityContainer* GetParent() const { return parent; }
    int GetPageNumber() const; // -1 on no page

    const PageRect& GetRect() const { return rect; }
    void SetRect(const PageRect& edges);                      // the right and the bottom edge give way to the limits
    virtual void SetRectFromCorners(const PageRect& corners); // in any order
    void MoveRect(int dx, int dy) { SetRect(rect.Moved(dx, dy)); }
    virtual bool BodyInRect(const PageRect& area) const;

    void Select(bool on); // its group is selected with it
    bool IsSelected() const { return selected; }

    void SetStyle(const CArvContext& style); // its section and background
    virtual QString GetText() const { return {}; }
    virtual void SetText(const QString&) {}

    virtual void Draw(PageCanvas& canvas) const;

    QString GetString() const;            // "basic:10.000000,20.000000,30.000000,40.000000,title,0;"
    bool FromString(const QString& line); // false, and nothing changes, when it is no line of this type

    QString title;
    QString section; // the part of the report that wrote it
    Backdrop background;
    int group = 0;                                // 0 for none
    QSize minimumSize{1, 1}, maximumSize{-1, -1}; // -1 for no limit
    bool visible = true, printable = true;
    bool clickable = false, editable = false; // in the preview
    bool dockable = false;                    // the mouse can pick it in layout mode

protected:
    CDiagramEntity(const CDiagramEntity&) = default;
    explicit CDiagramEntity(QSize minimumSize) : minimumSize(minimumSize) {}

    virtual std::unique_ptr<CDiagramEntity> Copy() const;
    virtual QString OwnFields() const { return ";"; } // what follows the common part of its line
    virtual void ReadOwnFields(TokenReader&) {}
    void DrawBackground(PageCanvas& canvas) const;

private:
    friend class CDiagramEntityContainer;
    bool selected = false;
    int index = -1;
    CDiagramEntityContainer* parent = nullptr;
    PageRect rect;
};

/// An entity that keeps its direction: it runs from left, top to right, bottom.
class CDiagramLine : public CDiagramEntity {
public:
    CDiagramLine() : CDiagramEntity({-1, -1}) {}
    QString GetTypeName() const override { return QStringLiteral("line"); }
    void SetRectFromCorners(const PageRect& corners) override { SetRect(corners); }
    bool BodyInRect(const PageRect& area) const override; // one of its points
    void Draw(PageCanvas& canvas) const override;

protected:
    std::unique_ptr<CDiagramEntity> Copy() const override { return std::make_unique<CDiagramLine>(*this); }
};
