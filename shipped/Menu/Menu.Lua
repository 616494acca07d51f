-- Bâtit l'arbre du menu des éditions d'après Edition/<nom du menu>.INI.

local function Insert(file, section, parent)
    for _, key in ipairs(ini.GetKeys(file, section)) do
        local label = ini.GetString(file, section, key)
        if ini.HasSection(file, section .. key) then
            Insert(file, section .. key, Menu.InsertItemTree(parent, label))
        else
            Menu.InsertItemTree(parent, label, key)
        end
    end
end

function Menu.Init()
    Insert(ini.Open("Edition/" .. Menu.name .. ".INI"), "MENU::", Menu.TVI_ROOT)
end
