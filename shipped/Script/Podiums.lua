-- Podiums : les trois premiers de chaque catégorie
--
-- Un exemple à copier dans votre dossier Script. La première ligne de commentaire donne son nom dans le menu
-- « Script et Nouvelle Edition » ; EFS.htm décrit les fonctions.

local Edition = require "REQUIRE_Edition"

-- Le programme appelle cette fonction, qui rend son aperçu.
function report.print()
    local results = sql.GetResults() -- une ligne par bateau, avec ses temps et ses rangs
    sql.OrderBy(results, "Code_categorie, Cltc, Dossard")

    -- Chaque colonne : son titre, sa largeur en caractères, son alignement.
    local columns = {{"Clt", 3, "R"}, {"Dos", 4, "R"}, {"Bateau", 28}, {"Club", 24}}
    if sql.GetCodeActivite() ~= "FRE" then table.insert(columns, {"Temps", 9, "R"}) end
    local page = Edition.Open{title = "Podiums", code = "PODIUMS", columns = columns, progress = sql.GetProgress()}

    for row = 0, sql.GetNbRows(results) - 1 do
        local function Cell(column) return Edition.Cell(results, row, column) end
        local rank = sql.GetCellInt(results, row, "Cltc") -- le rang dans la catégorie
        if rank >= 1 and rank <= 3 then
            page:Heading(Edition.Category(results, row)) -- ne s'imprime que quand il change
            page:Row{rank, Cell "Dossard", Cell "Bateau", Cell "Club", Cell "Tps"}
        end
    end
    return page:Close()
end
