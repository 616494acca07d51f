#include "devices/drivers/DllChrono.h"
#include "core/Notify.h"
#include <QCoreApplication>

namespace {

constexpr const char* requiredFunctions[] = {
    "GetMarque", "GetModele", "GetCode", "GetCodex", "GetConfig", "SetTrameDll", "InitDll", "GetVersionDll"};
constexpr int binaryMode = 999, notRead = 0xFFFF;

template <class Function, class Answer, class... Given>
Answer CallOr(Answer missing, const DriverLibrary& library, DriverFunction<Function> function, Given&&... given)
{
    auto* call = library.Find(function);
    return call ? call(given...) : missing;
}

template <class Function>
QString TextOf(const DriverLibrary& library, DriverFunction<Function> function, std::string_view missing = {})
{
    DriverBuffer text(missing);
    CallOr(0, library, function, text);
    return text.Text();
}

template <class Function> QByteArray AnswerOf(const DriverLibrary& library, DriverFunction<Function> function)
{
    DriverBuffer answer;
    return CallOr(0, library, function, answer) == 1 ? answer.Bytes() : QByteArray();
}

}

CDllChrono::CDllChrono(const QString& name, QStringList* faults) : library(folder, name)
{
    if (name.isEmpty()) return;
    const auto report = [faults](const QString& text, const char* caption) {
        if (faults) faults->append(text);
        else Notify(text, caption, Icon::Error);
    };
    if (!library.IsLoaded()) {
        report("Erreur Ouverture de la Librairie " + name + "\n" + library.GetErrorText(), "Erreur Exécution");
        return;
    }
    for (const char* function : requiredFunctions)
        if (!library.Has(function)) report(QString("Erreur Fct Dll ") + function, "Erreur");
}

QString CDllChrono::GetMarque() const { return TextOf(library, DRIVER_FUNCTION(GetMarque), "Aucune"); }
QString CDllChrono::GetModele() const { return TextOf(library, DRIVER_FUNCTION(GetModele), "Aucun"); }
QString CDllChrono::GetCode() const { return TextOf(library, DRIVER_FUNCTION(GetCode)); }
QString CDllChrono::GetCodex() const { return TextOf(library, DRIVER_FUNCTION(GetCodex)); }
double CDllChrono::GetVersionDll() const { return CallOr(-1.0, library, DRIVER_FUNCTION(GetVersionDll)); }

int CDllChrono::GetModeFct() const { return CallOr(1, library, DRIVER_FUNCTION(GetModeFct)); }
bool CDllChrono::UsesSerialPort() const { return CallOr(1, library, DRIVER_FUNCTION(GetProtocol)) & 1; }
bool CDllChrono::IsBinary() const { return CallOr(0, library, DRIVER_FUNCTION(GetMode)) == binaryMode; }

void CDllChrono::SetConfig(void* parent) const
{
    if (auto* call = library.Find(DRIVER_FUNCTION(SetConfig))) call(parent);
}

void CDllChrono::InitDll() const
{
    CallOr(0, library, DRIVER_FUNCTION(InitDll), QFile::encodeName(QCoreApplication::applicationFilePath()));
}

void CDllChrono::StartChrono(TimingHost* host) const
{
    if (auto* call = library.Find(DRIVER_FUNCTION(StartChrono))) call(host);
}

void CDllChrono::EndChrono() const
{
    if (auto* call = library.Find(DRIVER_FUNCTION(EndChrono))) call();
}

int CDllChrono::SetTrameDll(std::string& text, char* carry, TimingHost* host) const
{
    return CallOr(notRead, library, DRIVER_FUNCTION(SetTrameDll), text, carry, host);
}

int CDllChrono::SetTrameDllBinary(const QByteArray& bytes, char* carry, int& carryLength, TimingHost* host) const
{
    const auto function = DRIVER_FUNCTION(SetTrameDllBinary);
    return CallOr(notRead, library, function, bytes.data(), int(bytes.size()), carry, &carryLength, host);
}

QByteArray CDllChrono::GetTrameReponseOK() const { return AnswerOf(library, DRIVER_FUNCTION(GetTrameReponseOK)); }
QByteArray CDllChrono::GetTrameReponseKO() const { return AnswerOf(library, DRIVER_FUNCTION(GetTrameReponseKO)); }

QByteArray CDllChrono::GetSendData(const TimingRecord& record, std::string_view preset) const
{
    DriverBuffer command(preset);
    return CallOr(0, library, DRIVER_FUNCTION(GetSendData), &record, command) == 1 ? command.Bytes() : QByteArray();
}
