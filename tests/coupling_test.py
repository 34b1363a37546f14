"""Two viewers that follow each other: tandem, reference lines and fusion."""
import dataclasses
import itertools
import os
import struct
import unittest

import numpy
import pydicom

import presentation_states as states
from phantom import ORGANS, Phantom, uid
from records import read_job, read_print_record, read_slice
from viewing import Command, Notice, Record, ViewerTest, bounds, cells, words

AXIAL = Phantom(size=(64, 48, 20), spacing=(1, 1.25, 2), body=56)
SAGITTAL = Phantom(size=(50, 40, 12), spacing=(1.5, 1.5, 4), orientation="sagittal", centre=(3, -2, 4), body=56)
COLOURS = numpy.random.default_rng(7).integers(0, 256, (48, 64, 3), numpy.uint8)
COLOUR_MAP = dict(SamplesPerPixel=3, PhotometricInterpretation="RGB", PlanarConfiguration=0, BitsAllocated=8,
                  BitsStored=8, HighBit=7, PixelRepresentation=0, PixelData=COLOURS.tobytes())
PAGE_TO_PLANE = 0x80000000
GREYS = numpy.arange(256)
HOT = numpy.clip(3 * GREYS[:, None] - 255 * numpy.arange(3), 0, 255)


@dataclasses.dataclass
class Stack:
    """Slices that lie anywhere: each is a phantom of its own."""
    slices: list

    def write(self, folder, **attributes):
        return [one.write(folder / f"{number:04}", SeriesInstanceUID=uid(self), InstanceNumber=number + 1,
                          **attributes)[0]
                for number, one in enumerate(self.slices)]


def stack(places, lean=0, turn=0, size=(64, 64), centre=(0, 0)):
    """Axial slices whose centres lie at those heights. They are turned about x by so many degrees, and follow each
    other along a line that leans as much."""
    (_, back, up), (_, y, z) = axes(turn)[1], axes(lean)[2]
    return Stack([Phantom((*size, 1), orientation=(1, 0, 0, 0, back, up), body=90,
                          centre=(centre[0], centre[1] + y * place, z * place)) for place in places])


def axes(turn):
    cosine, sine = numpy.cos(numpy.radians(turn)), numpy.sin(numpy.radians(turn))
    return numpy.array([(1, 0, 0), (0, cosine, sine), (0, -sine, cosine)])


HEIGHTS = numpy.arange(-29, 31, 2)
STACKS = {
    "upright": stack(HEIGHTS),
    "angled": stack(HEIGHTS, lean=20, turn=20),
    "tilted": stack(HEIGHTS, turn=18),
    "uneven": stack([*HEIGHTS[:10], *HEIGHTS[10::3]]),
    "uneven and tilted": stack([*HEIGHTS[:10], *HEIGHTS[10::3]], turn=-18),
    "with a gap": stack([*HEIGHTS[:6], *HEIGHTS[-6:]]),
    "repeated": stack(numpy.repeat(HEIGHTS[::3], 3)),
    "opposite": stack(HEIGHTS[::-1]),
    "small": stack(HEIGHTS[::2], size=(40, 30), centre=(5, -8)),
}


# Across all of them, with its letters beside their lines.
SCOUT = Phantom(size=(100, 220, 1), orientation="sagittal", centre=(0, 0, 60), body=90)


def crossing(plane, shown):
    """From where to where the plane of one slice cuts another, in its pixels from the middle."""
    normal, size = plane.axes()[2], numpy.array(shown.size[:2])

    def above(column, row):
        return (shown.position(column - 0.5, row - 0.5, 0) - plane.position(0, 0, 0)) @ normal

    corners = numpy.array([(0, 0), (1, 0), (1, 1), (0, 1), (0, 0)]) * size
    return numpy.array([a + (b - a) * above(*a) / (above(*a) - above(*b))
                        for a, b in zip(corners, corners[1:]) if above(*a) * above(*b) < 0]) - size / 2


def corner(series, index=0):
    return series.position(-0.5, -0.5, index)


def plane_record(series, frame=uid("body").encode(), **changes):
    axes = series.axes()
    numbers = dict(extent=numpy.multiply(series.size, series.spacing), corner=corner(series),
                   step=axes[2] * series.spacing[2], row=axes[0], column=axes[1]) | changes
    return struct.pack("<15d264s", *numpy.concatenate(list(numbers.values())), frame)


def view_record(index, count, centre, extent):
    return struct.pack("<2d2i4B3i2d", 1, 0, 0, 0, 0, 0, 0, 0, index, count, 0, centre, extent)


def height(series, index):
    return series.position(0, 0, index) @ abs(series.axes()[2])


def partners_greys(view):
    return view.picture("partner-picture")[..., 1]


def middle(greys):
    """Of what is lit, as (x, y)."""
    return numpy.reshape(bounds(greys[30:-30, 30:-30] > 20), (2, 2)).mean(axis=0) + 30


def nearest(series, place):
    """The index of the slice."""
    across = numpy.cross(*series.axes()[:2])
    return min(range(series.size[2]), key=lambda index: abs((series.position(0, 0, index) - place) @ across))


class CouplingTest(ViewerTest):
    def pair(self, first, second, size=(258, 258), **attributes):
        beside = self.folder / uid(second, attributes)
        second.write(beside, **attributes)
        view = self.view(first.write(self.folder / uid(first)), size=size, options=["--beside", beside])
        view.do("viewer 2", "texts off", "viewer 1", "texts off")
        return view

    def second_index(self, view):
        view.do("viewer 2")
        index = view.status()["index"]
        view.do("viewer 1")
        return index


class Records(CouplingTest):
    def test_planes_and_tandem_record_describe_the_stack(self):
        view = self.view(SAGITTAL.write(self.folder))
        self.assertEqual(view.post(Command.SEND_PLANES, 0, "window").records, [(Record.PLANES, 384)])
        view.post(Command.SET_PARTNER, "window", 0)
        for record in view.record(Record.PLANES), view.record(Record.TANDEM)[:384]:
            numpy.testing.assert_allclose(*(struct.unpack_from("<15d", r) for r in (record, plane_record(SAGITTAL))))
            self.assertEqual(record[120:], plane_record(SAGITTAL)[120:])
        self.assertEqual(view.record(Record.TANDEM)[384:], bytes(272))
        self.assertEqual(view.do("grid 2 2", "image 4").last(Notice.SHOWN_RANGE), (6, 3))

    def test_a_run_ends_at_a_gap_and_at_a_turn(self):
        parts = [dataclasses.replace(AXIAL, size=(50, 40, count), centre=(0, 0, z)) for count, z in ((5, 0), (4, 30))]
        parts.append(dataclasses.replace(SAGITTAL, size=(50, 40, 3)))
        view = self.view([path for n, part in enumerate(parts) for path in part.write(self.folder / str(n))])
        view.post(Command.SEND_PLANES, 0, "window")
        depths = [numbers[2] for numbers in struct.iter_unpack("<15d264x", view.record(Record.PLANES))]
        self.assertEqual(depths, [4 * 2, 0, 4 * 2, 3 * 4])

    def test_short_and_senseless_records_change_nothing(self):
        view = self.view(AXIAL.write(self.folder))
        view.do("post 32836 1 0", "post 32791 0 window", "image 5", "zoom 1")
        before = view.picture()
        for kind, size, wparam in [(Record.PLANES, 383, 0), (Record.TANDEM, 655, 0), (Record.VIEW_STATE, 55, 0),
                                   (Record.CELL_PICTURE, 16 * 4 - 1, words(5, 4)), (Record.CELL_PICTURE, 9, 0),
                                   (Record.MPR_CELL_PICTURE, 99, words(0xFFFF, 0xFFFF))]:
            self.assertEqual(view.hand(kind, bytes(size), wparam).answer, 0, kind)
        nan, infinite = float("nan"), float("inf")
        for place in (0, 0, 0, 40), (0, 9, nan, 40), (0, 9, 0, infinite):
            self.assertEqual(view.hand(Record.VIEW_STATE, view_record(*place)).answer, 1)
        for changes in (dict(extent=(9, 9, infinite), corner=(-900, 0, 0)), dict(corner=(nan, 0, 0)),
                        dict(frame=b"9" * 264)):
            view.hand(Record.PLANES, plane_record(SAGITTAL, **changes))
            view.post(Command.LINKED_PLANE, 2**31 - 1, 0)
            self.assertSamePicture(view.picture(), before)
        view.hand(Record.PLANES, plane_record(AXIAL, corner=(1e200, 0, 0)))
        view.post(Command.LINKED_PLANE, 0, PAGE_TO_PLANE)
        self.assertSamePicture(view.picture(), before)


