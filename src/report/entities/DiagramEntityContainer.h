#pragma once
#include "report/entities/DiagramEntity.h"
#include <functional>
#include <vector>

using OwnedEntities = std::vector<std::unique_ptr<CDiagramEntity>>;

/// What the pages of one document share. It outlives them.
struct DocumentObjects {
    OwnedEntities byIndex;      // one that was removed leaves its place empty, so that the others keep their numbers
    OwnedEntities clipboard;    // copies, selected and a little aside
    bool fontsInPixels = false; // the font size of a label is not in points
    bool fitsAllTexts = false;  // each label, also one whose own setting does not say so
    std::function<void(CDiagramEntity&)> removing = [](CDiagramEntity&) {}; // just before it is destroyed
};

/// The entities of one page, from the lowest to the topmost, and all that changes that list.
class CDiagramEntityContainer {
public:
    explicit CDiagramEntityContainer(DocumentObjects& document, int pageNumber = 1);
    CDiagramEntityContainer(const CDiagramEntityContainer&) = delete;
    ~CDiagramEntityContainer() { RemoveAll(); }

    const DocumentObjects& GetDocument() const { return document; }
    int GetPageNumber() const { return pageNumber; }
    const std::vector<CDiagramEntity*>& GetData() const { return objects; }
    int GetSize() const { return int(objects.size()); }
    CDiagramEntity* GetAt(int position) const;    // null outside the list
    int Find(const CDiagramEntity* entity) const; // -1 when it is not here

    CDiagramEntity& Add(std::unique_ptr<CDiagramEntity> entity);
    void RemoveAt(int position);
    void Remove(const CDiagramEntity* entity) { RemoveAt(Find(entity)); }
    void RemoveAllSelected();
    void RemoveAll();
    void Clear(); // and forgets what could be undone; not modified then

    void Duplicate(const CDiagramEntity* entity); // 10 pixels to the right and down
    void Up(const CDiagramEntity* entity);
    void Down(const CDiagramEntity* entity);
    void Front(const CDiagramEntity* entity);
    void Bottom(const CDiagramEntity* entity);

    std::vector<CDiagramEntity*> Selected() const;
    int CountSelected() const { return int(Selected().size()); }
    void SelectAll();
    void UnselectAll();
    void SelectGroup(int group);
    void Group(); // what is selected
    void Ungroup();

    // Null when there is none
    CDiagramEntity* FirstEditable() const { return EditableFrom(0, 1); }
    CDiagramEntity* LastEditable() const { return EditableFrom(GetSize() - 1, -1); }
    CDiagramEntity* NextEditable(const CDiagramEntity* entity) const;
    CDiagramEntity* PreviousEditable(const CDiagramEntity* entity) const;

    QPoint GetStartPoint() const; // of what holds all entities
    QSize GetTotalSize() const;

    void Copy(const CDiagramEntity* entity);
    void Cut(const CDiagramEntity* entity);
    void CopyAllSelected();
    void Paste(); // pasted groups are new groups
    void PasteAt(QPoint topLeft);
    int ObjectsInPaste() const { return int(document.clipboard.size()); }
    void ClearPaste() { document.clipboard.clear(); }

    void Snapshot();                               // before a change
    void Undo() { Restore(undoStack, redoStack); } // the entities are new ones then, with new numbers
    void Redo() { Restore(redoStack, undoStack); }
    void ClearUndo() { undoStack.clear(); }
    void ClearRedo() { redoStack.clear(); }

    QString GetString() const;            // "paper:794,1123;"
    bool FromString(const QString& line); // false, and nothing changes, when it is no such line

    PageMargins margins;     // in the document's unit
    QSize virtualSize{0, 0}; // in pixels
    int undoLevels = 0;      // negative for no limit
    bool modified = false;   // set by every change of the list

private:
    struct CUndoItem {
        OwnedEntities objects;
        QSize virtualSize;
    };
    CUndoItem State() const;
    void Restore(std::vector<CUndoItem>& from, std::vector<CUndoItem>& to);
    void Move(int from, int to);
    void CopyAside(const std::vector<const CDiagramEntity*>& entities);
    void PasteMoved(QPoint by);
    CDiagramEntity* EditableFrom(int position, int step) const;

    DocumentObjects& document;
    int pageNumber;
    std::vector<CDiagramEntity*> objects;
    std::vector<CUndoItem> undoStack, redoStack;
};
