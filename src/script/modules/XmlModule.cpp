#include "data/documents/XmlTree.h"
#include "script/LuaEngine.h"
#include "script/modules/Modules.h"

using Element = CXmlElement;
using Text = const QString&;

template <> inline constexpr const char* luaKind<CXmlTree> = "un document de xml encore ouvert";
template <> inline constexpr const char* luaKind<Element> = "un élément de xml qui existe encore";

static constexpr int deepest = 1000; // elements in each other, as when a file is read

// ---- An element belongs to its parent or its document; before it has one, to its handle

static LuaHandle HandleOf(CLuaEngine& engine, Element* element)
{
    return element ? engine.machine.handles.Lend(*element) : LuaHandle::None;
}

static void Forget(CLuaEngine& engine, const Element* element)
{
    if (!element) return;
    for (const auto& child : element->GetChildren()) Forget(engine, child.get());
    engine.machine.handles.TakeBack(element);
}

static std::unique_ptr<Element> Take(CLuaEngine& engine, Element& element)
{
    std::unique_ptr<Element> taken = engine.machine.handles.Disown(element);
    if (!taken) throw LuaError("cet élément a déjà sa place dans un document");
    return taken;
}

static int HeightOf(const Element& element)
{
    int below = 0;
    for (const auto& child : element.GetChildren()) below = std::max(below, HeightOf(*child));
    return below + 1;
}

static void AddChild(CLuaEngine& engine, Element& parent, Element& child)
{
    int depth = HeightOf(child);
    for (const Element* above = &parent; above; above = above->GetParent())
        if (above == &child || ++depth > deepest) throw LuaError("trop d'éléments l'un dans l'autre");
    parent.AddChild(Take(engine, child));
}

static LuaHandle NewElement(CLuaEngine& engine, std::optional<LuaHandle> parent, Text tag)
{
    LuaHandles& handles = engine.machine.handles;
    Element* above = parent ? handles.Find<Element>(*parent) : nullptr;
    if (parent && !above) throw LuaError(QString("NewElement, argument 1 : il faut nil ou ") + luaKind<Element>);
    const LuaHandle handle = handles.Own(std::make_unique<Element>(tag));
    if (above) AddChild(engine, *above, *handles.Find<Element>(handle));
    return handle;
}

static void SetRootElement(CLuaEngine& engine, CXmlTree& tree, Element& root)
{
    std::unique_ptr<Element> taken = Take(engine, root);
    Forget(engine, tree.GetRootElement());
    tree.SetRootElement(std::move(taken));
}

static void RemoveChildren(CLuaEngine& engine, Element& element)
{
    for (const auto& child : element.GetChildren()) Forget(engine, child.get());
    element.RemoveChildren();
}

// ---- Reading

static std::vector<LuaHandle> GetChildren(CLuaEngine& engine, const Element& element)
{
    std::vector<LuaHandle> children;
    for (const auto& child : element.GetChildren()) children.push_back(HandleOf(engine, child.get()));
    return children;
}

static LuaRecord GetVariables(const Element& element)
{
    LuaRecord variables;
    for (const auto& [name, value] : element.GetVariables()) variables.emplace_back(XmlDecode(name), XmlDecode(value));
    return variables;
}

static auto TextsOf(Element::Text::Kind kind)
{
    return [kind](const Element& element) {
        QStringList texts;
        for (const Element::Text& text : element.GetTexts())
            if (text.kind == kind) texts << (kind == Element::Text::Content ? XmlDecode(text.text) : text.text);
        return texts;
    };
}

static auto RemovalOf(Element::Text::Kind kind)
{
    return [kind](Element& element) { element.RemoveTexts(kind); };
}

// ---- Documents

using Loaded = std::tuple<std::unique_ptr<CXmlTree>, bool>; // and whether it is whole

static Loaded Load(std::optional<QString> text)
{
    auto tree = std::make_unique<CXmlTree>();
    const bool isWhole = tree->Load(text.value_or("").toUtf8()) != CXmlTree::Truncated;
    return {std::move(tree), isWhole};
}

static Loaded LoadFile(CLuaEngine& engine, Text name)
{
    const QString path = engine.machine.FindBesideScript(name);
    if (!QFileInfo(path).isFile()) return {nullptr, false};
    auto tree = std::make_unique<CXmlTree>(path);
    const bool isWhole = tree->GetStatus() != CXmlTree::Truncated;
    return {std::move(tree), isWhole};
}

static bool Save(CLuaEngine& engine, const CXmlTree& tree, std::optional<QString> name, bool asUtf16)
{
    const CLuaVirtualMachine::Pause pause(engine.machine);
    return tree.Save(name ? engine.machine.PathToWrite(*name) : QString(),
        asUtf16 ? CXmlTree::Encoding::Utf16 : CXmlTree::Encoding::Utf8);
}

static void Close(CLuaEngine& engine, CXmlTree& tree)
{
    Forget(engine, tree.GetRootElement());
    engine.machine.handles.TakeBack(&tree);
}

const LuaModule& XmlModule()
{
    using enum Element::Text::Kind;
    static const LuaModule module{"xml",
        {
            {"Load", &Load},
            {"LoadFile", &LoadFile},
            {"Save", &Save},
            {"ToText", [](const CXmlTree& tree) { return tree.ToText(); }},
            {"Close", &Close},
            {"GetRootElement",
                [](CLuaEngine& engine, const CXmlTree& tree) { return HandleOf(engine, tree.GetRootElement()); }},
            {"SetRootElement", &SetRootElement},

            {"NewElement", &NewElement},
            {"AddChild", &AddChild},
            {"AddVariable", [](Element& element, Text name, Text value) { element.AddVariable(name, value); }},
            {"AddContent", [](Element& element, Text text) { element.AddContent(text); }},

            {"GetName", [](const Element& element) { return XmlDecode(element.GetName()); }},
            {"GetParent",
                [](CLuaEngine& engine, const Element& element) { return HandleOf(engine, element.GetParent()); }},
            {"GetChildren", &GetChildren},
            {"FindChild", [](const Element& element, const Element& child) { return element.FindChild(&child); }},
            {"GetVariables", &GetVariables},
            {"GetContents", TextsOf(Content)},
            {"GetComments", TextsOf(Comment)},
            {"GetCDatas", TextsOf(CData)},

            {"RemoveChildren", &RemoveChildren},
            {"RemoveVariables", [](Element& element) { element.RemoveVariables(); }},
            {"RemoveContents", RemovalOf(Content)},
            {"RemoveComments", RemovalOf(Comment)},
            {"RemoveCDatas", RemovalOf(CData)},
        }};
    return module;
}