class Tandem(CouplingTest):
    def test_paging_takes_the_other_to_the_same_place(self):
        for orientation, *reverse in [("axial", False, False), ("axial", True, True), ("axial", False, True),
                                      ("sagittal", False, False), ("coronal", True, False)]:
            fine = dataclasses.replace(AXIAL, orientation=orientation, reverse=reverse[0])
            coarse = Phantom((32, 32, 12), (2, 2, 5), orientation, reverse[1], centre=(-7.5, 7.5, 7.5))
            view = self.pair(fine, coarse)
            view.do("tandem on")
            for leader, leading, following, images in (1, fine, coarse, (9, 3, 16)), (2, coarse, fine, (4, 7, 5)):
                for index in images:
                    with self.subTest(orientation, reverse=reverse, leader=leader, index=index):
                        view.do(f"viewer {leader}", f"image {index + 1}", f"viewer {3 - leader}")
                        gap = height(following, view.status()["index"]) - height(leading, index)
                        self.assertLessEqual(abs(gap), following.spacing[2] / 2 + 0.001)

    def test_equal_stacks_stay_on_equal_images_and_share_the_view(self):
        for series in (Phantom(size=(48, 40, 30), spacing=(1, 1, 0.7), centre=(0, 0, -123.4)),
                       stack(numpy.round(numpy.arange(30) / 1.5, 1))):
            view = self.pair(series, series)
            view.do("tandem on")
            for step in ["wheel -5", "wheel 3", "wheel 4", "last", "zoom 7", "turn right", "pan 20 -9", "flip horizontal",
                         "invert"]:
                view.do(step)
                self.assertSamePicture(view.picture("partner-picture"), view.picture())
                self.assertEqual(self.second_index(view), view.status()["index"])
            view.do("tandem off", "first")
            self.assertEqual(self.second_index(view), 29)

    def test_half_way_between_two_images_both_stay_and_none_is_left_out(self):
        thick, thin = Phantom((32, 32, 30), (2, 2, 5)), Phantom((32, 32, 24), (2, 2, 3.3))
        for first, second in [(thick, dataclasses.replace(thick, centre=(0, 0, 2.5))),
                              (thin, dataclasses.replace(thin, size=(32, 32, 25))),
                              (thin, dataclasses.replace(thin, size=(32, 32, 25), reverse=True)),
                              *((dataclasses.replace(thin, spacing=(2, 2, 4.2)),
                                 dataclasses.replace(thin, spacing=(2, 2, 4.2), centre=(0, 0, height))) for height in (2, 2.2)),
                              (dataclasses.replace(thick, spacing=(2, 2, 20)), dataclasses.replace(thick, spacing=(2, 2, 20), centre=(0, 0, 10))),
                              (stack(numpy.round(numpy.arange(30) * 3.27, 1)), stack(numpy.round(numpy.arange(30) * 3.27 + 1.63, 1)))]:
            view = self.pair(first, second, size=(130, 130))
            view.do("tandem on", "image 12")

            def shown():
                return view.status()["index"], self.second_index(view)

            before = shown()
            for leader, zoom in (2, 3), (1, 4), (2, 5):
                view.do(f"viewer {leader}", f"zoom {zoom}", "viewer 1")
                self.assertEqual(shown(), before)
            for end, step in ("first", "next"), ("last", "previous"):
                view.do(end)
                pages = [shown() for _ in range(22) if view.do(step)]
                self.assertEqual(abs(numpy.diff(pages, axis=0)).max(), 1, pages)

    def test_the_leader_is_sent_back_from_beyond_the_other_stack(self):
        for size, spacing, height, last, first in [(6, 2, 0, 12, 7), (6, 2, 0.3, 12, 7), (6, 2, -0.3, 12, 7),
                                                   (3, 5, 0, 13, 6), (11, 1, 0, 12, 7), (11, 1, 0.3, 12, 7)]:
            for reverse in False, True:
                with self.subTest(spacing=spacing, height=height, reverse=reverse):
                    view = self.pair(AXIAL, Phantom((64, 48, size), (1, 1.25, spacing), reverse=reverse, centre=(0, 0, height)))
                    view.do("tandem on")
                    for step, *shown in ("last", last, size - 1), ("first", first, 0):
                        view.do(step)
                        second = self.second_index(view)
                        self.assertEqual([view.status()["index"], size - 1 - second if reverse else second], shown)

    def test_all_stacks_show_the_place_of_the_leader(self):
        for leading, following in [*(("upright", name) for name in STACKS), *((name, "upright") for name in STACKS),
                                   ("uneven", "repeated"), ("repeated", "repeated"), ("opposite", "tilted")]:
            leader, follower = STACKS[leading].slices, STACKS[following].slices
            view = self.pair(STACKS[leading], STACKS[following], size=(130, 130))
            view.do("tandem on")
            before = self.second_index(view)
            for index in len(leader) // 2, len(leader) - 2, 8, 1, len(leader) // 3:
                with self.subTest(leading=leading, following=following, index=index):
                    view.do(f"image {index + 1}")
                    shown = view.status()["index"]
                    gaps = [abs((leader[shown].centre - numpy.array(one.centre)) @ one.axes()[2]) for one in follower]
                    got = self.second_index(view)
                    # In the middle of a gap the follower stays.
                    self.assertTrue(gaps[got] <= min(gaps) + 0.001 if min(gaps) <= 10 else got == before, (got, numpy.round(gaps, 1)))
                    self.assertEqual(shown, index)
                    before = got

    def test_where_images_share_a_place_the_other_keeps_its_b_value(self):
        slices, values = range(15), range(3)
        orders = {"plain": [(slice, 0) for slice in slices],
                  "by slice": [(slice, value) for slice in slices for value in values],
                  "by value": [(slice, value) for value in values for slice in slices]}
        for leading, following, cells, shift in [("plain", "by slice", 1, 0), ("plain", "by value", 1, 0),
                                                 ("by value", "by slice", 1, 0), ("plain", "by slice", 3, 0),
                                                 ("by slice", "by slice", 1, 0), ("by value", "by value", 1, 2)]:
            first, second = orders[leading], orders[following]
            view = self.pair(stack([4 * slice for slice, _ in first]),
                             stack([4 * (slice + shift) for slice, _ in second]), size=(130, 130))
            view.do("tandem on", "viewer 2", f"grid {cells} {cells}")
            for own in 2, 1:
                view.do("viewer 2", f"image {second.index((7, own)) + 1}", "viewer 1")
                for steps in (["zoom 2"], ["image 5"], [f"image {len(first) - 1}"], ["image 9"],
                              ["viewer 2", "press 60 60", "viewer 1", "image 8", "image 7", "viewer 2", "release 60 60", "viewer 1"]):
                    with self.subTest(steps, leading=leading, following=following, cells=cells):
                        view.do(*steps)
                        slice, leaders = first[view.status()["index"]]
                        wanted = second.index((slice - shift, leaders if leading == following else own))
                        self.assertEqual(self.second_index(view), min(wanted, len(second) - cells * cells))

    def test_a_single_place_takes_the_other_there(self):
        for count in 1, 9:
            view = self.pair(stack([7] * count), STACKS["upright"])
            view.do("tandem on", "last")
            self.assertLessEqual(abs(HEIGHTS[self.second_index(view)] - 7), 2)

    def test_the_other_stays_when_the_nearest_image_that_it_shows_is_far(self):
        marked = [step for image in (4, 28) for step in (f"image {image}", "mark 99 99")] + ["marked"]
        for leading, following, steps, shown in [
                (STACKS["uneven"], Phantom((64, 64, 10), (1, 1, 4)), [], {16: 9, 0: 9, 1: 0}),
                # One ends where the other begins.
                (AXIAL, dataclasses.replace(AXIAL, centre=(0, 0, 40)), ["image 9"], {5: 8, 19: 0, 14: 0}),
                (stack([-60, *range(0, 61, 4)]), Phantom((64, 64, 11), (1, 1, 2)), [], {3: 9, 9: 9}),
                (stack([0, 30.3, 50]), stack([0, 20, 40, 41]), [], {0: 0, 1: 2}),
                (STACKS["upright"], STACKS["upright"], marked, {23: 1, 12: 1, 1: 0, 14: 0, 29: 1})]:
            view = self.pair(leading, following)
            view.do("viewer 2", *steps, "viewer 1", "tandem on")
            for index, other in shown.items():
                with self.subTest(steps, index=index):
                    view.do(f"image {index + 1}")
                    self.assertEqual((view.status()["index"], self.second_index(view)), (index, other))

    def test_a_drag_beyond_the_other_stack_ends_where_that_ends(self):
        series = Phantom((64, 64, 40), (1, 1, 2))
        view = self.pair(series, dataclasses.replace(series, size=(64, 64, 10)))  # its images 15 to 24
        view.do("tandem on", "tool page")
        for steps, first in [(["drag 200 200 200 60"], 24), (["drag 200 60 200 200"], 15),
                             (["press 200 200", "move 200 60", "move 200 80", "release 200 80"], 24),
                             (["press 200 200", "move 200 60", "move 200 180", "release 200 180"], 20)]:
            with self.subTest(steps):
                view.do("image 21", *steps)
                self.assertEqual((view.status()["index"], self.second_index(view)), (first, first - 15))

    def test_a_leader_with_a_state_is_sent_back_once(self):
        paths = Phantom((64, 64, 20), (1, 1, 2)).write(self.folder / "leader")
        state = states.new_state([pydicom.dcmread(path) for path in paths])
        for partner, first in (Phantom((64, 64, 9), (1, 1, 2)), 5), (SAGITTAL, 0):
            beside = partner.write(self.folder / uid(partner))[0].parent
            view = self.view(paths, states=self.save(state), options=["--beside", beside])
            view.do("image 10", "tandem on", "first")
            self.assertEqual((view.status()["index"], self.second_index(view)), (first, 0))

    def test_a_follower_with_a_state_keeps_the_view_of_its_leader(self):
        paths = AXIAL.write(self.folder / "images")
        state = states.new_state([pydicom.dcmread(path) for path in paths])
        states.add_voi(state, WindowCenter=1124, WindowWidth=1000)  # it has no rescale
        view = self.view(paths, states=self.save(state), options=["--beside", paths[0].parent])
        view.do("texts off", "viewer 2", "texts off", "tandem on", "zoom 4", "flip horizontal", "next")
        self.assertSamePicture(view.picture("partner-picture"), view.picture())

    def test_the_second_shifts_all_that_it_shows_to_meet_the_first(self):
        for orientation, centre in [("axial", (6, -5, 0)), ("axial", (1.5, -1, 0)), ("sagittal", (8, 6, -5)),
                                    ("sagittal", (0, 0, 30))]:
            series = dataclasses.replace(AXIAL, size=(96, 96, 20), spacing=(1, 1, 2), orientation=orientation, body=30)
            view = self.pair(series, dataclasses.replace(series, centre=centre))

            def body(greys):
                return bounds(greys[30:-30, 30:-30] > 20)

            view.do("viewer 2", "image 10", "viewer 1", "image 10")
            alone = partners_greys(view)
            view.do("tandem on", "zoom 2")
            numpy.testing.assert_allclose(body(view.greys()), body(partners_greys(view)), atol=1)
            view.do("tandem off", "viewer 2", "reset", "image 10", "viewer 1")
            self.assertSamePicture(partners_greys(view), alone)

    def test_an_image_is_shifted_by_the_size_of_its_own_pixels(self):
        series = Phantom((96, 96, 2), (1, 1, 2), body=30)
        view = self.pair(series, Stack([Phantom((96, 96, 1), (pixel, pixel, 2), centre=(9, -6, height), body=30)
                                        for pixel, height in ((1, -1), (0.5, 1))]))
        view.do("tandem on", "zoom 2", "image 2")
        numpy.testing.assert_allclose(middle(partners_greys(view)), middle(view.greys()), atol=2)

    def test_a_localizer_meets_the_other_in_each_of_its_directions(self):
        coronal = Phantom((96, 96, 20), (1, 1, 2), "coronal", body=50)
        localizer = Stack([dataclasses.replace(one, size=(96, 96, 1), centre=centre) for one, centres in
                           [(Phantom(body=50), [(9, 0, 0), (9, 0, 8)]), (coronal, [(12, -9, 20), (12, 1, 20)])]
                           for centre in centres])
        for pair, leader in ((coronal, localizer), 1), ((localizer, coronal), 2):
            view = self.pair(*pair)
            view.do("tandem on", f"viewer {leader}", "image 11", "zoom 2", "image 10")
            trunks = [bounds(greys[30:-30, 30:-30] > 20) for greys in (view.greys(), partners_greys(view))]
            numpy.testing.assert_allclose(*trunks, atol=3)

    def test_a_pan_goes_the_same_way_through_the_patient(self):
        supine = Phantom((96, 96, 9), body=40)
        view = self.pair(supine, dataclasses.replace(supine, orientation=(-1, 0, 0, 0, -1, 0)))
        for steps in ["tandem on", "image 6", "zoom 2", "pan 40 20"], ["turn right"], ["flip horizontal"], ["viewer 2", "pan -9 7"]:
            view.do(*steps)
            spheres = [bounds(greys[30:-30, 30:-30] > 250) for greys in (view.greys(), partners_greys(view)[::-1, ::-1])]
            numpy.testing.assert_allclose(*spheres, atol=1, err_msg=steps)

    def test_zooms_by_turns_leave_a_panned_place_where_it_is(self):
        series = Phantom((96, 96, 9), body=40)
        view = self.pair(series, series)
        view.do("tandem on", "zoom 2", "pan 31 47")
        before = view.picture()
        for step in ["viewer 2", "zoom 3", "viewer 1", "zoom 2"] * 5:
            view.do(step)
            self.assertSamePicture(view.picture("partner-picture"), view.picture())
        self.assertSamePicture(view.picture(), before)

    def test_a_pan_brings_one_place_into_the_middle_of_both(self):
        upright = Phantom((70, 140, 60), (3, 1.5, 4), body=220)
        right, down, _ = axes(20)
        gantry = dataclasses.replace(upright, orientation=(*right, *down), advance=(0, 0, 1))
        sideways = dataclasses.replace(upright, orientation=(*down[[1, 0, 2]], 0, 1, 0), reverse=True, centre=(9, -6, 8))
        sphere = numpy.array(ORGANS["sphere"][1]) * 220
        upended = dataclasses.replace(upright, orientation=(0, 1, 0, 1, 0, 0))
        square = dataclasses.replace(upright, size=(140, 140, 60), spacing=(1.5, 1.5, 4))
        for pair in [(upright, gantry), (gantry, upright), (sideways, upright), (gantry, sideways), (square, upright),
                     (square, upended)]:
            view = self.pair(*pair, size=(302, 302))
            view.do("window 600 10", "tandem on", "viewer 2", "window 600 10")
            for leader, steps in (2, ["zoom 2"]), (1, ["turn right"]), (2, ["flip horizontal"]):
                with self.subTest(pair=pair, leader=leader):
                    leading, following = pair[leader - 1], pair[2 - leader]
                    view.do(f"viewer {leader}", f"image {nearest(leading, sphere) + 1}", *steps)
                    x, y = middle(view.greys())
                    view.do(f"pan {round(151 - x)} {round(151 - y)}")
                    numpy.testing.assert_allclose([middle(view.greys()), middle(partners_greys(view))], 151, atol=2)
                    view.do(f"viewer {3 - leader}")
                    self.assertLess(abs(view.status()["index"] - nearest(following, sphere)), 2)

    def test_a_view_of_its_own_stays_with_its_viewer(self):
        series = Phantom((64, 48, 12), body=60)
        for viewer in 1, 2:
            view, plain = (self.pair(series, series) for _ in range(2))
            view.do("tandem on", f"viewer {viewer}", "image 5", "zoom 4", "own-view 99 99")
            plain.do("tandem on", f"viewer {viewer}")
            for steps, pictures in [(["image 4", "zoom 2", "turn right", "next"], ["partner-picture"]),
                                    ([f"viewer {3 - viewer}", "flip horizontal", "next"], ["picture", "partner-picture"])]:
                for each in view, plain:
                    each.do(*steps)
                for step in pictures:
                    with self.subTest(steps, viewer=viewer, picture=step):
                        self.assertSamePicture(view.picture(step), plain.picture(step))

    def test_new_slices_of_a_shifted_volume_are_true_to_their_place(self):
        series = Phantom(size=(80, 80, 15), spacing=(1, 1, 4), body=56)
        for centre in (8, -6, 0), (8.7, -5.7, 0):
            shifted = dataclasses.replace(series, centre=centre)
            view = self.pair(series, shifted)
            job = self.folder / uid(centre)
            view.do("tandem on", "mpr on", "viewer 2", f"new-stack 1 1 {job}")
            [new] = read_job(job, read_slice)[0].values()
            rows, columns = numpy.mgrid[10:70, 10:70][..., None]
            voxels = new.position + columns * new.right + rows * new.down - shifted.position(0, 0, 7)
            column, row, _ = numpy.moveaxis(voxels.round().astype(int), -1, 0)
            numpy.testing.assert_allclose(voxels, voxels.round(), atol=0.001)
            numpy.testing.assert_array_equal(new.pixels[10:70, 10:70], shifted.slice_values(7)[row, column])

    def test_other_fields_of_view_stay_on_one_place_and_one_scale(self):
        fine = Phantom(size=(128, 128, 6), spacing=(1, 1, 4), body=60)
        view = self.pair(fine, dataclasses.replace(fine, size=(50, 50, 6), spacing=(2, 2, 4)))
        view.do("image 5", "tandem on")
        for step in "pan 30 25", "zoom 3", "turn right", "viewer 2", "pan 12 -20", "zoom 5":
            with self.subTest(step):
                view.do(step)
                spheres = [bounds(greys[30:-30, 30:-30] > 250) for greys in (view.greys(), partners_greys(view))]
                numpy.testing.assert_allclose(*spheres, atol=6)

    def test_a_grid_leaves_a_zoom_alone_that_only_the_partner_could_choose(self):
        fine = Phantom(size=(128, 128, 6), spacing=(1, 1, 4))
        view = self.pair(fine, dataclasses.replace(fine, size=(32, 32, 6), spacing=(4, 4, 4)), size=(503, 503))
        view.do("tandem on")
        before = view.picture("partner-picture")
        for steps in ["viewer 2", "grid 2 2", "grid 1 1", "viewer 1"], ["fusion on", "grid 2 2", "double-click 9 9"]:
            with self.subTest(steps):
                view.do(*steps)
                self.assertSamePicture(view.picture("partner-picture"), before)

    def test_lines_and_measurements_are_shifted_with_their_image(self):
        first = Phantom((128, 128, 9), orientation="sagittal", body=100)
        view = self.view(dataclasses.replace(first, centre=(0, 0, 30)).write(self.folder), size=(402, 402))
        view.hand(Record.PLANES, plane_record(Phantom((64, 64, 9), centre=(0, 0, 30))))
        view.post(Command.LINKED_PLANE, 0, 0)
        view.do("texts off", "zoom 2", "measure ellipse", "drag 150 190 190 230", "measure off")
        alone = view.picture()
        for tandem, shift in (plane_record(first) + bytes(272), 60), (bytes(656), 0):
            view.hand(Record.TANDEM, tandem)
            view.post(Command.REDRAW)
            shifted = view.picture()
            self.assertSamePicture(shifted[130:250, 50:350], alone[130 + shift:250 + shift, 50:350])

    def test_the_halves_of_a_hybrid_study_meet_by_their_tables(self):
        image = pydicom.dcmread(AXIAL.write(self.folder)[9])
        image.TableHeight = 100
        image.private_block(0x0031, "GEHC_HYBRID_01", create=True).add_new(0x02, "LO", "study")
        (self.folder / "viewer.INI").write_text("[General]\nTandemData=1\n")
        view = self.view(self.save(image), program=self.installed())
        view.do("zoom 1")
        before = bounds(view.greys()[80:-80, 80:-80] > 20)
        for study, rows in (b"another", 0), (b"study", 4):
            view.hand(Record.TANDEM, plane_record(AXIAL, frame=b"1.2") + struct.pack("<d264s", 105, study))
            view.post(Command.REDRAW)
            self.assertEqual(bounds(view.greys()[80:-80, 80:-80] > 20), tuple(numpy.add(before, (0, rows, 0, rows))))

    def test_a_plane_pages_to_the_nearest_parallel_image(self):
        view = self.view(SAGITTAL.write(self.folder))
        other = dataclasses.replace(SAGITTAL, size=(50, 40, 30), spacing=(1, 1, 1), reverse=True)
        view.hand(Record.PLANES, plane_record(AXIAL) + plane_record(other))
        for steps, images in ([], range(12)), (["image 3", "mark 99 99", "image 9", "mark 99 99", "marked"], [2, 8]):
            view.do(*steps)
            for index in 2, 12, 27:
                view.post(Command.LINKED_PLANE, 0, PAGE_TO_PLANE + AXIAL.size[2] + index)
                gaps = abs(SAGITTAL.position(0, 0, images)[:, 0] - other.position(0, 0, index)[0])
                self.assertEqual(view.status()["index"], gaps.argmin())
        across, parallel = 12, PAGE_TO_PLANE + AXIAL.size[2] + 27
        with_no_line = view.picture()
        view.post(Command.LINKED_PLANE, 0, across)
        with_line = view.picture()
        for plane, wanted in (parallel, with_no_line), (across, with_line):
            view.post(Command.LINKED_PLANE, 0, plane)
            view.do("click 9 9")
            self.assertSamePicture(view.picture(), wanted)
        self.assertTrue((with_line != with_no_line).any())

    def test_planes_leave_no_image_out(self):
        series = Phantom((32, 32, 24), (2, 2, 3.3))
        view = self.view(series.write(self.folder))
        for other in dataclasses.replace(series, size=(32, 32, 25)), dataclasses.replace(series, centre=(12, 0, 0)):
            view.hand(Record.PLANES, plane_record(other))
            planes, pages = [*range(24), *reversed(range(24))], []
            for plane in planes:
                view.post(Command.LINKED_PLANE, 0, PAGE_TO_PLANE + plane)
                pages.append(view.status()["index"])
            self.assertEqual(abs(numpy.diff(pages)).max(), 1, pages)
            self.assertLess(max(abs(height(series, page) - height(other, plane)) for page, plane in zip(pages, planes)), 1.8)

    def test_a_plane_pages_to_an_image_of_the_same_b_value(self):
        view = self.view(stack(numpy.repeat(HEIGHTS, 3)).write(self.folder))
        view.hand(Record.PLANES, plane_record(Phantom((64, 64, 30), (1, 1, 2))))
        view.do("image 12")
        view.post(Command.LINKED_PLANE, 0, PAGE_TO_PLANE + 9)
        self.assertEqual(view.status()["index"], 9 * 3 + 2)

    def test_the_planes_of_two_volumes_move_together(self):
        fine = Phantom(size=(64, 64, 56), body=56)
        coarse = Phantom(size=(48, 48, 22), spacing=(1.5, 1.5, 2), centre=(0, 0, 4), body=56)
        view = self.pair(fine, coarse, size=(403, 403))
        view.do("tandem on", "mpr on")
        seen = set()
        # Through the bright sphere, whose width tells the height of the plane.
        for step in "wheel 4", "wheel -12", "wheel -10":
            view.do(step)
            spheres = [bounds(cells(greys, 2, 2)[0][40:100, 90:170] > 250)
                       for greys in (view.greys(), partners_greys(view))]
            numpy.testing.assert_allclose(*spheres, atol=7)
            seen.add(spheres[0])
        self.assertEqual(len(seen), 3)

    def test_volumes_meet_whichever_way_their_stacks_run(self):
        upright = Phantom(size=(80, 80, 14), spacing=(1, 1, 4), body=56)
        tilted = dataclasses.replace(upright, orientation=(1, 0, 0, 0, 0.96, -0.28), advance=(0, 0, 1))
        for series, reverse in (upright, False), (upright, True), (tilted, False):
            view = self.pair(dataclasses.replace(series, reverse=reverse),
                             dataclasses.replace(series, reverse=not reverse), size=(403, 403))
            view.do("tandem on", "image 3")
            for steps in ["mpr on"], ["mpr off", "zoom 4"]:
                view.do(*steps)
                self.assertSamePicture(view.picture("partner-picture")[20:], view.picture()[20:])  # below the number

    def test_volumes_off_each_others_middle_meet_and_are_shown_whole(self):
        large = Phantom(size=(100, 100, 40), spacing=(1, 1, 2), body=90)
        tilted = dataclasses.replace(large, spacing=(1, 1, 2.1), orientation=(1, 0, 0, 0, 0.96, -0.28), advance=(0, 0, 1))
        right, down, onward = axes(20)
        angled = dataclasses.replace(large, orientation=(*right, *down))
        for series, size, centre in [(large, (50, 50, 40), (20, 0, 0)), (large, (100, 100, 40), (8, -6, 0)),
                                     (large, (40, 40, 40), (20, -12, 0)), (tilted, (60, 60, 40), (20, 0, 0)),
                                     (angled, (80, 80, 40), tuple(10 * down + 12 * onward))]:
            for steps in ["mpr on", "tandem on"], ["tandem on", "mpr on"]:
                view = self.pair(series, dataclasses.replace(series, size=size, centre=centre), size=(403, 403))
                # Through the sphere on the left, which the smaller ones reach only there.
                view.do(*steps, "mpr-tool point", "click 137 79")
                with self.subTest(size=size, centre=centre, steps=steps):
                    for n in range(4):
                        spheres = [bounds(cells(greys, 2, 2)[n][25:-50, 25:-25] > 252)
                                   for greys in (view.greys(), partners_greys(view))]
                        numpy.testing.assert_allclose(*spheres, atol=2)
                view.close()

    def test_a_navigation_view_from_before_the_joining_still_finds_the_bead(self):
        series = Phantom(size=(100, 100, 40), spacing=(1, 1, 2), body=90)
        view = self.pair(series, dataclasses.replace(series, size=(60, 60, 40), centre=(10, 14, 0)), size=(403, 403))
        view.do("viewer 2", "mpr on", "navigation")
        greys = view.picture("navigation picture")[..., 1]
        down, right = numpy.argwhere(greys >= greys.max() - 1).mean(axis=0).astype(int)
        view.do("viewer 1", "mpr on", "window 1800 300", "tandem on", "viewer 2", f"navigation pick {right} {down}")
        for cell in cells(partners_greys(view), 2, 2):
            self.assertTrue((cell[25:-50, 25:-25] > 120).any())

    def test_a_part_of_a_tilted_volume_lies_where_it_does_in_the_whole(self):
        whole = Phantom(size=(80, 80, 40), spacing=(1, 1, 2), orientation=(1, 0, 0, 0, 0.96, -0.28), advance=(0, 0, 1),
                        body=75)
        view = self.pair(whole, dataclasses.replace(whole, size=(80, 80, 14), centre=(0, 0, -22)), size=(403, 403))
        view.do("tandem on", "image 9")
        # The middle of the image, and then of the sagittal view below the cut.
        for steps, part in [([], numpy.s_[180:220, 30:-30]), (["mpr on"], numpy.s_[330:360, 30:170]),
                            (["mpr off", "image 9"], numpy.s_[180:220, 30:-30])]:
            with self.subTest(steps):
                view.do(*steps)
                trunks = [bounds(greys[part] > 60) for greys in (view.greys(), partners_greys(view))]
                numpy.testing.assert_allclose(*trunks, atol=3)

    def test_volumes_stay_together_whatever_the_mouse_is_used_for(self):
        series = Phantom(size=(96, 96, 48), spacing=(1, 1, 2), body=96)
        view = self.pair(series, series, size=(603, 603))
        turn = ["hover 520 149", "drag 520 149 520 109"]
        view.do("window 40 400", "viewer 2", "window 40 400", "viewer 1")
        for steps in [["mpr on", "mpr-tool position", "drag 150 150 150 149", *turn, "plane coronal", "tandem on"],
                      ["mpr-tool thickness", "drag 150 150 150 140"], ["slab maximum"], ["slab mean"],
                      ["measure length", "drag 210 100 210 130", "clear-measurements", "measure off"],
                      ["lens on", "drag 210 100 210 130", "lens off"],
                      ["viewer 2", "lens on", "viewer 1", "mpr-tool position", "drag 150 150 150 149"], turn,
                      ["viewer 2", "window 40 400", "viewer 1", *turn],
                      ["tandem off", "mpr off", "tandem on", "image 9"]]:
            with self.subTest(steps):
                view.do(*steps)
                self.assertSamePicture(view.picture("partner-picture"), view.picture())

    def test_joined_volumes_begin_alike_whatever_each_did_alone(self):
        series = Phantom(size=(100, 93, 83), spacing=(0.8, 0.8, 1), body=75)
        rounded = Phantom(size=(87, 89, 18), spacing=(0.8, 0.8, 4), centre=(0, 0, 1.92256873))  # 4 mm, or 3.9999999
        drags = ["drag 100 150 100 60"] * 3
        turn = ["hover 300 100", "drag 300 100 300 60"]
        for first, reverse, steps in [
                (series, False, ["mpr-tool position", "fusion on", *drags]),
                (series, False, ["mpr-tool thickness", *drags, "tandem on"]),
                (series, False, ["mpr-tool point", "fusion on", "click 300 60"]),
                (series, False, ["mpr-tool point", "click 120 130", "fusion on", "mpr-tool position", "hover 100 230",
                                 "drag 100 230 127 235"]),
                (series, False, ["mpr-tool position", "click 100 100", *turn, "mpr off", "mpr on", "tandem on", "reset"]),
                (series, False, ["viewer 2", "resize 300 340", "mpr on", "viewer 1", "tandem on", "wheel 3 ctrl", "reset"]),
                (series, False, ["mpr-tool position", "tandem on", "click 100 100", *turn, "window 40 400",
                                 "window 100 1000", "click 100 100"]),
                (rounded, True, ["tandem on"])]:
            with self.subTest(steps):
                view = self.pair(first, dataclasses.replace(first, reverse=reverse), size=(401, 401))
                view.do("mpr on", *steps)
                self.assertSamePicture(view.picture("partner-picture"), view.picture())
                view.close()

    def test_joined_volumes_keep_one_scale(self):
        ct = Phantom(size=(100, 100, 40), spacing=(1, 1, 2), body=90)
        for other in (dataclasses.replace(ct, size=(75, 75, 40), spacing=(2, 2, 2)),
                      dataclasses.replace(ct, size=(60, 60, 40))):
            view = self.pair(ct, other, size=(403, 403))
            for steps in [["mpr on", "fusion on"], ["reset"], ["viewer 2", "wheel -2 ctrl", "fit"],
                          ["resize 380 403", "resize 403 403"], ["double-click 99 99", "double-click 99 99"],
                          ["wheel 1 ctrl", "fit and wheel -1 ctrl"], ["wheel 1 ctrl", "reset and wheel -1 ctrl"],
                          ["double-click 99 99 and wheel 1 ctrl", "double-click 99 99", "wheel -1 ctrl"]]:
                with self.subTest(steps, other=other):
                    view.do(*steps)
                    spheres = [bounds(cells(greys, 2, 2)[0][30:110, 100:190] > 250)
                               for greys in (view.greys(), partners_greys(view))]
                    numpy.testing.assert_allclose(*spheres, atol=3)
                    self.assertGreater(spheres[0][2] - spheres[0][0], 45)

    def test_joined_volumes_stay_as_they_are_when_the_fusion_comes_and_goes(self):
        series = Phantom(size=(80, 80, 40), spacing=(1, 1, 2))
        view = self.pair(series, dataclasses.replace(series, size=(40, 40, 40), spacing=(2, 2, 2)), size=(403, 403))
        view.do("mpr on", "fusion on", "mpr-tool point", "click 130 120", "wheel 1 ctrl")
        before = [view.picture(step) for step in ("picture", "partner-picture", "fused-picture")]
        view.do("fusion off")
        for picture, step in zip(before, ("picture", "partner-picture")):
            self.assertSamePicture(view.picture(step), picture)
        view.do("fusion on")
        self.assertSamePicture(view.picture("fused-picture"), before[-1])

    def test_joined_volumes_turn_a_line_together_however_quickly_the_mouse_came_to_it(self):
        view = self.pair(*[Phantom(size=(80, 80, 40), spacing=(1, 1, 2))] * 2, size=(403, 403))
        view.do("mpr on", "tandem on")
        on, off = (f"post {0x200} 0 360|{y}" for y in (100, 130))
        turned = []
        for hover in ["hover 360 100"], [off, f"{on} and {off} and {on}"]:
            view.do("reset", "mpr-tool position", "click 100 100", *hover, "drag 360 100 340 60")
            turned += [view.greys(), partners_greys(view)]
        for picture in turned[1:]:
            self.assertSamePicture(picture, turned[0])

    def test_volumes_that_part_go_by_their_own_measures_again(self):
        pet = Phantom(size=(75, 75, 40), spacing=(2, 2, 2), body=90)
        view = self.pair(Phantom(size=(100, 100, 40), spacing=(1, 1, 2), body=90), pet, size=(403, 403))
        alone = self.view(pet.write(self.folder / "alone"), size=(403, 403))
        steps = ["texts off", "mpr on", "fit", "mpr-tool position", "click 300 100", "wheel 20"]
        view.do("mpr on", "tandem on", "tandem off", "viewer 2", *steps)
        alone.do(*steps)
        self.assertSamePicture(view.picture(), alone.picture())

    def test_volumes_of_unlike_heights_meet_and_part_as_they_were(self):
        ct = Phantom(size=(50, 50, 40), spacing=(8, 8, 3), centre=(0, 0, 60), body=300)
        pet = Phantom(size=(40, 40, 50), spacing=(9, 9, 12), centre=(40, -30, -170), body=300)
        lengths = ["measure length", "drag 250 80 350 130", "drag 70 80 140 90", "measure off"]
        lines = ["mpr-tool position", "click 100 100"]
        for pair, joined in itertools.product([(ct, pet), (pet, ct)], [[], ["colours on", "wheel -7", "colours off"]]):
            view = self.pair(*pair, size=(403, 403))
            view.do("viewer 2", "mpr on", *lengths, *lines, "viewer 1", "mpr on", *lengths, *lines)
            before = [view.picture(step) for step in ("picture", "partner-picture")]
            view.do("fusion on", *joined, "reset")
            if pair[0] == ct:  # whose middle is in both
                trunks = [bounds(cells(view.picture(step)[..., 2], 2, 2)[0][25:-50, 25:-25] > 60)
                          for step in ("picture", "partner-picture")]
                numpy.testing.assert_allclose(*trunks, atol=6)  # of pixels of 4 and 5
            view.do("tandem off", "reset", *lines, "viewer 2", "reset", *lines, "viewer 1")
            for picture, step in zip(before, ("picture", "partner-picture")):
                with self.subTest(step, pair=pair, joined=joined):
                    self.assertSamePicture(view.picture(step), picture)


