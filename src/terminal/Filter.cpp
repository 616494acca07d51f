#include "terminal/Filter.h"
#include <dlfcn.h>
#include <QFile>
#include <QScopedValueRollback>

#define ENTRY(name) reinterpret_cast<decltype(&name)>(dlsym(library, #name))

// A message does not say who sends it.
static FilterHost* theHost;
static Filter* starting;

Filter::Filter(const QString& path, const QString& name)
    : name(name), library(dlopen(QFile::encodeName(path).constData(), RTLD_NOW | RTLD_LOCAL))
{
    if (!library) return;
    receive = ENTRY(flt_Receive);
    transmit = ENTRY(flt_Transmit);
    if (!IsValid()) receive = ENTRY(flt_Process);
}

Filter::~Filter()
{
    if (!library) return;
    if (const auto unload = ENTRY(flt_Unload); unload && isStarted) unload();
    for (const auto& child : children) delete child; // while the code of what the filter put into it is there
    dlclose(library);
}

bool Filter::Start(FilterHost& host, const QString& settingsFile)
{
    if (!IsValid()) return false;
    isStarted = true;
    theHost = &host;
    window = {host.MainWidget(), &Answer};
    settingsPath = QFile::encodeName(settingsFile);
    const QScopedValueRollback during(starting, this);
    const auto load = ENTRY(flt_Load);
    return !load || load(&window, settingsPath.constData(), KESTRIN_VERSION) != 0;
}

intptr_t Filter::Answer(uint32_t message, intptr_t parameter)
{
    constexpr intptr_t highest = 2000;
    if (message == KESTRIN_GET_PORT) return theHost->PortDescriptor();
    if (message != KESTRIN_CREATE_WINDOW || !starting) return 0;
    QObject* child = theHost->CreateFilterWindow(starting->name, int(std::clamp<intptr_t>(parameter, 0, highest)));
    starting->children << child;
    return reinterpret_cast<intptr_t>(child);
}

QByteArray Filter::Pass(TextEntry entry, QByteArray text)
{
    if (!entry) return text;
    text.reserve(1); // Qt keeps an empty text in memory that cannot be written
    char* const given = text.data();
    auto length = int32_t(text.size());
    const char* answer = entry(given, &length);
    if (!answer) answer = given;
    // In the text that it was given, a filter has no more room than that.
    const char* const end = given + text.size();
    const bool isInGiven = std::less_equal<const char*>()(given, answer) && std::less_equal<>()(answer, end);
    return {answer, std::clamp<qsizetype>(length, 0, isInGiven ? end - answer : INT32_MAX)};
}

bool Filter::Configure() const
{
    const auto configure = ENTRY(flt_Config);
    return configure && configure() != 0;
}
