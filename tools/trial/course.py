"""A run as it happens: the boats pass the devices, and the board must show what follows from that."""
import threading
import time
from collections import deque

from .board import FRAME_LENGTH, Board
from .devices import Cable, Impulse, Rendax, Terminal
from .slalom import ABANDON, ABSENT, milliseconds, places
from .waiting import require, wait_for

BOARD_SPEED = 19200


class WatchedBoard(Cable):
    """Reads the board's cable all the time, and knows when each line began to go over a wire of that speed."""

    def __init__(self, port):
        super().__init__(port)
        self.board, self.began, self.free_at = Board(), {}, 0
        self.reader, self.is_plugged = None, False

    def plug(self):
        super().plug()
        self.board, self.is_plugged = Board(), True
        self.reader = threading.Thread(target=self.watch, daemon=True)
        self.reader.start()

    def unplug(self):
        if self.is_plugged:
            self.is_plugged = False
            self.reader.join()
        super().unplug()

    def watch(self):
        while self.is_plugged:
            for line, text in self.board.feed(self.read(0.05)):
                began = max(time.monotonic(), self.free_at)
                self.free_at = began + FRAME_LENGTH * 10 / BOARD_SPEED
                self.began.setdefault((line, text[:4].strip()), began)

    def row(self, line):
        """Bib, time and place, where Slalom.ini has them."""
        require(self.reader.is_alive(), "the board got a bad frame")
        text = self.board.line(line)
        return text[:4].strip(), milliseconds(text[18:28].strip()), text[28:].strip()

    def wait_quiet(self):
        wait_for("the board to be quiet", lambda: time.monotonic() > self.free_at + 0.025, pause=0.002)

    def wait_showing(self, what, condition):
        wait_for(lambda: f"{what} on the board: {self.board.lines}", condition, pause=0.002)


class Course:
    """The devices at the timer's computer and at the desk, and the boats of a run that have yet to pass them."""

    def __init__(self, timer, desk):
        self.timer, self.desk = timer, desk
        self.receiver = Rendax(timer.home / "COM3")
        self.terminal, self.board = Terminal(desk.home / "COM4"), WatchedBoard(desk.home / "COM5")
        self.is_desk_linked = False
        self.answers, self.delays = [], []  # in seconds: of each impulse, and from each finish to the board

    def close(self):
        for cable in self.receiver, self.terminal, self.board:
            cable.unplug()

    def begin(self, number, boats, runs, starts):
        self.number, self.boats, self.passages = number, [], deque()
        for boat, run, start in zip(boats, runs, starts):
            self.add(boat, run, start)

    def add(self, boat, run, start):
        self.boats.append(boat)
        passages = [(start, self.start, boat, run)]
        if run.clocked != ABSENT:
            passages.append((start + (100000 if run.clocked == ABANDON else run.clocked), self.finish, boat, run))
        self.passages = deque(sorted([*self.passages, *passages], key=lambda passage: passage[0]))

    def last_hour(self):
        return self.passages[-1][0]

    def play(self, finishes=None):
        """Until so many more boats are down; else to the end."""
        while self.passages and finishes != 0:
            hour, happen, boat, run = self.passages.popleft()
            happen(hour, boat, run)
            finishes = finishes and finishes - (happen == self.finish)

    # ---- The windows

    def open_at_timer(self, goes_on=False):
        self.receiver.plug()
        self.timer.open_run(self.number)
        self.receiver.wait_greeted()
        if goes_on:  # with its lights as they were
            return
        # The day is played faster than it happens. An impulse at the closed start only sets the window's clock: to the
        # end of the run, so that there always is a running time to send.
        self.send(Impulse("D", self.last_hour() + 60000))
        self.timer.press("ctrl+f")

    def open_at_desk(self):
        self.terminal.plug()
        self.board.plug()
        self.desk.open_run(self.number)
        self.terminal.wait_polled()
        self.desk.wait_linked()
        self.is_desk_linked = True

    # ---- The boats

    def send(self, impulse):
        began = time.monotonic()
        self.receiver.transmit(impulse)
        self.receiver.wait_answered()
        self.answers.append(time.monotonic() - began)

    def start(self, hour, boat, run):
        if boat.is_unknown_to_timer:
            self.timer.press("F1")
            self.timer.screen.type(f"{boat.bib}\r")
            self.timer.wait_idle()
        if run.clocked != ABSENT:
            return self.send(Impulse("D", hour))
        self.timer.press("F11")
        self.note(boat, run)

    def finish(self, hour, boat, run):
        if run.clocked == ABANDON:
            self.timer.press("F12")
            return self.note(boat, run)
        if not self.is_desk_linked:
            self.terminal.give(boat.bib, run.marks)
            boat.runs[self.number] = run
            return self.send(Impulse("A", hour))

        is_judged_first = boat.bib % 10 != 0
        if is_judged_first:
            self.judge(boat, run)
        self.expect_running_time(boat)
        self.board.wait_quiet()  # the boat before came down a quarter of a minute ago
        self.board.began.clear()
        began = time.monotonic()
        self.send(Impulse("A", hour))
        if not is_judged_first:
            self.board.wait_showing(f"the bare time of {boat.bib}",
                                    lambda: self.board.row(2) == (str(boat.bib), run.time, ""))
        self.board.wait_showing(f"the finish of {boat.bib}", lambda: (2, str(boat.bib)) in self.board.began)
        self.delays.append(self.board.began[2, str(boat.bib)] - began)
        if not is_judged_first:
            self.judge(boat, run)
        self.note(boat, run)

    def judge(self, boat, run):
        self.terminal.give(boat.bib, run.marks)
        self.terminal.wait_taken()

    def note(self, boat, run):
        boat.runs[self.number] = run
        if self.is_desk_linked:
            self.expect_result(boat)

    # ---- The board

    def total(self, boat):
        return boat.runs[self.number].total if self.number in boat.runs else 0

    def expect_result(self, last):
        """Its line and those of the first two, as things stand now. Of two that tie, either may come first."""
        place = places(self.boats, self.total)
        row = {boat.bib: (str(boat.bib), self.total(boat), str(place.get(boat.bib, "")))
               for boat in self.boats if boat is last or place.get(boat.bib, 3) < 3}
        first_places = sorted(place.values())[:2]

        def is_right():
            shown = [self.board.row(line) for line in (3, 4)][:len(first_places)]
            return (self.board.row(2) == row[last.bib] and len(set(shown)) == len(shown) and
                    all(one in row.values() and one[2] == str(its) for one, its in zip(shown, first_places)))

        self.board.wait_showing(f"the result of {last.bib} in {list(row.values())}", is_right)

    def expect_running_time(self, boat):
        self.board.wait_showing(f"the running time of {boat.bib}",
                                lambda: self.board.row(1)[0] == str(boat.bib) and self.board.row(1)[1])
