"""How a viewer shows its images: window, zoom, pan, turns and colours, by command and by mouse."""
import struct
import unittest

import numpy
import pydicom

from phantom import Phantom
from probing import sample
from viewing import Command, Notice, Record, ViewerTest, cells, edge_letters, windowed, words

PHANTOM = Phantom(size=(200, 200, 6), spacing=(1, 1, 4))
# Of a window of 202 x 202 and of its image: what lies inside the caption and the letters.
INNER = numpy.s_[33:-33, 33:-33]
IMAGE_INNER = numpy.s_[32:-32, 32:-32]


def fixed(*numbers):
    return tuple(int(number * 10000) for number in numbers)


class View(ViewerTest):
    def open(self, *steps, size=(202, 202)):
        view = self.view(PHANTOM.write(self.folder), size=size)
        view.do("texts off", *steps)
        return view

    def assertShows(self, view, values, centre=100, width=1000):
        self.assertSamePicture(view.greys()[INNER], windowed(values, centre, width)[IMAGE_INNER], tolerance=1)

    def test_a_real_image_fills_its_cell_with_the_right_greys(self):
        greys = self.view(sample("MR_small.dcm"), size=(66, 66)).greys()
        wanted = windowed(pydicom.dcmread(sample("MR_small.dcm")).pixel_array, 600, 1600)
        is_text = numpy.isin(greys[1:-1, 1:-1], (0, 255))
        self.assertSamePicture(greys[1:-1, 1:-1], wanted, tolerance=1, where=~is_text)
        self.assertLess(is_text.mean(), 0.7)
        self.assertTrue((greys[[0, -1]] == 255).all() and (greys[:, [0, -1]] == 255).all())

    def test_the_letters_follow_every_turn_and_flip(self):
        view = self.open("image 3")
        values, letters = PHANTOM.slice_values(2), "RALP"  # left, top, right, bottom
        moves = {
            "turn right": (lambda v: numpy.rot90(v, -1), (3, 0, 1, 2)),
            "turn left": (numpy.rot90, (1, 2, 3, 0)),
            "flip horizontal": (numpy.fliplr, (2, 1, 0, 3)),
            "flip vertical": (numpy.flipud, (0, 3, 2, 1)),
        }
        self.assertEqual(edge_letters(view.greys()), letters)
        for step in ["turn right", "flip horizontal", "turn right", "flip vertical", "turn left", "turn left",
                     "flip vertical", "turn left", "turn left", "turn left"]:
            move, order = moves[step]
            values, letters = move(values), "".join(letters[n] for n in order)
            # Neither paging nor a grid may lose the turn.
            for steps in [step], ["next", "grid 2 2", "grid 1 1", "image 3"]:
                with self.subTest(step=step, letters=letters, after=steps):
                    view.do(*steps)
                    self.assertShows(view, values)
                    self.assertEqual(edge_letters(view.greys()), letters)

    def test_other_planes_have_their_own_letters(self):
        planes = {"coronal": "RHLF", "sagittal": "AHPF", "axial": "RALP"}
        view = self.view([path for plane in planes
                          for path in Phantom(size=(64, 64, 1), orientation=plane).write(self.folder / plane)])
        view.do("texts off")
        for letters in planes.values():
            self.assertEqual(edge_letters(view.greys()), letters)
            view.do("next")

    def test_an_image_without_directions_has_no_letters(self):
        paths = Phantom(size=(64, 64, 1)).write(self.folder, ImageOrientationPatient=[0] * 6)
        view = self.view(paths, size=(202, 202))
        view.do("texts off", "window 3000 10")
        self.assertFalse(view.greys()[33:-1, 1:-1].any())

    def test_each_change_is_told(self):
        view = self.open()
        for step, *notices in [
                ("window -40 350", (Notice.WINDOW, *fixed(350, -40))),
                ("zoom 2.5", (Notice.ZOOM, 0, 25000)),
                ("zoom 99", (Notice.ZOOM, 0, 100000)),
                ("wheel -1 ctrl", (Notice.ZOOM, 0, 100000)),
                ("wheel 1 ctrl", (Notice.ZOOM, 0, 85000)),
                ("zoom -1", (Notice.ZOOM, 0, 1000)),
                ("fit", (Notice.ZOOM, 0, 10000)),
                ("pan 7 -3", (Notice.PAN, -3, 7)),
                ("pan 1 1", (Notice.PAN, -2, 8)),
                ("turn left", (Notice.PAN, -8, -2), (Notice.ROTATION, 0, 270)),
                ("flip horizontal", (Notice.PAN, -8, 2), (Notice.FLIP_HORIZONTAL, 0, 1)),
                ("flip vertical", (Notice.PAN, 8, 2), (Notice.ROTATION, 0, 90), (Notice.FLIP_HORIZONTAL, 0, 0)),
                ("zoom 2", (Notice.ZOOM, 0, 20000), (Notice.PAN, 16, 4)),
                ("invert", (Notice.INVERTED, 0, 1))]:
            self.assertEqual(view.do(step).notices, notices, step)
        self.assertCountEqual(view.post(Command.RESET, 3, 4).notices, [
            (Notice.WINDOW, *fixed(1000, 100)), (Notice.ZOOM, 0, 10000), (Notice.PAN, 0, 0), (Notice.ROTATION, 0, 0),
            (Notice.FLIP_VERTICAL, 0, 0), (Notice.FLIP_HORIZONTAL, 0, 0), (Notice.INVERTED, 0, 0),
            (Notice.RESET, 3, 4)])
        self.assertShows(view, PHANTOM.slice_values(0))
        self.assertEqual(view.do("pan 2 1").notices, [(Notice.PAN, 1, 2)])

    def test_the_next_image_looks_like_the_last_until_a_reset(self):
        view = self.open("window 40 400", "turn right", "pan 12 -5", "invert", "image 4")
        moved = numpy.roll(numpy.rot90(PHANTOM.slice_values(3), -1), (-5, 12), (0, 1))
        self.assertShows(view, -moved, -40, 400)
        for steps, index in (["reset"], 3), (["first"], 0):
            view.do(*steps)
            self.assertShows(view, PHANTOM.slice_values(index))

    def test_no_grid_changes_the_zoom_of_a_single_view(self):
        view = self.open("zoom 3")
        view.do("grid 1 3", "resize 202 600", "grid 1 1")
        self.assertEqual(view.do("resize 202 202").last(Notice.ZOOM), fixed(0, 3))

    def test_the_same_grid_again_keeps_the_zoom(self):
        view = self.open("zoom 3", "grid 1 3", "resize 202 600")
        before = view.greys()
        view.do("grid 1 3")
        self.assertSamePicture(view.greys(), before)

    def test_a_burst_of_changes_ends_as_they_would_one_by_one(self):
        steps = ["image 3", "zoom 2", "pan 9 4", "turn right", "window 0 600", "pan -20 0", "zoom 1.5", "invert on",
                 "grid 2 1", "flip horizontal", "wheel 1", "pan 3 3", "window 50 700"]
        slow, fast = self.open(*steps), self.open(" and ".join(steps))
        self.assertSamePicture(fast.picture(), slow.picture())

    def test_no_notice_is_lost_in_a_burst(self):
        view = self.open()
        for step, notice, wanted in [("turn right", Notice.ROTATION, (0, 90)), ("zoom 2", Notice.ZOOM, (0, 20000)),
                                     ("pan 7 3", Notice.PAN, (3, 7)), ("invert on", Notice.INVERTED, (0, 1)),
                                     ("flip horizontal", Notice.FLIP_HORIZONTAL, (0, 1))] * 4:
            self.assertEqual(view.do("reset", f"{step} and auto-window").last(notice), wanted)

    def test_the_automatic_window_is_each_images_own_range(self):
        view = self.open("image 4")
        values = PHANTOM.slice_values(3)
        low, high = int(values.min()), int(values.max())
        self.assertEqual(view.do("auto-window").last(Notice.WINDOW), fixed(high - low, (high + low) / 2))
        self.assertShows(view, values, (high + low) / 2, high - low)

    def test_the_host_hears_of_each_images_own_windows(self):
        paths = PHANTOM.write(self.folder)
        for number, path in enumerate(paths, 1):
            image = pydicom.dcmread(path)
            image.WindowCenter, image.WindowWidth = [100 * number, 40], [1000 * number, 400]
            image.RescaleIntercept += 100 * number
            image.save_as(path)
        view = self.view(paths, size=(200, 200))
        view.do("grid 2 2")
        for index in 1, 0:  # enlarged, and put back
            told = view.do("double-click 150 50")
            self.assertEqual(told.last(Notice.CURRENT_IMAGE), (index, index))
            self.assertEqual(told.last(Notice.WINDOW), fixed(1000 * (index + 1), 100 * (index + 1)))
        view.do("grid 1 1")
        for step, window in [("next", (2000, 200)), ("image 4", (4000, 400)), ("voi 1", (400, 40)),
                             ("voi 0", (4000, 400)), ("previous", (3000, 300)), ("auto-window", (1700, 150)),
                             ("next", (1700, 250))]:
            self.assertEqual(view.do(step).last(Notice.WINDOW), fixed(*window), step)

    def test_each_tool_follows_the_mouse(self):
        view = self.open("image 3", size=(200, 200))
        span = int(numpy.ptp(PHANTOM.slice_values(2)))
        for tool, drag, notice, wanted in [
                ("zoom", "50 150 90 110", Notice.ZOOM, (0, 0.99 + 0.2 / 4 * (10 - 0.99))),
                ("window", "50 50 70 40", Notice.WINDOW, (1000 + span / 10, 100 - span / 20)),
                ("pan", "50 50 70 40", Notice.PAN, (-10 / 10000, 20 / 10000))]:
            told = view.do("reset", f"tool {tool}", f"drag {drag}").last(notice)
            numpy.testing.assert_allclose(told, numpy.multiply(wanted, 10000), atol=1, err_msg=tool)

    def test_a_drag_changes_the_picture_as_the_command_would(self):
        view = self.open("image 3", "tool pan", "turn right", "drag 50 50 62 45")
        self.assertShows(view, numpy.roll(numpy.rot90(PHANTOM.slice_values(2), -1), (-5, 12), (0, 1)))

    def test_the_middle_button_reaches_three_tools_and_keeps_the_chosen_one(self):
        view = self.open("tool page")
        left, right, middle, press, release = 1, 2, 16, 0x207, 0x208
        for held, notice in (0, Notice.WINDOW), (right, Notice.ZOOM), (left, Notice.PAN):
            told = view.do(f"post {press} {held | middle} 50|50", f"post {release} 0 60|60")
            self.assertEqual([told[0] for told in told.notices], [notice])
        self.assertIsNotNone(view.do("drag 50 150 50 50").last(Notice.CURRENT_IMAGE))

    def test_sharpening_steepens_edges_and_warns_of_it(self):
        view = self.open("image 3", "window 300 3000")
        plain = view.picture()
        view.do("tool sharpen", "drag 100 150 100 120")
        sharp = view.picture()
        self.assertGreater(*(abs(numpy.diff(picture[INNER], axis=1)).sum() for picture in (sharp, plain)))
        self.assertTrue((sharp[:20] == (255, 0, 0)).all(axis=2).any())
        for steps in ["drag 100 50 100 150"], ["drag 100 150 100 120", "reset", "window 300 3000"]:
            view.do(*steps)
            self.assertSamePicture(view.picture(), plain)

    def test_a_lossy_image_is_marked(self):
        unsaid = pydicom.dcmread(sample("JPEG-lossy.dcm"))
        del unsaid.LossyImageCompression
        volume = PHANTOM.write(self.folder, LossyImageCompression="01")
        for files, lossy in (sample("CT_small.dcm"), False), (self.save(unsaid), True), (volume, True):
            view = self.view(files, size=(202, 202))
            self.assertEqual((view.picture()[:20] == (255, 0, 0)).all(axis=2).any(), lossy)
        view.do("mpr on")
        for cell in cells(view.picture(), 2, 2):
            self.assertTrue((cell[:20] == (255, 0, 0)).all(axis=2).any())

    def test_the_frame_rate_is_the_files(self):
        for name, enhanced, timing, rate in [
                ("60 Hz", False, dict(FrameIncrementPointer=0x00181063, FrameTime=16.67), 60),
                ("fast", False, dict(FrameIncrementPointer=0x00181063, FrameTime=3.9), 256),
                ("untold", True, {}, 0)]:
            with self.subTest(name):
                image = pydicom.dcmread(Phantom(size=(32, 32, 3)).write(self.folder, multi_frame=True)[0])
                if not enhanced:
                    del image.SharedFunctionalGroupsSequence, image.PerFrameFunctionalGroupsSequence
                image.update(timing)
                opening = self.view(self.save(image) * 3).opening
                self.assertEqual(opening.last(Notice.FRAME_RATE), (0, rate))

    def test_an_image_with_its_own_view_is_left_alone(self):
        followed = [windowed(numpy.fliplr(PHANTOM.slice_values(n)), 40, 400) for n in (0, 1)]
        view = self.open("grid 2 1", size=(403, 202))
        for way_back in "own-view 300 100", "clear-own-views":
            for steps, wanted in [(["reset", "own-view 300 100", "window 40 400", "flip horizontal"],
                                   [followed[0], windowed(PHANTOM.slice_values(1), 100, 1000)]),
                                  ([way_back], followed)]:
                view.do(*steps)
                for cell, greys in zip(cells(view.greys(), 2, 1), wanted):
                    self.assertSamePicture(cell[IMAGE_INNER], greys[IMAGE_INNER], tolerance=1)
        told = view.do("reset", "own-view 99 99", "window 40 400", "tool window", "drag 50 50 51 50")
        self.assertLess(told.last(Notice.WINDOW)[0], fixed(500)[0], "not the window of the image under the mouse")

    def test_the_others_look_as_if_none_had_a_view_of_its_own(self):
        apart = "own-view 50 150"  # image 5, also in the grid of 3 to 6
        change = ["image 4", "window 40 400", "turn right", "zoom 1.5"]
        for steps, grid in [
                (["next", "next"], (1, 1)), (["wheel 1", "wheel 1"], (1, 1)), (["next", "grid 2 2"], (2, 2)),
                (["grid 2 2", "double-click 50 150", "next"], (1, 1)),
                (["grid 2 2", "double-click 50 150", "next", "double-click 9 9"], (2, 2)),
                (["next", apart], (1, 1)), (["next", "clear-own-views"], (1, 1)),
                (["first", apart, f"post {Command.ATTACH} 0 window", "next"], (1, 1))]:
            view, plain = self.open("image 5", apart, *change, *steps), self.open("image 5", *change)
            plain.do(*(step for step in steps if "own-view" not in step))
            with self.subTest(steps):
                for number, pair in enumerate(zip(*(cells(each.picture(), *grid) for each in (view, plain)))):
                    if grid == (1, 1) or number != 2:
                        self.assertSamePicture(*pair)
        view.do("zoom 2", apart, "wheel -3 ctrl")
        self.assertEqual(view.do("next", "wheel -1 ctrl").last(Notice.ZOOM), fixed(0, 2.3))

    def test_the_volume_views_give_the_view_of_an_enlarged_image_back_to_its_grid(self):
        view = self.open("grid 2 2", "double-click 150 150", "turn right", "mpr on", "mpr off")
        self.assertSamePicture(view.picture(), self.open("grid 2 2", "turn right").picture())

    def test_each_image_has_pixels_of_its_own_shape(self):
        paths = Phantom(size=(100, 50, 3)).write(self.folder)
        for path, ratio in zip(paths, ([2, 1], [1, 1], [1, 2])):
            image = pydicom.dcmread(path)
            image.PixelAspectRatio = ratio
            image.save_as(path)
        view = self.view(paths, size=(202, 202))
        view.do("texts off", "window -2000 10")
        for steps, sizes in [([], [(200, 200), (200, 100), (200, 50)]), (["zoom 1"], [(50, 50), (100, 50), (200, 50)])]:
            view.do("first", *steps)
            for index, (width, height) in enumerate(sizes):
                view.do(f"image {index + 1}")
                lit = view.greys()[1:-1, 1:-1] > 0
                self.assertEqual((lit[120].sum(), lit[:, 120].sum()), (width, height), (steps, index))  # beside the letters

    def test_an_enlarged_image_still_fits(self):
        view = self.view(Phantom(size=(100, 200, 3)).write(self.folder), size=(304, 202))
        self.assertEqual(view.do("grid 3 1", "double-click 150 100").last(Notice.ZOOM), (0, 10000))

    def test_a_zoom_that_is_too_large_for_the_enlarged_cell_comes_back_with_the_grid(self):
        view = self.open("grid 4 2", "zoom 8", "double-click 190 190")  # that cell is empty
        for zoom in 10, 8:
            self.assertAlmostEqual(view.do("double-click 9 9").last(Notice.ZOOM)[1] / 10000, zoom, 1)

    def test_an_image_that_fits_beyond_the_limits_of_zooming_goes_no_farther_and_comes_back(self):
        for columns, size, further, way in (1800, 130, 1, 50), (32, 1058, -1, -400):
            view = self.view(Phantom(size=(columns, columns, 3)).write(self.folder / str(columns)), size=(size, size))
            view.do("texts off", "tool zoom")
            for steps in [f"wheel {further} ctrl"], [f"drag 60 {size // 2} 60 {size // 2 + way}"]:
                with self.subTest(steps, columns=columns):
                    fitted = view.picture()
                    view.do(*steps)
                    self.assertSamePicture(view.picture(), fitted)

            view.do(f"wheel {-further} ctrl")
            nearer = view.picture()
            for steps in ["grid 2 2", "grid 1 1"], ["grid 2 2", "double-click 9 9", "grid 1 1"], ["mpr on", "mpr off"]:
                with self.subTest(steps, columns=columns):
                    view.do(*steps)
                    self.assertSamePicture(view.picture(), nearer)
            view.do(f"wheel {further * 2} ctrl")
            self.assertSamePicture(view.picture(), fitted)
        self.assertLess(view.do("drag 60 9 60 1049").last(Notice.ZOOM)[1], 33_0000 * 0.8)
        view.do("resize 300 300", "fit", "wheel 1 ctrl", "mpr on", "resize 1058 1058", "fit", "wheel 1 ctrl")
        self.assertAlmostEqual(view.do("mpr off").last(Notice.ZOOM)[1], 33_0000 * 0.85, delta=1_0000)

    def test_a_zoom_outlasts_the_volume_views_and_a_notch_never_goes_the_wrong_way(self):
        view = self.open("grid 2 2", "zoom 9")
        for steps, zoom in (["mpr on", "mpr off"], 9), (["grid 1 1", "zoom 0.3", "grid 4 4", "wheel 1 ctrl"], 0.3 / 4):
            self.assertAlmostEqual(view.do(*steps).last(Notice.ZOOM)[1] / 10000, zoom, delta=0.01)

    def test_a_size_that_cannot_be_painted_is_not_remembered(self):
        view = self.open()
        before = view.picture()
        for size in words(0, 99), words(20000, 20000):
            self.assertEqual(view.post(Command.RESIZE, size, 0).notices, [])
            view.post(Command.CAPTURE, words(99, 99), "window")
            view.post(Command.REDRAW)
            self.assertSamePicture(view.picture(), before)

    def test_a_fitted_image_follows_the_size_of_the_window_and_a_zoomed_one_stays(self):
        view = self.open("image 3", size=(102, 130))
        self.assertEqual(view.do("resize 202 202").last(Notice.ZOOM), (0, 10000))
        self.assertShows(view, PHANTOM.slice_values(2))
        self.assertEqual(view.do("zoom 2", "resize 300 150").last(Notice.ZOOM), (0, 20000))

    def test_the_texts_come_and_go(self):
        view = self.open()
        without = view.picture()
        view.do("texts on")
        self.assertGreater((view.picture() != without).sum(), 1000)
        view.do("texts off", "grid 2 2", "next", "grid 1 1", "first")
        self.assertSamePicture(view.picture(), without)

    def test_a_palette_colours_the_greys_once(self):
        view = self.open("image 3")
        greys = view.greys()[INNER]
        ramp = numpy.arange(256)
        palette = numpy.array([ramp, 255 - ramp, ramp // 2], numpy.uint8)
        self.assertEqual(view.hand(Record.PALETTE, palette.tobytes()).answer, 1)
        view.post(Command.SET_PARTNER, 0, "window")
        unseen = [f"post {Command.PAUSE_NOTICES} 0 0", "next", "previous", f"post {Command.RESUME_NOTICES} 0 0"]
        for steps in (["post 32776 0 0"], ["next", "previous"], ["mark 9 9", "post 32770 0 0", "overlays off"],
                      [*unseen, f"post {Command.REPAINT} 0 0"]):
            view.do(*steps)
            self.assertSamePicture(view.picture()[INNER], palette.T[greys].astype(int))

    def test_a_palette_leaves_colours_as_they_are(self):
        view = self.view(sample("SC_rgb_rle_2frame.dcm"), size=(403, 202))
        view.do("texts off")
        for steps in [], ["invert on"], ["grid 2 1"]:
            view.do(*steps, "colours off")
            before = view.picture()
            view.do("colours on")
            self.assertSamePicture(view.picture(), before)

    def test_a_viewer_without_a_palette_for_its_partner_goes_on_painting(self):
        view = self.open("image 3")
        view.post(Command.SET_PARTNER, "window", "window")
        view.do("overlays off", "annotations off", "next")
        self.assertShows(view, PHANTOM.slice_values(3))

    def test_short_records_are_refused(self):
        view = self.open()
        before = view.picture()
        state = struct.pack("<ddii3Bxiixxxxdd", 2, 90, 0, 0, 0, 0, 0, 0, 1, 0, 1)
        for kind, record in (Record.PALETTE, bytes(767)), (Record.VIEW_STATE, state[:-1]), (Record.PALETTE, b""):
            self.assertEqual(view.hand(kind, record).answer, 0, kind.name)
        self.assertEqual(view.hand(12345, b"not meant for it").answer, 1)
        self.assertSamePicture(view.picture(), before)

    def test_the_exported_view_is_the_windows(self):
        view = self.open("grid 2 1", "texts on", size=(203, 90))
        view.post(Command.EXPORT_VIEW, 0, "window")
        rows = numpy.frombuffer(view.record(Record.VIEW), numpy.uint8).reshape(90, 612)
        self.assertSamePicture(rows[::-1, :609].reshape(90, 203, 3)[..., ::-1].astype(int), view.picture())


if __name__ == "__main__":
    unittest.main()
