#pragma once
#include "designer/preview/PreviewEngine.h"
#include "script/LuaScript.h"
class CBase;
class QWidget;

/// A machine with the program's modules and one script, which hears what the user does in the previews that it opens.
/// Reports and boards derive from it. A script may close anything at any time, its own window too: so an engine that can
/// be running is not destroyed by its owner, but handed to KeepWhileShown or DisposeOf.
class CLuaEngine : public PreviewEngine {
public:
    static constexpr bool isLuaEngine = true;
    CLuaEngine(QWidget* parent, const char* scriptName, CBase* base); // the base, if any, stays until Close
    virtual ~CLuaEngine();

    CLuaVirtualMachine machine{this};
    CLuaDebugger debugger;
    CLuaScript script;

    QWidget* GetParent() const; // null once it is gone
    CBase& GetBase() const;     // for modules: a script error without one
    bool IsInTransaction() const;

    /// For a module that is about to wait for the user. A script error within a transaction: the times that come in
    /// meanwhile would be part of it.
    [[nodiscard]] CLuaVirtualMachine::Pause PauseForDialog();

    LuaHandle Adopt(Preview& preview); // it hears of it from now on; the handle is of that class, and ends as it closes
    const QList<Preview*>& GetPreviews() const { return previews; }
    void Close(); // its previews, without a question; the script runs no more

    bool OnTimer(Preview& preview, int id) override;
    bool OnClickObject(Preview& preview, CDiagramEntity& object) override;
    bool OnInputObject(Preview& preview, CDiagramEntity& object) override;
    bool OnInputChange(Preview& preview, CDiagramEntity& object, const QString& text) override;
    bool OnInputSave(Preview& preview, CDiagramEntity& object, const QString& text) override;
    bool OnMouseOverObject(Preview& preview, CDiagramEntity& object) override;
    bool OnMouseLeaveObject(Preview& preview, CDiagramEntity& object) override;
    bool OnContextMenu(Preview& preview) override;
    bool OnSize(Preview& preview) override;
    void OnClosed(Preview& preview) override;

protected:
    LuaHandle HandleOf(Preview& preview);

private:
    const QPointer<QObject> parent;
    CBase* const base;
    QList<Preview*> previews;
};

template <> inline constexpr const char* luaKind<CReportPreviewDialog> = "un aperçu ouvert";

void KeepWhileShown(
    std::unique_ptr<CLuaEngine> engine);            // until its last preview has closed and its calls have returned
void DisposeOf(std::unique_ptr<CLuaEngine> engine); // closes it now; it goes once its calls have returned
void ReleaseScripts();                              // all those, when the program ends
