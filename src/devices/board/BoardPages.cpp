#include "devices/board/BoardPages.h"

BoardPages::BoardPages(BoardTemplate layout, IBoardHost& host, BoardOutput& output, Clock clock)
    : timer(std::move(clock)), layout(std::move(layout)), host(host), output(output)
{}

void BoardPages::ShowPage(Boards::Page wanted)
{
    StopRotation();
    page = wanted;
    written.clear();
    for (int line = 1; line <= layout.lineCount; ++line) output.EraseLine(line);
    if (page != Boards::Race) ShowFixedPage(page == Boards::OffRace ? layout.offRace : layout.afterRace);
}

void BoardPages::Redraw()
{
    if (page != Boards::Race) return ShowPage(page);
    CheckFinisher();
    const auto last = current;
    ShowCompetitor({.bib = finisher.bib, .finished = true, .penaltyFree = finisher.penaltyFree});
    if (last && !last->finished) ShowCompetitor(*last);
}

// ---- The race page

bool BoardPages::ShowCompetitor(const Boards::Competitor& competitor)
{
    if (isRotating && !competitor.finished) return false;
    if (!competitor.finished && competitor.time != -1 && layout.running.empty()) return true;
    if (page != Boards::Race) ShowPage(Boards::Race);
    StopRotation();
    Show(competitor);
    return true;
}

void BoardPages::Show(const Boards::Competitor& competitor)
{
    const bool isNew = written.empty() || !current || current->bib != competitor.bib;
    if (competitor.onCourse) {
        if (isNew) ClearCompetitorFields();
        texts.Begin(competitor);
        if (competitor.time != -1 && !competitor.text.isEmpty()) SendFieldList(layout.running, isNew);
    }
    texts.Begin({competitor.bib}); // only the running fields know the time
    const bool isForced = isNew || competitor.finished;
    SendFieldList(layout.order, isForced);
    if (competitor.finished) ShowResultFields(competitor);
    if (isForced) SendFieldList(layout.ranking, true);

    if (!competitor.noFullSend && output.GetDriverCode() == u"BRETAGNE") output.SendLine(BoardOutput::allLines);
    current = competitor;
}

void BoardPages::ShowRanking()
{
    texts.Begin({current ? current->bib : -1});
    SendFieldList(layout.ranking, false);
}

// Its time may have been taken away, or it has started again.
void BoardPages::CheckFinisher()
{
    if (!texts.HasFinished(finisher.bib)) finisher.bib = -1;
}

void BoardPages::UpdateRanking()
{
    if (page != Boards::Race || written.empty()) return; // the page is still empty
    ShowRanking();
    CheckFinisher();
    texts.Begin({finisher.bib});
    SendFieldList(GetResultFields(), false);
}

const BoardPages::Fields& BoardPages::GetResultFields() const
{
    return finisher.penaltyFree && !layout.penaltyFree.empty() ? layout.penaltyFree : layout.result;
}

// Of the last finisher: a running time may have covered some of its lines since.
bool BoardPages::IsStillShown(const BoardField& field) const
{
    return written.contains(&field) &&
           (current->finished ||
               std::ranges::find(layout.running, field.line, &BoardField::line) == layout.running.end());
}

void BoardPages::ClearCompetitorFields()
{
    int line = 0;
    for (const BoardField& field : layout.running) {
        written.erase(&field);
        if (std::exchange(line, field.line) != field.line) output.EraseLine(line);
    }
}

// A dot tells that there was more to say.
static QString Displayed(const BoardField& field, const QString& text)
{
    const bool isName = field.column == u"Bateau";
    const QString whole = isName ? CrewSurnames(text) : text;
    QString fitted = field.FitToField(whole);
    const bool getsDot = (isName && whole.size() > field.Width()) || (field.hasDot && text != fitted.trimmed());
    if (getsDot && !fitted.isEmpty()) fitted.back() = '.';
    return fitted;
}

void BoardPages::SendFieldList(const Fields& fields, bool isForced)
{
    int changedLine = 0;
    const auto send = [&] {
        if (changedLine) output.SendLine(std::exchange(changedLine, 0));
    };
    const bool areResults = &fields == &layout.result || &fields == &layout.penaltyFree;
    for (const BoardField& field : fields) {
        if (areResults && (field.run != runPage || !(isForced || IsStillShown(field)))) continue;
        if (field.line != changedLine) send();
        const QString text = texts.GetText(field);
        if (std::exchange(written[&field], text) == text && !isForced) continue;
        output.PutText(Displayed(field, text), field.line, field.first);
        changedLine = field.line;
    }
    send();
}

void BoardPages::ShowResultFields(const Boards::Competitor& competitor)
{
    finisher = competitor;
    const Fields& fields = GetResultFields();
    SendFieldList(fields, true);
    for (const BoardField& field : layout.running) written.erase(&field); // the result may have covered them
    if (layout.version <= 1 || fields.empty() || fields.front().seconds < 0) return;
    isRotating = true;
    if (runPage == 1) timer.Start(fields.front().seconds * qint64(1000), [this] { NextPage(); });
}

void BoardPages::NextPage()
{
    const auto next = std::ranges::find(layout.result, runPage + 1, &BoardField::run);
    if (next == layout.result.end()) return StopRotation();
    ++runPage;
    Show({.bib = finisher.bib, .onCourse = false, .finished = true});
    timer.Start(next->seconds * qint64(1000), [this] { NextPage(); });
}

void BoardPages::StopRotation()
{
    timer.Stop();
    runPage = 1;
    isRotating = false;
}

// ---- Off the race and after it

void BoardPages::ShowFixedPage(const Fields& fields)
{
    banners.clear();
    for (BoardField field : fields) {
        if (page == Boards::AfterRace && field.source.contains("@@QUALIF_M"))
            field.source = ListQualified(host.GetBase(), field.source.trimmed().endsWith('1'));
        output.PutText(field.FitToField(field.source), field.line, field.first);
        output.SendLine(field.line);
        if (field.kind == BoardField::Banner) banners.push_back({field, timer.Now() + field.period});
    }
    WaitForBanners();
}

void BoardPages::WaitForBanners()
{
    const auto next = std::ranges::min_element(banners, {}, &Banner::due);
    if (next != banners.end()) timer.Start(next->due - timer.Now(), [this] { StepBanners(); });
}

void BoardPages::StepBanners()
{
    for (const qint64 now = timer.Now(); Banner & banner : banners) {
        if (banner.due > now) continue;
        banner.due = now + banner.field.period;
        StepBanner(banner);
    }
    WaitForBanners();
}

// Once the text has left its field, it enters again at the other end.
void BoardPages::StepBanner(Banner& banner)
{
    const BoardField& field = banner.field;
    const bool goesRight = field.alignment.startsWith('R');
    ++banner.position;
    const int indent = goesRight ? banner.position : -banner.position - 1;
    const QString rest = indent < 0 ? field.source.mid(-indent) : QString(indent, ' ') + field.source;
    output.PutText(field.FitToField(rest.leftJustified(field.Width())), field.line, field.first);
    output.SendLine(field.line);

    if (goesRight && indent >= field.Width()) banner.position = -int(field.source.size());
    if (!goesRight && rest.trimmed().isEmpty()) banner.position = -field.Width() - 1;
}
