#!/usr/bin/python3
"""Whatever the hand does in one of two coupled viewers, both show the same place in the same scale.

    COUPLED_SEED=1000 COUPLED_SECONDS=500 ctest --test-dir build/debug -R coupled_places

plays that seed and the following ones for so long; without the seconds, only that seed.
"""
import dataclasses
import itertools
import os
import random
import time
import unittest

import numpy
from numpy.lib.stride_tricks import sliding_window_view

from coupling_test import CouplingTest
from phantom import Phantom
from viewing import Command

USUAL_SEEDS = range(1, 4)
STEPS = 12
# In greys for each mm. None is a multiple of another, so that no two moves make up for each other.
RATES = numpy.array([0.61, -0.47, 0.83])
# Of pixels around lines, texts and borders, which are blurred.
MARGIN = 10


@dataclasses.dataclass
class Ramp(Phantom):
    """Its grey tells the place. Outside it is black, as is the least value."""
    intercept: int = 0

    def slice_values(self, index):
        rows, columns = numpy.ogrid[:self.size[1], :self.size[0]]
        values = numpy.rint(128 + self.position(columns, rows, index) @ RATES).astype("<i2")
        values[0, 0] = 0
        return values

    def write(self, folder, **attributes):
        return super().write(folder, WindowCenter=128, WindowWidth=256, **attributes)


def seeds():
    first, seconds = (int(os.environ.get("COUPLED_" + name, 0)) for name in ("SEED", "SECONDS"))
    end = time.monotonic() + seconds
    yield from itertools.takewhile(lambda seed: seed == first or time.monotonic() < end, itertools.count(first)) \
        if first else USUAL_SEEDS


def cells_of(picture):
    """In whatever layout: what lies between white lines."""
    def parts(is_line):
        edges = numpy.flatnonzero(numpy.diff(numpy.concatenate(([1], is_line, [1])).astype(int)))
        return [slice(*ends) for ends in edges.reshape(-1, 2)]

    return [picture[down, across] for across in parts((picture == 255).all(axis=(0, 2)))
            for down in parts((picture[:, across] == 255).all(axis=(1, 2)))]


def ramp_of(cell):
    """The grey in the middle, and by how much it grows with each pixel down and to the right. Not known of a
    cell that shows little of the series."""
    is_ramp = (cell.ptp(axis=2) == 0) & (cell[..., 0] % 255 > 0)
    for axis in range(2):
        is_ramp = sliding_window_view(is_ramp, 2 * MARGIN + 1, axis).all(axis=-1)
    places = numpy.argwhere(is_ramp)
    if len(places) < 300:
        return [numpy.nan] * 3
    greys = cell[MARGIN:, MARGIN:, 0][tuple(places.T)]
    from_middle = places - (numpy.array(is_ramp.shape) - 1) / 2
    return numpy.linalg.lstsq(numpy.insert(from_middle, 0, 1, axis=1), greys, rcond=None)[0]


def other(dice, series):
    """Parallel to it, with slices, pixels and a field of view of its own. All pixels have the same proportions."""
    across = dice.choice((0.8, 1, 1.5, 2))
    spacing = across, across * series.spacing[1] / series.spacing[0], dice.choice((1, 2.5, 4))
    extent = [dice.uniform(60, 90) for _ in range(3)]
    return dataclasses.replace(series, size=tuple(round(way / step) for way, step in zip(extent, spacing)),
                               spacing=spacing, reverse=dice.random() < 0.5,
                               centre=tuple(dice.uniform(-8, 8) for _ in range(3)))


def stretched(dice, series):
    """Perhaps with pixels of other proportions."""
    (columns, rows, slices), (across, down, onward) = series.size, series.spacing
    stretch = dice.choice((1, 1, 0.5, 2))
    return dataclasses.replace(series, size=(round(columns / stretch), rows, slices),
                               spacing=(across * stretch, down, onward))


