"""Measurements, made with the mouse and read from the window's pixels."""
import struct
import unittest

import numpy
import pydicom

from phantom import Phantom, item
from viewing import Command, Notice, Record, ViewerTest, bounds, words

COLUMNS, ROWS, SPACING = 96, 64, numpy.array([0.7, 1.1])
SIZE = (482, 482)  # the image fits at zoom 5
VALUES = numpy.random.default_rng(5).integers(-900, 1500, (ROWS, COLUMNS)).astype("<i2")
VALUES[8:28, 56:80] = 321
STEPS = {"turn right": [[0, -1], [1, 0]], "turn left": [[0, 1], [-1, 0]],
         "flip horizontal": [[-1, 0], [0, 1]], "flip vertical": [[1, 0], [0, -1]]}
VIEWS = [
    [], ["zoom 1"], ["zoom 3", "pan 31 -17"], ["turn right"], ["turn right", "turn right"], ["turn left"],
    ["flip horizontal"], ["flip vertical"], ["zoom 3", "pan 20 45", "turn right", "flip vertical"],
    ["zoom 3", "flip horizontal", "turn left", "pan -25 10"], ["grid 2 2", "double-click 50 50", "turn right"]]


def placing(steps):
    """Gives the place in the window, "x y", of a pixel of the image after these steps."""
    axes, pan, zoom = numpy.eye(2), numpy.zeros(2), 5
    for step in steps:
        name, *numbers = step.split()
        if step in STEPS:
            axes, pan = STEPS[step] @ axes, STEPS[step] @ pan
        elif name == "zoom":
            zoom = int(numbers[0])
        elif name == "pan":
            pan = pan + [int(number) for number in numbers]
    return lambda *pixel: "%d %d" % tuple(241 + pan + axes @ (numpy.add(pixel, 0.5) - (COLUMNS / 2, ROWS / 2)) * zoom)


def area_text(area, values, unit=" mm"):
    return f"Area:{area:.2f}{unit}²,\nMean:{values.mean():.1f},\nStd.Dev.:{values.std():.1f}"


def ink(view):
    """How yellow each pixel is: only measurements that aren't selected are."""
    view.post(Command.DESELECT_MEASUREMENT)
    picture = view.picture()
    return numpy.maximum(picture[..., 1] - picture[..., 2], 0)


def polygon(at, corners):
    return ["measure polygon", *(f"click {at(*corner)}" for corner in corners[:-1]), f"click {at(*corners[-1])} ctrl"]


