#include "script/machine/LuaVirtualMachine.h"
#include "core/Folders.h"
#include "core/Text1252.h"
#include "script/machine/LuaModule.h"
#include <lualib.h>
#include <QDir>
#include <unistd.h>

using namespace std::chrono_literals;

static constexpr int instructionsBetweenLooks = 100;
static constexpr auto timeBetweenWeighings = 50ms;
static constexpr int deepestCaller = 10;

// ---- Faults

// At the innermost line of a script. It allocates nothing in Lua.
static LuaFault FaultHere(lua_State* state, LuaFault::Kind kind, const QString& message)
{
    LuaFault fault{.kind = kind, .message = message};
    lua_Debug frame;
    for (int level = 0; fault.callers.size() < deepestCaller && lua_getstack(state, level, &frame); ++level) {
        lua_getinfo(state, "Sl", &frame);
        if (frame.currentline <= 0 || (frame.currentline == fault.line && fault.file == frame.short_src)) continue;
        if (fault.line) fault.callers << QString("%1, ligne %2").arg(frame.short_src).arg(frame.currentline);
        else fault.file = frame.short_src, fault.line = frame.currentline;
    }
    fault.callers.removeDuplicates();
    return fault;
}

// Lua puts "file:line: " before most messages, once more for each function that passes one on.
static void TakePlaceFromMessage(LuaFault& fault)
{
    static const QRegularExpression place("^([^:\n]+):(\\d+): ");
    for (QRegularExpressionMatch found; (found = place.match(fault.message)).hasMatch();) {
        fault.file = found.captured(1);
        fault.line = found.captured(2).toInt();
        fault.message.remove(0, found.capturedLength());
    }
}

int CLuaVirtualMachine::NoteError(lua_State* state)
{
    Call& call = *Of(state).call;
    if (call.IsStopped()) return 1;
    const QString message = lua_isstring(state, 1) ? LuaType<QString>::Read(state, 1) : "erreur sans message";
    const bool isSyntax = call.fault && call.fault->kind == LuaFault::Syntax && call.fault->message == message;
    call.fault = FaultHere(state, isSyntax ? LuaFault::Syntax : LuaFault::Error, message);
    TakePlaceFromMessage(*call.fault);
    return 1;
}

// ---- Limits

void* CLuaVirtualMachine::Allocate(void* machine, void* block, size_t oldSize, size_t newSize)
{
    auto& self = *static_cast<CLuaVirtualMachine*>(machine);
    if (newSize > oldSize && newSize - oldSize > memoryLimit - self.used) {
        if (self.call && !self.call->IsStopped()) // no handler hears of this error
            self.call->fault = FaultHere(self.state, LuaFault::Error, "le script demande plus de 256 Mo de mémoire");
        return nullptr;
    }
    void* moved = nullptr;
    if (newSize == 0) std::free(block);
    else if (!(moved = std::realloc(block, newSize))) return nullptr;
    self.used += newSize - oldSize;
    return moved;
}

static qint64 ResidentBytes()
{
    QFile figures("/proc/self/statm");
    return figures.open(QFile::ReadOnly) ? figures.readLine().split(' ').value(1).toLongLong() * getpagesize() : 0;
}

// Rows and pages are not in Lua's memory, and a loop makes gigabytes of them within its time: the program is weighed.
QString CLuaVirtualMachine::Excess()
{
    const Time::time_point now = Time::now();
    if (now > call->deadline)
        return QString("le script a été arrêté : il tournait depuis plus de %1 s")
            .arg(double(timeLimit.count()) / 1000);
    if (now < call->nextWeighing) return {};
    call->nextWeighing = now + timeBetweenWeighings;
    const qint64 weight = ResidentBytes() - qint64(used);
    if (!call->firstWeight) call->firstWeight = weight;
    if (weight - *call->firstWeight < qint64(2 * memoryLimit)) return {};
    return "le script a été arrêté : ses tables et ses pages prennent trop de mémoire";
}

bool CLuaVirtualMachine::MustStop(lua_State* thread)
{
    if (isHalted || call->IsStopped()) return true;
    const QString excess = Excess();
    if (!excess.isEmpty()) call->fault = FaultHere(thread, LuaFault::Stopped, excess);
    return !excess.isEmpty();
}

