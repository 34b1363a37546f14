"""What the engine tells of the pixels, against numpy on the file."""
import tempfile
import unittest
from xml.etree import ElementTree

import numpy
import pydicom

import presentation_states as states
from phantom import Phantom, decimals, item
from records import read_job, read_print_record
from viewing import Notice, ViewerTest, cells, windowed

COLUMNS, ROWS, SLICES = 49, 41, 5
SIZE = (492, 412)  # an image fits at zoom 10
TABLE = (numpy.arange(256) ** 2).tolist()
TABLE_OF_BYTES = list(range(255, -1, -1))
VOI_TABLE = states.table(range(0, 4096, 8), 12, first=-160)


def series(low, high, stored="<i2", slope=1, intercept=0, bits=None, table=None, first=0, **attributes):
    """Random samples, their values, and what else the files say. Each slice may have a slope and an intercept."""
    samples = numpy.random.default_rng(25).integers(low, high + 1, (SLICES, ROWS, COLUMNS)).astype(stored)
    slopes = numpy.resize(numpy.array(decimals(*numpy.atleast_1d(slope)), float), SLICES)
    samples[slopes == 0] = 0
    intercepts = numpy.resize(intercept, SLICES)
    values = samples * slopes[:, None, None] + intercepts[:, None, None]
    if table:
        values = numpy.take(table, samples.astype(int) - first)
    depth = samples.itemsize * 8
    attributes |= {"BitsAllocated": depth, "BitsStored": bits or depth, "HighBit": (bits or depth) - 1,
                   "PixelRepresentation": int(samples.dtype.kind == "i")}
    if table:
        attributes |= {"ModalityLUTSequence": [states.table(table, 16, first, ModalityLUTType="US")]}
    return samples, values, [
        attributes | {"RescaleSlope": None if table else slope, "RescaleIntercept": None if table else intercept}
        for slope, intercept in zip(slopes, intercepts)]


SERIES = {
    "signed words": series(-900, 1500),
    "unsigned words": series(0, 65535, "<u2"),
    "12 bits of CT": series(0, 4095, "<u2", intercept=-1024, bits=12),
    "an intercept for each slice": series(0, 4095, "<u2", intercept=[0, -1000, -500], bits=12),
    "bytes": series(0, 255, "u1"),
    "rescaled bytes": series(0, 255, "u1", slope=8, intercept=-1024),
    "signed bytes": series(-128, 127, "i1"),
    "signed bytes lifted above zero": series(-128, 127, "i1", intercept=128),
    "tiny slope": series(0, 4095, "<u2", slope=1e-6),
    "small slope": series(0, 4095, "<u2", slope=0.001),
    "fractional slope and intercept": series(0, 4095, "<u2", slope=0.7, intercept=-12.5),
    "steep slope": series(0, 4000, "<u2", slope=20),
    "negative slope": series(0, 4095, "<u2", slope=-1, intercept=4095),
    "a slope for each slice": series(0, 32767, slope=numpy.array([4e4, 2e5, 8e5, 9, 3e4]) / 32767, Modality="PT"),
    "whole values of PET": series(0, 32767, slope=numpy.array([3e4, 2e4, 600, 2500, 3e4]) / 32767, Modality="PT"),
    "PET in SUV with an empty slice": series(0, 32767, slope=numpy.array([9, 12, 20, 15, 0]) / 32767, Modality="PT"),
    "modality table": series(0, 255, "<u2", table=TABLE),
    "modality table over bytes": series(0, 255, "u1", table=TABLE),
    "modality table over bytes, whose entries fit them": series(55, 155, "u1", table=TABLE_OF_BYTES),
    "modality table over signed bytes": series(-100, 100, "i1", table=TABLE_OF_BYTES, first=-128),
    "padding amid the values": series(-900, 900, PixelPaddingValue=0),
    "VOI table": series(0, 2047, "<u2", intercept=-1024, WindowCenter=None, WindowWidth=None,
                        VOILUTSequence=[VOI_TABLE]),
    "VOI table over bytes": series(100, 150, "u1", WindowCenter=None, WindowWidth=None, VOILUTSequence=[VOI_TABLE]),
}
# Whose planes can't hold all values of the files.
CLIPPED = {"beyond unsigned words": series(50000, 65535, "<u2", intercept=5000)}
INEXACT_VOLUMES = ("a slope for each slice", "whole values of PET", "PET in SUV with an empty slice",
                   "modality table over bytes", *CLIPPED)


