"""MPR mode, held against reslices by numpy. Vectors are (x, y, z) of the volume: along a row, down, and up the views."""
import dataclasses
import itertools
import struct
import unittest

import numpy
import pydicom

import presentation_states as states
from measuring_test import MeasuringTest
from phantom import AIR, Phantom
from probing import sample
from viewing import Command, Notice, Record, ViewerTest, bounds, cells, edge_letters, windowed, words

# A cube of 45 mm. At this zoom every voxel is an odd number of pixels wide and high, and so has one at its middle.
PHANTOM = Phantom(size=(75, 25, 15), spacing=(0.6, 1.8, 3))
COUNTS, SPACINGS = numpy.array(PHANTOM.size), numpy.array(PHANTOM.spacing)
# The gantry is tilted, and the slices still lie 3 mm apart.
TILTED = dataclasses.replace(PHANTOM, spacing=(0.6, 1.8, 3.125), orientation=(1, 0, 0, 0, 0.96, -0.28), advance=(0, 0, 1))
CELL, SIZE, PIXELS_A_COLUMN, WINDOW = 300, (603, 603), 3, (500, 3060)
X, Y, Z = numpy.eye(3)
RIGHT, DOWN, NORMAL = (X, X, Y), (Y, -Z, -Z), (2, 1, 0)  # by view
OBLIQUE = 3
PROJECTIONS = {"middle": lambda slab, axis: slab.take(slab.shape[axis] // 2, axis), "minimum": numpy.min,
               "mean": numpy.mean, "maximum": numpy.max}


def at(view, right=0, down=0):
    """A point of the window, counted from the middle of a cell of the grid."""
    return "%d %d" % (151 + 301 * (view % 2) + right, 151 + 301 * (view // 2) + down)


def side(direction):
    axis = abs(direction).argmax()
    return ("RL", "AP", "FH")[axis][int(direction[axis] > 0)]


def red(picture):
    return (picture == (255, 0, 0)).all(axis=2)


def pixel_size(view):
    """In mm, the same in both directions: a sphere is round."""
    return SPACINGS @ RIGHT[view] / PIXELS_A_COLUMN


def samples(cell, view, counts):
    """The grey at the middle of each sample of a plane, and -1 where a line, a text or the cell's edge is."""
    greys = numpy.where(cell.ptp(axis=2) == 0, cell[..., 1], -1)
    places = []
    for direction, count in zip((DOWN[view], RIGHT[view]), counts):
        pitch = round(SPACINGS @ abs(direction) / pixel_size(view))
        places.append(CELL // 2 - count * pitch // 2 + pitch // 2 + pitch * numpy.arange(count))
    clear = numpy.outer(*(abs(along - CELL // 2) < 114 for along in places))
    return numpy.where(clear, greys[numpy.ix_(*(along.clip(0, CELL - 1) for along in places))], -1)


def reslice(volume, view, first, count=1, mode="middle"):
    slab = volume.take(range(first, first + count), NORMAL[view])
    plane = PROJECTIONS[mode](slab, NORMAL[view]).T
    return windowed(plane if view == 0 else plane[::-1], *WINDOW)


def interpolate(volume, places):
    low = numpy.floor(places).astype(int).clip(0, COUNTS - 2)
    return sum(volume[tuple(numpy.moveaxis(low + corner, -1, 0))] * (1 - abs(places - low - corner)).prod(axis=-1)
               for corner in itertools.product((0, 1), repeat=3))


class MprTest(ViewerTest):
    def enter(self, phantom=PHANTOM, paths=None, **options):
        """Also sets `volume`, by x, y and z, for the side that the viewer says is up."""
        view = self.view(paths or phantom.write(self.folder), size=SIZE, **options)
        view.entering = view.do("zoom 6", "window %d %d" % WINDOW, "mpr on")
        self.up = phantom.axes()[2]
        self.volume = phantom.values().T
        if edge_letters(cells(view.greys(), 2, 2)[1])[1] != side(self.up):
            self.up, self.volume = -self.up, self.volume[..., ::-1]
        return view

    def shows(self, cell, view, wanted, tolerance=1):
        seen = samples(cell, view, wanted.shape)
        compared = (seen >= 0) & (wanted >= 0)
        return compared.mean() > 0.25 and (abs(seen - wanted)[compared] <= tolerance).all()

    def shows_voxel(self, picture, voxel):
        return all(self.shows(cell, n, reslice(self.volume, n, voxel[NORMAL[n]]))
                   for n, cell in enumerate(cells(picture, 2, 2)[:OBLIQUE]))

    def assertShowsVoxel(self, view, *voxel):
        self.assertTrue(self.shows_voxel(view.picture(), voxel or COUNTS // 2))


class Planes(MprTest):
    def test_letters_and_planes_tell_the_truth_however_the_stack_was_acquired(self):
        for orientation, reverse in itertools.product(("axial", "coronal", "sagittal"), (False, True)):
            with self.subTest(orientation=orientation, reverse=reverse):
                phantom = dataclasses.replace(PHANTOM, orientation=orientation, reverse=reverse)
                view = self.enter(phantom)
                axes = numpy.array([*phantom.axes()[:2], self.up])
                for n, cell in enumerate(cells(view.greys(), 2, 2)[:OBLIQUE]):
                    edges = (-RIGHT[n], -DOWN[n], RIGHT[n], DOWN[n])
                    self.assertEqual(edge_letters(cell), "".join(side(edge @ axes) for edge in edges))
                    self.assertNotEqual(edge_letters(cell)[1], "F")
                view.do("mpr-tool point", "click " + at(0, 45, -27), "click " + at(1, 45, -30))
                self.assertShowsVoxel(view, 37 + 15, 12 - 3, 7 + 2)

                for plane, letters in ("axial", "RLAP"), ("coronal", "RLHF"), ("sagittal", "APHF"):
                    view.do("plane " + plane)
                    self.assertEqual(set(edge_letters(view.greys()[1:-1, 1:451])), set(letters))
                view.close()

    def assertShowsTilted(self, view, below=0):
        """The middle of the slices of `TILTED`, with so many blank ones under them."""
        # Together they are 7 rows higher than one of them.
        images, shift = COUNTS + (0, 7, 0), numpy.array([0, 0.28 / 0.96, 0])
        counts = images + (0, 0, below)
        for n, cell in enumerate(cells(view.picture(), 2, 2)[:OBLIQUE]):
            down, right = (numpy.outer(numpy.arange(count) - (count - 1) / 2, direction * SPACINGS)
                           for direction in (DOWN[n], RIGHT[n]) for count in [counts @ abs(direction).astype(int)])
            points = down[:, None] + right - (0, 0, below / 2 * SPACINGS[2])
            points[..., NORMAL[n]] = ((images // 2 - (images - 1) / 2) * SPACINGS)[NORMAL[n]]
            voxels = (points + points[..., 2:] * shift) / SPACINGS + (COUNTS - 1) / 2
            inside = ((voxels > -0.01) & (voxels < COUNTS - 0.99)).all(axis=2)
            wanted = windowed(numpy.where(inside, interpolate(self.volume, voxels), AIR), *WINDOW)
            self.assertTrue(self.shows(cell, n, wanted, tolerance=2), n)

    def test_the_slices_of_a_tilted_gantry_lie_where_they_were_taken(self):
        for reverse in False, True:
            view = self.enter(dataclasses.replace(TILTED, reverse=reverse))
            self.assertShowsTilted(view)
            view.post(Command.SEND_VOLUME_BOX, 0, "window")
            centre, extents = numpy.frombuffer(view.record(Record.VOLUME_BOX)).reshape(2, 3)
            numpy.testing.assert_allclose(extents, (45, 45 + 7 * 1.8, 45))
            view.hand(Record.VOLUME_BOX, struct.pack("<6d", *centre - (0, 0, 6), *extents + (0, 0, 12)))
            self.assertShowsTilted(view, below=4)

            view.do("navigation angle 120")
            greys = view.picture("navigation picture")[..., 1]
            down, right = numpy.argwhere(greys >= greys.max() - 1).mean(axis=0).astype(int)
            view.do(f"navigation pick {right} {down}")
            for cell in cells(view.picture(), 2, 2)[:OBLIQUE]:
                self.assertGreater(cell[40:-40, 40:-40, 1].max(), 160)  # only the bead is as bright
            view.close()

    def test_a_slab_shows_what_its_lines_enclose_in_every_mode(self):
        view = self.enter()
        for n in range(OBLIQUE):
            axis = NORMAL[n]
            first, count = COUNTS[axis] // 2 + 3 - 2, 5
            view.do("mpr-tool position", f"drag {at(n)} {at(n, 0, -6)}", "mpr-tool thickness", f"drag {at(n)} {at(n, 0, -4)}")
            for mode in PROJECTIONS:
                with self.subTest(view=n, mode=mode):
                    view.do("slab " + mode)
                    grid = cells(view.picture(), 2, 2)
                    for cell in grid[n], grid[OBLIQUE]:
                        self.assertTrue(self.shows(cell, n, reslice(self.volume, n, first, count, mode)))
            for other in {0, 1, 2} - {n}:
                level = DOWN[other][axis] != 0
                borders = (numpy.array([first, first + count]) - COUNTS[axis] / 2) * SPACINGS[axis] / pixel_size(other)
                wanted = sorted(CELL / 2 + borders * (DOWN[other] + RIGHT[other])[axis])
                lines = numpy.flatnonzero(red(grid[other]).mean(axis=int(level)) > 0.5)
                numpy.testing.assert_allclose(lines, wanted, atol=1.5)
        view.post(Command.MPR_FUSION_TOOL)  # they would lie over the blend
        self.assertFalse(red(view.picture()).any())

    def test_the_oblique_view_follows_a_dragged_line_about_every_axis(self):
        view = self.enter()
        view.do("mpr-tool position")
        cosine, sine = 0.8, -0.6
        for base, turned in itertools.permutations(range(OBLIQUE), 2):
            with self.subTest(base=base, turned=turned):
                view.do("reset", "click " + at(turned, 60, 60), "click " + at(base, 60, 60))
                level = DOWN[turned][NORMAL[base]] != 0
                end = -1 if base < turned else 1
                grip, goal = numpy.array([(100, 0), (80, -60)] if level else [(0, 100), (60, 80)]) * end
                pivot, hit = view.do("hover " + at(turned, *grip)).last(Notice.MPR_HOVER)
                self.assertTrue(hit)
                view.do(f"drag {at(turned, *grip)} {pivot % 65536 + goal[0]} {pivot // 65536 + goal[1]}")

                r, d = RIGHT[turned], DOWN[turned]
                turn = numpy.eye(3) + numpy.outer((cosine - 1) * r + sine * d, r) + numpy.outer((cosine - 1) * d - sine * r, d)
                steps = []
                for direction in DOWN[base], RIGHT[base]:
                    spacing = SPACINGS @ abs(direction)
                    count = COUNTS @ abs(direction) if direction[NORMAL[turned]] else numpy.hypot(45, 45) // spacing
                    steps.append(numpy.outer(numpy.arange(count) - (count - 1) / 2, turn @ direction * spacing))
                places = (steps[0][:, None] + steps[1]) / SPACINGS + (COUNTS - 1) / 2
                inside = ((places > 0.01) & (places < COUNTS - 1.01)).all(axis=2)
                wanted = numpy.where(inside, windowed(interpolate(self.volume, places), *WINDOW), -1)
                self.assertTrue(self.shows(cells(view.picture(), 2, 2)[OBLIQUE], base, wanted, tolerance=2))

    def test_no_move_onto_a_line_or_off_it_is_passed_over(self):
        view = self.enter()
        view.do("mpr-tool position", "click " + at(0))
        places = [at(1, 100), at(1, 90), at(1, 90, 60), at(2, 100), at(2, 90), at(2, 90, 60)]
        slowly = [view.do("hover " + place).last(Notice.MPR_HOVER) for place in places]
        self.assertEqual([hit for _, hit in slowly], [1, 1, 0, 1, 1, 0])
        quickly = " and ".join(f"post {0x200} 0 {place.replace(' ', '|')}" for place in places)
        told = view.do(quickly).all(Notice.MPR_HOVER)
        self.assertEqual(*([notice for notice, _ in itertools.groupby(notices)] for notices in (told, slowly)))

        view.post(Command.MPR_FUSION_PARTNER, 0, "window")
        asked = view.do("click " + at(0), f"{quickly} and {quickly}").records
        self.assertIn(len(asked), range(4, 8), "a partner is asked about a line, not about each move over it")

    def test_no_gesture_leaves_a_plane_or_a_line_to_the_next_redraw(self):
        view = self.enter()
        pick = "navigation pick 200 150"
        for steps in [["mpr-tool point", "plane sagittal"], ["mpr-tool point", "click " + at(1, 140, 140)],
                      ["mpr-tool point", "click " + at(OBLIQUE)], ["mpr-tool position", "click " + at(1), f"post {Command.MPR_FUSION_TOOL} 0 0"],
                      ["mpr-tool point", "press " + at(0), "move " + at(1, 0, 40), "release " + at(1, 140, 140)],
                      ["mpr-tool point", "press " + at(0), pick, "release " + at(0, 140, 140)],
                      ["tool pan", "press " + at(0), pick, "release " + at(0)],
                      ["mpr-tool position", "press " + at(0), "move " + at(0, 0, 40), "tool pan", "release " + at(0)]]:
            with self.subTest(steps):
                view.do("plane all", "reset", "wheel 1 ctrl", *steps)
                before = view.picture()
                view.post(Command.REDRAW)
                self.assertSamePicture(view.picture(), before)

    def test_the_wheel_stops_at_the_end_and_a_reset_goes_back(self):
        view = self.enter()
        before = view.picture()
        self.assertEqual(view.do("wheel -16").all(Notice.MPR_SLAB_AT_END), [(0, 1)] * 2)
        self.assertShowsVoxel(view, 37, 12, 14)
        view.do("tool pan", f"drag {at(0)} {at(0, 20, 9)}", "wheel 2 ctrl", "window 0 100", "invert on")
        self.assertEqual(view.do("reset").last(Notice.WINDOW), (WINDOW[1] * 10000, WINDOW[0] * 10000))
        self.assertSamePicture(view.picture(), before)
        view.do("resize 903 903", "fit", "plane axial", "plane all and reset", "resize 603 603")
        self.assertShowsVoxel(view)
        view.do("next")
        self.assertShowsVoxel(view, 37, 12, 6)

    def test_a_pick_in_the_navigation_view_goes_to_the_brightest_voxel(self):
        for reverse in False, True:
            view = self.enter(dataclasses.replace(PHANTOM, reverse=reverse))
            bead = numpy.argwhere(self.volume == self.volume.max())
            for angle in 0, 120, 270:
                with self.subTest(reverse=reverse, angle=angle):
                    view.do("reset", f"navigation angle {angle}")
                    greys = view.picture("navigation picture")[..., 1]
                    down, right = numpy.argwhere(greys >= greys.max() - 1).mean(axis=0).astype(int)
                    view.do(f"navigation pick {right} {down}")
                    picture = view.picture()
                    self.assertTrue(any(self.shows_voxel(picture, voxel) for voxel in bead))
                    self.assertTrue(red(view.picture("navigation picture")).any())
            view.do("wheel 1")
            self.assertFalse(red(view.picture("navigation picture")).any())

    def test_the_navigation_view_shows_the_whole_volume_from_every_side(self):
        paths = Phantom(size=(128, 80, 6), spacing=(3, 3, 3)).write(self.folder)
        image = pydicom.dcmread(paths[3])
        values = image.pixel_array.copy()
        values[38:42, 112:116] = 4000  # 150 mm to the side
        image.PixelData = values.tobytes()
        image.save_as(paths[3])
        view = self.view(paths, size=SIZE)
        view.do("mpr on", "navigation")
        for angle in range(0, 360, 30):
            view.do(f"navigation angle {angle}")
            self.assertGreater(view.picture("navigation picture")[..., 1].max(), 200, angle)

    def test_a_target_stays_on_its_place_in_a_plane_that_is_enlarged(self):
        view = self.view(Phantom(size=(256, 256, 8)).write(self.folder), size=SIZE)
        view.do("zoom 2", "mpr on", "mpr-tool point", "click " + at(0, 45, -20))
        # The axial view has a pixel for each mm, and the others two.
        for cell, place in zip(cells(view.picture(), 2, 2), (45, 2 * 45, 2 * -20)):
            self.assertAlmostEqual(numpy.argwhere(red(cell))[:, 1].mean(), CELL / 2 + place, delta=2)

    def test_the_navigation_view_is_turned_inverted_resized_and_repainted(self):
        view = self.enter()

        def shown(*steps):
            view.do(*steps)
            return view.picture("navigation picture")
        first, second, last = shown("navigation"), shown("navigation angle 30"), shown("navigation angle 330")
        for steps, wanted in [(["navigation next"], first), (["navigation next"], second),
                              (["navigation previous and navigation previous"], last)]:
            self.assertSamePicture(shown(*steps), wanted)
        self.assertLess(last[200, 30, 0], 10)
        self.assertGreater(shown("invert on")[200, 30, 0], 245)
        self.assertSamePicture(shown("invert off"), last)
        self.assertLess(numpy.percentile(abs(shown("navigation resize 200 200") - last[::2, ::2]), 90), 8)

        # Any window will do: the viewer's own has been painted over.
        view = self.enter()
        view.post(Command.OPEN_NAVIGATION, 0, "window")
        projection = view.picture()
        view.post(Command.REPAINT)
        self.assertTrue((view.picture() != projection).any())
        view.post(Command.NAVIGATION_REPAINT)
        self.assertSamePicture(view.picture(), projection)

    def test_the_cross_of_a_point_leaves_with_its_view(self):
        view = self.enter()
        view.do("double-click " + at(OBLIQUE), "mpr-tool point", "click 540 60")
        self.assertTrue(red(view.picture()).any())
        view.do("plane all")
        self.assertFalse(red(cells(view.picture(), 2, 2)[OBLIQUE]).any())

    def test_a_tool_is_chosen_for_good_or_for_one_drag(self):
        view = self.enter()
        drag, one_drag = f"drag {at(0)} {at(0, 0, 67)}", f"post {Command.SET_MOUSE_TOOL} 0 9"
        middle_drag = [f"post {0x207} 16 99|99", "move 99 166", f"post {0x208} 0 99|166"]
        for steps, centre in [(["tool window"], 833.3), ([one_drag], None), ([], 1166.7),
                              ([one_drag, f"post {Command.MPR_RESTORE_TOOL} 0 0"], 1500), (["tool zoom"], None),
                              (middle_drag, 1833.3)]:
            before = view.picture()
            told = view.do(*steps, drag).last(Notice.WINDOW)
            self.assertEqual(told and round(told[1] / 10000, 1), centre, steps)
            self.assertTrue((view.picture() != before).any())

    def test_a_slice_that_failed_is_left_out(self):
        paths = PHANTOM.write(self.folder)
        paths[9].write_bytes(paths[9].read_bytes()[:-300])
        view = self.enter(paths=paths)
        self.volume[..., 9] = self.volume.min()
        self.assertShowsVoxel(view)

    def test_the_first_slice_does_not_decide_the_sign_of_the_others(self):
        for name, shift, first_intercept in ("only the others negative", 0, 0), ("only the others high", 32000, -1):
            with self.subTest(name):
                paths = PHANTOM.write(self.folder, RescaleIntercept=shift - 1024, BitsStored=12, HighBit=11)
                first = pydicom.dcmread(paths[0])
                first.RescaleIntercept = first_intercept
                first.save_as(paths[0])
                view = self.enter(paths=paths)
                view.do(f"window {WINDOW[0] + shift} {WINDOW[1]}")
                self.volume[..., 0] += 1024 + first_intercept - shift
                self.assertShowsVoxel(view)

    def test_all_slices_take_the_rescale_of_the_chosen_state(self):
        paths = PHANTOM.write(self.folder)
        state = states.new_state([pydicom.dcmread(path) for path in paths])
        state.update(states.item(RescaleSlope=1, RescaleIntercept=-724, RescaleType="HU"))
        for damaged in False, True:  # the first one, which is on show
            if damaged:
                paths[0].write_bytes(paths[0].read_bytes()[:-300])
            view = self.enter(paths=paths, states=self.save(state))
            self.volume[..., :damaged] = AIR
            self.volume += 300
            self.assertShowsVoxel(view)
            view.do("mpr off", "image 2", "state 0", "image 1", "window %d %d" % WINDOW, "zoom 6", "mpr on")
            self.volume -= 300
            self.assertShowsVoxel(view)


class Lengths(MprTest, MeasuringTest):
    def test_a_length_in_the_coronal_view_is_the_true_one(self):
        view = self.enter()
        view.do("measure length", f"drag {at(1, -100, 80)} {at(1, -10, -40)}")
        self.assertShows(view, "30.00 mm", at=at(1))

    def test_a_drag_in_another_view_leaves_a_length_alone(self):
        view = self.enter()
        view.do("measure length", f"drag {at(0, -50, 20)} {at(0, 50, 20)}", f"drag {at(OBLIQUE)} {at(OBLIQUE, 20, 30)}",
                f"drag {at(OBLIQUE)} {at(0, 20, 30)}")
        self.assertShows(view, "20.00 mm", at=at(1))


class Modes(MprTest):
    def test_entering_takes_the_window_and_tells_the_range_of_values(self):
        view = self.enter()
        self.assertEqual(view.entering.all(Notice.MPR_VALUE_RANGE), [(2000, -1000)])
        self.assertEqual(view.post(Command.MPR_WINDOW, 1, words(400, -40)).all(Notice.MPR_WINDOW), [(-40, 400)])
        self.assertEqual(view.post(Command.MPR_WINDOW, 0, words(400, -40)).all(Notice.MPR_WINDOW), [])
        self.assertEqual(view.post(Command.MPR_RENEW).last(Notice.WINDOW), (3000_0000, 500_0000))

    def test_commands_choose_their_mode(self):
        view = self.view(PHANTOM.write(self.folder))
        for command, lparam, mpr in [
                (Command.MPR_SHOW_ALL, 0, 0), (Command.MPR_SLAB_MEAN, 0, 1), (Command.SHOW_IMAGE, 3, 1),
                (Command.CANCEL_JOB, 0, 1), (Command.SEND_PLANES, 0, 1), (Command.REDRAW, 0, 1), (Command.BARRIER, 0, 0),
                (Command.SET_MOUSE_TOOL, 10, 1), (Command.SET_MOUSE_TOOL, 17, 1), (Command.SET_MOUSE_TOOL, 3, 0),
                (Command.SET_MOUSE_TOOL, 14, 0), (Command.SET_MOUSE_TOOL, 13, 1), (Command.SET_MOUSE_TOOL, 0, 0),
                (Command.MPR_INVERT, 0, 1), (Command.ATTACH, "window", 0), (Command.MPR_MODE, 1, 1), (Command.MPR_MODE, 0, 0)]:
            view.post(command, 0, lparam)
            self.assertEqual(view.status()["mpr"], mpr, command.name)

    def test_spare_numbers_do_nothing_but_choose_their_mode(self):
        view = self.enter()
        of_images = [32792, 32793, 32809, *range(32818, 32822)]
        of_mpr = [32901, *range(32903, Command.LAST_MPR_SWITCH + 1)]
        for pair in zip(of_images, of_mpr, strict=True):
            for mpr, number in enumerate(pair):
                view.post(number)
                self.assertEqual(view.status()["mpr"], mpr, number)

        of_neither = [Command.SPARE_SWITCH, Command.SPARE_MEASUREMENT, Command.SPARE, Command.READY, 32861, 32867, 32881,
                      *range(32883, 32890), *range(32930, 32940)]
        for mode in "mpr on", "mpr off":
            view.do(mode)
            before = view.picture()
            told = view.do(" and ".join(f"post {number} window window" for number in of_neither))
            self.assertEqual(told.notices + told.records, [])
            self.assertSamePicture(view.picture(), before)

    def test_records_for_the_other_mode_are_passed_over(self):
        view = self.view(PHANTOM.write(self.folder))
        self.assertEqual(view.hand(Record.MPR_HOVER, bytes(8)).answer, 0)
        for mode, kind, record in [("mpr off", Record.TRIANGULATION_POINT, bytes(24)),
                                   ("mpr on", Record.VIEW_STATE, struct.pack("<2d40x", 3, 90)),
                                   ("mpr on", Record.PLANES, bytes(384)), ("mpr on", Record.CALIBRATION, bytes(8))]:
            view.do(mode)
            before = view.picture()
            self.assertEqual(view.hand(kind, record).answer, 1)
            self.assertSamePicture(view.picture(), before)

    def test_leaving_brings_the_grid_back_with_the_window_of_the_planes(self):
        paths = PHANTOM.write(self.folder)
        view, twin = (self.view(paths, size=SIZE) for _ in range(2))
        for each in view, twin:
            each.do("grid 3 2", "image 5", "zoom 1.5")
        view.do("mpr on", "window 40 400", "double-click " + at(1), "resize 500 400")
        self.assertEqual(view.do("mpr off").last(Notice.WINDOW), (400_0000, 40_0000))
        twin.do("window 40 400", "grid 1 1", "resize 500 400", "grid 3 2")
        self.assertEqual(view.status(), twin.status())
        self.assertSamePicture(view.picture(), twin.picture())

    def test_an_image_is_fitted_behind_fitted_planes(self):
        paths = PHANTOM.write(self.folder)
        view, alone = (self.view(paths, size=(300, 300)) for _ in range(2))
        for steps in [["mpr on", "mpr off"], ["plane axial", "mpr off"], ["plane axial and mpr off"],
                      ["mpr on", "tool pan", "drag 50 50 70 70", "mpr off"], ["zoom 3", "mpr on", "fit", "mpr off"]]:
            for size in "resize 600 600", "resize 300 300":
                with self.subTest(steps, size=size):
                    view.do(*steps, size)
                    alone.do(size)
                    self.assertSamePicture(view.picture(), alone.picture())

    def test_a_voi_table_and_its_window_stay_with_the_images(self):
        table = states.table(range(0, 4000, 5), 12, first=-200)
        paths = dataclasses.replace(PHANTOM, intercept=0).write(
            self.folder, WindowCenter=None, WindowWidth=None, VOILUTSequence=[table])
        paths[3].write_bytes(paths[3].read_bytes()[:-300])
        view = self.view(paths, size=SIZE)
        view.do("image 8", "zoom 6")
        before = view.picture()
        for there in "image 8", "image 4":  # which can't be read
            self.assertEqual(view.do(there, "mpr on").last(Notice.WINDOW), (3000_0000, 500_0000))
            view.do("window 100 800", "mpr off", "image 8")
            self.assertSamePicture(view.picture(), before)

    def test_the_four_views_take_over_any_grid(self):
        view = self.view(PHANTOM.write(self.folder), size=SIZE)
        view.do("grid 1 4000", "mpr on")
        self.assertEqual([edge_letters(cell) for cell in cells(view.greys(), 2, 2)[:3]], ["RALP", "RHLF", "AHPF"])

    def test_without_synchronising_each_mode_keeps_its_window(self):
        (self.folder / "viewer.INI").write_text("[MPR]\nSynchronize=0\nUseWindowLevelMinMax=1\n")
        view = self.view(PHANTOM.write(self.folder), program=self.installed())
        view.do("window 40 400", "mpr on")
        self.assertEqual(view.do("window -900 1000").last(Notice.WINDOW), (600_0000, -700_0000))
        self.assertEqual(view.do("mpr off").last(Notice.WINDOW), (400_0000, 40_0000))
        self.assertEqual(view.do("mpr on").last(Notice.WINDOW), (600_0000, -700_0000))

    def test_each_image_keeps_its_window_while_none_is_chosen_for_the_planes(self):
        paths = PHANTOM.write(self.folder)
        other = pydicom.dcmread(paths[1])
        other.WindowWidth = 300
        other.save_as(paths[1])
        program = self.installed()
        for synchronize in 0, 1:
            (self.folder / "viewer.INI").write_text(f"[MPR]\nSynchronize={synchronize}\n")
            view = self.view(paths, program=program)
            view.do("mpr on", "mpr off")
            self.assertEqual(view.do("next").last(Notice.WINDOW), (300_0000, 100_0000))
            view.close()

    def test_a_slice_that_cannot_be_read_has_no_window_for_the_planes(self):
        for damaged in 0, 9:
            paths = PHANTOM.write(self.folder)
            paths[damaged].write_bytes(paths[damaged].read_bytes()[:-300])
            view = self.view(paths, size=SIZE)
            there, window = f"image {damaged + 1}", lambda *steps: view.do(*steps).last(Notice.WINDOW)
            self.assertEqual(window(there, "mpr on"), (3000_0000, 500_0000))
            self.assertEqual(window("mpr off", "image 5"), (1000_0000, 100_0000))
            self.assertEqual(window(there, "mpr on", "window 40 400", "mpr off", "image 5"), (400_0000, 40_0000))
            self.assertEqual(window(there, "mpr on"), (400_0000, 40_0000))

    def test_fitted_views_go_on_filling_their_cells(self):
        for size, spacing, margin in [((90, 90, 45), (1, 1, 2), 0.03),
                                      ((36, 36, 18), (3, 3, 6), 0.05)]:  # which fits beyond the zoom's limit
            view = self.view(Phantom(size, spacing).write(self.folder / str(size)), size=(403, 403))
            view.do("mpr on", "window -1000 100")
            for step, border, height in [("plane all", 201, 200), ("double-click 300 100", 301, 300), ("resize 803 403", 601, 401)]:
                view.do(step)
                air = view.greys()[1:height + 1, 1:border] == windowed(numpy.array(-1000), -1000, 100)
                left, top, right, bottom = bounds(air)
                self.assertAlmostEqual(right - left, height, delta=margin * height, msg=step)
            fitted = view.picture()
            view.do("wheel 3 ctrl", "fit")
            self.assertSamePicture(view.picture(), fitted)

    def test_what_is_no_volume_is_not_offered_and_does_no_harm(self):
        gap = PHANTOM.write(self.folder)
        del gap[9]
        for files in gap, gap[:2], [sample("SC_rgb_rle.dcm")]:
            view = self.view(files)
            self.assertEqual(view.opening.last(Notice.MPR_ALLOWED), (0, 0))
            view.do("zoom 1", "window 100 200")
            before = view.picture()
            view.do(*(f"post {int(command)} 0 window" for command in (Command.MPR_SLAB_MEAN, Command.MPR_POINT_TOOL)),
                    "click 60 60", "wheel 1", "mpr off")
            self.assertSamePicture(view.picture(), before)

    def test_a_flood_of_mode_changes_and_a_close_during_the_navigation_pass(self):
        view = self.enter()
        flood = [f"post {int(Command.MPR_MODE)} 0 {on}" for on in (0, 1)] + ["wheel 1", "wheel -1"]
        flood += [f"post {int(command)} 0 0" for command in (Command.MPR_SHOW_CORONAL, Command.MPR_SHOW_ALL)]
        view.do(" and ".join(flood * 10))
        self.assertShowsVoxel(view)
        view.close("navigation and mpr off and quit\n")


class Partners(MprTest):
    CENTRE = PHANTOM.position(0, 0, 0) + 22.5

    def test_the_geometry_is_told(self):
        view = self.view(dataclasses.replace(PHANTOM, orientation="sagittal").write(self.folder))
        self.assertEqual(view.post(Command.SEND_SPACINGS, 0, "window").all(Notice.STACK_AXIS), [(ord("X"), 30000)])
        self.assertEqual(struct.unpack("<3d8s", view.record(Record.SPACINGS)), (0.6, 1.8, 3, b"ZYX\0\0\0\0\0"))
        view = self.enter()
        view.post(Command.SEND_VOLUME_BOX, 0, "window")
        numpy.testing.assert_allclose(struct.unpack("<6d", view.record(Record.VOLUME_BOX)), [*self.CENTRE, 45, 45, 45])
        told = view.post(Command.SET_PARTNER, "window", 0)
        for notice, centre in zip((Notice.PARTNER_AXIS_X, Notice.PARTNER_AXIS_Y, Notice.PARTNER_AXIS_Z), self.CENTRE):
            numpy.testing.assert_allclose(told.last(notice), (450000, centre * 10000), atol=1)

    def test_a_longer_partner_adds_blank_slices_once_and_its_points_find_their_place(self):
        view = self.enter()
        box = struct.pack("<6d", *self.CENTRE - (0, 0, 6.5), 45, 45, 58)
        for _ in range(2):
            self.assertEqual(view.hand(Record.VOLUME_BOX, box).answer, 1)
        view.post(Command.PARTNER_AXIS_X, 450000, round((self.CENTRE[0] + 6) * 10000))
        view.hand(Record.TRIANGULATION_POINT, struct.pack("<3d", *self.CENTRE + (6 + 9, -5.4, 6)))
        self.volume = numpy.pad(self.volume, ((0, 0), (0, 0), (4, 0)), constant_values=-1000)
        self.assertShowsVoxel(view, 37 + 15, 12 - 3, 4 + 7 + 2)

    def test_a_partner_with_finer_voxels_sets_the_pace_and_the_zoom(self):
        view = self.enter()
        view.hand(Record.SPACINGS, struct.pack("<3d", *SPACINGS / 2))
        view.post(Command.PARTNER_ZOOM, 0, 3_0000)
        view.post(Command.MPR_FIT)
        view.do("mpr-tool position")
        for n in range(OBLIQUE):
            view.do("click " + at(n), "wheel -8")
        self.assertShowsVoxel(view, 37 + 2, 12 + 2, 7 + 2)

    def test_only_one_of_two_joined_viewers_answers_with_a_zoom(self):
        view = self.enter()
        view.post(Command.MPR_FUSION_PARTNER, 0, "window")
        self.assertTrue(view.post(Command.PARTNER_ZOOM, 0, 2_0000).all(Notice.PARTNER_ZOOM))
        view.hand(Record.VOLUME_BOX, view.record(Record.VOLUME_BOX))  # the partner joins anew, and blends
        self.assertFalse(view.post(Command.PARTNER_ZOOM, 0, 2_0000).all(Notice.PARTNER_ZOOM))

    def test_slabs_stay_inside_a_narrower_partner_and_reach_all_of_a_longer_one(self):
        extents = SPACINGS * (3, 5, 19)
        box = struct.pack("<6d", *self.CENTRE, *extents)
        axes = [f"post {command} {extent * 10000:.0f} {centre * 10000:.0f}" for command, extent, centre in zip(
            (Command.PARTNER_AXIS_X, Command.PARTNER_AXIS_Y, Command.PARTNER_AXIS_Z), extents, self.CENTRE)]
        for tell in lambda view: view.hand(Record.VOLUME_BOX, box), lambda view: view.do(*axes):
            view = self.enter()
            tell(view)
            view.do("mpr-tool position")
            refused = [len(view.do("click " + at(n), "wheel 20").all(Notice.MPR_SLAB_AT_END)) for n in (2, 1, 0)]
            self.assertEqual(refused, [20 - 2, 20 - 4, 20 - 18])

    def test_a_partner_that_leaves_takes_all_that_is_its_own_along(self):
        paths = PHANTOM.write(self.folder)
        view, alone = (self.enter(paths=paths) for _ in range(2))
        tall = dataclasses.replace(PHANTOM, size=(60, 20, 40), spacing=SPACINGS * (1.5, 1.5, 1), centre=(6, -4, -40))
        partner = self.view(tall.write(self.folder / "partner"))
        for each in view, alone:
            each.do("fit")
        before = view.picture()
        for command in Command.SEND_VOLUME_BOX, Command.SEND_SPACINGS:
            partner.post(command, 0, "window")
        partner.post(Command.SET_PARTNER, "window", 0)
        for kind in Record.TANDEM, Record.VOLUME_BOX, Record.SPACINGS:
            view.hand(kind, partner.record(kind))
        view.post(Command.PARTNER_ZOOM, 0, 2_0000)
        view.do("wheel -40")
        self.assertTrue((view.picture() != before).any())
        view.hand(Record.TANDEM, bytes(656))
        alone.do("wheel -14")
        self.assertSamePicture(view.picture(), alone.picture())
        for each in view, alone:
            each.do("mpr-tool position", "click " + at(2), "wheel 30", "mpr off", "mpr on")
        self.assertSamePicture(view.picture(), alone.picture())

    def test_a_hover_over_a_line_lets_a_panned_partner_turn_its_own_alike(self):
        paths = PHANTOM.write(self.folder)
        view, partner, twin = (self.enter(paths=paths) for _ in range(3))
        for each in partner, twin:
            each.do("tool pan", f"drag {at(0)} {at(0, 20, 40)}")
        view.post(Command.MPR_FUSION_PARTNER, 0, "window")
        for each in view, partner, twin:
            each.do("mpr-tool position", "click " + at(0))
        told = view.do("hover " + at(1, 100))
        self.assertFalse(told.last(Notice.MPR_HOVER)[1], "the window hasn't agreed to turn a line")
        self.assertTrue(told.all(Notice.MPR_RESTORE_TOOL))

        self.assertEqual(partner.hand(Record.MPR_HOVER, view.record(Record.MPR_HOVER)).answer, 1)
        partner.do(f"drag {at(1, 100)} {at(1, 80, -60)}")
        twin.do("hover " + at(1, 110, 20), f"drag {at(1, 110, 20)} {at(1, 90, -40)}")
        self.assertSamePicture(partner.picture(), twin.picture())

    def test_a_partners_hover_is_taken_only_where_a_line_of_our_own_shows(self):
        view = self.enter()
        hover = struct.pack("<4h", *map(int, at(1).split()), *map(int, at(1, 100).split()))
        for steps, taken in ([], 0), (["mpr-tool position", "click " + at(0)], 1), (["mpr-tool point", "click " + at(0)], 0), \
                            (["mpr-tool position", f"drag {at(0)} {at(0, 0, 9)}"], 1), (["window 40 400"], 0), \
                            ([f"drag {at(0)} {at(0, 0, 9)}"], 1), (["mpr off"], 0):
            view.do(*steps)
            self.assertEqual(view.hand(Record.MPR_HOVER, hover).answer, taken, steps)
        self.assertFalse(view.status()["mpr"])

    def test_nonsense_changes_nothing(self):
        view = self.enter()
        for kind, size in (Record.VOLUME_BOX, 48), (Record.SPACINGS, 24), (Record.TRIANGULATION_POINT, 24), (Record.MPR_HOVER, 8):
            self.assertEqual(view.hand(kind, bytes(size - 1)).answer, 0)
        for number in numpy.nan, numpy.inf, -1e9:
            view.hand(Record.TRIANGULATION_POINT, struct.pack("<3d", *[number] * 3))
            view.hand(Record.VOLUME_BOX, struct.pack("<6d", 0, 0, 0, 45, 45, number))
        view.post(Command.TRIANGULATION_POINT, 0, 1234)
        self.assertShowsVoxel(view)


if __name__ == "__main__":
    unittest.main()
