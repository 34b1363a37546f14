"""Drives the engine's library through the host program, one step after the other. `viewer --help` lists them.

    class Paging(ViewerTest):
        def test_next(self):
            view = self.view(Phantom().write(self.folder), size=(200, 200))
            told = view.do("grid 2 2", "next")             # what the window was told meanwhile
            self.assertEqual(told.last(Notice.CURRENT_IMAGE), (1, 1))
            view.greys()[y, x]                             # or picture()[y, x] for red, green and blue
"""
import enum
import os
import re
import resource
import shutil
import subprocess
import tempfile
from pathlib import Path

import numpy
from PIL import Image, ImageDraw, ImageFont

from phantom import Phantom
from probing import PROBE, ProbeTest, run

PROGRAMS = Path(PROBE).parent
VIEWER = PROGRAMS / "viewer"


def _enumeration(name, header):
    """One of the engine's, read from its header: kCurrentImage becomes CURRENT_IMAGE."""
    text = (Path(__file__).parent.parent / "include/engine" / header).read_text()
    members = re.findall(r"^ *k(\w+) = (\d+)", re.search(rf"enum class {name} .*?^}};", text, re.S | re.M)[0], re.M)
    return enum.IntEnum(name, {re.sub(r"\B([A-Z])", r"_\1", key).upper(): int(value) for key, value in members})


Command = _enumeration("Command", "commands.h")
Notice = _enumeration("Notice", "notices.h")
Record = _enumeration("Record", "records.h")


def words(low, high):
    """Two numbers of 16 bits in one parameter, signed as a trace has it."""
    return (low & 0xFFFF) + ((high + 0x8000) % 0x10000 - 0x8000) * 0x10000


def viewer(*arguments, **options):
    """One whole run of the program."""
    return run(VIEWER, *arguments, timeout=300, **options)


def bounds(mask):
    """Left, top, right and bottom of the pixels that are set; the last two lie outside."""
    rows, columns = numpy.nonzero(mask)
    return (columns.min(), rows.min(), columns.max() + 1, rows.max() + 1) if rows.size else None


def windowed(values, centre, width):
    """The greys that DICOM's values have in a window, give or take one."""
    return numpy.clip((values - (centre - width / 2)) * 255 / width, 0, 255).round().astype(int)