class Lines(CouplingTest):
    def lines(self, view):
        """Where the viewer that doesn't lead has lines: (y, x) of their dots."""
        view.do("lines off")
        plain = partners_greys(view)
        view.do("lines on")
        return numpy.argwhere(partners_greys(view) != plain)

    def assertLine(self, dots, start, end):
        """Dots all along the way between two (x, y), and nowhere else."""
        start, way = numpy.array(start), numpy.subtract(end, start)
        steps = dots[:, ::-1] + 0.5 - start
        length = numpy.linalg.norm(way)
        self.assertLess(abs(numpy.cross(steps, way)).max() / length, 1.3)
        numpy.testing.assert_allclose(numpy.percentile(steps @ way / length, (0, 100)), (0, length), atol=7)

    def test_a_line_lies_where_the_planes_meet_however_the_view_is(self):
        oblique = dataclasses.replace(SAGITTAL, orientation=(0.6, 0.8, 0, 0, 0, -1))
        for leading, index, shown in (SAGITTAL, 3, AXIAL), (AXIAL, 14, SAGITTAL), (oblique, 7, AXIAL):
            view = self.pair(leading, shown, size=(402, 402))
            view.do(f"image {index + 1}", "viewer 2", "window 3000 100", "zoom 2")
            centre = leading.position(*(numpy.array(leading.size[:2]) - 1) / 2, index)
            ends = crossing(dataclasses.replace(leading, size=(*leading.size[:2], 1), centre=centre), shown) * 2
            for step, change in [("zoom 2", lambda p: p), ("zoom 5", lambda p: p * 2.5),
                                 ("pan 11 -7", lambda p: p + (11, -7)), ("turn right", lambda p: p[:, ::-1] * (-1, 1)),
                                 ("flip horizontal", lambda p: p * (-1, 1))]:
                with self.subTest(leading.orientation, step=step):
                    view.do("viewer 2", step, "viewer 1")
                    ends = change(ends)
                    self.assertLine(self.lines(view), *(ends + 201))

    def test_the_line_of_every_stack_lies_where_its_image_is(self):
        for name, leading in STACKS.items():
            view = self.pair(leading, SCOUT, size=(204, 444))
            view.do("viewer 2", "window 3000 100", "zoom 2", "viewer 1")
            for index in 1, 7, 8, len(leading.slices) - 2:
                with self.subTest(name, index=index):
                    view.do(f"image {index + 1}")
                    self.assertLine(self.lines(view), *(crossing(leading.slices[index], SCOUT) * 2 + (102, 222)))

    def test_a_grid_has_the_lines_of_its_first_and_its_last_image(self):
        for name in "upright", "uneven", "repeated":
            view = self.pair(STACKS[name], SCOUT, size=(204, 444))
            view.do("viewer 2", "window 3000 100", "zoom 2", "viewer 1", "grid 2 2", "image 9")
            wanted = [crossing(STACKS[name].slices[index], SCOUT)[0, 1] * 2 + 222 for index in (11, 8)]
            rows = numpy.unique(self.lines(view)[:, 0])
            numpy.testing.assert_allclose(rows, wanted, atol=1.3, err_msg=name)

    def test_an_unreadable_image_has_its_line_if_its_place_is_known_and_leaves_the_others_theirs(self):
        SCOUT.write(self.folder / "shown")
        damaged = 5
        for name, lost in ("upright", 1), ("uneven", 10), ("repeated", 1):
            leading = STACKS[name]
            paths = leading.write(self.folder / name)
            os.replace(Phantom((32, 32, 1)).write(self.folder / "of another size")[0], paths[lost])
            os.truncate(paths[damaged], paths[damaged].stat().st_size - 100)
            view = self.view(paths, size=(204, 444), options=["--beside", self.folder / "shown"])
            view.do("texts off", "viewer 2", "texts off", "window 3000 100", "zoom 2", "viewer 1")
            plain = partners_greys(view)
            view.do("lines on")
            for index in 3, damaged, 11, lost, 16:
                with self.subTest(name, index=index):
                    view.do(f"image {index + 1}")
                    for dots in numpy.argwhere(partners_greys(view) != plain), self.lines(view):
                        if index == lost:
                            self.assertEqual(len(dots), 0)
                        else:
                            self.assertLine(dots, *(crossing(leading.slices[index], SCOUT) * 2 + (102, 222)))

    def test_lines_that_were_switched_on_in_mpr_mode_come_with_the_images(self):
        view = self.pair(AXIAL, SAGITTAL)
        view.do("image 6", "lines on")
        with_line = partners_greys(view)
        view.do("lines off", "mpr on", "lines on", "mpr off")
        self.assertSamePicture(partners_greys(view), with_line)

    def test_what_becomes_of_the_lines_in_mpr_mode_shows_with_the_images(self):
        paths = AXIAL.write(self.folder)
        view, other = (self.view(paths) for _ in range(2))
        planes, foreign = plane_record(SAGITTAL), plane_record(SAGITTAL, b"another frame")
        for each in view, other:
            each.do("zoom 2")
        for number, steps in enumerate([[planes, 3], [6], [b""], [planes, 9], [foreign, 5], [planes, 4], ["stop"],
                                        [7, "stop", planes], ["send"], [planes], [b""], [planes, 3], ["send", planes],
                                        [3, b""], [3, "send"], ["stop", 3], [planes], [3, foreign, 5], ["send"], ["stop"]]):
            other.do("mpr on", "mpr-tool position", "drag 99 99 99 90")
            with_its_own_lines = other.picture()
            for each, step in itertools.product((view, other), steps):
                if isinstance(step, bytes):
                    each.hand(Record.PLANES, step)
                elif isinstance(step, int):
                    each.post(Command.LINKED_PLANE, step, step)
                else:
                    each.post(Command.SEND_PLANES, 0, "window" if step == "send" else 0)
            with self.subTest(number, mode="mpr"):
                self.assertSamePicture(other.picture(), with_its_own_lines)
            other.do("mpr off")
            with self.subTest(number):
                self.assertSamePicture(other.picture(), view.picture())
                self.assertEqual(*(each.do("next", "previous").all(Notice.SHOWN_RANGE) for each in (view, other)))

    def test_lines_follow_both_viewers_and_go_during_a_drag(self):
        view = self.view(AXIAL.write(self.folder))
        view.do("texts off", "window 3000 100", "zoom 3")

        def columns():
            return list(numpy.flatnonzero((view.greys()[60:-60, 40:-40] == 255).any(axis=0)) + 40)

        view.hand(Record.PLANES, plane_record(SAGITTAL))
        view.post(Command.LINKED_PLANE, 6, 3)
        wanted = [129 + SAGITTAL.position(0, 0, index)[0] * 3 for index in (6, 3)]
        for step, there in [("next", True), ("press 9 9", False), ("release 9 9", True),
                            ("post 32786 0 1", False), ("post 32786 0 0", True), ("post 32795 0 0", False)]:
            view.do(step)
            numpy.testing.assert_allclose(columns(), wanted if there else [], atol=1.3, err_msg=step)

    def test_no_line_for_planes_that_are_parallel_or_miss_or_have_another_frame(self):
        for leading, attributes in [(dataclasses.replace(AXIAL, orientation=(1, 0, 0, 0, 0.866025, 0.5)), {}),
                                    (dataclasses.replace(SAGITTAL, centre=(70, 0, 0)), {}),
                                    (SAGITTAL, dict(FrameOfReferenceUID=uid("another")))]:
            view = self.pair(leading, AXIAL, **attributes)
            view.do("image 6")
            self.assertEqual(len(self.lines(view)), 0)


