#include "pagelib/preview/print/Cups.h"
#include <cstring>
#include <cups/ppd.h>
#include <memory>
#include <span>
#include <unistd.h>

// Only its description tells a printer's bins by the names that its owner knows, and that Qt's dialog answers with.
#pragma GCC diagnostic ignored "-Wdeprecated-declarations"

namespace tyx {

namespace {

using Server = std::unique_ptr<http_t, decltype(&httpClose)>;
using Description = std::unique_ptr<ppd_file_t, decltype(&ppdClose)>;

// The library's own connection would wait for ever on a server that hangs, or for a password on an unseen terminal.
Server Connect()
{
    constexpr int patience = 10; // seconds
    cupsSetPasswordCB2([](auto...) -> const char* { return nullptr; }, nullptr);
    Server server(
        httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), 1, 1000 * patience, nullptr),
        httpClose);
    httpSetTimeout(server.get(), patience, nullptr, nullptr);
    return server;
}

/// Printers, each with the options that the user has stored for it.
class Destinations {
public:
    explicit Destinations(const Server& server) : count(server ? cupsGetDests2(server.get(), &first) : 0) {}
    Destinations(const Server& server, const std::string& name)
        : first(server ? cupsGetNamedDest(server.get(), name.empty() ? nullptr : name.c_str(), nullptr) : nullptr),
          count(first != nullptr)
    {}
    Destinations(const Destinations&) = delete;
    ~Destinations() { cupsFreeDests(count, first); }

    std::span<cups_dest_t> All() const { return {first, std::size_t(count)}; }

private:
    cups_dest_t* first = nullptr;
    int count;
};

// ---- What a printer can do

Description DescriptionOf(const Server& server, const char* printer)
{
    char path[PATH_MAX] = "";
    time_t changed = 0;
    const bool found = cupsGetPPD3(server.get(), printer, &changed, path, sizeof path) == HTTP_STATUS_OK;
    Description description(found ? ppdOpenFile(path) : nullptr, ppdClose);
    if (*path) unlink(path);
    return description;
}

int FromPoints(double points) { return Truncated(points * unitsPerInch / 72 + 0.5); }

std::span<ppd_choice_t> ChoicesOf(ppd_file_t* description, const char* keyword)
{
    const ppd_option_t* option = ppdFindOption(description, keyword);
    return option ? std::span(option->choices, option->num_choices) : std::span<ppd_choice_t>();
}

std::string_view Marked(ppd_file_t* description, const char* keyword)
{
    const ppd_choice_t* choice = ppdFindMarkedChoice(description, keyword);
    return choice ? choice->choice : "";
}

void ReadPapers(ppd_file_t& description, Printer& printer)
{
    for (const ppd_size_t& size : std::span(description.sizes, description.num_sizes)) {
        if (std::strcmp(size.name, "Custom") == 0) continue;
        printer.AddPaper(size.name,
            {FromPoints(size.width), FromPoints(size.length)},
            {FromPoints(size.left),
                FromPoints(size.length - size.top),
                FromPoints(size.width - size.right),
                FromPoints(size.bottom)});
        if (size.marked || printer.papers.size() == 1) printer.defaults.paperSize = printer.papers.back().id;
    }
    const float* margins = description.custom_margins; // left, bottom, right, top
    printer.customMargins = {
        FromPoints(margins[0]), FromPoints(margins[3]), FromPoints(margins[2]), FromPoints(margins[1])};
    printer.smallestPaper = {
        std::max(FromPoints(description.custom_min[0]), 1), std::max(FromPoints(description.custom_min[1]), 1)};
    printer.largestPaper = {FromPoints(description.custom_max[0]), FromPoints(description.custom_max[1])};
    printer.defaults = printer.Merge(printer.defaults, printer.defaults); // which gives the paper its size
}

void ReadBins(ppd_file_t* description, Printer& printer)
{
    for (const ppd_choice_t& choice : ChoicesOf(description, "InputSlot")) {
        printer.AddBin(choice.choice, choice.text);
        printer.defaults.fields |= DevMode::Bin;
        if (choice.marked || printer.bins.size() == 1) printer.defaults.bin = printer.bins.back().id;
    }
}

void ReadQualities(ppd_file_t* description, Printer& printer)
{
    DevMode& mode = printer.defaults;
    if (!ChoicesOf(description, "cupsPrintQuality").empty()) {
        const std::string_view quality = Marked(description, "cupsPrintQuality");
        mode.fields |= DevMode::Quality;
        mode.quality = quality == "Draft" ? DevMode::draft : quality == "High" ? DevMode::high : DevMode::medium;
    }
    for (const ppd_choice_t& choice : ChoicesOf(description, "Resolution")) { // "600dpi", "1200x600dpi"
        char* end = nullptr;
        const auto x = std::int16_t(std::strtol(choice.choice, &end, 10));
        const auto y = *end == 'x' ? std::int16_t(std::strtol(end + 1, nullptr, 10)) : x;
        if (x <= 0 || y <= 0) continue;
        printer.resolutions.push_back({x, y, choice.choice});
        mode.fields |= DevMode::Quality | DevMode::YResolution;
        if (!choice.marked) continue;
        mode.quality = x;
        mode.yResolution = y;
    }
}