def turned(dice, series):
    """Perhaps angled, also with a tilted gantry, or of a patient who lay otherwise."""
    def turn(a, b, degrees):
        cosine, sine = numpy.cos(numpy.radians(degrees)), numpy.sin(numpy.radians(degrees))
        return cosine * a + sine * b, cosine * b - sine * a

    within, out = dice.choice(((0, 0), (0, 0), (10, 0), (180, 0), (0, 20), (-10, -25)))
    right, down, normal = dataclasses.replace(series, reverse=False).axes()
    right, down = turn(right, down, within)
    down, _ = turn(down, normal, out)
    advance = dice.choice(((), tuple(normal))) if out else ()
    return dataclasses.replace(series, orientation=(*right, *down), advance=advance) if within or out else series


def tall(dice, series):
    """Perhaps much higher, and with its middle elsewhere."""
    if dice.random() < 0.5:
        return series
    columns, rows, _ = series.size
    across = abs(series.axes()[2]) > 0
    return dataclasses.replace(series, size=(columns, rows, round(dice.uniform(60, 200) / series.spacing[2])),
                               centre=tuple(numpy.where(across, dice.uniform(-14, 14), series.centre)))


def drag(dice, reach, size):
    """Somewhere, and not farther than that."""
    start = [dice.randrange(reach, length - reach) for length in size]
    return "drag %d %d %d %d" % (*start, *(place + dice.randint(-reach, reach) for place in start))


def volume_gesture(dice, size):
    at = "%d %d" % tuple(dice.randrange(length) for length in size)
    line = size[0] * 7 // 8, size[1] // 4  # of the first view, in the second
    return dice.choice([
        ["mpr-tool point", "click " + at],
        ["mpr-tool position", drag(dice, 40, size)],
        ["mpr-tool position", "drag 99 99 99 98", "hover %d %d" % line,
         "drag %d %d %d %d" % (*line, line[0], line[1] + dice.randint(-30, 30))],
        ["mpr-tool thickness", drag(dice, 15, size)],
        ["slab " + dice.choice(("middle", "mean", "maximum"))],
        ["tool pan", drag(dice, 10, size)],
        ["tool zoom", drag(dice, 10, size)],
        ["wheel %d" % dice.randint(-6, 6)],
        ["wheel %d ctrl" % dice.choice((-1, 1))],
        ["double-click " + at],
        ["plane " + dice.choice(("axial", "coronal", "sagittal", "all"))],
        ["navigation pick " + at],
        ["resize %d %d" % tuple(dice.randint(300, 420) for _ in size)],
        ["viewer %d" % dice.randint(1, 2)],
        ["reset"],
        ["mpr off", "mpr on"],
        ["mpr off and mpr on"],
        ["colours on", "colours off"],
        ["fusion on"],
    ])


def image_gesture(dice, size):
    return dice.choice([
        ["image %d" % dice.randint(1, 15)],
        ["wheel %d" % dice.randint(-9, 9)],
        ["wheel %d ctrl" % dice.choice((-1, 1))],
        ["tool page", drag(dice, 80, size)],
        ["tool pan", drag(dice, 60, size)],
        ["tool zoom", drag(dice, 10, size)],
        ["turn " + dice.choice(("left", "right"))],
        ["flip " + dice.choice(("horizontal", "vertical"))],
        ["viewer %d" % dice.randint(1, 2)],
        ["resize %d %d" % size],
        [dice.choice(("reset", "fit", "first", "last"))],
    ])


