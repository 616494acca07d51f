#include "views/race/ToolBarRace.h"

static constexpr std::pair<const char*, int RaceCounters::*> shown[] = {{"Liste", &RaceCounters::all},
    {"Clt", &RaceCounters::ranked},
    {"Abs", &RaceCounters::absent},
    {"Abd", &RaceCounters::abandoned},
    {"Dsq", &RaceCounters::disqualified},
    {"NT", &RaceCounters::untreated}};

CToolBarRace::CToolBarRace()
{
    setAccessibleName("Info Course");
    QFont large = font();
    large.setPixelSize(20);
    large.setBold(true);

    auto* line = new QHBoxLayout(this);
    line->setContentsMargins(8, 2, 8, 2);
    for (size_t i = 0; i < values.size(); ++i) {
        values[i].setFont(large);
        values[i].setAccessibleName(shown[i].first);
        line->addWidget(new QLabel(shown[i].first, this));
        line->addWidget(&values[i]);
        line->addSpacing(24);
    }
    line->addStretch();
}

void CToolBarRace::SetCounters(const RaceCounters& counters)
{
    for (size_t i = 0; i < values.size(); ++i) values[i].setNum(counters.*shown[i].second);
}