def blend(own, partners, share=64):
    return (own * share + partners * (128 - share)) // 128


class Fusion(CouplingTest):
    def assertBlend(self, view, share=64):
        """But for texts, letters and marks, which are the first viewer's."""
        first, second = view.picture(), view.picture("partner-picture")
        wanted = blend(first, HOT[second[..., 0]], share)
        fused = view.picture("fused-picture")
        wrong = (fused != wanted).any(axis=2) & (fused != first).any(axis=2) & (second.ptp(axis=2) == 0)
        self.assertLess(wrong.mean(), 0.001)
        self.assertGreater((fused != first).any(axis=2).mean(), 0.05)

    def test_every_byte_is_blended_and_the_rest_is_black(self):
        view = self.view(Phantom(size=(37, 21, 3), body=200).write(self.folder), size=(203, 203))
        view.do("texts off", "post 32836 1 0", "post 32791 0 window", "zoom 1")
        own = view.picture()
        left, top, right, bottom = 83, 91, 120, 112
        for width, rows in (37, 21), (41, 5), (1, 1):
            colours = numpy.random.default_rng(1).integers(0, 256, (rows, width, 3))
            record = numpy.pad(colours[::-1, :, ::-1].reshape(rows, -1), ((0, 0), (0, -3 * width % 4)))
            self.assertEqual(view.hand(Record.CELL_PICTURE, record.astype("u1").tobytes(), words(width, rows)).answer, 1)
            wanted = own.copy()
            wanted[top:bottom, left:right] = 0
            colours = colours[:, max(width - 37, 0) // 2:][:, :37]
            y, x = top + (21 - rows) // 2, left + (37 - colours.shape[1]) // 2
            place = slice(y, y + rows), slice(x, x + colours.shape[1])
            wanted[place] = blend(own[place], colours)
            self.assertSamePicture(view.picture(), wanted)

    def test_the_blend_follows_either_viewer(self):
        view = self.pair(Phantom(size=(64, 64, 7), spacing=(1, 1, 4), body=70),
                         Phantom(size=(32, 32, 7), spacing=(2, 2, 4), body=70), size=(259, 259))
        view.do("viewer 2", "image 3", "fusion on", "viewer 1")
        self.assertBlend(view)
        view.do("fusion off", "viewer 2", "resize 150 340", "viewer 1")
        for steps in [["grid 2 1", "fusion on"], ["image 3"], ["window 0 500"], ["viewer 2", "next", "viewer 1"],
                      ["viewer 2", "window 300 900", "viewer 1"], ["image 1", "grid 2 2"], ["double-click 199 199"],
                      ["pan 9 9"], ["next"], ["viewer 2", "double-click 9 9", "viewer 1"],
                      ["viewer 2", "double-click 199 9", "viewer 1"], ["grid 3 3"]]:
            with self.subTest(steps):
                view.do(*steps)
                self.assertBlend(view)

    def test_the_blend_changes_with_all_that_either_shows(self):
        paths = Phantom(size=(64, 64, 20), body=70).write(self.folder)
        for path in paths:
            image = pydicom.dcmread(path)
            states.add_overlay(image, 0x6000, states.plane((64, 64), (10, 10, 30, 9)))
            image.save_as(path)
        view = self.view(paths, size=(259, 259), options=["--beside", self.folder])
        view.do("texts off", "viewer 2", "texts off", "viewer 1")
        in_both_modes = [["texts on"], ["measure length", "drag 90 40 60 90"], ["delete", "measure off"], ["texts off"]]
        of_images = [["mark 99 99"], ["own-view 99 99"], ["clear-own-views"], ["overlays off"], ["overlays on"],
                     ["tool sharpen", "drag 90 140 90 60"], ["tool window", "drag 90 140 90 130"],
                     ["viewer 2", "zoom 3", "state 0", "viewer 1"]]
        for mode, cases in ("mpr off", in_both_modes + of_images), ("mpr on", in_both_modes):
            view.do(mode, "fusion on")
            for steps in cases:
                with self.subTest(steps, mode=mode):
                    view.do(*steps)
                    before = view.picture("fused-picture")
                    view.do(*(f"{step} and post {Command.REDRAW} 0 0" for step in ("viewer 2", "viewer 1")))
                    self.assertSamePicture(view.picture("fused-picture"), before)
        view.do("colours on", "invert")
        before = view.picture("fused-picture")
        view.post(Command.REPAINT)
        self.assertSamePicture(view.picture("fused-picture"), before)

    def test_the_blend_takes_the_cells_that_the_second_chooses(self):
        series = Phantom(size=(64, 64, 20), body=70)
        for steps in ["grid 2 2"], ["grid 2 1", "next", "grid 1 1"], ["own-view 99 99", "mpr on", "mpr off"]:
            with self.subTest(steps):
                view = self.pair(series, series, size=(259, 259))
                view.do("image 9", "fusion on", "viewer 2", *steps, "viewer 1")
                self.assertBlend(view)

    def test_fused_viewers_show_all_their_images_alike(self):
        series = Phantom(size=(64, 64, 20), body=70)
        for steps in [["mark 9 9", "marked", "fusion on", "viewer 2", "image 14"],
                      ["fusion on", "mark 9 9", "marked", "viewer 2", "next"],
                      ["grid 2 2", "fusion on", "own-view 9 9", "turn right"],
                      ["grid 2 2", "own-view 9 9", "fusion on", "turn right"],
                      ["grid 2 2", "mpr on", "fusion on", "mpr off"],
                      ["viewer 2", "grid 2 2", "mpr on", "fusion on", "mpr off"]]:
            with self.subTest(steps):
                view = self.pair(series, series, size=(259, 259))
                view.do("image 5", *steps, "viewer 1")
                self.assertSamePicture(view.picture("partner-picture")[20:], view.picture()[20:])  # below the marks
                self.assertBlend(view)

    def test_each_keeps_its_own_inversion_and_the_blend_its_colours(self):
        paths, beside = (Phantom((64, 64, 7), body=70).write(self.folder / name) for name in ("first", "second"))
        os.truncate(beside[2], 5000)
        for steps in ["viewer 2", "invert", "fusion on"], ["fusion on", "viewer 2", "invert"]:
            view, plain = (self.view(paths, options=["--beside", beside[0].parent]) for _ in range(2))
            plain.do("fusion on")
            view.do(*steps)
            for image in "image 2", "image 3":
                for each in view, plain:
                    each.do(image, "viewer 1")
                for step in "picture", "fused-picture":
                    with self.subTest(steps, image=image, picture=step):
                        self.assertSamePicture(view.picture(step), plain.picture(step))

    def test_the_blend_of_a_grid_has_a_gap_for_a_damaged_image(self):
        for damaged in range(2):
            paths, beside = series = [Phantom((64, 64, 20), body=70).write(self.folder / name) for name in ("first", "second")]
            os.truncate(series[damaged][9], 5000)
            view = self.view(paths, options=["--beside", beside[0].parent])
            view.do("texts off", "viewer 2", "texts off", "viewer 1", "fusion on", "image 9")
            for steps in ["grid 2 2"], ["window 300 900"], ["viewer 2", "window 300 900", "viewer 1"], ["next"], ["grid 2 1"]:
                with self.subTest(steps, damaged=damaged):
                    view.do(*steps)
                    self.assertBlend(view)

    def test_a_view_of_its_own_ends_at_once_and_leaves_the_cell_enlarged(self):
        series = Phantom((64, 64, 20), body=70)
        view = self.pair(series, series)
        view.do("fusion on", "grid 2 2", "double-click 200 200")
        before = [view.picture(step) for step in ("picture", "partner-picture", "fused-picture")]
        view.do("own-view 90 90")
        for picture, step in zip(before, ("picture", "partner-picture", "fused-picture")):
            self.assertSamePicture(view.picture(step), picture)

    def test_colours_and_a_coupling_leave_each_other_alone(self):
        series = Phantom(size=(64, 64, 9), body=70)
        for steps in [["tandem on", "image 4", "colours on"], ["colours on", "tandem on"], ["fusion on", "colours on"],
                      ["colours on", "fusion on", "mpr on"], ["tandem on", "mpr on", "colours on"],
                      ["colours on", "tandem on", "last", "tandem off"]]:
            with self.subTest(steps):
                view = self.pair(series, series)
                view.do(*steps, "wheel 2")
                greys = view.picture("partner-picture")  # but for the lines of the planes
                self.assertSamePicture(view.picture(), HOT[greys[..., 0]], where=greys.ptp(axis=2, keepdims=True) == 0)

    def test_the_blend_takes_the_size_of_either_window(self):
        series = Phantom(size=(64, 64, 7), body=70)
        view = self.pair(series, series, size=(259, 259))
        view.do("fusion on")
        for viewer in 2, 1:
            view.do(f"viewer {viewer}", "resize 150 120", "next", "resize 259 259", "viewer 1")
            self.assertBlend(view)
        view.do("mpr on", "navigation resize 150 120")
        self.assertBlend(view)

    def test_the_user_is_told_of_strangers(self):
        series, prone = Phantom(size=(32, 32, 3)), [-1, 0, 0, 0, -1, 0]
        for attributes, doubts in [(dict(PatientName="Other", PatientID="1"), ["tandem of two different patients",
                                                                               "fusion of two different patients"]),
                                   (dict(FrameOfReferenceUID=uid("other")), ["tandem of two frames of reference",
                                                                             "fusion of two frames of reference"]),
                                   (dict(ImageOrientationPatient=prone), ["fusion of images that are turned otherwise"]),
                                   (dict(PixelSpacing=[0.7, 0.67]), ["fusion of images with pixels of other proportions"]),
                                   (dict(PatientName="Phantom^K."), [])]:
            view = self.pair(series, series, **attributes)
            view.do("tandem on", "fusion on", "fusion off")
            self.assertEqual(view.warnings(), "".join(f"viewer: {doubt}\n" for doubt in doubts))

    def test_images_without_a_place_are_not_coupled(self):
        series = Phantom(size=(32, 32, 3))
        for bond in "tandem on", "fusion on":
            view = self.pair(series, series, ImagePositionPatient=None)
            view.do(bond, "viewer 2", "last", "zoom 3", "viewer 1", "invert")
            self.assertRegex(view.warnings(), "^viewer: These images aren't coupled: .* where its images lie.\n$")
            self.assertEqual((view.status()["index"], self.second_index(view)), (0, 2))

    def test_other_fields_of_view_lie_in_one_place_however_the_cell_cuts_them(self):
        ct = Phantom(size=(128, 128, 6), spacing=(1, 1, 4), body=75, centre=(0, 0, 4.5))
        for mode, size in ("mpr off", 130), ("mpr on", 259):
            view = self.pair(ct, Phantom(size=(42, 42, 6), spacing=(4, 4, 4), body=75, centre=(0, 0, 4.5)),
                             size=(size, size))
            view.do("image 3", "fusion on", mode, "tool pan")
            for steps in ["drag 50 50 65 50"], ["drag 50 50 10 30"], ["wheel -4 ctrl"], ["drag 50 50 90 99"]:
                with self.subTest(steps, mode=mode):
                    view.do(*steps)
                    self.assertBlend(view)

    def test_a_colour_map_is_blended_in_its_own_colours(self):
        grey = Phantom((64, 48, 5), body=60)
        view = self.pair(grey, grey, **COLOUR_MAP)
        view.do("fusion on")
        for steps in [], ["next", "zoom 3"], ["grid 2 1"], ["viewer 2", "pan 9 9", "viewer 1"]:
            view.do(*steps)
            first, second = view.picture(), view.picture("partner-picture")
            self.assertSamePicture(view.picture("fused-picture")[40:-40, 60:-60], blend(first, second)[40:-40, 60:-60])

    def test_the_seconds_lens_and_prints_are_as_grey_as_its_window(self):
        series = Phantom((64, 64, 16), body=60)
        for mode in "mpr off", "mpr on":
            view, seen = self.pair(series, series), []
            for number, bond in enumerate(["tandem on", "fusion on"]):
                folder = self.folder / f"{mode} {number}"
                view.do("viewer 1", bond, mode, "viewer 2", "lens on", "click 64 64", f"print-screen {folder}")
                [record] = read_job(folder, read_print_record)[0].values()
                seen.append((view.picture(), record.pixels))
            for got, wanted in zip(*seen):
                with self.subTest(mode):
                    self.assertSamePicture(got, wanted)

    def test_other_slices_are_blended_in_one_cell(self):
        series = Phantom(size=(64, 64, 20), body=70)
        for other in (dataclasses.replace(series, size=(64, 64, 4), spacing=(1, 1, 5)),
                      dataclasses.replace(series, reverse=True), dataclasses.replace(series, centre=(0, 0, 3))):
            view = self.pair(series, other)
            for steps in ["image 7", "grid 2 2", "fusion on"], ["image 9", "grid 2 2"]:
                view.do(*steps)
                status = view.status()
                self.assertEqual((status["columns"], status["index"]), (1, int(steps[0][-1]) - 1))
                self.assertBlend(view)

    def test_volumes_are_blended_with_the_weight_that_a_drag_gives(self):
        view = self.pair(Phantom(size=(64, 64, 64), body=70), Phantom(size=(32, 32, 32), spacing=(2, 2, 2), body=70),
                         size=(400, 400))
        told = view.do("fusion on", "mpr on")
        self.assertEqual([kind for kind, _ in told.records[-4:]], [words(Record.MPR_CELL_PICTURE, n) for n in range(4)])
        for steps, share in [([], 64), (["wheel 9"], 64), (["window 0 600"], 64), (["fusion off", "fusion on"], 64),
                             ([f"post {int(Notice.PARTNER_ZOOM)} 0 20000"], 64),
                             (["mpr-tool point", "click 398 3"], 64),  # beside the plane
                             ([f"post {int(Command.MPR_FIT)} 0 0"], 64),
                             (["weight-tool", "drag 99 99 99 48"], 96), (["drag 99 9 99 390"], 0)]:
            with self.subTest(steps):
                view.do(*steps)
                self.assertBlend(view, share)

        for steps in ["mpr off"], ["mpr on"], ["turn right"], ["mpr on"], ["viewer 2", "grid 2 2", "viewer 1"], \
                ["viewer 2", "mark 99 99", "marked", "viewer 1", "mpr on"]:  # of fewer images than planes
            with self.subTest(steps):
                view.do(*steps)
                self.assertBlend(view, 0)

        # An inverted view keeps its colours.
        before = view.picture("fused-picture")
        view.do("viewer 2", "invert", "viewer 1")
        self.assertSamePicture(view.picture("fused-picture"), before)


if __name__ == "__main__":
    unittest.main()
