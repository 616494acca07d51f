#include "editions/windows/MenuScript.h"
#include "script/LuaReport.h"
#include "ui/Window.h"

namespace {

struct Tree {
    EditionItem root;
    int count = 0;
};

template <class T> T* Find(CLuaEngine& engine, const LuaValue& value)
{
    const LuaHandle* handle = value.As<LuaHandle>();
    return handle ? engine.machine.handles.Find<T>(*handle) : nullptr;
}

QWidget* DialogOf(CLuaEngine& engine) { return Find<QWidget>(engine, engine.script.Get("dialog")); }

// parent, label [, parameter, icon]
LuaHandle InsertItemTree(Tree& tree, CLuaEngine& engine, LuaRest arguments)
{
    constexpr int most = 2000; // the tree is walked by recursion
    if (!DialogOf(engine)) throw LuaError("access TreeCtrl error");
    if (arguments.size() < 2) throw LuaError("wrong number of arguments");
    auto* parent = Find<EditionItem>(engine, arguments[0]);
    if (!parent) throw LuaError("InsertItemTree : le parent doit être Menu.TVI_ROOT ou un élément du menu");
    if (++tree.count > most) throw LuaError(QString("InsertItemTree : plus de %1 éléments").arg(most));

    arguments.resize(4);
    QString icon = arguments[3].ToText();
    if (!icon.isEmpty() && !icon.contains('/') && !icon.contains('\\')) icon.prepend("Menu/");
    parent->items.push_back({arguments[1].ToText(), arguments[2].ToText(), {}, icon});
    return engine.machine.handles.Lend(parent->items.back());
}

void HelloWorld(CLuaEngine& engine)
{
    const auto pause = engine.PauseForDialog();
    if (QWidget* dialog = DialogOf(engine)) Tell(dialog, "Hello", "World");
    else Notify("hello world Bof");
}

}

EditionItems RunMenuScript(QWidget& dialog, const CBase& base, const QString& menuName)
{
    const auto tree = std::make_shared<Tree>(); // a preview that the script opens keeps it running
    auto menu = std::make_unique<CLuaReport>(&dialog, base, "Menu");
    CLuaScript& script = menu->script;
    if (script.RunFile("Menu/Menu.Lua")) {
        script.Set("dialog", menu->machine.handles.Lend(dialog));
        script.Set("TVI_ROOT", menu->machine.handles.Lend(tree->root));
        script.Set("name", menuName);
        script.Set({"helloWorld", HelloWorld});
        script.Set({"InsertItemTree",
            [tree](CLuaEngine& engine, LuaRest arguments) { return InsertItemTree(*tree, engine, arguments); }});
        script.Call("Init");
    }
    KeepWhileShown(std::move(menu));
    return tree->root.items;
}
