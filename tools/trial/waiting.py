"""How a trial waits, and how it fails."""
import subprocess
import time
from contextlib import contextmanager

BOUND = 120  # seconds, for what has no reason to be quick


class Failure(Exception):
    pass


def require(condition, otherwise):
    if not condition:
        raise Failure(otherwise)


def require_equal(what, found, expected):
    """Of two dictionaries; the failure names the first keys at which they differ."""
    wrong = [f"{key}: {found.get(key)} instead of {expected.get(key)}"
             for key in {**expected, **found} if found.get(key) != expected.get(key)]
    require(not wrong, f"{what} has {len(wrong)} wrong; {'; '.join(wrong[:3])}")


def wait_for(what, condition, pause=0.02):
    """`what` may be a function, to tell how things stand in the end."""
    deadline = time.monotonic() + BOUND
    while not (result := condition()):
        if time.monotonic() > deadline:
            raise Failure(f"waited in vain for {what() if callable(what) else what}")
        time.sleep(pause)
    return result


@contextmanager
def running(*command, **how):
    with subprocess.Popen(command, **how) as process:
        try:
            yield process
        finally:
            process.terminate()
            try:
                process.wait(5)
            except subprocess.TimeoutExpired:
                process.kill()


def output_of(*command):
    done = subprocess.run(command, capture_output=True, text=True)
    require(done.returncode == 0, f"{command[0]}: {done.stderr}")
    return done.stdout
