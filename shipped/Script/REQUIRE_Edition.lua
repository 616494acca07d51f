-- Ce que les éditions ont en commun : en-tête, colonnes, groupes, sauts de page et pied de page.
-- EFS.htm en donne le mode d'emploi. Les longueurs sont en dixièmes de millimètre.

local Edition, Page = {}, {}
Page.__index = Page

local LOGO, BANNER = 300, 200 -- le côté d'un logo, la hauteur du bandeau
local BODY = 10               -- les lignes qu'une longue remarque laisse aux bateaux
local GAP = 20                -- entre deux colonnes
local INSET = 26              -- ce qu'une cellule laisse autour de son texte, arrondis compris
local SHRUNK = 0.75           -- jusqu'où un titre rapetisse avant d'aller à la ligne
local SHADE, HAIR = 0xE4E4E4, 0xC8C8C8

---- Les données

-- Le texte d'une cellule ; vide pour ce qui veut dire « pas de valeur ».
function Edition.Cell(data, row, column)
    if sql.IsCellNull(data, row, column) then return "" end
    local text = sql.GetCell(data, row, column)
    return (text == "-1" or text == "-9999.99") and "" or text
end

-- « K1HS - Kayak homme senior »
function Edition.Category(data, row)
    local code, label = Edition.Cell(data, row, "Code_categorie"), Edition.Cell(data, row, "Categorie")
    return (label == "" or label == code) and code or code .. " - " .. label
end

function Edition.OneLine(text) return (text:gsub("%s*[\r\n]+", " ")) end

-- Vrai quand le document devient un fichier au lieu d'un aperçu.
function Edition.IsExport() return (report.outputFile or "") ~= "" end

---- Les textes et les images

-- Un style pour un seul texte. Le texte qui le suit peut commencer par un crochet.
local function Style(font, more) return "[N " .. font:gsub("[%[%]]", " ") .. " " .. (more or "") .. "]" end

local function Height(doc, style, text, width)
    rdi.SetSimulation(doc, true)
    rdi.WriteText(doc, style .. text, width or rdi.FREE, rdi.FREE, 0, 0)
    rdi.SetSimulation(doc, false)
    return rdi.GetProperty(doc, rdi.HEIGHT) + 3
end

-- Un texte trop large va à la ligne, un équipage nom par nom : une colonne n'a qu'une taille. Un seul mot rapetisse,
-- et jusqu'à `least` les autres aussi.
-- Rend le texte à écrire ; puis vrai s'il est à l'étroit ; puis sa hauteur s'il a plusieurs lignes.
local function Fitted(doc, style, text, width, least)
    if text:find("\n", 1, true) then return text, true, Height(doc, style, text, width) end
    local share = (width - INSET) / rdi.RenderText(doc, style .. text)
    if share >= 1 then return text end
    local lines, slashes = text:gsub("%s*/%s*([^%d%s])", "/\n%1")
    if share >= (least or 1) or not lines:find("%s") then return text, true end
    if slashes > 0 and rdi.RenderText(doc, style .. lines) <= width - INSET then
        return lines, true, Height(doc, style, lines)
    end
    lines = lines .. "\n" -- sans saut de ligne, un texte n'est jamais coupé entre ses mots
    return lines, true, Height(doc, style, lines, width)
end

function Page:Put(style, text, left, width, height)
    local id = rdi.WriteText(self.doc, style .. text, width, height, left, self.y)
    rdi.SetObjectFitFontSize(self.doc, id, true)
    return id
end

local function Lines(doc, style, text, width)
    local lines, _, height = Fitted(doc, style, text, width, SHRUNK)
    return lines, height or Height(doc, style, "X")
end

function Page:Paragraph(font, align, text, inset)
    if text == "" then return end
    local style, left, width = Style(font, align), self.left + (inset or 0), self.width - 2 * (inset or 0)
    local lines, height = Lines(self.doc, style, text, width)
    self:Put(style, lines, left, width, height)
    self.y = self.y + height
end

