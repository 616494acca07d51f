-- Le classement d'un challenge ou d'un combiné, pour CHALLENGE.ARV et CHALLENGE_PAYSAGE.ARV. Il n'écrit rien dans la base.

local Edition = require "REQUIRE_Edition"
local Challenge = {}

---- Les règles

-- Les points se comptent en centièmes entiers, pour que deux totaux égaux le soient vraiment.
local function Hundredths(results, row, column) return math.floor(sql.GetCellDouble(results, row, column) * 100 + 0.5) end

local function Time(time) return sql.FormatChrono(time, "%-1h%-1m%2s.%2f") end

-- Score : ce qu'une épreuve apporte à un bateau, ou nil. sign : 1 quand le plus petit total gagne.
local CHALLENGE = {sign = -1, unit = "Points",
    Score = function(results, row)
        local points = Hundredths(results, row, "PtsClt")
        return points ~= 0 and points or nil
    end,
    Text = function(points) return string.format(points % 100 == 0 and "%.0f" or "%.2f", points / 100) end}

local COMBINED_TIMES = {sign = 1, unit = "Temps", needsAll = true, Text = Time,
    Score = function(results, row)
        local time = sql.GetCellInt(results, row, "Tps")
        return time > 0 and time or nil
    end}

local COMBINED_POINTS = {sign = -1, unit = "Points", needsAll = true,
    Score = function(results, row)
        local time, points = sql.GetCellInt(results, row, "Tps"), Hundredths(results, row, "Pts")
        local isGiven = not sql.IsCellNull(results, row, "Pts") and points > -999999
        return isGiven and time >= 0 and points or nil
    end,
    Text = function(points) return string.format("%.2f", points / 100) end}

local function Setting(column) return sql.GetFieldInt("Epreuve", column) end

local function Rule()
    if sql.GetField("Epreuve", "Reserve2") ~= "CMB" then return CHALLENGE end
    return Setting "Dossard_couleur_freestyle" == 1 and COMBINED_POINTS or COMBINED_TIMES
end

---- Les données