void ReadSidesAndColors(ppd_file_t* description, const cups_dest_t& destination, DevMode& mode)
{
    if (ChoicesOf(description, "Duplex").size() > 1) mode.fields |= DevMode::Duplex;
    if (Marked(description, "Duplex") == "DuplexNoTumble") mode.duplex = DevMode::longEdge;
    if (Marked(description, "Duplex") == "DuplexTumble") mode.duplex = DevMode::shortEdge;

    const char* stored = cupsGetOption("print-color-mode", destination.num_options, destination.options);
    const bool isGrey =
        Marked(description, "ColorModel").starts_with("Gray") || (stored && std::strcmp(stored, "monochrome") == 0);
    if (description->color_device) mode.fields |= DevMode::ColorMode;
    if (!description->color_device || isGrey) mode.color = DevMode::monochrome;
}

void ReadChoices(ppd_file_t* description, Printer& printer)
{
    for (const ppd_option_t* option = ppdFirstOption(description); option; option = ppdNextOption(description)) {
        if (std::strcmp(option->keyword, "ColorModel") == 0) continue; // the mode has it, which a host may change
        for (const ppd_choice_t& choice : std::span(option->choices, option->num_choices))
            printer.choices.emplace(option->keyword, choice.choice);
    }
    for (const char* pages : {"1", "2", "4", "6", "9", "16"}) printer.choices.emplace("number-up", pages);
    for (const char* order : {"lrtb", "lrbt", "rltb", "rlbt", "tblr", "tbrl", "btlr", "btrl"})
        printer.choices.emplace("number-up-layout", order);
}

// A queue without a description passes on whatever it gets.
Printer Describe(const Server& server, const cups_dest_t& destination)
{
    Printer printer;
    printer.name = destination.name;
    const Description description = DescriptionOf(server, destination.name);
    if (!description) return printer;
    ppdMarkDefaults(description.get());
    cupsMarkOptions(description.get(), destination.num_options, destination.options);
    printer.driver = description->nickname ? description->nickname : "";
    ReadPapers(*description, printer);
    ReadBins(description.get(), printer);
    ReadQualities(description.get(), printer);
    ReadSidesAndColors(description.get(), destination, printer.defaults);
    ReadChoices(description.get(), printer);
    return printer;
}

// ---- Jobs

/// The user's stored options hold, but for those that the job's own would contradict under another name.
int CreateJob(const Server& server, const cups_dest_t& destination, const std::string& title, const JobOptions& own)
{
    cups_option_t* options = nullptr;
    int count = 0;
    for (const cups_option_t& option : std::span(destination.options, destination.num_options))
        count = cupsAddOption(option.name, option.value, count, &options);
    for (const char* name : {"media", "PageSize", "Duplex", "ColorModel", "Collate", "orientation-requested"})
        count = cupsRemoveOption(name, count, &options);
    for (const auto& [name, value] : own) count = cupsAddOption(name.c_str(), value.c_str(), count, &options);
    const int job = cupsCreateJob(server.get(), destination.name, title.c_str(), count, options);
    cupsFreeOptions(count, options);
    return job;
}

bool Send(const Server& server, const char* printer, int number, RfwStream& spool, const CupsJob& job)
{
    constexpr std::int64_t portion = 1 << 16;
    http_status_t status = cupsStartDocument(server.get(), printer, number, nullptr, CUPS_FORMAT_PDF, 1);
    spool.SeekSet(job.start);
    for (std::int64_t left = job.size; left > 0 && status == HTTP_STATUS_CONTINUE; left -= portion) {
        const std::string bytes = spool.ReadText(std::min(left, portion));
        if (!spool.IsGood()) return false; // and unfinished, or the half that was sent would be printed
        status = cupsWriteRequestData(server.get(), bytes.data(), bytes.size());
    }
    // When the connection breaks there is no answer, and the library's last error may be that of the request before.
    const std::unique_ptr<ipp_t, decltype(&ippDelete)> answer(
        cupsGetResponse(server.get(), ("/printers/" + std::string(printer)).c_str()), ippDelete);
    return ippGetStatusCode(answer.get()) < IPP_STATUS_REDIRECTION_OTHER_SITE && status == HTTP_STATUS_CONTINUE;
}

}

std::vector<std::string> ListPrinters()
{
    const Destinations destinations(Connect());
    std::vector<std::string> names;
    for (const cups_dest_t& destination : destinations.All())
        if (!destination.instance) names.push_back(destination.name);
    return names;
}

std::optional<Printer> FindPrinter(const std::string& name)
{
    const Server server = Connect();
    if (const Destinations named(server, name); !named.All().empty()) return Describe(server, named.All()[0]);
    if (!name.empty()) return std::nullopt;
    const Destinations all(server);
    return all.All().size() == 1 ? std::optional(Describe(server, all.All()[0])) : std::nullopt;
}

bool SubmitJobs(
    const std::string& printer, const std::string& title, RfwStream& spool, const std::vector<CupsJob>& jobs)
{
    Server server = Connect();
    const Destinations named(server, printer);
    if (named.All().empty()) return false;
    std::vector<int> numbers;
    const auto submit = [&](const CupsJob& job) {
        const int number = CreateJob(server, named.All()[0], title, job.options);
        return number && Send(server, printer.c_str(), numbers.emplace_back(number), spool, job);
    };
    if (std::ranges::all_of(jobs, submit)) return true;
    server = Connect();
    for (const int number : numbers)
        if (server) cupsCancelJob2(server.get(), printer.c_str(), number, 0);
    return false;
}

}
