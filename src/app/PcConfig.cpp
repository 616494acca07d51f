#include "app/PcConfig.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "ui/Files.h"

CPcConfig::CPcConfig(QWidget* parent) : CResizingDialog(1163, parent)
{
    folder.resize(380, folder.sizeHint().height());
    Build("Configuration de l'Ordinateur",
        Row("Dossier de Sauvegarde", &folder),
        Row("Editeur ", &editor),
        Row("Navigateur", &browser),
        Row(&ok, Gap, &cancel));
    AddKey("F2", &ok);
    folder.setText(QDir::cleanPath(BackupFolder()));
    editor.setText(GetEditorPath());
    browser.setText(GetBrowserPath());
}

void CPcConfig::accept()
{
    if (profile().Write(
            "PC", {{"EDITOR", editor.text()}, {"NAVIGATOR", browser.text()}, {"FOLDER", StoredName(folder.text())}}))
        CResizingDialog::accept();
    else Tell(this, "Impossible d'enregistrer la configuration.", "Erreur", Icon::Error);
}
