#include "pagelib/preview/print/SetupFile.h"
#include "pagelib/base/ReplacementFile.h"
#include "pagelib/base/RfwMemoryStream.h"
#include <sstream>

namespace tyx {

namespace {

constexpr std::int32_t marker = -1, magic = 0x38673042, version = 1;
constexpr int namesHeaderSize = 8, nameSize = 32, modeSize = 156, modeHeaderSize = 44, modeVersion = 0x401;

constexpr std::int16_t DevMode::* modeValues[] = {&DevMode::orientation,
    &DevMode::paperSize,
    &DevMode::paperLength,
    &DevMode::paperWidth,
    &DevMode::scale,
    &DevMode::copies,
    &DevMode::bin,
    &DevMode::quality,
    &DevMode::color,
    &DevMode::duplex,
    &DevMode::yResolution,
    &DevMode::trueTypeOption,
    &DevMode::collate};

std::string Padded(std::string_view bytes, std::size_t size) // always with a zero at its end
{
    std::string padded(bytes.substr(0, size - 1));
    padded.resize(size);
    return padded;
}

/// Where the names of driver, device and port begin, a word of flags, and those names.
std::string NamesBlock(const Printer& printer)
{
    const std::string names[] = {printer.driver, printer.name, "CUPS"};
    RfwMemoryStream block;
    for (std::size_t offset = namesHeaderSize; const std::string& name : names) {
        block.WriteInt16(std::int16_t(offset));
        offset += name.size() + 1;
    }
    block.WriteInt16(0);
    for (const std::string& name : names) block.WriteText(name + '\0');
    return std::string(block.GetBuffer());
}

std::string DeviceOf(const std::string& namesBlock) // empty when the block is damaged
{
    RfwStaticMemoryStream block(namesBlock);
    std::string names[3];
    for (std::string& name : names) {
        const std::size_t offset = std::uint16_t(block.ReadInt16());
        if (offset < namesHeaderSize || namesBlock.find('\0', offset) == namesBlock.npos) return {};
        name = namesBlock.c_str() + offset;
    }
    return names[1];
}

constexpr std::string_view cupsMark = "CUPS"; // or else the driver's part is another system's

/// What the user has chosen of the printer itself: names and values in turns, each with a zero behind it.
std::string DriversPart(const Printer& printer, const JobOptions& extras)
{
    std::string part;
    for (const auto& extra : extras)
        if (printer.choices.contains(extra)) part += extra.first + '\0' + extra.second + '\0';
    return part.empty() ? part : std::string(cupsMark) + part;
}

JobOptions ExtrasOf(std::string_view driversPart, const Printer& printer)
{
    JobOptions extras;
    if (!driversPart.starts_with(cupsMark)) return extras;
    std::istringstream words(std::string(driversPart.substr(cupsMark.size())));
    for (std::string name, value; std::getline(words, name, '\0') && std::getline(words, value, '\0');)
        if (printer.choices.contains({name, value})) extras[name] = value;
    return extras;
}

std::string ModeBlock(const Printer& printer, const DevMode& mode, const std::string& driversPart)
{
    RfwMemoryStream block;
    block.WriteText(Padded(printer.name, nameSize));
    for (const int value : {modeVersion, 0, modeSize, int(driversPart.size())}) block.WriteInt16(std::int16_t(value));
    block.WriteInt32(std::int32_t(mode.fields));
    for (const auto value : modeValues) block.WriteInt16(mode.*value);
    block.WriteText(Padded(mode.formName, nameSize));
    return Padded(block.GetBuffer(), modeSize) + driversPart;
}

std::optional<DevMode> ModeOf(std::string_view modeBlock, std::string_view& driversPart)
{
    RfwStaticMemoryStream header(modeBlock);
    header.SeekSet(nameSize + 4);
    const std::size_t size = std::uint16_t(header.ReadInt16()), driversOwn = std::uint16_t(header.ReadInt16());
    if (size < modeHeaderSize || size + driversOwn > modeBlock.size()) return std::nullopt;
    driversPart = modeBlock.substr(size, driversOwn);

    const std::string whole = Padded(modeBlock.substr(0, size), modeSize); // older ones are shorter
    RfwStaticMemoryStream block(whole);
    block.SeekSet(header.Tell());
    DevMode mode;
    mode.fields = block.ReadInt32();
    for (const auto value : modeValues) mode.*value = block.ReadInt16();
    mode.formName = block.ReadText(nameSize).c_str();
    return mode;
}

}

TyxError WritePrinterSetup(PrintSettings& settings, const std::string& fileName)
{
    if (fileName.empty() || !settings.HasPrinter()) return TyxError::Failed;
    ReplacementFile file;
    if (file.Open(fileName) != TyxError::None) return TyxError::CannotOpen;
    RfwStream& stream = file.GetStream();
    for (const std::int32_t value : {marker, magic, 0, version, int(settings.mode.collate)}) stream.WriteInt32(value);
    stream.WriteString(NamesBlock(*settings.printer));
    stream.WriteString(ModeBlock(*settings.printer, settings.mode, DriversPart(*settings.printer, settings.extras)));
    return file.Commit() == TyxError::None ? TyxError::None : TyxError::WriteFailed;
}

TyxError ReadPrinterSetup(PrintSettings& settings, const std::string& fileName)
{
    RfwFileStream file(fileName, RfwFileStream::Mode::Peek);
    if (!file.IsGood()) return TyxError::CannotOpen;
    bool collate = true;
    if (file.ReadInt32() == marker) {
        const std::int32_t header[] = {file.ReadInt32(), file.ReadInt32(), file.ReadInt32()};
        if (header[0] != magic || header[2] != version) return TyxError::ReadFailed;
        collate = file.ReadInt32();
    } else {
        file.SeekSet(0); // the older layout has no header
    }
    const std::string device = DeviceOf(file.ReadString());
    const std::string modeBlock = file.ReadString();
    std::string_view driversPart;
    const std::optional<DevMode> mode = ModeOf(modeBlock, driversPart);
    if (!file.IsGood() || device.empty() || !mode || !settings.SetDevice(device)) return TyxError::ReadFailed;

    settings.mode = settings.GetTarget().Merge(*mode, settings.mode);
    settings.Set(DevMode::Copies, &DevMode::copies, mode->copies);
    settings.mode.collate = collate;
    settings.orientationForced = true;
    settings.extras = ExtrasOf(driversPart, *settings.printer);
    return TyxError::None;
}

}