class Together(CouplingTest):
    def assertTogether(self, view, series):
        """The same slices make the same picture. Others meet to a slice and a pixel of the coarser one."""
        pictures = [view.picture(step) for step in ("picture", "partner-picture")]
        is_same = series[0] == dataclasses.replace(series[1], reverse=series[0].reverse)
        if is_same and pictures[0].shape == pictures[1].shape:
            self.assertSamePicture(*(picture[20:] for picture in pictures), tolerance=1)  # below the number
            return
        ramps = numpy.array([[ramp_of(cell) for cell in cells_of(picture)] for picture in pictures])
        ramps = ramps[:, numpy.isfinite(ramps).all(axis=(0, 2))]
        self.assertTrue(ramps.size)
        coarsest = numpy.max([each.spacing for each in series], axis=0) @ abs(series[0].axes())
        numpy.testing.assert_allclose(*ramps[..., 0], atol=coarsest @ abs(RATES) + 2)
        has_one_scale = numpy.divide(*(each.spacing[:2] for each in series)).ptp() < 0.01
        if has_one_scale and series[0].orientation == series[1].orientation:
            slopes = ramps[..., 1:]
            numpy.testing.assert_allclose(*slopes, atol=0.1 * abs(slopes).max())

    def play(self, series, steps, size, other_size):
        """Each step is a list of those that `viewer --help` names."""
        view = self.pair(*series, size=size)
        view.do("viewer 2", "resize %d %d" % other_size, "viewer 1")
        done = []
        with self.subTest(steps=done, sizes=(size, other_size), series=series):
            for step in steps:
                done.append(step)
                view.do(*step)
                self.assertTogether(view, series)
        view.close()

    def play_seeds(self, entering, gesture, change=lambda dice, second: second):
        for seed in seeds():
            dice = random.Random(seed)
            sizes = [tuple(dice.randint(300, 420) for _ in range(2)) for _ in range(2)]
            orientation, height = dice.choice(("axial", "coronal", "sagittal")), dice.choice((1, 1, 1.25))
            first = other(dice, Ramp(spacing=(1, height, 1), orientation=orientation))
            second = change(dice, other(dice, first))
            if dice.random() < 0.5:
                second, sizes[1] = dataclasses.replace(first, reverse=dice.random() < 0.5), sizes[0]
            gestures = [gesture(dice, sizes[0]) for _ in range(STEPS)]
            for one in dice.sample(gestures[1:], 2):  # while the two are apart
                one[:] = "tandem off", *one, "tandem on"
            with self.subTest(seed=seed):
                self.play((first, second), [[*entering, *gestures[0], "tandem on"], *gestures[1:]], *sizes)

    def test_volumes(self):
        self.play_seeds(["mpr on"], volume_gesture, tall)

    def test_volumes_that_have_parted(self):
        """Each is as one that was never joined, with its measurements on their anatomy."""
        home = ["plane axial", "plane all", "slab middle", "reset", "wheel 1", "reset", "fit",
                f"post {Command.MPR_FUSION_TOOL} 0 0"]  # without lines
        for seed in seeds():
            dice = random.Random(seed)
            size = tuple(dice.randint(300, 420) for _ in range(2))
            first = tall(dice, other(dice, Ramp(orientation=dice.choice(("axial", "coronal", "sagittal")))))
            series = first, tall(dice, other(dice, first))
            lengths = [["mpr on", "measure length", *(drag(dice, 30, size) for _ in range(3)), "measure off"] for _ in series]
            steps = [step for _ in range(STEPS) for step in volume_gesture(dice, size)]
            for _ in range(2):
                steps.insert(dice.randrange(len(steps)), "tandem off and tandem on")
            view = self.pair(*series, size=size)
            view.do("viewer 2", "resize %d %d" % size, *lengths[1], "viewer 1", *lengths[0], "tandem on", *steps, "tandem off")
            for number, one in enumerate(series):
                alone = self.view(one.write(self.folder / f"alone {seed} {number}"), size=size)
                alone.do("texts off", *lengths[number], *home)
                view.do(f"viewer {number + 1}", "resize %d %d" % size, "mpr on", *home)
                with self.subTest(seed=seed, viewer=number + 1, steps=steps, size=size, series=series):
                    wrong = (view.picture() != alone.picture()).any(axis=2)
                    self.assertLess(wrong.sum(), 2000)  # the text of a length may have gone to its other side
                alone.close()
            view.close()

    def test_images(self):
        self.play_seeds([], image_gesture, lambda dice, second: turned(dice, stretched(dice, second)))

    def test_a_redraw_changes_nothing_and_a_reset_leaves_nothing(self):
        """However the two went from mode to mode, joined and parted."""
        crossings = "mpr on", "mpr off", "tandem on", "tandem off", "fusion on", "grid 2 2", "colours on", "colours off"

        def pictures(view):
            return [view.picture(step) for step in ("picture", "partner-picture")]

        for seed in seeds():
            dice = random.Random(seed)
            size = tuple(dice.randint(300, 420) for _ in range(2))
            first = other(dice, Ramp())
            series = first, other(dice, first)
            gestures = [dice.choice((image_gesture(dice, size), volume_gesture(dice, size), [dice.choice(crossings)]))
                        for _ in range(STEPS)]
            used, fresh = (self.pair(*series, size=size) for _ in range(2))
            with self.subTest(seed=seed, steps=gestures, size=size, series=series):
                used.do(*itertools.chain(*gestures), "viewer 1")
                before = pictures(used)
                used.do(*(f"viewer {viewer} and post {Command.REDRAW} 0 0" for viewer in (2, 1)))
                for pair in zip(pictures(used), before):
                    self.assertSamePicture(*pair)

                used.do("tandem off", *(f"viewer {viewer} and colours off and mpr off" for viewer in (1, 2)))
                anew = ["resize %d %d" % size, "grid 1 1", "reset", "image 5"]
                for steps in (["viewer 2", *anew, "viewer 1", *anew],
                              ["mpr on", "tandem on", "slab middle", "mpr-tool point"]):
                    for view in used, fresh:
                        view.do(*steps)
                    for pair in zip(pictures(used), pictures(fresh)):
                        self.assertSamePicture(*pair)
            used.close()
            fresh.close()

    def test_volumes_that_are_easily_parted(self):
        fine, coarse = (Ramp((60, 60, 120 // slice), (1.5, 1.5, slice)) for slice in (3, 5))
        wide, narrow = (Ramp((100, 100, 40), (pixel, pixel, 2)) for pixel in (1.1, 0.7))
        real = Ramp((60, 60, 15), (1.5, 1.5, 5.99999))
        point = ["mpr-tool point", "click 300 60"]
        for series, steps, other_size in [
                ((real, real), [point, ["double-click 99 250"], ["wheel 3"]], (301, 341)),
                ((fine, coarse), [["wheel 1"], ["mpr-tool position", "drag 100 100 100 138"], ["drag 100 100 100 62"],
                                  ["slab maximum"], ["mpr-tool thickness", "drag 100 100 100 20"]], (401, 401)),
                ((wide, narrow), [point, ["click 225 140"], ["viewer 2"], ["click 225 140"]], (401, 401)),
                ((real, real), [["wheel -1"]] * 5, (401, 401))]:
            self.play(series, [["fusion on", "mpr on"], *steps], (401, 401), other_size)

    def test_volumes_are_joined_only_where_they_can_be_kept_together(self):
        series = Ramp((40, 40, 20))
        ways_to_join = itertools.cycle([["tandem on", "mpr on"], ["mpr on", "fusion on"]])
        for change, why in [(dict(orientation="coronal"), "turned otherwise"),
                            (dict(orientation="sagittal"), "turned otherwise"),
                            (dict(orientation=(-1, 0, 0, 0, -1, 0)), "turned otherwise"),
                            (dict(orientation=(1, 0, 0, 0, 0.985, 0.174)), "turned otherwise"),
                            (dict(spacing=(1, 1.2, 1)), "other proportions"),
                            (dict(size=(40, 40, 2)), "makes no volume")]:
            with self.subTest(change):
                view = self.pair(series, dataclasses.replace(series, **change))
                view.do(*next(ways_to_join))
                self.assertRegex(view.warnings(), "These volumes aren't joined: .*" + why)
                self.assertEqual(view.status()["mpr"], 1)
                view.do("viewer 2")
                self.assertEqual(view.status()["mpr"], 0)


if __name__ == "__main__":
    unittest.main()
