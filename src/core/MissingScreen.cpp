#include "core/MissingScreen.h"
#include <cstdlib>
#include <QtGlobal>

static int (*theAnswer)();
static QtMessageHandler usual;

static void HearQt(QtMsgType type, const QMessageLogContext& context, const QString& text)
{
    if (type == QtFatalMsg) std::_Exit(theAnswer());
    if (type == QtDebugMsg) usual(type, context, text);
}

void OnMissingScreen(int (*answer)())
{
    theAnswer = answer;
    if (answer) usual = qInstallMessageHandler(HearQt);
    else qInstallMessageHandler(nullptr);
}
