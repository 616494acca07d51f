"""A slalom that is made up, the federation's files that tell of it, and its results by arithmetic of our own."""
import random
import re
from collections import namedtuple
from dataclasses import dataclass, field

GATES = 20
CREWS = {"K1H": "M", "K1D": "F", "C2H": "MM"}
ABSENT, ABANDON = -600, -500  # as they are stored
STATUS_TEXTS = {ABSENT: "Abs", ABANDON: "Abd"}


# ---- People and boats

def licensee(number):
    """Licence, name, first name, sex and birth."""
    letters = "".join(chr(ord("A") + number // 26**place % 26) for place in range(4))
    is_man = number % 2 == 0
    return [str(100000 + number), "LÉ" + letters, "Noël" if is_man else "Zoé", "FM"[is_man], "01/01/2000"]


def club(number):
    return [f"Club {number % 70 + 1}", f"{number % 70 + 1:04}", "Savoie", "73", "Alpes", "1"]


class Run(namedtuple("Run", "clocked gates")):
    """Milliseconds between the impulses, or a status; the seconds of each gate."""

    @property
    def time(self):
        return self.clocked // 10 * 10

    @property
    def marks(self):
        """A character a gate."""
        return "".join(str(min(seconds, 5)) for seconds in self.gates)

    @property
    def penalty(self):
        """As it is written: nothing for a boat with a status."""
        return str(sum(self.gates)) if self.gates else ""

    @property
    def total(self):
        return self.time + 1000 * sum(self.gates) if self.time > 0 else self.time


@dataclass
class Boat:
    category: str
    crew: list
    bib: int = 0
    is_unknown_to_timer: bool = False
    runs: dict = field(default_factory=dict)  # by number, as far as they are over

    @classmethod
    def numbered(cls, number):
        category = list(CREWS)[number % len(CREWS)]
        return cls(category, [4 * number + 2 * place + (sex == "F") for place, sex in enumerate(CREWS[category], 1)])

    @property
    def code(self):
        return self.category + "".join(licensee(member)[0] for member in self.crew)

    @property
    def has_started(self):
        return any(run.time != ABSENT for run in self.runs.values())

    @property
    def best(self):
        return min((run.total for run in self.runs.values() if run.total > 0), default=0)

    def fields(self, *before_crew):
        return [self.code, self.category, "S", *before_crew, *(text for one in self.crew for text in licensee(one))]

    def entry(self, *bib):
        points = f"{random.uniform(50, 400):.2f}"
        return self.fields(self.category, *club(self.crew[0]), points, *bib, str(len(self.crew)))


def make_runs(count):
    """Nobody is overtaken at intervals of 15 s. The second boat is absent, the fourth gives up, two others tie.
    One in ten misses a gate: if most of a small final did, the program would say that it can reckon no points."""
    runs = [Run(random.randint(94000, 106000), random.choices([0, 2], [9, 1], k=GATES)) for _ in range(count)]
    for run in runs[5::10]:
        run.gates[random.randrange(GATES)] = 50
    runs[1], runs[3] = Run(ABSENT, []), Run(ABANDON, [])
    runs[2], runs[4] = Run(92004, [0] * GATES), Run(90009, [2] + [0] * (GATES - 1))
    return runs


# ---- Reckoning

def places(boats, total):
    """By bib, for those that have a total: one more than the boats that did better."""
    first = {}
    for place, value in enumerate(sorted(total(boat) for boat in boats if total(boat) > 0), 1):
        first.setdefault(value, place)
    return {boat.bib: first[total(boat)] for boat in boats if total(boat) > 0}


def category_places(boats, total):
    return {bib: place for category in CREWS
            for bib, place in places([boat for boat in boats if boat.category == category], total).items()}


def seconds_text(time):
    return STATUS_TEXTS.get(time) or f"{time // 1000},{time // 10 % 100:02}"


def milliseconds(text):
    """Of "95,31", "1:35.31" or a status."""
    status = next((value for value, its in STATUS_TEXTS.items() if its == text), None)
    whole = [int(part) for part in re.findall(r"\d+", text)]
    return status or sum(part * unit for part, unit in zip(reversed(whole), (10, 1000, 60000)))


# ---- Files

def write_sections(path, sections):
    lines = (text for name, rows in sections.items()
             for text in [f"[{name}]", *(row if isinstance(row, str) else ";".join(row) for row in rows)])
    path.write_text("\n".join(lines) + "\n", "cp1252", newline="\r\n")
    return path


def write_lists(path, licensees, boats):
    return write_sections(path, {
        "licencies": (licensee(number) + club(number) for number in range(1, licensees + 1)),
        "bateaux_sla": (boat.fields("N2", *club(boat.crew[0]), "100.00") for boat in boats)})


def write_race(path, name, boats):
    def run_from(hour):
        return ["ID", f"{hour:02}h00", "00:15", ";".join(f"{category};;00m15" for category in CREWS)]

    date = "14/06/2026"
    return write_sections(path, {
        "en-tete": ["SLA", "1", name, date, date, "Bourg", "Isère", "Savoie", "Alpes", "REG", "SLREG", "",
                    "Club 1", "", "", "", ""],
        "logiciel": ["EMB", "PP", str(GATES), "2", "1", "", *run_from(7), *run_from(14)],
        "officiels": [";Club 1;ORGA;Organisateur"],
        **boats})


def write_registrations(path, name, boats):
    return write_race(path, name, {"inscrits": (boat.entry() for boat in boats)})


def write_results(path, name, boats):
    """With times and gates, but neither totals nor places."""
    def runs(boat):
        return [text for run in boat.runs.values() for text in ("", seconds_text(run.time), "", run.marks, "", "", "")]

    return write_race(path, name, {"resultats": (boat.entry(str(boat.bib)) + runs(boat) for boat in boats)})