def cells(picture, columns, rows):
    """The cells of a grid, row by row, without the white lines between them."""
    def parts(length, count):
        pitch, rest = divmod(length - 1, count)
        return [slice(rest // 2 + n * pitch + 1, rest // 2 + (n + 1) * pitch) for n in range(count)]
    return [picture[down, across] for down in parts(picture.shape[0], rows)
            for across in parts(picture.shape[1], columns)]


def numbered_series(folder, count):
    """Plain images whose grey tells their index: see `indexes`."""
    paths = Phantom(size=(32, 32, count), intercept=0).write(folder, WindowCenter=128, WindowWidth=256)
    for index, path in enumerate(paths):
        with open(path, "r+b") as file:
            file.seek(-32 * 32 * 2, os.SEEK_END)
            file.write(numpy.full(32 * 32, 10 + 4 * index, "<i2").tobytes())
    return paths


def indexes(greys, columns=1, rows=1):
    """Which image of a `numbered_series` each cell shows; None for an empty one."""
    usual = [numpy.bincount(cell.flat).argmax() for cell in cells(greys, columns, rows)]
    return [round((grey - 10) / 4) if grey else None for grey in usual]


def edge_letters(cell):
    """Reads the black letters on white at the left, top, right and bottom edge of a cell, as "RALP"."""
    def outline(ink):
        left, top, right, bottom = bounds(ink)
        return numpy.array(Image.fromarray(ink[top:bottom, left:right] * 1.0).resize((6, 8), Image.BOX))

    def model(letter):
        sheet = Image.new("1", (90, 90))
        ImageDraw.Draw(sheet).text((9, 9), letter, 1, ImageFont.truetype("LiberationSans-Regular.ttf", 60))
        return outline(numpy.array(sheet))

    def read(strip):
        left, top, right, bottom = bounds(strip == 255)
        seen = outline(strip[top:bottom, left:right] == 0)
        return max("RLAPHF", key=lambda letter: numpy.corrcoef(seen.flat, model(letter).flat)[0, 1])

    across, down = (slice(length // 2 - 14, length // 2 + 14) for length in cell.shape[::-1])
    return "".join(map(read, (cell[down, 1:32], cell[1:32, across], cell[down, -32:-1], cell[-32:-1, across])))


class Trace:
    """What the program printed during some steps."""

    def __init__(self, lines):
        self.notices = []  # (number, wParam, lParam)
        self.records = []  # (kind, size)
        self.said = []  # all other lines
        for line in lines:
            if re.fullmatch(r"\d+ -?\d+ -?\d+", line):
                self.notices.append(tuple(map(int, line.split())))
            elif re.fullmatch(r"data \d+ \d+", line):
                self.records.append(tuple(map(int, line.split()[1:])))
            else:
                self.said.append(line)

    def all(self, number):
        """(wParam, lParam) of each notice of that number."""
        return [notice[1:] for notice in self.notices if notice[0] == number]

    def last(self, number):
        return (self.all(number) or [None])[-1]


class View:
    """A running viewer. `opening` is the trace of loading and attaching."""

    def __init__(self, files, size=(258, 258), states=(), options=(), environment=None, program=VIEWER):
        self._folder = tempfile.TemporaryDirectory()
        self._file = Path(self._folder.name) / "exchange"
        self._warnings = open(self._file.with_name("warnings"), "w+", encoding="latin-1")
        files = [files] if isinstance(files, (str, Path)) else list(dict.fromkeys(files))
        command = [program, "--trace", "--size", "%dx%d" % size, "--do", "-", *files, *options]
        for state in states:
            command += ["--state", state]
        self._process = subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                         stderr=self._warnings, encoding="latin-1",
                                         env=os.environ | (environment or {}), restore_signals=False)
        self.opening = self.do()

    def do(self, *steps):
        """Each step to its last paint; "a and b" doesn't wait between the two. A failure ends the viewer."""
        self._process.stdin.write("".join(step + "\n" for step in steps) + "say done\n")
        self._process.stdin.flush()
        lines = []
        while (line := self._process.stdout.readline()) != "done\n":
            assert line, f"the viewer ended with {self._process.wait()}: {self.warnings()}"
            lines.append(line.rstrip("\n"))
        return Trace(lines)

    def post(self, command, wparam=0, lparam=0):
        """A parameter may be "window"."""
        return self.do(f"post {int(command)} {wparam} {lparam}")

    def hand(self, kind, record, wparam=0):
        """Gives bytes to HandleCopyData. The trace has its `answer`."""
        self._file.write_bytes(record)
        trace = self.do(f'command {int(kind)} "{self._file}" {wparam}')
        trace.answer = int(trace.said.pop())
        return trace

    def limit_files(self, size):
        """From now on no file grows beyond so many bytes, as on a full disk. The viewer ignores SIGXFSZ as we do."""
        resource.prlimit(self._process.pid, resource.RLIMIT_FSIZE, (size, resource.RLIM_INFINITY))

    def record(self, kind):
        """The bytes of the last record of that kind."""
        self.do(f'keep {int(kind)} "{self._file}"')
        return self._file.read_bytes()

    def picture(self, step="picture"):
        """The window by row, column and colour."""
        self.do(f'{step} "{self._file}"')
        with Image.open(self._file) as image:
            return numpy.array(image.convert("RGB"), int)

    def greys(self):
        return self.picture()[..., 1]

    def status(self):
        """What the interface answers, by name: images, index, columns, rows, mpr."""
        said = self.do("status").said[0].split()
        return dict(zip(said[::2], map(int, said[1::2])))

    def warnings(self):
        return Path(self._warnings.name).read_text("latin-1")

    def close(self, last_steps="", succeeds=True):
        """The program must end well, unless a step is to fail: so a sanitizer's report fails the test."""
        if self._warnings.closed:
            return
        with self._folder, self._warnings:
            self._process.communicate(last_steps, timeout=120)
            assert self._process.returncode == (0 if succeeds else 1), self.warnings()


class ViewerTest(ProbeTest):
    def view(self, files, **options):
        """A `View` that ends with the test. A multi-frame file may be named once for each frame."""
        view = View(files, **options)
        self.addCleanup(view.close)
        return view

    def installed(self, without=()):
        """A copy of the program, which looks for everything beside itself."""
        for path in [*PROGRAMS.glob("*.so"), PROGRAMS / "DICOM_STANDARD_DDE"]:
            if path.name not in without:
                (self.folder / path.name).symlink_to(path)
        return shutil.copy(VIEWER, self.folder)

    def save(self, *data_sets):
        """Writes pydicom's data sets into the test's folder, and answers their paths."""
        paths = [self.folder / f"{data_set.SOPInstanceUID}.dcm" for data_set in data_sets]
        for data_set, path in zip(data_sets, paths):
            data_set.save_as(path, write_like_original=False)
        return paths

    def assertSamePicture(self, got, wanted, tolerance=0, where=True):
        self.assertEqual(got.shape, wanted.shape)
        wrong = (abs(got - wanted) > tolerance) & where
        wrong = wrong.any(axis=2) if wrong.ndim == 3 else wrong
        self.assertFalse(wrong.any(), f"{wrong.sum()} pixels differ, within {bounds(wrong)}")