-- Deux textes sur une ligne, l'un à gauche et l'autre à droite.
function Page:Pair(font, left, right)
    local height = Height(self.doc, Style(font), "X")
    local split = math.min(rdi.RenderText(self.doc, Style(font) .. right) + INSET, math.floor(self.width / 2))
    if left ~= "" then self:Put(Style(font, "L"), left, self.left, self.width - split, height) end
    if right ~= "" then self:Put(Style(font, "R"), right, self.left + self.width - split, split, height) end
    self.y = self.y + height
end

function Page:Rule(color)
    rdi.SetPenColor(self.doc, color)
    rdi.Line(self.doc, self.left, self.y, self.left + self.width, self.y)
    rdi.SetPenColor(self.doc, 0)
end

-- Aussi grande que ses proportions le permettent ; `side` va de 0, à gauche, à 1, à droite.
function Page:Logo(file, left, top, width, height, side)
    local across, down = rdi.GetPictureSize(file)
    if not across then return end
    local scale = math.min(width / across, height / down)
    across, down = math.floor(across * scale + 0.5), math.floor(down * scale + 0.5)
    left, top = left + math.floor((width - across) * (side or 0.5)), top + math.floor((height - down) / 2)
    rdi.SetObjectDockable(self.doc, rdi.AddPicture(self.doc, file, across, down, left, top), true)
end

---- Le haut et le bas d'une page

local function Event(field) return sql.GetField("Evenement", field) end

local function Named(role, name) return name ~= "" and role .. " : " .. name or "" end

function Page:FirstHeader()
    local fonts, top, side = self.fonts, self.y, math.min(LOGO, math.floor(self.width / 5))
    self:Logo("logos/Orpa.jpg", self.left, top, side, 250, 0)
    self:Logo(ini.GetProfileString("Edition", "Logo2"), self.left + self.width - side, top, side, LOGO, 1)
    local inset = side + GAP
    self:Paragraph(fonts.header, "CE", sql.GetCompetitionName(), inset)
    self:Paragraph(fonts.firstHeader, "CE", Event("Date_debut"), inset)
    self.y = self.y + GAP
    self:Paragraph(fonts.header, "CE", self.title, inset)
    self:Paragraph(fonts.firstHeader, "CE", self.progress, inset)
    self.y = self.y + GAP
    local isChallenge = sql.GetCodeActivite() == "CHA-CMB" -- il n'a pas d'officiels
    local organiser = isChallenge and Event("Organisateur") or sql.GetOrganiserName()
    self:Paragraph(fonts.firstHeader, "CE", Named("Organisateur", organiser), inset)
    self.y = math.max(self.y, top + LOGO) + 10
    self:Pair(fonts.plain, Named("Traceur(s)", sql.GetCourseDesignerName()), Named("Juge Arbitre", sql.GetChiefJudgeName()))
    for remark in Event("Remarque"):gmatch("[^\r\n]+") do
        local _, height = Lines(self.doc, Style(fonts.plain), remark, self.width)
        if self.y + height + BODY * self.rowHeight > self.bottom - self.trailerHeight then break end
        self:Paragraph(fonts.plain, "L", remark)
    end
    self.y = self.y + GAP
end

-- Les noms et les clubs prennent ou cèdent la place qui reste, jusqu'à la moitié de la leur.
function Page:PlaceColumns()
    local character = rdi.RenderText(self.doc, Style(self.fonts.row) .. "XXXXXXXXXX") / 10
    local fixed, elastic = 0, 0
    for _, column in ipairs(self.columns) do
        column.wanted = (column.size < 0 and -column.size or column.size * character) + GAP
        if column.isElastic then elastic = elastic + column.wanted else fixed = fixed + column.wanted end
    end
    local stretch = elastic > 0 and math.max((self.width - fixed) / elastic, 0.5) or 1
    local scale, edge = self.width / (fixed + stretch * elastic), self.left + 0.5
    for _, column in ipairs(self.columns) do
        column.left = math.floor(edge)
        edge = edge + column.wanted * (column.isElastic and stretch or 1) * scale
        column.width = math.floor(edge) - column.left
    end