def statistics(values):
    return {"Min.": values.min(), "Max.": values.max(), "Mean": values.mean(), "Std.Dev.": values.std()}


class ValuesTest(ViewerTest):
    def write(self, attributes, samples):
        paths = Phantom((COLUMNS, ROWS, SLICES)).write(self.folder)
        for path, pixels, changes in zip(paths, samples, attributes):
            image = pydicom.dcmread(path)
            image.update({"PixelData": pixels.tobytes()} | changes)
            for keyword in [keyword for keyword, value in changes.items() if value is None]:
                del image[keyword]
            pydicom.filewriter.correct_ambiguous_vr(image, True)
            image.save_as(path)
        return paths

    def told(self, view):
        """The numbers of each measurement on the screen by name, without that of its area, the newest first."""
        folder = tempfile.mkdtemp(dir=self.folder)
        view.do(f"print-screen {folder}")
        [page] = read_job(folder, read_print_record)[0].values()
        texts = [(text.text or "").split(",\n") for text in ElementTree.fromstring(page.measurements).iter("Text")]
        told = [[line.rpartition(":") for line in lines if line and "Area" not in line] for lines in texts]
        return [{name: float(number) for name, _, number in lines} for lines in told]

    def assertTold(self, got, wanted, step):
        """Within 1 %, or half of what a stored step is worth."""
        self.assertEqual(got.keys(), wanted.keys())
        for name, value in wanted.items():
            self.assertAlmostEqual(got[name], value, delta=max(abs(value) / 100, abs(step) / 2), msg=name)


class Measurements(ValuesTest):
    def test_points_and_areas(self):
        for name, (samples, values, attributes) in SERIES.items():
            view = self.view(self.write(attributes, samples), size=SIZE)
            view.do("texts off", "statistics")
            for index in 0, 2, 3:
                with self.subTest(name, image=index):
                    area, slope = values[index, 10:21, 6:17], attributes[index]["RescaleSlope"] or 1
                    view.do(f"image {index + 1}", "measure rectangle", "drag 116 156 171 156", "measure value",
                            "click 306 206", "measure off")
                    point, region = self.told(view)
                    self.assertTold(point, {"": values[index, 20, 30]}, slope)
                    self.assertTold(region, statistics(area), slope)

    def test_planes(self):
        """A voxel is 5 pixels wide. Where the scale of the whole volume hides a value, nothing is told."""
        for name, (samples, values, attributes) in (SERIES | CLIPPED).items():
            view = self.view(self.write(attributes, samples), size=(603, 603))
            view.do("texts off", "zoom 10", "mpr on", "statistics")
            for rectangle, point in ("121 121 130 121", "71 171"), ("422 151 431 151", "372 146"):
                view.do("measure rectangle", f"drag {rectangle}", "measure value", f"click {point}", "measure off")
            wanted = [{"": values[2, 24, 8]}, statistics(values[2, 13:16, 17:20]),
                      {"": values[3, 20, 8]}, statistics(values[1:4, 20, 17:20])]
            with self.subTest(name):
                told = self.told(view)
                self.assertEqual(len(told), 4)
                for got, true in zip(told, wanted):
                    if name in INEXACT_VOLUMES:
                        true = {key: true[key] for key in got}
                    self.assertTold(got, true, attributes[2]["RescaleSlope"] or 1)
            view.close()

    def test_suv(self):
        for name, index, divisor in [("a slope for each slice", 0, 2857), ("a slope for each slice", 1, 2857),
                                     ("a slope for each slice", 3, 0.5), ("signed words", 0, 2857)]:
            samples, values, attributes = SERIES[name]
            view = self.view(self.write(attributes, samples), size=SIZE)
            view.do(f"image {index + 1}", "measure rectangle", "drag 116 156 171 156", "measure off",
                    f"statistics {divisor}")
            with self.subTest(name, divisor=divisor):
                self.assertTold(self.told(view)[0], statistics(values[index, 10:21, 6:17] / divisor),
                                attributes[index]["RescaleSlope"] / divisor)

    def test_a_state_changes_no_value(self):
        samples, values, attributes = SERIES["12 bits of CT"]
        paths = self.write(attributes, samples)
        state = states.new_state([pydicom.dcmread(path) for path in paths])  # without a rescale
        state.SoftcopyVOILUTSequence = [item(VOILUTSequence=[VOI_TABLE])]
        view = self.view(paths, size=SIZE, states=self.save(state))
        for step, column in ("state 0", 10), ("state 1", 20), ("state 0", 30):
            view.do(step, "measure value", f"click {10 * column + 6} 206", "measure off")
        self.assertEqual(self.told(view), [{"": value} for value in values[0, 20, 30:0:-10]])


