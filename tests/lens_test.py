"""The lens: what it shows is what the viewer shows at that zoom."""
import struct
import unittest

import numpy
import pydicom

import presentation_states as states
from phantom import Phantom
from probing import sample
from viewing import Command, Notice, Record, ViewerTest, bounds

SIZE = (402, 402)


def glass(picture, x, y, size=100):
    """Inside the frame of a lens there."""
    reach = size // 2 - 1
    return picture[y - reach:y + reach, x - reach:x + reach]


class Lens(ViewerTest):
    def setUp(self):
        super().setUp()
        self.paths = Phantom(size=(96, 80, 8), spacing=(1, 1, 6)).write(self.folder)

    def assertMagnifies(self, view, x=170, y=220, tolerance=2):
        """The view is at zoom 2."""
        plain = view.picture()
        view.do("lens on", "lens-size 98", "lens-zoom 1", f"drag 200 200 {x} {y}")
        shown = view.picture()
        framed = plain.copy()
        framed[y - 50:y + 50, x - 50:x + 50] = 255
        glass(framed, x, y)[...] = glass(plain, x, y)
        self.assertSamePicture(shown, framed, tolerance)
        view.do("lens-zoom 2")
        shown = view.picture()
        view.do("lens off")
        self.assertSamePicture(view.picture(), plain)
        view.do(f"pan {201 - x} {201 - y}", "zoom 4")
        self.assertSamePicture(glass(shown, x, y), glass(view.picture(), 201, 201), tolerance)

    def test_shows_the_place_under_it_in_every_view(self):
        view = self.view(self.paths, size=SIZE)
        view.do("texts off")
        for turns in range(4):
            for more in ([], ["flip horizontal"], ["flip vertical", "invert on"]):
                with self.subTest(turns=turns, more=more):
                    view.do("reset", "zoom 2", "pan 30 -14", *["turn right"] * turns, *more)
                    self.assertMagnifies(view)

    def test_keeps_the_shape_of_pixels_that_are_not_square(self):
        paths = Phantom(size=(192, 80, 1), spacing=(0.5, 1, 6)).write(self.folder / "narrow", PixelAspectRatio=[2, 1])
        view = self.view(paths, size=SIZE)
        for steps in ([], ["turn left"]):
            with self.subTest(steps):
                view.do("texts off", "reset", "zoom 2", *steps)
                self.assertMagnifies(view)

    def test_shows_colour_palettes_subtraction_and_tables_as_the_image_does(self):
        frames = Phantom(size=(96, 80, 2), spacing=(1, 1, 8)).values() + 1024
        subtracted = pydicom.dcmread(self.paths[0])
        subtracted.update(dict(NumberOfFrames=2, PixelData=frames.astype("<i2").tobytes()))
        states.add_mask(subtracted, "AVG_SUB", MaskFrameNumbers=[1])
        falling, scrambled = pydicom.dcmread(self.paths[4]), pydicom.dcmread(self.paths[5])
        falling.PresentationLUTSequence = [states.table(range(4080, -1, -16), 12)]
        scrambled.PresentationLUTSequence = [states.table([n * 1111 % 4096 for n in range(256)], 12)]
        for files, steps in [(sample("SC_rgb_rle.dcm"), []), (self.paths, ["colours on"]),
                             (self.save(subtracted), ["next"]), (self.save(falling), []),
                             (self.save(scrambled), [])]:
            with self.subTest(files=files, steps=steps):
                view = self.view(files, size=SIZE)
                view.do("texts off", "zoom 2", *steps)
                self.assertGreater(glass(view.picture(), 170, 220).std(), 10)
                self.assertMagnifies(view, tolerance=6)

    def test_stays_while_the_wheel_pages_and_shows_the_cell_that_it_is_in(self):
        view, twin = (self.view(self.paths, size=SIZE) for _ in range(2))
        view.do("texts off", "lens on", "lens-size 60", "lens-zoom 1", "click 170 220")
        twin.do("texts off")
        for steps, x, y in [(["wheel 3"], 170, 220), (["window 0 2000"], 170, 220), (["grid 2 2"], None, None),
                            (["own-view 310 290", "window 40 400", "lens-window 0 9", "drag 99 99 310 290"], 310, 290)]:
            with self.subTest(steps):
                view.do(*steps)
                twin.do(*(step for step in steps if "drag" not in step))
                left, top, right, bottom = bounds(abs(view.greys() - twin.greys()) > 2)
                self.assertEqual((right - left, bottom - top), (60, 60))
                self.assertEqual((left + 30, top + 30), (x or left + 30, y or top + 30))
                self.assertSamePicture(*(glass(each.greys(), left + 30, top + 30, 60) for each in (view, twin)), 2)

    def test_stays_whatever_paints_the_window(self):
        view = self.view(self.paths, size=SIZE)
        view.do("texts off", "measure length", "drag 50 50 150 50", "lens on", "lens-size 60")
        for place, steps in [
                ("click 300 300", ["statistics", "calibrate 5 cm", "measurements off", "measurements on",
                                   "clear-measurements"]),
                ("grid 2 2 and click 300 300", ["grid 3 2 and grid 2 2", "grid 1 2 and grid 2 2"])]:
            view.do(place)
            shown = view.picture()[200:, 200:]
            self.assertTrue((shown == 255).all(axis=2).any())
            for step in steps:
                with self.subTest(step):
                    view.do(*step.split(" and "))
                    self.assertSamePicture(view.picture()[200:, 200:], shown)

    def test_is_switched_on_over_what_is_there_by_then(self):
        view, twin = (self.view(self.paths, size=SIZE) for _ in range(2))
        view.do("texts off", "lens on", "lens-size 60", "lens-zoom 1")
        twin.do("texts off")
        for steps in ["image 4", "zoom 8", "pan 90 0"], ["grid 2 2"], ["mpr on"], ["mpr off"]:
            with self.subTest(steps):
                view.do("lens off", *steps, "lens on")
                twin.do(*steps)
                under = glass(twin.picture(), 330, 90, 60)
                if steps != ["image 4", "zoom 8", "pan 90 0"]:
                    self.assertSamePicture(glass(view.picture(), 330, 90, 60), under, 2, under.ptp(axis=2)[..., None] == 0)
                view.do("click 330 90")

    def test_a_volume_tells_and_fits_as_much_under_the_lens(self):
        view, twin = (self.view(self.paths, size=SIZE) for _ in range(2))
        view.do("mpr on", "lens on")
        twin.do("mpr on")
        for step in "window 40 400", "reset", "plane coronal":
            self.assertEqual(*(each.do(step).all(Notice.WINDOW) for each in (view, twin)), step)
        view.do("lens off")
        self.assertSamePicture(view.picture(), twin.picture())

    def test_shows_each_view_of_a_volume(self):
        as_bytes = Phantom(size=(48, 40, 12), spacing=(1, 1.5, 4)).write(self.folder / "bytes")
        for path in as_bytes:
            image = pydicom.dcmread(path)
            image.update(dict(PixelData=(image.pixel_array // 16).astype("u1").tobytes(), BitsAllocated=8, BitsStored=8,
                              HighBit=7, RescaleIntercept=0, WindowCenter=70, WindowWidth=140))
            image.save_as(path)
        for paths in (self.paths, as_bytes):
            view = self.view(paths, size=(603, 603))
            view.do("mpr on", "invert on")
            plain = view.picture()
            view.do("lens on", "lens-size 60", "lens-zoom 1")
            for x, y in [(170, 140), (430, 160), (140, 445), (470, 440)]:
                view.do(f"drag 100 100 {x} {y}")
                under = glass(plain, x, y, 60)
                self.assertEqual(view.greys()[y, x - 30], 255)
                self.assertSamePicture(glass(view.picture(), x, y, 60), under, 2, under.ptp(axis=2)[..., None] == 0)
            view.do("lens-window -2000 10")
            self.assertFalse(glass(view.picture(), x, y, 60).any())

    def test_has_a_shape_a_size_a_zoom_and_a_window_of_its_own(self):
        view = self.view(self.paths, size=SIZE)
        plain = view.greys()
        view.do("lens on", "lens-round on", "lens-tool size", "drag 200 200 200 357", "lens-tool zoom",
                "drag 200 200 200 -1", "lens-window -2000 10")
        rows, columns = numpy.ogrid[:402, :402]
        distance = numpy.hypot(rows - 199.5, columns - 199.5)
        self.assertSamePicture(view.greys(), numpy.where(distance < 50, 255, plain), where=abs(distance - 50) > 1)
        view.post(Command.SEND_LENS, 0, "window")
        self.assertEqual(struct.unpack("<iid?7x", view.record(Record.LENS)), (99, 1, 2.5, True))
        view.do("lens-follows")
        self.assertLess(view.greys()[200, 200], 255)
        view.do("lens-tool window", "drag 200 200 200 3000")
        self.assertEqual(view.greys()[200, 200], 0)
        view.do("lens-tool move", "drag 200 200 100 200", "lens-window -2000 10")
        self.assertEqual(view.greys()[200, 100], 255)
        view.do("lens-size 2000000000", "lens-size -5", "lens off", "lens-size 100")
        self.assertSamePicture(view.greys(), plain)


if __name__ == "__main__":
    unittest.main()