class MeasuringTest(ViewerTest):
    def assertShows(self, view, *texts, pixels=None, at="240 100"):
        """Has the viewer write each text, and looks for just those pixels. No measurement is left afterwards."""
        pixels = ink(view) if pixels is None else pixels
        for text in texts:
            view.do("clear-measurements", "measure text", f"click {at}")
            view.hand(Record.MEASUREMENT_TEXT, text.encode("utf-16-le"))
            written = ink(view)
            left, top, right, bottom = bounds(written)
            wanted = numpy.pad(written[top:bottom, left:right], ((0, 0), (3, 3)))
            places = numpy.lib.stride_tricks.sliding_window_view(numpy.pad(pixels, 3), wanted.shape)
            likely = (places[:, :, len(wanted) // 2] == wanted[len(wanted) // 2]).all(axis=2)
            self.assertTrue((places[likely] == wanted).all(axis=(1, 2)).any(), f"the window doesn't say {text!r}")
        view.do("clear-measurements")


class Images(MeasuringTest):
    def images(self, *changes):
        """An image for each set of attributes; None takes one away."""
        paths = Phantom((COLUMNS, ROWS, len(changes)), (*SPACING, 2), intercept=0).write(self.folder)
        for path, change in zip(paths, changes):
            image = pydicom.dcmread(path)
            image.update({"PixelData": VALUES.tobytes()} | change)
            for keyword in [keyword for keyword, value in change.items() if value is None]:
                del image[keyword]
            image.save_as(path)
        return paths

    def open(self, *changes):
        return self.view(self.images(*changes or [{}, {}]), size=SIZE)

    def test_values_are_those_of_the_file_in_every_view(self):
        ell = [(20, 30), (50, 30), (50, 38), (28, 38), (28, 55), (20, 55)]
        in_ell = numpy.append(VALUES[30:38, 20:50], VALUES[38:55, 20:28])
        # Of pixels on the rim, those at its left and upper side count.
        y, x = numpy.mgrid[:ROWS, :COLUMNS] + 1e-6
        in_ellipse = VALUES[((x - 30) / 8) ** 2 + ((y - 33) / 11) ** 2 < 1]
        arms = numpy.array([(30, 10), (8, -20)]) * SPACING
        degrees = numpy.degrees(numpy.arccos(arms[0] @ arms[1] / numpy.linalg.norm(arms, axis=1).prod()))
        view = self.open()
        for steps in VIEWS:
            at = placing(steps)
            view.do("measure off", "grid 1 1", "reset", *steps)
            x, y = map(int, at(40, 40).split())
            for gesture, text in [
                    (["measure length", f"drag {at(10, 12)} {at(70, 43)}"],
                     f"{numpy.hypot(*SPACING * (60, 31)):.2f} mm"),
                    (["measure angle", f"drag {x} {y} {at(70, 50)}", f"drag {x + 60} {y} {at(48, 20)}"],
                     f"{degrees:.1f}°"),
                    (["measure value", f"click {at(17, 50)}"], str(VALUES[50, 17])),
                    (["measure rectangle", f"drag {at(30, 20)} {at(39, 20)}"],
                     area_text(18 * 18 * SPACING.prod(), VALUES[11:29, 21:39])),
                    (["measure ellipse", f"drag {at(30, 30)} {at(38, 30)}", f"drag {at(30, 38)} {at(30, 44)}"],
                     area_text(numpy.pi * 8 * 11 * SPACING.prod(), in_ellipse)),
                    (polygon(at, ell), area_text(in_ell.size * SPACING.prod(), in_ell)),
                    (polygon(at, ell[::-1]), area_text(in_ell.size * SPACING.prod(), in_ell))]:
                with self.subTest(steps=steps, gesture=gesture[0]):
                    view.do("clear-measurements", *gesture)
                    self.assertShows(view, text)

    def test_measurements_stay_on_their_anatomy(self):
        def draw(at):
            view.do("measure length", f"drag {at(10, 12)} {at(70, 43)}", "measure value", f"click {at(17, 50)}",
                    "measure off")
        view = self.open()
        for steps in VIEWS + [["next", "zoom 3", "turn left", "previous"], ["resize 200 300", "resize 482 482"]]:
            with self.subTest(steps):
                view.do("grid 1 1", "reset", "clear-measurements")
                draw(placing([]))
                view.do(" and ".join(steps))
                followed = ink(view)
                view.do("clear-measurements")
                draw(placing(steps))
                self.assertSamePicture(followed, ink(view))

    def test_a_measurement_shows_only_with_its_image(self):
        view = self.open()
        view.do("measure length", "drag 100 200 300 200")
        selected = view.picture()
        drawn = ink(view)
        self.assertTrue((selected != view.picture())[200, 110:290].any())
        for steps, wanted in [(["next", "statistics"], 0 * drawn), (["previous"], drawn),
                              (["measurements off", "zoom 2", "fit"], 0 * drawn),
                              (["grid 2 2", "grid 1 1"], 0 * drawn), (["measurements on"], drawn),
                              (["measurements off", "grid 2 2", "measurements on", "grid 1 1"], drawn)]:
            view.do(*steps)
            self.assertSamePicture(ink(view), wanted)
        view.do("grid 2 2", "drag 300 100 400 100")
        self.assertLess(bounds(ink(view))[2], 241)
        view.do("measurements off")
        self.assertFalse(ink(view).any())

    def test_texts_keep_their_places_when_the_window_is_drawn_again(self):
        paths = Phantom(size=(64, 64, 8)).write(self.folder)
        for size, steps in [
                (258, ["measure ellipse", "drag 254 3 212 89", "drag 20 150 80 200"]),
                (258, ["measure ellipse", "drag 60 60 90 60", "drag 90 70 120 70", "drag 120 80 150 80", "statistics"]),
                (403, ["mpr on", "measure ellipse", "drag 115 143 199 119", "drag 115 130 150 48"]),
                (403, ["mpr on", "measure ellipse", "drag 102 58 121 32", "drag 38 157 44 113", "drag 169 34 149 74",
                       "measure value", "click 37 81", "click 43 161", "measure off", "mpr-tool position",
                       "drag 100 100 100 130"])]:
            with self.subTest(steps):
                view = self.view(paths, size=(size, size))
                view.do(*steps)
                drawn = view.picture()
                view.post(Command.REDRAW)
                self.assertSamePicture(view.picture(), drawn)

    def test_the_host_hears_of_the_measurements_of_each_image(self):
        view = self.open()
        view.do("measure length", "drag 100 200 300 200")
        for step, count in ("next", 0), ("previous", 1), ("grid 2 2", 0), ("grid 1 1", 1):
            told = view.do(step)
            self.assertEqual((told.last(Notice.MEASUREMENT_COUNT), told.last(Notice.MEASUREMENT_SELECTED)),
                             ((0, count), (0, count)), step)

    def test_every_type_is_made_dragged_and_deleted_with_its_notices(self):
        over, selected, count = Notice.OVER_MEASUREMENT, Notice.MEASUREMENT_SELECTED, Notice.MEASUREMENT_COUNT
        view = self.open()
        for name, on_it, handle in [
                ("length", (220, 200), (240, 200)), ("angle", (220, 200), (260, 200)), ("cobb", (220, 200), (240, 200)),
                ("ellipse", (228, 228), (240, 200)), ("rectangle", (240, 220), (240, 240)), ("value", (245, 200), None),
                ("arrow", (220, 200), (200, 200)), ("callout", (220, 200), (200, 200)), ("text", (240, 200), None),
                ("polygon", (220, 200), (240, 200))]:
            with self.subTest(name):
                self.assertEqual(view.do(f"measure {name}").notices, [(selected, 0, 0), (count, 0, 0)])
                has_text = int(name in ("callout", "text"))
                ending = ["click 240 200", "press 240 260 ctrl"] if name == "polygon" else []
                self.assertEqual(view.do("drag 200 200 240 200", *ending).notices,
                                 [(over, 0, 1)] * (1 - has_text) +
                                 [(count, 0, 1), (selected, 0, 1), (Notice.TEXT_SELECTED, has_text, has_text)])
                view.do("release 240 260")
                made = ink(view)
                view.do("measure select")
                for point, is_over in [(on_it, 1), ((50, 400), 0)]:
                    self.assertEqual(view.post(0x200, 0, words(*point)).notices, [(over, 0, is_over)])
                told = view.do("drag %d %d %d %d" % (*on_it, *numpy.add(on_it, (-30, 20))))
                self.assertEqual((told.last(selected), told.last(Notice.TEXT_SELECTED)), ((0, 1), (0, has_text)))
                moved = ink(view)
                self.assertEqual(bounds(moved)[:2], tuple(numpy.add(bounds(made)[:2], (-30, 20))))
                view.do("click %d %d" % tuple(numpy.add(on_it, (-30, 20))))
                if handle:
                    x, y = numpy.add(handle, (-30, 20))
                    view.do(f"drag {x} {y} {x + 25} {y - 9}")
                    resized = ink(view)
                    self.assertNotEqual((resized > 0).sum(), (moved > 0).sum())
                    rows, columns = numpy.nonzero(resized)
                    view.do(f"click {columns[0]} {rows[0]}")
                self.assertEqual(view.do("delete").notices,
                                 [(selected, 0, 0), (count, 0, 0), (Notice.TEXT_SELECTED, 0, 0)])
                self.assertFalse(ink(view).any())

    def test_a_burst_of_moves_ends_where_the_mouse_does(self):
        view = self.open()
        gestures = [f"post {number} 1 {x}|{y}" for y in (150, 300)
                    for number, x in [(0x201, 50), *((0x200, x) for x in range(60, y + 1, 10)), (0x202, y)]]
        view.do("measure length", " and ".join(gestures))
        self.assertShows(view, "14.00 mm", "35.00 mm")

    def test_each_image_has_its_own_units(self):
        def region(top, bottom, unit_x, unit_y, delta_x, delta_y, left=0, right=79, flags=0):
            return item(RegionFlags=flags, RegionLocationMinX0=left, RegionLocationMinY0=top, RegionLocationMaxX1=right,
                        RegionLocationMaxY1=bottom, PhysicalUnitsXDirection=unit_x, PhysicalUnitsYDirection=unit_y,
                        PhysicalDeltaX=delta_x, PhysicalDeltaY=delta_y)
        cm, seconds, speed = 3, 4, 7
        both = [region(0, 63, cm, cm, delta, delta, right=95, flags=low) for low, delta in enumerate((0.05, 0.07))]
        inset = region(30, 60, cm, cm, 0.01, 0.01, left=40, right=90)
        view = self.open({"SequenceOfUltrasoundRegions": [region(0, 30, cm, cm, 0.03, 0.04),
                                                          region(34, 63, seconds, speed, 0.01, -2.5)]},
                         {"PixelSpacing": [0.4, 0.3]},
                         *[{"SequenceOfUltrasoundRegions": [*pair, inset]} for pair in (both, both[::-1])],
                         {"PixelSpacing": None, "ImagerPixelSpacing": [0.4, 0.3]})
        at = placing(["turn right"])
        view.do("turn right", "measure length", f"drag {at(10, 5)} {at(30, 25)}", f"drag {at(10, 40)} {at(60, 50)}",
                f"drag {at(85, 5)} {at(85, 25)}")
        self.assertShows(view, "1.00 cm", "Δx: 0.50 seconds; Δy: 25.00 cm/sec; ", "20.0 pixels")
        view.do("next", "measure length", f"drag {at(10, 5)} {at(30, 25)}")
        self.assertShows(view, "10.00 mm")
        for _ in range(2):
            view.do("next", "measure length", f"drag {at(10, 5)} {at(30, 5)}", f"drag {at(50, 40)} {at(70, 40)}",
                    f"drag {at(20, 50)} {at(60, 50)}")  # from one scale into the other
            self.assertShows(view, "1.00 cm", "0.20 cm", "40.0 pixels")
        view.do("next", "measure length", f"drag {at(10, 5)} {at(30, 25)}")
        self.assertShows(view, "10.00 detector mm")

    def test_what_is_hidden_is_neither_selected_nor_made(self):
        view = self.open()
        view.do("measure length", "drag 100 200 300 200")
        drawn = view.picture()
        told = view.do("measurements off")
        self.assertEqual(told.notices, [(Notice.MEASUREMENT_SELECTED, 0, 0), (Notice.MEASUREMENT_COUNT, 0, 1),
                                        (Notice.TEXT_SELECTED, 0, 0)])
        view.do("delete", "click 200 200", "delete", "measure length", "drag 100 300 300 300")
        self.assertEqual(view.do("measurements on").last(Notice.MEASUREMENT_SELECTED), (0, 1))
        self.assertSamePicture(view.picture(), drawn)

    def test_an_image_without_spacing_has_pixels_until_its_file_is_calibrated(self):
        clip, still = {"NumberOfFrames": 2, "PixelData": 2 * VALUES.tobytes()}, {}
        view = self.open(*[{"PixelSpacing": None} | frames for frames in (clip, still)], {})
        at = placing([])
        line = ["measure length", f"drag {at(10, 10)} {at(40, 50)}"]
        self.assertEqual(view.do(*line).last(Notice.CAN_CALIBRATE), (words(0, 500), 1))
        self.assertShows(view, "50.0 pixels")
        told = view.do("measure rectangle", f"drag {at(67, 17)} {at(72, 17)}")
        self.assertEqual(told.last(Notice.CAN_CALIBRATE), (0, 0))
        view.do("last", *line, "previous", *line, "previous", *line, "grid 2 2", "grid 1 1", "image 2")
        self.assertEqual(view.hand(Record.CALIBRATION, bytes(7)).answer, 0)
        self.assertEqual(view.hand(Record.CALIBRATION, struct.pack("<d", 10) + "%s<%n".encode("utf-16-le")).answer, 1)
        self.assertShows(view, "10.00%s<%n")
        view.do("first")
        self.assertShows(view, area_text(4, VALUES[12:22, 62:72], "%s<%n"))
        for step, text in ("image 3", "50.0 pixels"), ("last", f"{numpy.hypot(*SPACING * (30, 40)):.2f} mm"):
            view.do(step)
            self.assertShows(view, text)

    def test_lengths_hold_where_pixels_are_shown_twice_as_high_as_wide(self):
        view = self.open({"PixelAspectRatio": [2, 1]}, {"PixelAspectRatio": [2, 1], "PixelSpacing": None})
        view.do("zoom 4", "turn right", "measure length", "drag 150 200 270 280")
        self.assertShows(view, f"{numpy.hypot(*SPACING * (40, 30)):.2f} mm")
        view.do("next", "measure length", "drag 150 200 150 280", "drag 200 200 320 200", "drag 250 240 330 300",
                "calibrate 5 cm")
        self.assertShows(view, "4.00cm", "6.00cm", "5.00cm")

    def test_a_polygon_is_closed_and_its_type_kept_only_while_measuring_goes_on(self):
        view = self.open()
        for steps, count in [([], 2), (["measure off"], 1)]:
            with self.subTest(steps):
                view.do("clear-measurements", "measure polygon", "click 100 200", "click 200 200", *steps)
                view.post(Command.MEASUREMENT_MODE, 1, 1)
                view.do("click 400 300")
                self.assertEqual(view.post(Command.MEASUREMENT_MODE, 0, 1).last(Notice.MEASUREMENT_COUNT), (0, count))

    def test_a_type_stays_chosen_until_it_is_let_go(self):
        view = self.open()
        view.do("measure length")
        for y, keep, counts in (100, 1, [(0, 1)]), (200, 0, []), (300, 1, []):
            view.post(Command.KEEP_MEASUREMENT_TYPE, 0, keep)
            self.assertEqual(view.do(f"drag 100 {y} 200 {y}").all(Notice.MEASUREMENT_COUNT), counts)

    def test_an_image_of_nuclear_medicine_tells_its_suv(self):
        at = placing([])
        names = [name.encode("utf-16-le") for name in ("", "%s 20 characters <b>", "Avg", "")]
        record = struct.pack("<d4B40s40s40s40s", 40, 1, 1, 1, 0, *names)
        suv = VALUES[11:29, 21:39] / 40
        for kind in pydicom.uid.PositronEmissionTomographyImageStorage, pydicom.uid.NuclearMedicineImageStorage:
            view = self.open({"SOPClassUID": kind})
            view.do("measure rectangle", f"drag {at(30, 20)} {at(39, 20)}", "measure off")
            self.assertEqual([view.hand(Record.STATISTICS, part).answer for part in (record[:-1], record)], [0, 1])
            self.assertShows(view, f"Area:{324 * SPACING.prod():.2f} mm²,\nSUV statistics:\nMin.:{suv.min():.1f},\n"
                                   f"%s 20 characters <b>:{suv.max():.1f},\nAvg:{suv.mean():.1f}")

    def test_the_host_gets_back_the_text_that_it_gave(self):
        view = self.open()
        view.do("measure callout", "click 200 200")
        for text in ("Text", "Läsion <1> %s"):
            view.post(Command.SEND_MEASUREMENT_TEXT, 0, "window")
            self.assertEqual(view.record(Record.MEASUREMENT_TEXT).decode("utf-16-le"), text)
            view.hand(Record.MEASUREMENT_TEXT, "Läsion <1> %s".encode("utf-16-le") + b"!")


class Planes(MeasuringTest):
    """A cube of 45 mm in cells of 300 pixels. In the coronal one a voxel is 3 pixels wide and 15 high."""
    PHANTOM = Phantom(size=(75, 25, 15), spacing=(0.6, 1.8, 3))
    CORONAL = "452 151"

    def setUp(self):
        super().setUp()
        self.views = self.view(self.PHANTOM.write(self.folder), size=(603, 603))
        self.views.do("zoom 6", "mpr on")

    def test_values_are_those_of_the_plane_that_is_shown(self):
        area = ["measure rectangle", "drag 452 128 482 128", "measure value", "click 413 196", "measure off"]
        for steps, row in [([], 12), (["mpr-tool position", f"click {self.CORONAL}", "wheel 2"], 11)]:
            with self.subTest(steps):
                self.views.do(*area, *steps, "plane coronal", "plane all")
                plane = self.PHANTOM.values()[::-1, row]
                self.assertShows(self.views, area_text(144, plane[4:8, 27:47]), str(plane[10, 24]), at=self.CORONAL)
        self.views.do(*area, "mpr-tool thickness", "drag 452 151 452 145")
        self.assertShows(self.views, "Area:144.00 mm²", at=self.CORONAL)

    def test_one_measurement_is_selected_among_the_views_and_all_outlast_image_mode(self):
        told = self.views.do("measure length", "drag 100 100 200 100", "drag 400 100 500 100", "drag 400 400 500 400")
        self.assertEqual(told.all(Notice.MEASUREMENT_COUNT), [(0, 0), (0, 1), (0, 2)])
        self.assertEqual(self.views.do("click 150 100", "delete", "delete").all(Notice.MEASUREMENT_COUNT), [(0, 1)])
        drawn = ink(self.views)
        self.assertGreater(bounds(drawn)[0], 301)
        self.views.do("mpr off")
        self.assertFalse(ink(self.views).any())
        self.views.do("mpr on")
        self.assertSamePicture(ink(self.views), drawn)


if __name__ == "__main__":
    unittest.main()
