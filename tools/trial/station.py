"""A computer of the event."""
import os
import subprocess
import time
from pathlib import Path

from .waiting import BOUND, output_of, require, wait_for

TOOLS = Path(__file__).resolve().parent.parent


def prepare(program):
    """Installs what trials need. Answers the program to try: without one, that of $PRESET is built."""
    subprocess.run([TOOLS / "install", "tests"], check=True)
    if program:
        return program
    subprocess.run([TOOLS / "build"], check=True)
    return TOOLS.parent / "build" / os.environ.get("PRESET", "release") / "ondalis"


class Station:
    """The program on a screen, with a home folder in which its ports lie too."""

    silence = ["-silence"]  # else a splash screen takes the first key

    def __init__(self, screen, program, home):
        self.screen, self.program, self.home = screen, program, home
        self.database = home / "Database/ondalis.db3"
        self.environment = screen.environment | dict.fromkeys(["HOME", "ONDALIS_HOME", "ONDALIS_PORTS"], str(home))
        self.process = self.window = None
        home.mkdir(exist_ok=True)

    def __enter__(self):
        return self

    def __exit__(self, failure, *_):
        if failure:
            self.screen.photograph(self.home / "screen.png")
        if self.process:
            self.process.kill()
            self.process.wait()
        for lock in Path("/var/lock").glob(f"LCK..*{self.home.name}*"):  # of the ports, which a kill leaves
            lock.unlink()

    def configure(self, text):
        with open(self.home / "ondalis.ini", "a") as profile:
            profile.write(text)

    def launch(self, *arguments, under=()):
        with open(self.home / "output.txt", "a") as output:
            return subprocess.Popen([*under, self.program, *self.silence, *arguments],
                                    env=self.environment, stdout=output, stderr=output)

    def run_alone(self, *arguments):
        require(self.launch(*arguments, "-exit").wait(BOUND) == 0, f"the program failed with {arguments[:2]}")

    def start(self, *arguments, under=()):
        self.process = self.launch(*arguments, under=under)
        self.window = self.screen.wait_active("ONDALIS")

    def insist(self, key, title):
        """The main window is there a little before the list that takes the key."""
        def is_open():
            self.screen.press(key)
            self.wait_idle()
            return self.screen.find(title)

        wait_for(f'the window "{title}"', is_open)
        self.screen.wait_active(title)

    def wait_idle(self):
        """Answers the seconds that it took. The first ping may overtake a key that came with it."""
        began = time.monotonic()
        for _ in range(2):
            self.screen.ping(self.window)
        return time.monotonic() - began

    def kill(self):
        require(self.process.poll() is None, f"the program ended by itself with {self.process.returncode}")
        self.process.kill()
        self.process.wait()
        self.process = None
        wait_for("the window to go", lambda: not self.screen.find("ONDALIS"))

    def query(self, sql):
        """The rows, with "|" between their values."""
        return output_of("sqlite3", "-cmd", f".timeout {BOUND}000", self.database, sql).splitlines()