-- La première épreuve de la compétition porte ses réglages ; les suivantes sont celles qu'elle additionne.
local function ReadRounds()
    local rows = assert(sql.Select("Select * From Epreuve Where Id_evenement = ? And Id > ? Order By Date_epreuve, Id",
        sql.GetIdEvenement(), Setting "Id"))
    local rounds = {}
    for row = 0, sql.GetNbRows(rows) - 1 do
        local words = {}
        for _, column in ipairs{"Nom", "Date_epreuve", "Remarque"} do
            local text = Edition.OneLine(Edition.Cell(rows, row, column))
            if text ~= "" then words[#words + 1] = text end
        end
        rounds[row + 1] = {id = sql.GetCellInt(rows, row, "Id"), name = table.concat(words, " - ")}
    end
    return rounds
end

local function Group(boats, row)
    local group, age = Edition.Category(boats, row), Edition.Cell(boats, row, "Age")
    local isByAge = sql.GetField("Epreuve", "Presentation_heure_reel") == "0"
    local code = isByAge and Edition.Cell(boats, row, "Code_age") or ""
    return code == "" and group or group .. " / " .. (age == "" and code or age),
        Edition.Cell(boats, row, "Code_categorie") .. " " .. code
end

-- Ceux qui ont pris part à une épreuve au moins, dans l'ordre de leurs noms.
local function ReadBoats(rounds, rule)
    local results = assert(sql.Select(
        "Select Code_coureur, Code_manche, Tps, Pts, PtsClt From Resultat_Manche Where Code_evenement = ?",
        sql.GetIdEvenement()))
    local numbers, taken = {}, {}
    for number, round in ipairs(rounds) do numbers[round.id] = number end
    for row = 0, sql.GetNbRows(results) - 1 do
        local code, number = sql.GetCell(results, row, "Code_coureur"), numbers[sql.GetCellInt(results, row, "Code_manche")]
        if number then
            taken[code] = taken[code] or {}
            taken[code][number] = {number = number, score = rule.Score(results, row), time = sql.GetCellInt(results, row, "Tps")}
        end
    end

    local rows, boats, groups = sql.Copy(sql.GetTable("CHRONO")), {}, {}
    sql.OrderBy(rows, "Bateau")
    for row = 0, sql.GetNbRows(rows) - 1 do
        local title, key = Group(rows, row)
        groups[key] = groups[key] or {title = title, key = key}
        local boat = {group = groups[key], name = Edition.Cell(rows, row, "Bateau"), club = Edition.Cell(rows, row, "Club"),
            rounds = taken[sql.GetCell(rows, row, "Code_coureur")], place = row}
        if boat.rounds then boats[#boats + 1] = boat end
    end
    return boats
end

---- Le classement

local function AddUp(boat, count, rule)
    local scored = {}
    for _, round in pairs(boat.rounds) do scored[#scored + 1] = round.score and round end
    table.sort(scored, function(a, b)
        if a.score == b.score then return a.number < b.number end
        return a.score * rule.sign < b.score * rule.sign
    end)
    for i = count + 1, #scored do scored[i].isDropped = true end
    boat.count = math.min(count, #scored)
    if #scored == 0 or rule.needsAll and #scored < count then return end
    boat.total = 0
    for i = 1, boat.count do boat.total = boat.total + scored[i].score end
end

local function Rank(boats, rule)
    local function Merit(boat) return boat.total and boat.total * rule.sign or math.huge end
    table.sort(boats, function(a, b)
        if a.group ~= b.group then return a.group.key < b.group.key end
        if a.total ~= b.total then return Merit(a) < Merit(b) end
        return a.place < b.place
    end)
    local place, previous
    for _, boat in ipairs(boats) do
        local follows = previous and previous.group == boat.group
        place = follows and place + 1 or 1
        boat.rank = boat.total and (follows and previous.total == boat.total and previous.rank or place)
        previous = boat
    end
end

---- Les pages

local function RoundText(round, rule)
    if not round then return "" end
    if not round.score then return round.time < 0 and Time(round.time) or "" end
    return round.isDropped and "(" .. rule.Text(round.score) .. ")" or rule.Text(round.score)
end

local function HasScore(boats)
    for _, boat in ipairs(boats) do
        if boat.count > 0 then return true end
    end
end

local function PrintNotes(page, rounds, count, rule, withRounds)
    local legend = {string.format("Epreuves prises en compte : %d sur %d.", math.min(count, #rounds), #rounds)}
    if rule.needsAll then legend[2] = string.format("Il faut %d résultat(s) pour être classé.", count) end
    if withRounds and count < #rounds then legend[#legend + 1] = "Un résultat entre parenthèses ne compte pas." end
    page:Note(table.concat(legend, " "))
    for number, round in ipairs(rounds) do page:Note("E" .. number .. " : " .. round.name) end
end

-- options : code, withRounds, landscape
function Challenge.Print(options)
    local rule, rounds = Rule(), ReadRounds()
    local count = Setting "Nombre_de_bateau" > 0 and Setting "Nombre_de_bateau" or #rounds
    local boats = ReadBoats(rounds, rule)
    for _, boat in ipairs(boats) do AddUp(boat, count, rule) end
    Rank(boats, rule)

    local shown, width = options.withRounds and #rounds or 0, rule == CHALLENGE and 4 or 7
    local landscape = options.landscape or shown * width > 48 -- en caractères : les épreuves chassent d'abord le club
    local withClub = shown * width <= (landscape and 75 or 32)
    local columns = {{"Clt", 3, "R"}, {"Bateau", 26}, withClub and {"Club", 22} or nil}
    for number = 1, shown do columns[#columns + 1] = {"E" .. number, width, "R"} end
    if shown == 0 then columns[#columns + 1] = {"Epreuves", 8, "R"} end
    columns[#columns + 1] = {rule.unit, width + 2, "R"}

    local page = Edition.Open{title = report.title, code = options.code, landscape = landscape, columns = columns}
    for _, boat in ipairs(boats) do
        local texts = {boat.rank or "", boat.name, withClub and boat.club or nil}
        for number = 1, shown do texts[#texts + 1] = RoundText(boat.rounds[number], rule) end
        if shown == 0 then texts[#texts + 1] = boat.count > 0 and boat.count or "" end
        texts[#texts + 1] = boat.total and rule.Text(boat.total) or ""
        page:Heading(boat.group.title)
        page:Row(texts)
    end
    if #boats > 0 and not HasScore(boats) then page:Note("Aucune épreuve n'a donné de " .. rule.unit:lower() .. ".") end
    if #boats > 0 then PrintNotes(page, rounds, count, rule, options.withRounds) end
    return page:Close()
end

return Challenge