end

function Page:Titles()
    rdi.SetSection(self.doc, self.code .. "::LABEL")
    for _, column in ipairs(self.columns) do
        self:Put(Style(self.fonts.row, "B " .. column.align), column.title, column.left, column.width, self.rowHeight)
    end
    self.y = self.y + self.rowHeight
    self:Rule(0)
end

function Page:Begin()
    local doc, number = self.doc, rdi.GetCurrentPage(self.doc)
    local margins = number == 1 and self.firstMargins or self.nextMargins
    local paperWidth, paperHeight = rdi.GetPageWidth(doc), rdi.GetPageHeight(doc)
    rdi.SetProperty(doc, rdi.LEFTMARGIN, margins.left)
    rdi.SetProperty(doc, rdi.TOPMARGIN, margins.top)
    rdi.SetProperty(doc, rdi.RIGHTMARGIN, paperWidth - margins.right)
    rdi.SetProperty(doc, rdi.BOTTOMMARGIN, paperHeight - margins.bottom)
    self.left, self.width, self.y = margins.left, paperWidth - margins.left - margins.right, margins.top
    self.bottom, self.rowsOnPage = paperHeight - margins.bottom, 0
    self:PlaceColumns()
    if number > 1 and self.isExport then return end -- un fichier n'a qu'un en-tête

    rdi.SetSection(doc, "Header")
    for _, logo in ipairs(ini.PlaceLogos(self.settings, number, paperWidth, paperHeight)) do
        self:Logo(logo.file, logo.left, logo.top, logo.right - logo.left, logo.bottom - logo.top)
    end
    if number == 1 then
        self:FirstHeader()
    else
        self:Pair(self.fonts.heading, Edition.OneLine(sql.GetCompetitionName()),
            self.progress == "" and self.title or self.title .. " - " .. self.progress:match("[^:]*[^: ]"))
        self.y = self.y + 10
    end
    self:Titles()
    if self.group then self:PutHeading(self.group .. " (suite)") end
end

function Page:Trailer()
    rdi.SetSection(self.doc, "Trailer")
    self.y = self.bottom - self.trailerLine
    self:Logo(self.banner, self.left, self.y - 6 - BANNER, self.width, BANNER)
    self:Pair(self.fonts.trailer, "", "Le " .. self.stamp .. "  /  Page n°" .. rdi.GetCurrentPage(self.doc))
    self:Rule(0)
end

function Page:NewPage()
    if not self.isExport then self:Trailer() end
    if not rdi.PageBreak(self.doc) then error("Le document a trop de pages.", 0) end
    self:Begin()
end

---- Le corps

function Page:PutHeading(text)
    rdi.SetSection(self.doc, "Rupture")
    self.y = self.y + 16
    local id = self:Put(Style(self.fonts.heading), text, self.left, self.width, self.headingHeight)
    rdi.SetObjectBkgMode(self.doc, id, "S")
    rdi.SetObjectBkgColor(self.doc, id, SHADE)
    self.y = self.y + self.headingHeight
end

-- Un titre de groupe attend sa première ligne, pour ne pas rester seul en bas d'une page.
function Page:MakeRoom(height)
    local heading = self.heading
    if heading then self.heading, self.group, height = nil, nil, height + 16 + self.headingHeight end
    if self.rowsOnPage > 0 and self.y + height > self.bottom - self.trailerHeight then self:NewPage() end
    if heading then self:PutHeading(heading) end
    self.group, self.rowsOnPage = heading or self.group, self.rowsOnPage + 1
end

function Page:Heading(text)
    if text ~= self.group then self.heading = text end
end

function Page:Row(texts)
    local doc, height, shown, isTight = self.doc, self.rowHeight, {}, {}
    for i, column in ipairs(self.columns) do
        local text, needed = tostring(texts[i] or ""), nil
        if text ~= "" and not self.isExport then text, isTight[i], needed = Fitted(doc, column.style, text, column.width) end
        shown[i], height = text, math.max(height, needed or 0)
    end
    self:MakeRoom(height)
    rdi.SetSection(doc, self.code)
    for i, column in ipairs(self.columns) do
        local id = rdi.WriteText(doc, column.style .. shown[i], column.width, height, column.left, self.y)
        if isTight[i] then rdi.SetObjectFitFontSize(doc, id, true) end
    end
    self.y, self.rows = self.y + height, self.rows + 1
    if not self.hasBorders then self:Rule(HAIR) end
