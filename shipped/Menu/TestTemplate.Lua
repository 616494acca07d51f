-- Imprime une édition du menu. Le programme donne report.file, le fichier qui la décrit ; report.key, sa section ;
-- report.settings, le fichier de ses marges, polices et logos ; et report.label, son nom dans l'arbre.

local Edition = require "REQUIRE_Edition"

local function ReadEntry()
    local file, key = ini.Open(report.file), report.key
    local entry = {title = ini.GetString(file, key, "Titre", report.label), order = ini.GetString(file, key, "OrderBy"),
        group = ini.GetString(file, key, "Rupture"), last = ini.GetString(file, key .. "::LAST", "Texte"), columns = {}}
    while true do
        local line = ini.GetString(file, key, "Column" .. #entry.columns + 1)
        local name, align, width = line:match("^%s*([^|]-)%s*|%s*([^|]-)%s*|(.*)$")
        if line == "" then break end
        if not name then error(report.file .. " : il faut nom|alignement|largeur, et non " .. line, 0) end
        local title = ini.GetString(file, key .. "::LABEL", name, name)
        table.insert(entry.columns, {title, tonumber(width), align:upper(), name = name})
    end
    if #entry.columns == 0 then error(report.file .. " : la section [" .. key .. "] n'a pas de colonne", 0) end
    return entry
end

local function IsTotalOfPhase(column) return column.name:find("^Total_freestyle") ~= nil end

local function IsEmpty(boats, column)
    for row = 0, sql.GetNbRows(boats) - 1 do
        if not sql.IsCellNull(boats, row, column.index) then return false end
    end
    return true
end

-- Celles que la course a, et des phases d'un freestyle celles qui sont notées. Le temps de sa seule manche serait son
-- résultat une seconde fois.
local function PrintedColumns(entry, boats)
    local printed, has = {}, {}
    for _, column in ipairs(entry.columns) do has[column.name] = true end
    if Edition.IsExport() and entry.group ~= "" and not has[entry.group] then -- un fichier peut omettre les groupes
        table.insert(entry.columns, 1, {sql.GetColumnTitle(boats, entry.group), 5, name = entry.group})
    end
    for _, column in ipairs(entry.columns) do
        column.index = sql.GetColumnIndex(boats, column.name)
        local isTwice = column.name == "Tps1" and has.Tps and sql.GetNbRuns() == 1
        if column.index >= 0 and not isTwice and not (IsTotalOfPhase(column) and IsEmpty(boats, column)) then
            table.insert(printed, column)
        end
    end
    return printed
end

local function Heading(boats, row, group)
    return group == "Code_categorie" and Edition.Category(boats, row) or Edition.Cell(boats, row, group)
end

function report.print()
    local entry, boats = ReadEntry(), sql.GetResults()
    if sql.GetColumnIndex(boats, entry.group) < 0 then entry.group = "" end
    if entry.order ~= "" then sql.OrderBy(boats, entry.order) end
    local columns, count = PrintedColumns(entry, boats), sql.GetNbRows(boats)

    local isResult = false
    for _, column in ipairs(columns) do isResult = isResult or column.name == "Tps" or IsTotalOfPhase(column) end
    local page = Edition.Open{title = entry.title, code = report.key, settings = report.settings, columns = columns,
        progress = isResult and sql.GetProgress() or ""}
    for row = 0, count - 1 do
        if entry.group ~= "" then page:Heading(Heading(boats, row, entry.group)) end
        local texts = {}
        for i, column in ipairs(columns) do texts[i] = Edition.Cell(boats, row, column.index) end
        page:Row(texts)
    end
    if count > 0 and entry.last ~= "" then page:Note((entry.last:gsub("#", count))) end
    return page:Close()
end

-- Ce que montre l'onglet « Données » de la configuration.
function report.Configuation_Matrix()
    local matrix = sql.NewTable("Matrice")
    for _, name in ipairs{"Ref", "Label", "Position", "Context", "Format", "Condition"} do sql.AddColumn(matrix, name) end
    for _, column in ipairs(ReadEntry().columns) do sql.AddRow(matrix, column.name, column[1], column[2], column[3]) end
    return sql.GetName(matrix)
end