bool CLuaVirtualMachine::MustStop()
{
    if (!MustStop(state)) return false;
    lua_sethook(state, Watch, LUA_MASKCOUNT, 1);
    return true;
}

void CLuaVirtualMachine::Watch(lua_State* state, lua_Debug*)
{
    // A pcall catches the stop, so it comes again at each instruction. And it comes as a lack of memory, the one error
    // for which Lua runs no handler of an xpcall: nothing would watch that.
    const bool mustEnd = Of(state).call && Of(state).MustStop(state);
    lua_sethook(state, Watch, LUA_MASKCOUNT, mustEnd ? 1 : instructionsBetweenLooks);
    if (mustEnd) lua_newuserdata(state, memoryLimit);
}

CLuaVirtualMachine::Pause::~Pause()
{
    if (!machine.call) return;
    machine.call->deadline += Time::now() - start;
    machine.call->firstWeight.reset(); // the user may have opened other windows
}

void CLuaVirtualMachine::Halt()
{
    isHalted = true;
    lua_sethook(state, Watch, LUA_MASKCOUNT, 1);
}

// ---- Calls

int CLuaVirtualMachine::RunBody(lua_State* state)
{
    return CatchForLua(state, [state] { return Of(state).call->body(state), 0; });
}

std::optional<LuaFault> CLuaVirtualMachine::Protect(const Body& body)
{
    if (isHalted) return LuaFault{};
    const Time::time_point now = Time::now();
    Call inner{body, now + timeLimit, now + timeBetweenWeighings};
    Call* const outer = std::exchange(call, &inner);
    const int top = lua_gettop(state);
    lua_rawgeti(state, LUA_REGISTRYINDEX, noteError);
    lua_rawgeti(state, LUA_REGISTRYINDEX, runBody);
    const int status = lua_pcall(state, 0, 0, top + 1);
    lua_settop(state, top);
    if (status == LUA_ERRMEM && !isHalted) // Lua does not collect when it runs short
        lua_cpcall(state, [](lua_State* full) { return lua_gc(full, LUA_GCCOLLECT, 0); }, nullptr);
    lua_settop(state, top);
    for (const auto& tidyUp : inner.tidyUps) tidyUp();
    call = outer;
    if (status == 0 && !inner.IsStopped()) return {};
    return inner.fault.value_or(LuaFault{.message = "erreur sans message"});
}

// ---- Files

QString CLuaVirtualMachine::FindBesideScript(const QString& name) const
{
    if (QDir::isAbsolutePath(name)) return FindFile(name);
    const QString beside = folder + '/' + name;
    for (const QString& place : {StoredName(beside), "Script/" + name, name})
        if (const QString found = FindFile(place); !found.isEmpty()) return found;
    return {};
}

QString CLuaVirtualMachine::PathToWrite(const QString& name) const
{
    const QString found = FindBesideScript(name);
    const QString stored = StoredName(found.isEmpty() ? name : found).replace('\\', '/');
    return QDir::cleanPath(QDir(HomeFolder()).absoluteFilePath(stored));
}

void CLuaVirtualMachine::LoadFile(lua_State* state, const QString& path)
{
    QFile file(path);
    if (!QFileInfo(path).isFile() || !file.open(QFile::ReadOnly))
        throw LuaError("le fichier " + path + " est introuvable ou illisible");
    QByteArray text = From1252(file.read(std::min<qint64>(file.size(), memoryLimit))).toUtf8();
    if (text.startsWith("\xEF\xBB\xBF")) text.remove(0, 3);
    if (text.startsWith(LUA_SIGNATURE[0]))
        throw LuaError("le fichier " + path + " n'est pas un texte"); // Lua trusts it
    const QByteArray name = '@' + QFileInfo(path).fileName().toUtf8();
    if (luaL_loadbuffer(state, text.constData(), size_t(text.size()), name.constData()) == 0) return;
    if (Call* call = Of(state).call) // none for a finalizer
        call->fault = LuaFault{.kind = LuaFault::Syntax, .message = LuaType<QString>::Read(state, -1)};
    lua_error(state);
}

static int DoFile(lua_State* state)
{
    return CatchForLua(state, [state] {
        const QString name = LuaType<QString>::Read(state, 1),
                      path = CLuaVirtualMachine::Of(state).FindBesideScript(name);
        lua_settop(state, 0);
        CLuaVirtualMachine::LoadFile(state, path.isEmpty() ? name : path);
        lua_call(state, 0, LUA_MULTRET);
        return lua_gettop(state);
    });
}

