#include "pagelib/preview/Translations.h"

namespace tyx {

// clang-format off
constexpr std::array<Translation, GuiLanguage::count> translations = {{
    {QLocale::English, {
        "Copy %u of %u", "Page %u of %u", "Band %u", "Error:", "Warning:", "Printing", "&Cancel", "&Ok",
        "Print the Document", "Show Full Page", "Fit Page Width", "Zoom in", "Zoom out", "Go to First Page",
        "Go to Previous Page", "Go to Next Page", "Go to Last Page", "Help on Control", "Program Information",
        "Close Preview", "Show / Hide Grid", "enter page# with mouse-click", "Zoom Factor", "Status", "Ready",
        "e-Mail", "Open", "Save", "Could not open file!", "Could not write file!", "Usage", "Mouse",
        "-left mouse button: magnify view (in Zoom-Tool mode)\n"
        "-right mouse button: reduce view (in Zoom-Tool mode)\n" "-middle mouse button: Toggle Zoom-Tool mode\n"
        "-middle mouse button + Ctrl: Page Width Mode\n" "-middle mouse button + Shift: Full Page Mode\n",
        "Keyboard",
        "-F1: Help\n" "-F2: Print\n" "-F3: e-Mail\n" "-Ctrl + O: Open file\n" "-Ctrl + S: Save file\n"
        "-Enter: Enter page number\n" "-Insert: Zoom-Tool mode / magnify view\n" "-Ctrl + Insert: Full Page Mode\n"
        "-Delete: reduce view\n" "-Ctrl + Delete: Page Width Mode\n" "-Home: top of page\n" "-End: bottom of page\n"
        "-Ctrl + Page Up: first page\n" "-Ctrl + Page Down: last page\n" "-Page Up: one page back\n"
        "-Page Down: one page forward\n" "-Arrow Up: scroll up\n" "-Ctrl + Arrow Up: scroll part up\n"
        "-Arrow Down: scroll down\n" "-Ctrl + Arrow Down: scroll part down\n" "-Arrow Right: scroll right\n"
        "-Ctrl + Arrow Right: scroll part right\n" "-Arrow Left: scroll left\n"
        "-Ctrl + Arrow Left: scroll part left\n"
    }},
    {QLocale::German, {
        "Kopie %u von %u", "Seite %u von %u", "Band %u", "Fehler:", "Warnung:", "Drucke", "&Abbruch", "&Ok",
        "aktuelles Dokument ausdrucken", "Ganze Seite anzeigen", "An Seitenbreite anpassen", "Vergrößern",
        "Verkleinern", "Zur ersten Seite", "Zur vorherigen Seite", "Zur nächsten Seite", "Zur letzten Seite",
        "Hilfe zur Bedienung", "Programminformation", "Vorschau schließen", "Raster ein- / ausblenden",
        "Klicken, um eine Seitenzahl einzugeben", "Zoomfaktor", "Status", "Bereit", "E-Mail", "Öffnen", "Speichern",
        "Die Datei konnte nicht geöffnet werden!", "Die Datei konnte nicht geschrieben werden!", "Bedienungs-Hinweise",
        "Maus",
        "-linke Maustaste: vergrößern (mit der Lupe)\n" "-rechte Maustaste: verkleinern (mit der Lupe)\n"
        "-mittlere Maustaste: Lupe ein / aus\n" "-mittlere Maustaste + Strg: Seitenbreite\n"
        "-mittlere Maustaste + Umschalt: ganze Seite\n",
        "Tastatur",
        "-F1: Hilfe\n" "-F2: Drucken\n" "-F3: E-Mail\n" "-Strg + O: Datei öffnen\n" "-Strg + S: Datei speichern\n"
        "-Eingabe: Seitenzahl eingeben\n" "-Einfg: Lupe / vergrößern\n" "-Strg + Einfg: ganze Seite\n"
        "-Entf: verkleinern\n" "-Strg + Entf: Seitenbreite\n" "-Pos1: Seitenanfang\n" "-Ende: Seitenende\n"
        "-Strg + Bild auf: erste Seite\n" "-Strg + Bild ab: letzte Seite\n" "-Bild auf: eine Seite zurück\n"
        "-Bild ab: eine Seite vor\n" "-Pfeil oben: nach oben\n" "-Strg + Pfeil oben: ein Fenster nach oben\n"
        "-Pfeil unten: nach unten\n" "-Strg + Pfeil unten: ein Fenster nach unten\n" "-Pfeil rechts: nach rechts\n"
        "-Strg + Pfeil rechts: ein Fenster nach rechts\n" "-Pfeil links: nach links\n"
        "-Strg + Pfeil links: ein Fenster nach links\n"
    }},
    {QLocale::French, {
        "Copie %u de %u", "Page %u de %u", "Découpage %u", "Erreur:", "Attention:", "Impression en-cours", "&Annuler",
        "&Ok",
        "Imprimer", "Page entière", "Largeur de la page", "Agrandir", "Réduire", "Première page", "Page précédente",
        "Page suivante", "Dernière page", "Aide à l'utilisation", "À propos", "Fermer l'aperçu",
        "Afficher / masquer la grille", "Cliquez pour saisir un numéro de page", "Facteur de zoom", "État", "Prêt",
        "Courriel", "Ouvrir", "Enregistrer", "Impossible d'ouvrir le fichier!", "Impossible d'écrure le fichier!",
        "Utilisation", "Souris",
        "-bouton gauche: agrandir (avec la loupe)\n" "-bouton droit: réduire (avec la loupe)\n"
        "-bouton du milieu: prendre ou quitter la loupe\n" "-bouton du milieu + Ctrl: largeur de la page\n"
        "-bouton du milieu + Maj: page entière\n",
        "Clavier",
        "-F1: aide\n" "-F2: imprimer\n" "-F3: courriel\n" "-Ctrl + O: ouvrir un fichier\n"
        "-Ctrl + S: enregistrer un fichier\n" "-Entrée: saisir un numéro de page\n" "-Inser: loupe / agrandir\n"
        "-Ctrl + Inser: page entière\n" "-Suppr: réduire\n" "-Ctrl + Suppr: largeur de la page\n"
        "-Début: haut de la page\n" "-Fin: bas de la page\n" "-Ctrl + Page préc.: première page\n"
        "-Ctrl + Page suiv.: dernière page\n" "-Page préc.: page précédente\n" "-Page suiv.: page suivante\n"
        "-Flèche haut: défiler vers le haut\n" "-Ctrl + Flèche haut: un écran vers le haut\n"
        "-Flèche bas: défiler vers le bas\n" "-Ctrl + Flèche bas: un écran vers le bas\n"
        "-Flèche droite: défiler vers la droite\n" "-Ctrl + Flèche droite: un écran vers la droite\n"
        "-Flèche gauche: défiler vers la gauche\n" "-Ctrl + Flèche gauche: un écran vers la gauche\n"
    }},
    {QLocale::Dutch, {
        "Kopie %u van de %u", "Pagina %u van de %u", "Baan %u", "Fout:", "Waarschuwing:", "Afdrukken", "&Annuleren",
        "&Ok",
        "Document afdrukken", "Hele pagina tonen", "Paginabreedte", "Inzoomen", "Uitzoomen", "Naar de eerste pagina",
        "Naar de vorige pagina", "Naar de volgende pagina", "Naar de laatste pagina", "Hulp bij de bediening",
        "Programma-informatie", "Voorbeeld sluiten", "Raster tonen / verbergen",
        "Klik om een paginanummer in te voeren", "Zoomfactor", "Status", "Gereed", "E-mail", "Openen", "Opslaan",
        "Kan het bestand niet openen!", "Kan het bestand niet schrijven!", "Bediening", "Muis",
        "-linkermuisknop: vergroten (met het vergrootglas)\n" "-rechtermuisknop: verkleinen (met het vergrootglas)\n"
        "-middelste muisknop: vergrootglas aan / uit\n" "-middelste muisknop + Ctrl: paginabreedte\n"
        "-middelste muisknop + Shift: hele pagina\n",
        "Toetsenbord",
        "-F1: hulp\n" "-F2: afdrukken\n" "-F3: e-mail\n" "-Ctrl + O: bestand openen\n" "-Ctrl + S: bestand opslaan\n"
        "-Enter: paginanummer invoeren\n" "-Insert: vergrootglas / vergroten\n" "-Ctrl + Insert: hele pagina\n"
        "-Delete: verkleinen\n" "-Ctrl + Delete: paginabreedte\n" "-Home: bovenkant van de pagina\n"
        "-End: onderkant van de pagina\n" "-Ctrl + Page Up: eerste pagina\n" "-Ctrl + Page Down: laatste pagina\n"
        "-Page Up: vorige pagina\n" "-Page Down: volgende pagina\n" "-Pijl omhoog: omhoog schuiven\n"
        "-Ctrl + Pijl omhoog: een scherm omhoog\n" "-Pijl omlaag: omlaag schuiven\n"
        "-Ctrl + Pijl omlaag: een scherm omlaag\n" "-Pijl rechts: naar rechts schuiven\n"
        "-Ctrl + Pijl rechts: een scherm naar rechts\n" "-Pijl links: naar links schuiven\n"
        "-Ctrl + Pijl links: een scherm naar links\n"
    }},
    {QLocale::Spanish, {
        "Copia %u of %u", "Página %u of %u", "Banda %u", "Error:", "Aviso:", "Imprimiendo", "&Cancelar", "&Aceptar",
        "Imprimir el documento", "Página completa", "Ancho de página", "Ampliar", "Reducir", "Primera página",
        "Página anterior", "Página siguiente", "Última página", "Ayuda sobre el manejo", "Información del programa",
        "Cerrar la vista previa", "Mostrar / ocultar la cuadrícula", "Haga clic para escribir un número de página",
        "Factor de zoom", "Estado", "Listo", "Correo electrónico", "Abrir", "Guardar", "¡No se pudo abrir el archivo!",
        "¡No se pudo escribir el archivo!", "Ayuda", "Ratón",
        "-botón izquierdo: ampliar (con la lupa)\n" "-botón derecho: reducir (con la lupa)\n"
        "-botón central: activar o desactivar la lupa\n" "-botón central + Ctrl: ancho de página\n"
        "-botón central + Mayús: página completa\n",
        "Teclado",
        "-F1: ayuda\n" "-F2: imprimir\n" "-F3: correo electrónico\n" "-Ctrl + O: abrir un archivo\n"
        "-Ctrl + S: guardar un archivo\n" "-Intro: escribir un número de página\n" "-Insert: lupa / ampliar\n"
        "-Ctrl + Insert: página completa\n" "-Supr: reducir\n" "-Ctrl + Supr: ancho de página\n"
        "-Inicio: principio de la página\n" "-Fin: final de la página\n" "-Ctrl + Re Pág: primera página\n"
        "-Ctrl + Av Pág: última página\n" "-Re Pág: página anterior\n" "-Av Pág: página siguiente\n"
        "-Flecha arriba: subir\n" "-Ctrl + Flecha arriba: subir una pantalla\n" "-Flecha abajo: bajar\n"
        "-Ctrl + Flecha abajo: bajar una pantalla\n" "-Flecha derecha: a la derecha\n"
        "-Ctrl + Flecha derecha: una pantalla a la derecha\n" "-Flecha izquierda: a la izquierda\n"
        "-Ctrl + Flecha izquierda: una pantalla a la izquierda\n"
    }},
    {QLocale::Danish, {
        "Kopier %u af %u", "Side %u af %u", "Band %u", "Fejl:", "Advarsel:", "Udskriver", "&Annuller", "&Ok",
        "Udskriv dokumentet", "Vis hele siden", "Tilpas til sidebredde", "Zoom ind", "Zoom ud", "Gå til første side",
        "Gå til forrige side", "Gå til næste side", "Gå til sidste side", "Hjælp til betjening", "Om programmet",
        "Luk visningen", "Vis / skjul gitter", "Klik for at indtaste et sidetal", "Zoomfaktor", "Status", "Klar",
        "E-mail", "Åbn", "Gem", "Filen kunne ikke åbnes!", "Filen kunne ikke skrives!", "Betjening", "Mus",
        "-venstre museknap: forstør (med luppen)\n" "-højre museknap: formindsk (med luppen)\n"
        "-midterste museknap: lup til / fra\n" "-midterste museknap + Ctrl: sidebredde\n"
        "-midterste museknap + Skift: hele siden\n",
        "Tastatur",
        "-F1: hjælp\n" "-F2: udskriv\n" "-F3: e-mail\n" "-Ctrl + O: åbn fil\n" "-Ctrl + S: gem fil\n"
        "-Enter: indtast sidetal\n" "-Insert: lup / forstør\n" "-Ctrl + Insert: hele siden\n" "-Delete: formindsk\n"
        "-Ctrl + Delete: sidebredde\n" "-Home: toppen af siden\n" "-End: bunden af siden\n"
        "-Ctrl + Page Up: første side\n" "-Ctrl + Page Down: sidste side\n" "-Page Up: forrige side\n"
        "-Page Down: næste side\n" "-Pil op: rul op\n" "-Ctrl + Pil op: et skærmbillede op\n" "-Pil ned: rul ned\n"
        "-Ctrl + Pil ned: et skærmbillede ned\n" "-Pil til højre: rul til højre\n"
        "-Ctrl + Pil til højre: et skærmbillede til højre\n" "-Pil til venstre: rul til venstre\n"
        "-Ctrl + Pil til venstre: et skærmbillede til venstre\n"
    }},
    {QLocale::Swedish, {
        "Kopia %u av %u", "Sida %u av %u", "Band %u", "Error:", "Varning:", "Skriver ut", "&Avbryt", "&Ok",
        "Skriv ut dokumentet", "Visa hela sidan", "Anpassa till sidbredd", "Zooma in", "Zooma ut",
        "Gå till första sidan", "Gå till föregående sida", "Gå till nästa sida", "Gå till sista sidan",
        "Hjälp om användning", "Om programmet", "Stäng förhandsgranskningen", "Visa / dölj rutnät",
        "Klicka för att ange ett sidnummer", "Zoomfaktor", "Status", "Klar", "E-post", "Öppna", "Spara",
        "Det gick inte att öppna filen!", "Det gick inte att skriva filen!", "Användning", "Mus",
        "-vänster musknapp: förstora (med förstoringsglaset)\n" "-höger musknapp: förminska (med förstoringsglaset)\n"
        "-mittenknapp: förstoringsglas på / av\n" "-mittenknapp + Ctrl: sidbredd\n"
        "-mittenknapp + Skift: hela sidan\n",
        "Tangentbord",
        "-F1: hjälp\n" "-F2: skriv ut\n" "-F3: e-post\n" "-Ctrl + O: öppna fil\n" "-Ctrl + S: spara fil\n"
        "-Retur: ange sidnummer\n" "-Insert: förstoringsglas / förstora\n" "-Ctrl + Insert: hela sidan\n"
        "-Delete: förminska\n" "-Ctrl + Delete: sidbredd\n" "-Home: sidans början\n" "-End: sidans slut\n"
        "-Ctrl + Page Up: första sidan\n" "-Ctrl + Page Down: sista sidan\n" "-Page Up: föregående sida\n"
        "-Page Down: nästa sida\n" "-Uppil: rulla uppåt\n" "-Ctrl + Uppil: en skärm uppåt\n" "-Nedpil: rulla nedåt\n"
        "-Ctrl + Nedpil: en skärm nedåt\n" "-Högerpil: rulla åt höger\n" "-Ctrl + Högerpil: en skärm åt höger\n"
        "-Vänsterpil: rulla åt vänster\n" "-Ctrl + Vänsterpil: en skärm åt vänster\n"
    }},
    {QLocale::Finnish, {
        "Kopio %u %u:stä", "Sivu %u %u:stä", "Band %u", "Virhe:", "Varoitus:", "Tulostaa", "&Peruuta", "&Ok",
        "Tulosta asiakirja", "Näytä koko sivu", "Sovita sivun leveyteen", "Lähennä", "Loitonna", "Ensimmäinen sivu",
        "Edellinen sivu", "Seuraava sivu", "Viimeinen sivu", "Käyttöohje", "Tietoja ohjelmasta", "Sulje esikatselu",
        "Näytä / piilota ruudukko", "Anna sivunumero napsauttamalla", "Zoomauskerroin", "Tila", "Valmis", "Sähköposti",
        "Avaa", "Tallenna", "Tiedostoa ei voitu avata!", "Tiedostoa ei voitu kirjoittaa!", "Käyttö", "Hiiri",
        "-vasen painike: lähennä (suurennuslasilla)\n" "-oikea painike: loitonna (suurennuslasilla)\n"
        "-keskipainike: suurennuslasi päälle / pois\n" "-keskipainike + Ctrl: sivun leveys\n"
        "-keskipainike + Vaihto: koko sivu\n",
        "Näppäimistö",
        "-F1: ohje\n" "-F2: tulosta\n" "-F3: sähköposti\n" "-Ctrl + O: avaa tiedosto\n"
        "-Ctrl + S: tallenna tiedosto\n" "-Enter: anna sivunumero\n" "-Insert: suurennuslasi / lähennä\n"
        "-Ctrl + Insert: koko sivu\n" "-Delete: loitonna\n" "-Ctrl + Delete: sivun leveys\n" "-Home: sivun alku\n"
        "-End: sivun loppu\n" "-Ctrl + Page Up: ensimmäinen sivu\n" "-Ctrl + Page Down: viimeinen sivu\n"
        "-Page Up: edellinen sivu\n" "-Page Down: seuraava sivu\n" "-Nuoli ylös: vieritä ylös\n"
        "-Ctrl + Nuoli ylös: näytöllinen ylös\n" "-Nuoli alas: vieritä alas\n" "-Ctrl + Nuoli alas: näytöllinen alas\n"
        "-Nuoli oikealle: vieritä oikealle\n" "-Ctrl + Nuoli oikealle: näytöllinen oikealle\n"
        "-Nuoli vasemmalle: vieritä vasemmalle\n" "-Ctrl + Nuoli vasemmalle: näytöllinen vasemmalle\n"
    }},
    {QLocale::Italian, {
        "Copia %u di %u", "Pagina %u di %u", "Sezione %u", "Errore:", "Attenzione:", "In stampa", "&Annulla", "&Ok",
        "Stampa il documento", "Pagina intera", "Larghezza della pagina", "Ingrandisci", "Riduci", "Prima pagina",
        "Pagina precedente", "Pagina successiva", "Ultima pagina", "Guida all'uso", "Informazioni sul programma",
        "Chiudi l'anteprima", "Mostra / nascondi la griglia", "Fare clic per inserire un numero di pagina",
        "Fattore di zoom", "Stato", "Pronto", "Invia", "Apri", "Salva", "Impossibile aprire il file!!",
        "Impossibile scrivere il file!", "Uso", "Mouse",
        "-pulsante sinistro: ingrandisci (con la lente)\n" "-pulsante destro: riduci (con la lente)\n"
        "-pulsante centrale: attiva o disattiva la lente\n" "-pulsante centrale + Ctrl: larghezza della pagina\n"
        "-pulsante centrale + Maiusc: pagina intera\n",
        "Tastiera",
        "-F1: guida\n" "-F2: stampa\n" "-F3: invia per e-mail\n" "-Ctrl + O: apri un file\n"
        "-Ctrl + S: salva un file\n" "-Invio: inserisci un numero di pagina\n" "-Ins: lente / ingrandisci\n"
        "-Ctrl + Ins: pagina intera\n" "-Canc: riduci\n" "-Ctrl + Canc: larghezza della pagina\n"
        "-Home: inizio della pagina\n" "-Fine: fine della pagina\n" "-Ctrl + Pag su: prima pagina\n"
        "-Ctrl + Pag giù: ultima pagina\n" "-Pag su: pagina precedente\n" "-Pag giù: pagina successiva\n"
        "-Freccia su: scorri in alto\n" "-Ctrl + Freccia su: una schermata in alto\n" "-Freccia giù: scorri in basso\n"
        "-Ctrl + Freccia giù: una schermata in basso\n" "-Freccia destra: scorri a destra\n"
        "-Ctrl + Freccia destra: una schermata a destra\n" "-Freccia sinistra: scorri a sinistra\n"
        "-Ctrl + Freccia sinistra: una schermata a sinistra\n"
    }},
    {QLocale::NorwegianBokmal, {
        "Kopi %d av %d", "Side %d av %d", "Band %u", "Feil:", "Advarsel:", "Skriver ut", "&Avbryt", "&Ok",
        "Skriv ut dokumentet", "Vis hele siden", "Tilpass til sidebredde", "Zoom inn", "Zoom ut", "Gå til første side",
        "Gå til forrige side", "Gå til neste side", "Gå til siste side", "Hjelp til bruk", "Om programmet",
        "Lukk forhåndsvisningen", "Vis / skjul rutenett", "Klikk for å skrive inn et sidetall", "Zoomfaktor", "Status",
        "Klar", "E-post", "Åpne", "Lagre", "Kunne ikke åpne filen!", "Kunne ikke skrive filen!", "Bruk", "Mus",
        "-venstre museknapp: forstørr (med lupen)\n" "-høyre museknapp: forminsk (med lupen)\n"
        "-midtre museknapp: lupe på / av\n" "-midtre museknapp + Ctrl: sidebredde\n"
        "-midtre museknapp + Skift: hele siden\n",
        "Tastatur",
        "-F1: hjelp\n" "-F2: skriv ut\n" "-F3: e-post\n" "-Ctrl + O: åpne fil\n" "-Ctrl + S: lagre fil\n"
        "-Enter: skriv inn sidetall\n" "-Insert: lupe / forstørr\n" "-Ctrl + Insert: hele siden\n"
        "-Delete: forminsk\n" "-Ctrl + Delete: sidebredde\n" "-Home: toppen av siden\n" "-End: bunnen av siden\n"
        "-Ctrl + Page Up: første side\n" "-Ctrl + Page Down: siste side\n" "-Page Up: forrige side\n"
        "-Page Down: neste side\n" "-Pil opp: rull opp\n" "-Ctrl + Pil opp: ett skjermbilde opp\n"
        "-Pil ned: rull ned\n" "-Ctrl + Pil ned: ett skjermbilde ned\n" "-Pil høyre: rull til høyre\n"
        "-Ctrl + Pil høyre: ett skjermbilde til høyre\n" "-Pil venstre: rull til venstre\n"
        "-Ctrl + Pil venstre: ett skjermbilde til venstre\n"
    }},
    {QLocale::Portuguese, {
        "Copia %u de %u", "Página %u de %u", "Banda %u", "Erro:", "Atenção:", "Imprimindo", "&Cancelar", "&Ok",
        "Imprimir o documento", "Página inteira", "Largura da página", "Ampliar", "Reduzir", "Primeira página",
        "Página anterior", "Próxima página", "Última página", "Ajuda sobre o uso", "Informações do programa",
        "Fechar a visualização", "Mostrar / ocultar a grade", "Clique para digitar um número de página",
        "Fator de zoom", "Estado", "Pronto", "E-mail", "Abrir", "Salvar", "Não foi possível abrir o arquivo!",
        "Não foi possível gravar o arquivo!", "Uso", "Mouse",
        "-botão esquerdo: ampliar (com a lupa)\n" "-botão direito: reduzir (com a lupa)\n"
        "-botão do meio: ativar ou desativar a lupa\n" "-botão do meio + Ctrl: largura da página\n"
        "-botão do meio + Shift: página inteira\n",
        "Teclado",
        "-F1: ajuda\n" "-F2: imprimir\n" "-F3: e-mail\n" "-Ctrl + O: abrir arquivo\n" "-Ctrl + S: salvar arquivo\n"
        "-Enter: digitar um número de página\n" "-Insert: lupa / ampliar\n" "-Ctrl + Insert: página inteira\n"
        "-Delete: reduzir\n" "-Ctrl + Delete: largura da página\n" "-Home: início da página\n" "-End: fim da página\n"
        "-Ctrl + Page Up: primeira página\n" "-Ctrl + Page Down: última página\n" "-Page Up: página anterior\n"
        "-Page Down: próxima página\n" "-Seta para cima: rolar para cima\n"
        "-Ctrl + Seta para cima: uma tela para cima\n" "-Seta para baixo: rolar para baixo\n"
        "-Ctrl + Seta para baixo: uma tela para baixo\n" "-Seta para a direita: rolar para a direita\n"
        "-Ctrl + Seta para a direita: uma tela para a direita\n" "-Seta para a esquerda: rolar para a esquerda\n"
        "-Ctrl + Seta para a esquerda: uma tela para a esquerda\n"
    }},
}};
// clang-format on

}
