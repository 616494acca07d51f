-- Le bateau en course, le dernier arrivé et les deux premiers : dans une fenêtre, et sur le tableau s'il est branché.
-- Pour faire le vôtre, copiez ce fichier sous un autre nom dans le dossier Tableau de votre dossier personnel.
-- EFS.htm décrit les événements et les modules.

local LINES, COLUMNS, DRIVER = 4, 32, 1
local BANNER = "Bienvenue ! La course reprend dans quelques instants."
local COLOURS = {rdi.RGB(255, 220, 80), rdi.RGB(255, 255, 255), rdi.RGB(170, 215, 255), rdi.RGB(170, 215, 255)}

local window, labels = nil, {}
local isAttached = false
local shown = {"", "", "", ""}
local finisher         -- le dernier arrivé
local onCourse = {}    -- le bateau de la première ligne
local heldUntil = 0    -- un temps intermédiaire ou une pénalité y reste jusque-là
local bannerStep       -- nil pendant la course

-- Textes : une lettre accentuée a plusieurs octets, et tient dans une colonne

local function Letters(text)
    local letters = {}
    for letter in text:gmatch("[^\128-\191][\128-\191]*") do letters[#letters + 1] = letter end
    return letters
end

local function Left(text, width)
    local letters = Letters(text)
    if #letters > width then return table.concat(letters, "", 1, width - 1) .. "." end
    return text .. (" "):rep(width - #letters)
end

local function Surnames(name) -- "LÉVY Anne/ROUX Zoé" devient "LÉVY/ROUX"
    if not name:find("/") then return name end
    return (name:gsub("[^/]+", function(member)
        local words = {}
        for word in member:gmatch("%S+") do
            if word:find("%l") then break end
            words[#words + 1] = word
        end
        return #words > 0 and table.concat(words, " ") or member
    end))
end

local function BoatLine(bib, name, time, rank)
    return ("%4s %s%10s%4s"):format(bib, Left(Surnames(name), 13), time, rank)
end

-- La fenêtre et le tableau

local function HasWindow() -- l'utilisateur peut l'avoir fermée
    if window and not pcall(rdi.GetUnit, window) then window = nil end
    return window ~= nil
end

local function Show(line, text)
    if shown[line] == text then return end
    shown[line] = text
    if HasWindow() then rdi.SetObjectText(window, labels[line], text) end
    bdi.Write(DRIVER, line, 1, Left(text, COLUMNS))
    bdi.Refresh(nil, line, line)
end

function Board.OnSize(preview)
    local width, height = rdi.GetPageWidth(preview), rdi.GetPageHeight(preview)
    local size = math.max(math.floor(math.min(width / (COLUMNS + 2) / 0.6, height / LINES / 1.3)), 1)
    local left, step = math.floor((width - size * 0.6 * COLUMNS) / 2), math.floor(height / (LINES + 0.4))
    rdi.RemoveAllPages(preview)
    rdi.NoPen(preview)
    rdi.SetBkgMode(preview, "S")
    rdi.SetBkgColor(preview, rdi.RGB(8, 30, 70))
    rdi.AddLabel(preview, "", width, height, 0, 0)
    rdi.SetStyle(preview, ("'Courier New' B S %d L VCE"):format(size))
    for line = 1, LINES do
        rdi.SetTextColor(preview, COLOURS[line])
        labels[line] = rdi.AddLabel(preview, shown[line], width - left, step, left, math.floor(step * (line - 0.8)))
    end
end

local function OpenWindow()
    window = rdi.Open("Classement", rdi.PREVIEW_CAPTION + rdi.PREVIEW_SYSMENU)
    rdi.SetUnit(window, rdi.UNIT_PIXEL)
    local television
    for screen = 0, rdi.GetMonitorCount() - 1 do
        if not rdi.GetMonitorInfo(screen).primary then television = screen end
    end
    if television then rdi.ShowMonitorMax(window, television) else rdi.SetWindowSize(window, 720, 220) end
    Board.OnSize(window)
    rdi.SetTimer(window, 1, 300)
end

local function Attach()
    local saved = Board.settings
    if saved.UsePortCom == "0" or (saved.Port or "") == "" then return end
    local link = {saved.Port, saved.Vitesse or 1200, saved.Bits or 8, saved.Parite or "N", saved.Stop or 2, saved.Flux or "NONE"}
    isAttached = bdi.Attach(DRIVER, saved.Dll or "", table.concat(link, ":"), LINES, COLUMNS)
    for line = 1, LINES do bdi.Write(DRIVER, line, 1, Left(shown[line], COLUMNS)) end
    bdi.Refresh()
end

-- Les résultats

local function OfRun(results, column) -- un tour à élimination n'a pas toujours ses colonnes
    local name = column .. sql.GetCurrentRun()
    return sql.GetColumnIndex(results, name) >= 0 and name or column
end

local function Time(time) -- comme ceux du classement
    local results = sql.GetChrono()
    return time == 0 and "" or sql.FormatChrono(time, sql.GetColumnFormat(results, OfRun(results, "Tps")))
end

local function Rank(rank) return rank > 0 and rank or "" end

local function Find(boat) -- sa ligne dans les résultats et son nom ; elle n'est cherchée que si elle a changé
    local results = sql.GetChrono()
    if not boat.row or (boat.row >= 0 and sql.GetCell(results, boat.row, "Dossard") ~= boat.bib) then
        boat.row = sql.FindRow(results, "Dossard", boat.bib)
    end
    return boat.row, sql.GetCell(results, boat.row, "Bateau")
end

local function ResultLine(results, row) -- nil tant que ses portes ne sont pas toutes jugées
    local time = sql.GetCellInt(results, row, OfRun(results, "Tps"))
    if time == 0 then return nil end
    local rank = Rank(sql.GetCellInt(results, row, OfRun(results, "Clt")))
    return BoatLine(sql.GetCell(results, row, "Dossard"), sql.GetCell(results, row, "Bateau"), Time(time), rank)
end

local function ShowResults()
    if finisher then
        local results, row, name = sql.GetChrono(), Find(finisher)
        local time = row < 0 and finisher.time or sql.GetCellInt(results, row, OfRun(results, "Tps_chrono"))
        Show(2, ResultLine(results, row) or BoatLine(finisher.bib, name, Time(time), ""))
    else
        Show(2, "")
    end
    local ranking = sql.GetRanking()
    for place = 1, 2 do
        local isRanked = sql.GetCellInt(ranking, place - 1, OfRun(ranking, "Tps")) > 0
        Show(2 + place, isRanked and ResultLine(ranking, place - 1) or "")
    end
end

local function BackToRace()
    if not bannerStep then return end
    bannerStep = nil
    Show(1, "")
    ShowResults()
end

local function ShowOnCourse(bib, text, rank, seconds)
    BackToRace()
    if onCourse.bib ~= bib then onCourse = {bib = bib} end
    local _, name = Find(onCourse)
    Show(1, BoatLine(bib, name, text, rank))
    heldUntil = os.time() + seconds
end

local function ShowBanner()
    local letters = Letters((" "):rep(COLUMNS) .. BANNER)
    local first = (bannerStep + COLUMNS) % #letters + 1
    Show(2, table.concat(letters, "", first, math.min(first + COLUMNS - 1, #letters)))
end

-- Les événements

function Board.OnList(hasChanged) -- à l'ouverture, par « En Course », et en slalom quand le classement a changé
    if hasChanged then return bannerStep or ShowResults() end
    if not HasWindow() then OpenWindow() end
    if not isAttached then Attach() end
    bannerStep, finisher, onCourse = nil, nil, {}
    Show(1, "")
    ShowResults()
end

function Board.OnPause()
    bannerStep = 0
    Show(1, "          CANOË-KAYAK")
    ShowBanner()
    Show(3, "")
    Show(4, "")
end

function Board.OnRace(bib, time) -- sans dossard, il n'y a plus personne en course
    if bib == "" then
        onCourse = {}
        if not bannerStep then Show(1, "") end
        return
    end
    local left = heldUntil - os.time() -- plus de 3 : l'heure de l'ordinateur a été reculée
    if left <= 0 or left > 3 then ShowOnCourse(bib, Time(time), "", 0) end
end

function Board.OnInter1(bib, time, rank) ShowOnCourse(bib, Time(time), Rank(rank), 3) end

Board.OnInter2 = Board.OnInter1

function Board.OnPenalty(bib, gate, seconds)
    if seconds > 0 then ShowOnCourse(bib, "porte " .. gate, "+" .. seconds, 3) end
end

function Board.OnFinish(bib, time)
    finisher = {bib = bib, time = time}
    BackToRace()
    ShowResults()
    if onCourse.bib == bib then Show(1, "") end
end

function global_timer1() -- le bandeau avance ; le classement suit aussi les corrections de la fenêtre en ligne
    if not bannerStep then return ShowResults() end
    bannerStep = bannerStep + 1
    ShowBanner()
end