static int SearchBesideScript(lua_State* state) // for require
{
    return CatchForLua(state, [state] {
        const QString name = LuaType<QString>::Read(state, 1);
        const QString file = name.endsWith(".lua", Qt::CaseInsensitive) ? name : name + ".lua";
        const QString path = CLuaVirtualMachine::Of(state).FindBesideScript(file);
        if (path.isEmpty()) LuaPush(state, "\n\tpas de fichier " + file + " à côté du script");
        else CLuaVirtualMachine::LoadFile(state, path);
        return 1;
    });
}

// ---- The state

// With a metatable it could have a finalizer, and Lua calls no hook while one runs.
static int NewProxy(lua_State* state)
{
    if (lua_toboolean(state, 1)) return luaL_error(state, "newproxy(true) est interdit : rien n'arrêterait son __gc");
    return lua_newuserdata(state, 0), 1;
}

static void OpenLibraries(lua_State* state)
{
    luaL_openlibs(state);
    (void)luaL_dostring(state, "io.input '/dev/null'"); // else io.read() waits at the terminal of the program
    lua_register(state, "dofile", DoFile);
    lua_register(state, "newproxy", NewProxy);
    lua_getglobal(state, "package");
    lua_getfield(state, -1, "loaders");
    for (int loader = int(lua_objlen(state, -1)); loader > 1; --loader) { // the first has what is preloaded
        lua_rawgeti(state, -1, loader);
        lua_rawseti(state, -2, loader + 1);
    }
    lua_pushcfunction(state, SearchBesideScript);
    lua_rawseti(state, -2, 2);
}

static LuaField Refused(const char* name, const QString& why)
{
    return {name, [why] { throw LuaError(why); }};
}

static const LuaModule refusedFunctions[] = {
    {"os",
        {Refused("exit", "os.exit est interdit : il arrêterait le chronométrage"),
            Refused("setlocale", "os.setlocale est interdit : il changerait les nombres du programme")}},
    {"debug",
        {Refused("sethook", "debug.sethook est interdit : plus rien n'arrêterait le script"),
            Refused("debug", "debug.debug est interdit : il bloquerait le programme")}}};

CLuaVirtualMachine::CLuaVirtualMachine(CLuaEngine* engine) : engine(engine)
{
    state = lua_newstate(Allocate, this);
    lua_pushcfunction(state, RunBody);
    runBody = luaL_ref(state, LUA_REGISTRYINDEX);
    lua_pushcfunction(state, NoteError);
    noteError = luaL_ref(state, LUA_REGISTRYINDEX);
    lua_sethook(state, Watch, LUA_MASKCOUNT, instructionsBetweenLooks);
    Protect(OpenLibraries);
    for (const LuaModule& module : refusedFunctions) Open(module);
    SetGlobal("globalindex_vm", handles.Lend(*this));
}

CLuaVirtualMachine::~CLuaVirtualMachine()
{
    isHalted = true; // a finalizer reaches no module any more
    lua_close(state);
}

CLuaVirtualMachine& CLuaVirtualMachine::Of(lua_State* state)
{
    void* machine = nullptr;
    lua_getallocf(state, &machine);
    return *static_cast<CLuaVirtualMachine*>(machine);
}

void CLuaVirtualMachine::Open(const LuaModule& module)
{
    Protect([&module](lua_State* state) {
        const luaL_Reg none{};
        luaL_register(state, module.name, &none);
        for (const LuaField& field : module.fields) field.SetIn(state);
    });
}

void CLuaVirtualMachine::SetGlobal(const char* name, const LuaValue& value)
{
    Protect([&](lua_State* state) {
        lua_pushstring(state, name);
        LuaPush(state, value);
        lua_rawset(state, LUA_GLOBALSINDEX);
    });
}

LuaValue CLuaVirtualMachine::GetGlobal(const char* name)
{
    LuaValue value;
    Protect([&](lua_State* state) {
        lua_pushstring(state, name);
        lua_rawget(state, LUA_GLOBALSINDEX);
        value = LuaType<LuaValue>::Read(state, -1);
    });
    return value;
}