end

function Page:Note(text)
    self.group = nil
    local _, height = Lines(self.doc, Style(self.fonts.plain), text, self.width)
    self:MakeRoom(GAP + height)
    rdi.SetSection(self.doc, self.code .. "::LAST")
    self.y = self.y + GAP
    self:Paragraph(self.fonts.plain, "L", text)
end

function Page:Close()
    if self.rows == 0 then self:Note("Aucune ligne à éditer.") end
    self:Trailer()
    if self.rows == 0 and self.isExport then rdi.RemoveAllPages(self.doc) end -- il n'y aura pas de fichier
    return self.doc
end

---- L'ouverture

local function Margins(settings, page)
    local margins = {}
    for _, side in ipairs{"Left", "Right", "Top", "Bottom"} do
        margins[side:lower()] = ini["GetMargin" .. side .. page](settings)
    end
    return margins
end

function Page:ReadSettings(options)
    local settings = ini.OpenEditionSettings(options.settings)
    ini.SetPrefix(settings, self.code)
    self.settings, self.firstMargins, self.nextMargins = settings, Margins(settings, "First"), Margins(settings, "")
    self.fonts = {row = ini.GetContextEveryRow(settings), heading = ini.GetContextRupture(settings),
        header = ini.GetContextHeader(settings), firstHeader = ini.GetContextFirstHeader(settings),
        trailer = ini.GetContextTrailer(settings)}
    self.fonts.plain = self.fonts.row .. " NOBORDER"
    self.hasBorders = self.fonts.row:find("%f[%w]BORDER") ~= nil
    local paper = ini.GetPageFormat(settings)
    rdi.SetPaperFormat(self.doc, (paper == rdi.A3 or paper == rdi.A5) and paper or rdi.A4)
    rdi.SetOrientation(self.doc, options.landscape and rdi.LANDSCAPE or ini.GetPageOrientation(settings))
end

function Page:Measure()
    self.rowHeight = Height(self.doc, Style(self.fonts.row, "B"), "X")
    self.headingHeight = Height(self.doc, Style(self.fonts.heading), "X")
    self.trailerLine = Height(self.doc, Style(self.fonts.trailer), "X")
    self.trailerHeight = GAP + self.trailerLine + (rdi.GetPictureSize(self.banner) and BANNER or 0)
end

function Page:HasRoom(margins)
    return math.min(margins.left, margins.right, margins.top, margins.bottom) >= 0
        and rdi.GetPageWidth(self.doc) - margins.left - margins.right >= 500
        and rdi.GetPageHeight(self.doc) - margins.top - margins.bottom - self.trailerHeight >= 500
end

function Edition.Open(options)
    local page = setmetatable({title = options.title, progress = options.progress or "",
        code = options.code or "EDITION", columns = {}, rows = 0, doc = rdi.Open(options.title), isExport = Edition.IsExport(),
        banner = ini.GetProfileString("Edition", "Bandeau"), stamp = os.date("%d-%m-%Y à %Hh%M:%S")}, Page)
    page:ReadSettings(options)
    page:Measure()
    if not (page:HasRoom(page.firstMargins) and page:HasRoom(page.nextMargins)) then
        rdi.Close(page.doc)
        error("Les marges ne laissent pas de place sur la page.", 0)
    end
    for i, given in ipairs(options.columns) do
        local size, align = given[2] or 10, (given[3] == "R" or given[3] == "CE") and given[3] or "L"
        page.columns[i] = {title = given[1], size = size, align = align, style = Style(page.fonts.row, align),
            isElastic = size >= 10 and align == "L"}
    end
    page:Begin()
    return page
end

return Edition