class Pictures(ValuesTest):
    """With five pixels for each voxel, one is at its middle."""

    def images(self, paths, **options):
        view = self.view(paths, size=(5 * COLUMNS + 2, 5 * ROWS + 2), **options)
        view.do("texts off")
        return view

    def assertGreys(self, got, values, centre, width):
        """Without the edges, where letters are. A window may begin and end at whole steps."""
        self.assertSamePicture(got[8:-8, 8:-8], windowed(values, centre, width)[8:-8, 8:-8], tolerance=2)

    def test_equal_values_get_equal_greys(self):
        for name, (samples, values, attributes) in SERIES.items():
            span = numpy.ptp(values)
            window = whole = values.min() + span / 2, span
            shown = values
            if name.startswith("VOI table"):
                shown, window = numpy.take(range(0, 4096, 8), (values + 160).astype(int), mode="clip"), (2044, 4088)
            else:
                centre, width = decimals(whole[0], span / 2)
                window = whole = float(centre), float(width)
                attributes = [one | {"WindowCenter": centre, "WindowWidth": width} for one in attributes]
            paths = self.write(attributes, samples)
            view = self.images(paths)
            for index in 0, 2, 3:
                with self.subTest(name, image=index):
                    view.do(f"image {index + 1}")
                    self.assertGreys(view.greys()[3::5, 3::5], shown[index], *window)
            view.close()
            with self.subTest(name, mode="MPR"):
                view = self.view(paths, size=(603, 603))
                view.do("texts off", "zoom 10", "mpr on")
                axial = view.greys()[151 - 5 * (ROWS // 2):, 151 - 5 * (COLUMNS // 2):]
                self.assertGreys(axial[:5 * ROWS:5, :5 * COLUMNS:5], values[SLICES // 2], *whole)
                view.close()

    def test_a_window_is_drawn_as_it_is_stated(self):
        samples, values, attributes = SERIES["12 bits of CT"]
        for window in (3000, 8000), (-3000, 5000):
            stated = {"WindowCenter": window[0], "WindowWidth": window[1]}
            view = self.images(self.write([one | stated for one in attributes], samples))
            self.assertGreys(view.greys()[3::5, 3::5], values[0], *window)

    def test_a_commanded_window_counts_in_the_greatest_slope(self):
        samples, values, attributes = SERIES["a slope for each slice"]
        view = self.images(self.write(attributes, samples))
        step = max(one["RescaleSlope"] for one in attributes)
        view.do("image 4", "window 1500 2000")
        for index in 3, 0, 1:
            view.do(f"image {index + 1}")
            self.assertGreys(view.greys()[3::5, 3::5], values[index], 1500 * step, 2000 * step)

    def test_a_state_without_a_rescale_has_windows_for_stored_values(self):
        samples, _, attributes = SERIES["tiny slope"]
        paths = self.write(attributes, samples)
        state = states.new_state([pydicom.dcmread(path) for path in paths])
        states.add_voi(state, WindowCenter=2000, WindowWidth=3000)
        view = self.images(paths, states=self.save(state))
        view.do("state 1")
        self.assertGreys(view.greys()[3::5, 3::5], samples[0], 2000, 3000)

    def test_the_corner_tells_the_window_in_values(self):
        def corner(**rescale):  # below the image
            attributes = {"WindowCenter": 20000, "WindowWidth": 40000, "PixelRepresentation": 0} | rescale
            black = numpy.zeros((SLICES, ROWS, COLUMNS), "<u2")
            return self.view(self.write([attributes] * SLICES, black), size=(400, 400)).greys()[368:, :150]

        plain = corner(RescaleSlope=1, RescaleIntercept=0)
        self.assertGreater(plain.max(), 200)
        self.assertSamePicture(corner(RescaleSlope=20, RescaleIntercept=0), plain)
        self.assertSamePicture(corner(RescaleSlope=1, RescaleIntercept=20000), plain)


class MixedSeries(ValuesTest):
    """Magnitudes without a rescale, velocities, a map of 0 to 1, one in mm2/s, and a slice of PET."""

    def setUp(self):
        super().setUp()
        samples, self.values, attributes = series(
            0, 4095, "<u2", slope=[1, 10 / 2048, 1 / 4095, 1e-6, 20], intercept=[0, -10, 0, 0, -70], bits=12)
        attributes[0] |= {"RescaleSlope": None, "RescaleIntercept": None}
        attributes[4] |= {"Modality": "PT"}
        for one, values in zip(attributes, self.values):
            one["WindowCenter"], one["WindowWidth"] = decimals(values.mean(), numpy.ptp(values))
        self.paths = self.write(attributes, samples)

    def assertGreys(self, cell, index, centre, width):
        """Five pixels wide, without the letters."""
        inner = numpy.s_[8:-8, 8:-8]
        self.assertSamePicture(cell[2::5, 2::5][inner], windowed(self.values[index], centre, width)[inner], tolerance=2)

    def test_each_image_is_shown_told_and_printed_as_when_it_is_opened_alone(self):
        def printed(view):
            folder = tempfile.mkdtemp(dir=self.folder)
            view.do(f"print-images 1 {SLICES} {folder}")
            for record in read_job(folder, read_print_record)[0].values():
                del record.ids  # they tell its place in the series
                yield vars(record) | {"pixels": record.pixels.tolist()}

        alone = [self.view(path, size=(400, 400)) for path in self.paths]
        wanted = [(view.greys(), view.opening.last(Notice.WINDOW), *printed(view)) for view in alone]
        for first in range(SLICES):
            order = numpy.roll(range(SLICES), -first)
            view = self.view([self.paths[index] for index in order], size=(400, 400))
            for number, index in enumerate(order, 1):
                with self.subTest(first=first, image=index):
                    trace = view.do(f"image {number}") if number > 1 else view.opening
                    self.assertSamePicture(view.greys()[20:], wanted[index][0][20:])  # below its number
                    self.assertEqual(trace.last(Notice.WINDOW), wanted[index][1])
            self.assertEqual([*printed(view)], [wanted[index][2] for index in order])
            view.close()

    def test_a_window_means_the_same_values_in_every_image(self):
        size = 2 * (5 * COLUMNS + 1) + 1, 5 * ROWS + 2
        view = self.view(self.paths, size=size)
        self.assertEqual(view.do("texts off", "grid 2 1", "window 3 60").last(Notice.WINDOW), (600000, 30000))
        for first in range(SLICES - 1):
            view.do(f"image {first + 1}")
            for index, cell in enumerate(cells(view.greys(), 2, 1), first):
                with self.subTest(first=first, image=index):
                    self.assertGreys(cell, index, 3, 60)
        self.assertEqual(view.do("image 1").last(Notice.WINDOW), (600000, 30000))

        view.do("grid 1 1", "image 2")
        plain = view.greys()
        view.do("image 1", "lens on", "lens-size 98", "lens-zoom 1", "lens-window 3 60", "image 2")
        middle = numpy.s_[size[1] // 2 - 40:size[1] // 2 + 40, size[0] // 2 - 40:size[0] // 2 + 40]
        self.assertSamePicture(view.greys()[middle], plain[middle], tolerance=2)

    def test_a_window_counts_in_the_steps_of_the_image_that_was_asked_for_before_it(self):
        view = self.view(self.paths)
        view.do("texts off", "image 5", "window 50 200", "image 1")
        wanted = view.greys()
        for _ in range(5):
            view.do("reset", "image 5 and window 50 200 and image 1")
            self.assertSamePicture(view.greys(), wanted)

    def test_such_images_make_no_volume(self):
        view = self.view(self.paths)
        told = view.opening.all(Notice.MPR_ALLOWED) + view.do("last").all(Notice.MPR_ALLOWED)
        self.assertEqual(told[-1], (0, 0))


if __name__ == "__main__":
    unittest.main()
