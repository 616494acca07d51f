#pragma once
#include "pagelib/core/DocData.h"
#include "pagelib/preview/PreviewState.h"

namespace tyx {

class TyxFrameWindow;

/// The preview of one document: it carries out what the host, the buttons and the keys ask for, and has the window
/// follow. The window is made when it is first needed.
///
///     Preview& preview = Preview::Of(document);
///     preview.Change([](PreviewState& state) { state.model.ZoomIn(); });
///     preview.Run(PreviewCommand::NextPage);
class Preview final : public DocView {
public:
    static Preview& Of(DocData& document);
    explicit Preview(DocData& document);
    ~Preview() override;

    DocData& GetDocument() const { return document; }
    const PreviewState& GetState() const { return state; }
    const TyxPage& GetShownPage() const; // one that cannot be read is empty, and no error of the host's

    void Change(const std::function<void(PreviewState&)>& change);
    void ShowPage(int number);
    void Run(PreviewCommand command);
    bool Perform(PreviewAction action); // false when it is refused, or is no more than a step toward something
    void Click(Point point);            // of the client area
    bool IsClickable(Point point) const;

    void OpenDocumentFile(); // both ask for the name, and leave the outcome as the last error
    void SaveDocumentFile();

    // ---- The window

    TyxFrameWindow* GetWindow(); // null where none can be shown
    TyxFrameWindow* FindWindow() const { return window; }
    bool Show(bool maximized);
    void Hide();
    bool RequestClose(); // as the user does; false when it stays
    bool HasEnded() const { return hasEnded; }
    void ForgetWindow(); // which is being deleted

    /// Stands in each handler of the window from which the host can be reached. Should that close the document, the
    /// document and its window last until the handler has been left.
    class Hold {
    public:
        explicit Hold(const Preview& preview) : document(preview.document.shared_from_this()) {}
        Hold(const Hold&) = delete;
        ~Hold();

    private:
        std::shared_ptr<DocData> document;
    };

    void Refresh() override;
    void Close() override;
    QWidget* GetShownWindow() const override;
    void BeginExport() override { ++exportDepth; }
    void ShowExport(int page, int percent) override;
    void EndExport() override;

private:
    bool Scroll(PreviewAction action);
    void SetMode(ScaleMode mode);
    void ShowHelp();
    void RunAnnounced(TyxHostMessage before, TyxHostMessage after, const std::function<void()>& work);
    std::optional<std::string> AskForFile(bool toSave);

    DocData& document;
    PreviewState state;
    TyxFrameWindow* window = nullptr; // ours to delete, unless its parent does so first
    bool hasEnded = false;            // the window is gone, or could not be shown
    int exportDepth = 0;
};

}
