"""Holds what the program stored, printed and exported against the boats as they raced."""
import re

from .slalom import CREWS, category_places, licensee, milliseconds, places, seconds_text
from .waiting import require, require_equal


def best_of(boat):
    return boat.best


def by_bib(rows):
    """Of pairs, in their order."""
    bibs = [int(bib) for bib, _ in rows]
    require(len(set(bibs)) == len(bibs), f"a bib stands twice in {bibs}")
    return dict(zip(bibs, (row for _, row in rows)))


# ---- The database

def stored_runs(query, competition, number):
    rows = query("Select Dossard, m.Tps_chrono, Trim(Coalesce(m.Penalite, '')) From Resultat r Join Resultat_Manche m "
                 f"Using (Code_evenement, Code_coureur) Where Code_evenement = {competition} "
                 f"And Code_manche = {number} And m.Tps_chrono Not In (0, -10000)")
    return {int(bib): (int(time), gates) for bib, time, gates in (row.split("|") for row in rows)}


def raced_runs(boats, number):
    return {boat.bib: (run.time, run.marks) for boat in boats if (run := boat.runs.get(number))}


def check_stored_ranking(query, competition, boats):
    rows = query(f"Select Dossard, Tps, Clt, Cltc From Resultat Where Code_evenement = {competition} And Cltc > 0")
    overall, in_category = places(boats, best_of), category_places(boats, best_of)
    require_equal("the stored ranking", {int(row.split("|")[0]): row.split("|")[1:] for row in rows}, {
        boat.bib: [str(boat.best), str(overall[boat.bib]), str(in_category[boat.bib])] for boat in boats if boat.best})


# ---- Printed lists

def printed_boats(lines):
    """By bib: the place before it, the first name, and what follows the club."""
    found = (re.match(r" *(\d+)? +(\d+) +(LÉ\w+) .* Club \d+\b(.*)", " " + line) for line in lines)
    return by_bib([(row[2], (row[1], row[3], row[4].split())) for row in found if row])


def name_of(boat):
    return licensee(boat.crew[0])[1]


def check_start_list(lines, boats, hours):
    def text(hour):
        return f"{hour // 3600000:02}h{hour // 60000 % 60:02}:{hour // 1000 % 60:02}"

    require_equal("the start list", printed_boats(lines), {
        boat.bib: (None, name_of(boat), [text(run[at]) for run in hours]) for at, boat in enumerate(boats)})


def check_printed(what, lines, boats, total, columns):
    """With places by category. What follows the given columns, such as points, is not judged."""
    place = category_places(boats, total)
    expected = {boat.bib: (str(place[boat.bib]) if boat.bib in place else None, name_of(boat), columns(boat))
                for boat in boats}
    printed = printed_boats(lines)
    require_equal(what, {bib: (its, name, rest[:len(expected[bib][2])] if bib in expected else rest)
                         for bib, (its, name, rest) in printed.items()}, expected)
    for category in CREWS:
        bibs = {boat.bib for boat in boats if boat.category == category}
        order = [place.get(bib, len(boats)) for bib in printed if bib in bibs]
        require(order == sorted(order), f"{what} has the places of {category} in the order {order}")


def columns_of(run):
    return [seconds_text(run.time), *[run.penalty] * bool(run.gates)]


def check_run_result(lines, boats, number):
    def columns(boat):
        run = boat.runs[number]
        return [*columns_of(run), seconds_text(run.total)]

    check_printed(f"the result of run {number}", lines, [boat for boat in boats if number in boat.runs],
                  lambda boat: boat.runs[number].total, columns)


def check_result(lines, boats):
    def columns(boat):
        runs = [text for run in boat.runs.values() for text in columns_of(run)]
        return runs + [seconds_text(boat.best)] * (boat.best > 0)

    check_printed("the official result", lines, [boat for boat in boats if boat.has_started], best_of, columns)


# ---- The federation's file

def check_export(path, boats):
    def read(fields):
        runs = fields[13 + 5 * int(fields[12]):]
        end = len(runs) // 7 * 7  # of what stands for each run, before the result and its place
        raced = [(milliseconds(time), penalty, marks.strip(), milliseconds(total))
                 for time, penalty, marks, total in (runs[at + 1:at + 5] for at in range(0, end, 7))]
        return fields[11], [fields[0], *raced, max(milliseconds(runs[end]), 0), runs[end + 1]]

    lines = path.read_text("cp1252").split("[resultats]\n")[1].split("\n\n")[0].splitlines()
    place = category_places(boats, best_of)
    require_equal("the exported file", by_bib([read(line.split(";")) for line in lines]), {
        boat.bib: [boat.code, *((run.time, run.penalty, run.marks, run.total) for run in boat.runs.values()),
                   boat.best, str(place.get(boat.bib, ""))] for boat in boats})
