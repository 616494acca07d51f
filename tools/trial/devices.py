"""The devices of the course, each on a pseudo terminal."""
import os
import select
import time
import tty
from collections import namedtuple

from .waiting import require, wait_for


class Cable:
    """The far end of a serial port, which the program finds under the name `port`."""

    def __init__(self, port):
        self.port, self.ends = port, ()

    def plug(self):
        """Always a new terminal: a killed program leaves the old one exclusive."""
        self.unplug()
        self.ends = self.line, far = os.openpty()
        tty.setraw(far)
        self.port.symlink_to(os.ttyname(far))

    def unplug(self):
        for end in self.ends:
            os.close(end)
        self.ends = ()
        self.port.unlink(missing_ok=True)

    def read(self, seconds):
        return os.read(self.line, 4096) if select.select([self.line], [], [], seconds)[0] else b""

    def write(self, frame):
        os.write(self.line, frame)


def clock_text(ms, after_hours):
    return f"{ms // 3600000:02}{after_hours}{ms // 60000 % 60:02}:{ms // 1000 % 60:02}.{ms % 1000:03}"


class Impulse(namedtuple("Impulse", "origin time")):
    def frame(self):
        text = f"I00000{'DA'.index(self.origin) + 1} {clock_text(self.time, ':')} 0".encode()
        return text + b"*%02X\r" % (sum(text) % 256)

    def __str__(self):
        return f"{self.origin}\t \t{clock_text(self.time, 'h')}"  # as in the backup file


class Rendax(Cable):
    """The radio receiver, which wants an answer to each impulse."""
    ACK, GREETING = b"\x06", b"\x1bP\r\x1bT\r"

    def __init__(self, port):
        super().__init__(port)
        self.acknowledged, self.unanswered = [], []
        self.slowest = 0

    def unplug(self):
        super().unplug()
        self.unanswered = []

    def wait_greeted(self):
        heard = bytearray()
        wait_for("the port to be opened", lambda: heard.extend(self.read(0)) or heard == self.GREETING)

    def transmit(self, impulse):
        self.unanswered.append((impulse, time.monotonic()))
        self.write(impulse.frame())

    def take_answers(self, seconds):
        for _ in range(self.read(seconds).count(self.ACK)):
            require(self.unanswered, "an impulse was answered twice")
            impulse, sent_at = self.unanswered.pop(0)
            self.acknowledged.append(impulse)
            self.slowest = max(self.slowest, time.monotonic() - sent_at)

    def wait_answered(self):
        wait_for("an impulse to be answered", lambda: self.take_answers(0.02) or not self.unanswered, pause=0)


class Terminal(Cable):
    """The judges' terminal of sector A. It speaks when it is polled, and repeats until a poll names its bib."""

    def __init__(self, port):
        super().__init__(port)
        self.unsent = []

    def give(self, bib, marks):
        penalties = "/".join(f"{gate}={mark}" for gate, mark in enumerate(marks, 1))
        self.unsent.append((f"p,A,{bib}\r".encode(), f"P,A,{bib},{penalties},1,1\r".encode()))

    def answer_poll(self):
        polls = self.read(0.02)
        if self.unsent and self.unsent[0][0] in polls:
            self.unsent.pop(0)
        if self.unsent and polls:
            self.write(self.unsent[0][1])

    def wait_polled(self):
        wait_for("the terminal to be polled", lambda: self.read(0))

    def wait_taken(self):
        while self.read(0):  # polls from before
            pass
        wait_for("the penalties to be taken", lambda: self.answer_poll() or not self.unsent, pause=0)
