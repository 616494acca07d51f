#!/usr/bin/python3
"""A display board as the shipped driver Moklu sees it (docs/devices.md, "The frame of the board").

    board = Board()
    board.feed(os.read(port, 4096))   # in pieces of any size; raises BadFrame
    print(board.line(2))

As a program it shows what arrives on a port or a pseudo terminal: board.py /dev/pts/7
"""
import contextlib
import os
import sys
import tty

FRAME_LENGTH = 71
NB_LINES = 20


class BadFrame(Exception):
    pass


class Board:
    def __init__(self):
        self.lines = {}  # by their numbers, from 1, without their last blanks
        self.nb_frames = 0
        self._rest = b""

    def feed(self, data):
        """Answers the (line, text) of each frame that these bytes complete."""
        self._rest += data
        frames = []
        while len(self._rest) >= FRAME_LENGTH:
            frame, self._rest = self._rest[:FRAME_LENGTH], self._rest[FRAME_LENGTH:]
            frames.append(_decode(frame))
        self.lines.update(frames)
        self.nb_frames += len(frames)
        return frames

    def line(self, number):
        return self.lines.get(number, "")


def _decode(frame):
    number = frame[1] - ord("@")
    if frame[0] != 0x1B or frame[2:5] != b"S00" or frame[69] != 0x03 or not 1 <= number <= NB_LINES:
        raise BadFrame(f"no frame: {frame!r}")
    if sum(frame[:70]) % 128 != frame[70]:
        raise BadFrame(f"wrong sum: {frame!r}")
    return number, frame[5:69].decode("cp1252").rstrip(" ")


if __name__ == "__main__":
    port, board = os.open(sys.argv[1], os.O_RDONLY | os.O_NOCTTY), Board()
    tty.setraw(port)
    with contextlib.suppress(OSError, KeyboardInterrupt):  # the other end has gone
        while data := os.read(port, 4096):
            for number, text in board.feed(data):
                print(f"{number:2} |{text}", flush=True)
