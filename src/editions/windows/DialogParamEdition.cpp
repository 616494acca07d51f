#include "editions/windows/DialogParamEdition.h"
#include "core/Folders.h"
#include "core/Profile.h"
#include "ui/Files.h"

CDialogParamEdition::CDialogParamEdition(QWidget* parent) : CResizingDialog(1021, parent)
{
    ok.SetText("Sauvegarder (@F2@)");
    cancel.SetText("Sortie (@Esc@)");
    browseLogo.setAccessibleName("Choisir le logo");
    browseBanner.setAccessibleName("Choisir le bandeau");
    logo.resize(380, logo.sizeHint().height());
    Build("Edition",
        Row("Logo", &logo, &browseLogo),
        Row("Bandeau", &banner, &browseBanner),
        &classicStarts,
        Row(&ok, Gap, &cancel));
    AddAnchor(Wide, &logo, &banner);
    AddAnchor(Right, &browseLogo, &browseBanner);
    AddAnchor(Bottom, &ok);
    AddAnchor(Right | Bottom, &cancel);
    AddKey("F2", &ok);
    connect(&browseLogo, &QPushButton::clicked, this, [this] { Browse(logo); });
    connect(&browseBanner, &QPushButton::clicked, this, [this] { Browse(banner); });

    logo.setText(profile().Text("Edition", "Logo2"));
    banner.setText(profile().Text("Edition", "Bandeau"));
    classicStarts.setChecked(profile().Number("BDD", "GestionRang", 1) != 0);
}

void CDialogParamEdition::Browse(QLineEdit& path)
{
    const QString own = QDir::home().filePath("ONDALIS");
    const QString file = AskFile(this,
        "Logo Edition",
        QDir(own).exists() ? own : QDir::homePath(),
        "Fichiers Images|*.gif;*.jpg;*.bmp;*.png|Tous les Fichiers (*.*)|*.*||");
    if (!file.isEmpty()) path.setText(KeepPicture(file));
}

void CDialogParamEdition::accept()
{
    if (profile().Write("Edition", {{"Logo2", logo.text().trimmed()}, {"Bandeau", banner.text().trimmed()}}) &&
        profile().Write("BDD", {{"GestionRang", int(classicStarts.isChecked())}}))
        CResizingDialog::accept();
    else Tell(this, "Impossible d'enregistrer la configuration.", "Erreur", Icon::Error);
}
