"""Presentation states and VOIs in a viewer: choosing them, and what comes with them."""
import unittest

import numpy
import pydicom

import presentation_states as states
from phantom import Phantom
from viewing import Command, Notice, Record, ViewerTest, bounds, windowed

PHANTOM = Phantom(size=(200, 200, 3), spacing=(1, 1, 8))
SIZE = (202, 202)
# Of the window and of its image: what lies inside the caption and the letters.
INNER = numpy.s_[33:-33, 33:-33]
IMAGE_INNER = numpy.s_[32:-32, 32:-32]
YELLOW = (255, 255, 0)


class States(ViewerTest):
    def setUp(self):
        super().setUp()
        self.paths = PHANTOM.write(self.folder, WindowCenter=[100, 300], WindowWidth=[1000, 200],
                                   WindowCenterWidthExplanation=["wide", "narrow"])
        self.images = [pydicom.dcmread(path) for path in self.paths]

    def state(self, label, date, centre, width, images=None, **attributes):
        state = states.new_state(images or self.images, label, date)
        state.update(states.item(**({"RescaleSlope": 1, "RescaleIntercept": -1024, "RescaleType": "HU"} | attributes)))
        states.add_voi(state, WindowCenter=centre, WindowWidth=width)
        return state

    def open(self, *data_sets):
        view = self.view(self.paths, size=SIZE, states=self.save(*data_sets))
        view.do("texts off")
        return view

    def assertShows(self, view, index, centre, width, turns=0):
        wanted = windowed(numpy.rot90(PHANTOM.slice_values(index), -turns), centre, width)
        self.assertSamePicture(view.greys()[INNER], wanted[IMAGE_INNER], tolerance=1)

    def test_the_newest_state_comes_first_and_a_choice_goes_on_to_the_next_image(self):
        view = self.open(self.state("OLD", "20200101", 0, 401),
                         self.state("NEW", "20240101", 200, 600, ImageRotation=90, ImageHorizontalFlip="N"))
        self.assertEqual(view.opening.last(Notice.STATE_SELECTED), (0, 1))
        self.assertShows(view, 0, 200, 600, turns=1)
        self.assertEqual(view.do("next").last(Notice.HAS_STATES), (1, 1))
        self.assertShows(view, 1, 200, 600, turns=1)

        self.assertEqual(view.post(Command.LIST_STATES, 0, 1).notices, [(Notice.STATE_SELECTED, 0, 1)])
        self.assertEqual(view.record(Record.STATE_LABELS).split(b"\n")[1:], [b"NEW", b"OLD", b""])
        for state, selected, look in (2, 2, (0, 401)), (0, 0, (100, 1000)), (1, 1, (200, 600, 1)), (7, 0, (100, 1000)):
            with self.subTest(state=state):
                told = view.do("image 2", f"state {state}")
                self.assertEqual(told.last(Notice.STATE_SELECTED), (0, selected))
                window = (look[1] * 10000, look[0] * 10000)
                self.assertEqual(told.last(Notice.WINDOW), window)
                self.assertShows(view, 1, *look)
                self.assertEqual(view.do("wheel 1").last(Notice.WINDOW), window if selected else None)
                self.assertShows(view, 2, *look)

    def test_a_state_gives_equal_pixels_one_grey_whatever_the_slopes_of_their_slices(self):
        for image, path, slope in zip(self.images, self.paths, (2.5, 5, 1.25)):
            image.update({"Modality": "PT", "PixelData": self.images[0].PixelData, "RescaleSlope": slope,
                          "RescaleIntercept": 0})
            image.save_as(path)
        view = self.open(self.state("ONE SLOPE", "20240101", 2500, 2000, RescaleSlope=2.5, RescaleIntercept=0))
        for window in "voi 0", "window 500 500":
            view.do("image 1", window)
            first = view.greys()[INNER]
            for _ in range(2):
                view.do("next")
                self.assertSamePicture(view.greys()[INNER], first, tolerance=1)

    def test_a_reset_goes_back_to_the_state(self):
        view = self.open(self.state("TURNED", "20240101", 200, 600, ImageRotation=180, ImageHorizontalFlip="N"))
        view.do("turn left", "window 0 300", "next")
        self.assertShows(view, 1, 0, 300, turns=1)
        view.do("reset")
        self.assertShows(view, 1, 200, 600, turns=2)

    def test_images_that_were_seen_as_acquired_come_back_to_their_state_with_the_leading_one(self):
        view = self.open(self.state("STATE", "20240101", 200, 600))
        view.do("state 0", "next", "previous", "state 1", "window 0 300", "next")
        self.assertEqual(view.post(Command.LIST_STATES, 0, 1).last(Notice.STATE_SELECTED), (0, 1))

    def test_the_host_hears_of_the_view_that_a_state_gives_whatever_brings_it_to_the_front(self):
        view = self.open(self.state("TURNED", "20240101", 200, 600, self.images[2:], ImageRotation=90,
                                    ImageHorizontalFlip="N"))
        view.do("image 3", "mark 9 9", "first")
        for there, back in ("marked", "all"), ("wheel 2 and wheel 1 ctrl and wheel -1 ctrl", "first"):
            self.assertEqual([view.do(step).last(Notice.ROTATION) for step in (there, back)], [(0, 90), (0, 0)], there)

    def test_a_state_is_chosen_from_those_of_the_image_that_leads_a_grid(self):
        view = self.open(self.state("OLD", "20200101", 0, 401),
                         self.state("NEW", "20240101", 200, 600, self.images[2:]))
        view.do("grid 2 1", "wheel 20", "state 1", "grid 1 1", "image 3")
        self.assertShows(view, 2, 0, 401)

    def test_automatic_windows_replace_those_of_a_state_on_all_images(self):
        view = self.open(self.state("WINDOWED", "20240101", 200, 600))
        for step, index in ("auto-window", 0), ("next", 1), ("previous", 0):
            view.do(step)
            values = PHANTOM.slice_values(index).astype(int)
            self.assertShows(view, index, (values.min() + values.max()) / 2, values.ptp())

    def test_an_image_with_its_own_view_takes_what_is_chosen_for_it(self):
        view = self.open(self.state("TURNED", "20240101", 200, 600, ImageRotation=90, ImageHorizontalFlip="N"))
        view.do("own-view 9 9")
        for step, *look in ("state 0", 100, 1000), ("voi 1", 300, 200), ("state 1", 200, 600, 1):
            view.do(step)
            self.assertShows(view, 0, *look)

    def test_an_image_that_the_state_leaves_out_is_shown_as_acquired(self):
        view = self.open(self.state("SOME", "20240101", 200, 600, self.images[::2]))
        for step, look in ("last", (2, 200, 600)), ("previous", (1, 100, 1000)):
            view.do(step)
            self.assertShows(view, *look)

    def test_a_states_area_ends_with_the_state(self):
        state = self.state("PART", "20240101", 200, 600, ImageRotation=90, ImageHorizontalFlip="N")
        state.DisplayedAreaSelectionSequence = [states.displayed_area((1, 1), (50, 50))]
        view = self.open(state)
        self.assertEqual(view.opening.last(Notice.PAN), (300, -300))
        view.do("next", "state 0", "previous", "fit")
        self.assertShows(view, 0, 100, 1000)

    def test_a_magnified_area_stays_with_its_image(self):
        state = self.state("PART", "20240101", 200, 600, self.images[:1])
        state.DisplayedAreaSelectionSequence = [states.displayed_area((91, 91), (100, 100))]
        view = self.open(state)
        view.do("grid 2 2")
        grid = view.picture()
        view.do("double-click 50 50", "double-click 50 50")
        self.assertSamePicture(view.picture(), grid)

    def test_a_states_area_and_turn_come_back_without_its_window(self):
        view = self.open(self.state("TURNED", "20240101", 200, 600, ImageRotation=90, ImageHorizontalFlip="Y"))
        view.do("window 0 300", "turn right", "zoom 3")
        told = view.post(Command.APPLY_DISPLAYED_AREA)
        self.assertEqual([told.last(n) for n in (Notice.ROTATION, Notice.FLIP_HORIZONTAL, Notice.FLIP_VERTICAL)],
                         [(0, 90), (0, 1), (0, 0)])
        view.do("flip horizontal")
        self.assertShows(view, 0, 0, 300, turns=1)

    def test_a_choice_outlasts_changes_of_the_view_and_images_that_lack_it(self):
        old, new = (self.state(label, date, centre, 600, self.images[::2], ImageRotation=90, ImageHorizontalFlip="N")
                    for label, date, centre in (("OLD", "20200101", 0), ("NEW", "20240101", 200)))
        for steps, *look in [([], 200, 600, 1), (["state 2"], 0, 600, 1), (["state 2", "turn left"], 0, 600),
                             (["state 2", "pan 5 5", "fit"], 0, 600, 1), (["state 0"], 100, 1000),
                             (["state 2", "window 9 99"], 9, 99, 1), (["state 2", "state 1"], 200, 600, 1)]:
            with self.subTest(steps):
                view = self.open(old, new)
                view.do(*steps, "next", "next")
                self.assertShows(view, 2, *look)

    def test_a_state_goes_on_behind_a_bad_image(self):
        state = self.state("TURNED", "20240101", 200, 600, ImageRotation=90, ImageHorizontalFlip="N")
        whole = self.paths[1].read_bytes()
        for bad in whole[:-100], whole.replace(b"MONOCHROME2", b"UNHEARD OF2"):
            self.paths[1].write_bytes(bad)
            view = self.open(state)
            view.do("next", "next")
            self.assertShows(view, 2, 200, 600, turns=1)

    def test_an_images_own_windows_are_listed_and_chosen(self):
        view = self.open()
        self.assertEqual(view.post(Command.LIST_VOIS, "window", 0).notices, [(Notice.VOI_SELECTED, 1, 0)])
        self.assertEqual(view.record(Record.VOI_LABELS).decode("utf-16-le"), "0wide\n0narrow\n")
        for steps, look in [(["window 0 100", "voi 1"], (0, 300, 200)), (["next"], (1, 300, 200)),
                            (["voi 0", "previous"], (0, 100, 1000))]:
            view.do(*steps)
            self.assertShows(view, *look)
        view.do("auto-window")
        self.assertEqual(view.post(Command.LIST_VOIS, "window", 0).notices, [(Notice.VOI_SELECTED, 0, 0)])
        for steps, look in [(["voi 1", "auto-window", "next", "reset"], (1, 300, 200)),
                            (["state 0", "reset", "next"], (2, 100, 1000))]:
            view.do(*steps)
            self.assertShows(view, *look)

    def test_a_choice_of_windows_goes_on_behind_images_that_lack_it(self):
        for windows in (40, 400), (None, None):
            self.images[1].WindowCenter, self.images[1].WindowWidth = windows
            self.images[1].save_as(self.paths[1])
            view = self.open()
            view.do("voi 1", "next", "next")
            self.assertShows(view, 2, 300, 200)
            values = PHANTOM.slice_values(2).astype(int)
            view.do("first", "auto-window", "next", "next")
            self.assertShows(view, 2, (values.min() + values.max()) / 2, values.ptp())

    def test_a_window_leaves_an_image_with_a_voi_table_alone(self):
        state = self.state("TABLE", "20240101", None, None, self.images[1:2])
        state.SoftcopyVOILUTSequence = [states.item(VOILUTSequence=[states.table(range(0, 4096, 2), 12, first=-1024)])]
        view = self.open(state)
        view.do("next")
        table = view.greys()
        for steps in ["first", "window 40 400", "next"], ["first", "grid 2 1", "window 40 400", "next", "grid 1 1"]:
            view.do(*steps)
            self.assertSamePicture(view.greys(), table)
            view.do("next")
            self.assertShows(view, 2, 40, 400)
        # Nor does one that is set under the table change the others.
        view.do("previous", "window 2000 3000")
        table = view.greys()
        for step, centre in ("next", 40), ("window 50 400", 50), ("first", 50):
            view.do(step)
            self.assertShows(view, 0 if step == "first" else 2, centre, 400)
        view.do("next")
        self.assertSamePicture(view.greys(), table)

    def test_a_windows_name_stands_beside_that_window_alone(self):
        del self.images[0].WindowCenterWidthExplanation
        named, nameless = (self.view(path, size=SIZE) for path in (self.paths[0], *self.save(self.images[0])))
        self.assertTrue((named.picture() != nameless.picture()).any())
        for view in named, nameless:
            view.do("window 40 400")
        self.assertSamePicture(named.picture(), nameless.picture())

    def test_overlays_and_annotations_outlast_every_change_and_can_be_switched(self):
        state = self.state("DRAWN", "20240101", 2000, 4000)
        states.add_overlay(state, 0x6000, states.plane((200, 200), (60, 70, 10, 4)), layer=states.LAYER)
        states.add_annotation(state, [states.graphic("POLYLINE", [(120, 100), (140, 100), (140, 110)])])
        view = self.open(state)

        def shown():
            picture = view.picture()[INNER]
            return [bounds((picture == colour).all(axis=2)) for colour in (255, YELLOW)]

        overlay, annotation = shown()
        self.assertEqual(overlay, (28, 38, 38, 42))
        numpy.testing.assert_allclose(annotation, (88, 68, 109, 78), atol=1)
        for steps in [["next"], ["wheel 1"], ["window 2100 4100"], ["pan 5 5", "pan -5 -5"], ["grid 2 2", "grid 1 1"],
                      ["resize 99 99", "resize 202 202"], ["tool window", "drag 9 9 9 10"], ["reset"], ["fit"],
                      ["mark 9 9", "marked"], ["clear-marks"], ["own-view 9 9"], ["clear-own-views"],
                      ["double-click 9 9"], ["turn left and turn right"], ["tool page", "drag 9 99 9 9"]]:
            view.do(*steps)
            self.assertEqual(shown(), [overlay, annotation], steps)
        for step, wanted in [("overlays off", [None, annotation]), ("annotations off", [None, None]),
                             ("previous", [None, None]), ("overlays on", [overlay, None]),
                             (f"post {Command.HIDE_GRAPHICS} 0 1", [None, None]),
                             (f"post {Command.HIDE_GRAPHICS} 0 0", [overlay, annotation]),
                             ("state 0 and window 2000 4000", [None, None])]:
            view.do(step)
            self.assertEqual(shown(), wanted, step)
        self.assertEqual(view.post(Command.HIDE_GRAPHICS, 0, 0).last(Notice.GRAPHICS_SHOWN), (0, 0))

    def test_the_mask_tool_blends_the_subtracted_image_with_its_frame(self):
        frames = numpy.stack([PHANTOM.slice_values(0) + 1024] * 2).astype("<u2")
        frames[1, 90:110, 90:110] -= 400
        image = self.images[0]
        image.update(dict(NumberOfFrames=2, PixelData=frames.tobytes(), FrameTime=40, FrameIncrementPointer=0x00181063))
        states.add_mask(image, "AVG_SUB", MaskFrameNumbers=[1])
        view = self.view(self.save(image), size=SIZE)
        self.assertEqual(view.opening.last(Notice.FRAME_RATE), (0, 25))
        self.assertEqual(view.do("texts off", "next").last(Notice.HAS_MASK), (0, 1))
        greys = view.greys()[INNER]
        self.assertEqual(bounds(greys != greys[0, 0]), (58, 58, 78, 78))
        view.do("tool mask", "drag 100 190 100 100", "reset")
        self.assertSamePicture(view.greys()[INNER], greys)
        view.do("drag 100 190 100 10")
        self.assertSamePicture(view.greys()[INNER], windowed(frames[1] - 1024.0, 100, 1000)[IMAGE_INNER], tolerance=2)

        values = frames[1] - 1024.0
        low, high = values.min(), values.max()
        told = view.do("auto-window").last(Notice.WINDOW)
        self.assertEqual(told, ((high - low) * 10000, (high + low) / 2 * 10000))
        automatic = view.greys()[INNER]
        view.do(f"window {(high + low) / 2:.0f} {high - low:.0f}")
        self.assertSamePicture(view.greys()[INNER], automatic)


if __name__ == "__main__":
    unittest.main()
