"""New stacks and the snapshot. A slice is held against the voxels at the places in the patient that it claims."""
import dataclasses
import itertools
import struct
import tempfile
import unittest
from pathlib import Path

import numpy
import pydicom

import presentation_states as states
from mpr_mode_test import COUNTS, DOWN, NORMAL, OBLIQUE, PHANTOM, RIGHT, SPACINGS, TILTED, WINDOW, MprTest, Z, at, interpolate
from records import read_job, read_slice, read_snapshot
from viewing import Command, Notice, Record, windowed, words

SUCCESS = ("success", "Stack creation process was successfully completed")
ERROR = ("error", "Stack creation process error")
CANCEL = ("cancel", "Cancel the stack creation process")
BOX = (COUNTS - 1) * SPACINGS
TURNS = (0.8, -0.6), (0.8, 0.6), (0.6, -0.8), (0.6, 0.8)  # cosine and sine


def request(folder, first=6, second=6, spacing=1, count=3):
    return struct.pack("<3di", first, second, spacing, count) + bytes(folder) + b"\0"


def places(record):
    """Of its pixels, in the patient."""
    rows, columns = numpy.mgrid[:record.rows, :record.columns][..., None]
    return record.position + columns * record.column_spacing * record.right + rows * record.row_spacing * record.down


def room(centre, direction):
    """How far it is to the end of the volume."""
    along = abs(direction) > 0.01
    return ((BOX / 2 - numpy.sign(direction) * centre)[along] / abs(direction[along])).min()


class ResliceTest(MprTest):
    def new_folder(self):
        return Path(tempfile.mkdtemp(dir=self.folder))

    def create(self, view, **options):
        folder = self.new_folder()
        self.assertTrue(view.hand(Record.STACK_CREATION, request(folder, **options)).answer)
        records, status = read_job(folder, read_slice)
        return list(records.values()), status

    def turn(self, view, base, turned, cosine=0.8, sine=-0.6):
        """Drags the line of `base`, and answers the matrix of that turn."""
        view.do("mpr-tool position", "reset", "click " + at(turned, 60, 60), "click " + at(base, 60, 60))
        level = DOWN[turned][NORMAL[base]] != 0
        ends = [(1, 0), (cosine, sine)] if level else [(0, 1), (-sine, cosine)]
        grip, goal = (numpy.array(ends) * (-100 if base < turned else 100)).round().astype(int)
        pivot, _ = view.do("hover " + at(turned, *grip)).last(Notice.MPR_HOVER)
        view.do(f"drag {at(turned, *grip)} {pivot % 65536 + goal[0]} {pivot // 65536 + goal[1]}")
        r, d = RIGHT[turned], DOWN[turned]
        return numpy.eye(3) + numpy.outer((cosine - 1) * r + sine * d, r) + numpy.outer((cosine - 1) * d - sine * r, d)

    def off_centre_planes(self, view):
        """Shows each turn of each line. Yields also the plane's centre, and its normal to above that line."""
        for (base, turned), angle in itertools.product(itertools.permutations(range(OBLIQUE), 2), TURNS):
            normal = self.turn(view, base, turned, *angle)[:, NORMAL[base]]
            view.do(f"drag {at(base)} {at(base, 0, -2 * round(9 / SPACINGS[NORMAL[base]]))}")
            [record], _ = self.create(view, count=1)
            centre = places(record).mean(axis=(0, 1))
            self.assertGreater(abs(room(centre, normal) - room(centre, -normal)), 2)
            yield base, turned, angle, centre, normal * -numpy.sign(normal @ DOWN[turned])


class NewStack(ResliceTest):
    def assertTrueToItsPlace(self, record, phantom):
        voxels = (places(record) - phantom.position(0, 0, 0)) @ numpy.linalg.inv(phantom.axes()) / phantom.spacing
        beyond = numpy.maximum(-voxels, voxels - (COUNTS - 1)).max(axis=-1)
        self.assertGreater((beyond < -0.01).mean(), 0.3)
        self.assertSamePicture(record.pixels, interpolate(phantom.values().T, voxels), 0.6, beyond < -0.01)
        self.assertLessEqual(len(set(record.pixels[beyond > 0.01])), 1)

    def test_slices_follow_every_turn(self):
        view = self.enter()
        for base, turned in itertools.permutations(range(OBLIQUE), 2):
            with self.subTest(base=base, turned=turned):
                turn = self.turn(view, base, turned)
                records, status = self.create(view)
                self.assertEqual((len(records), status), (3, SUCCESS))
                for record in records:
                    numpy.testing.assert_allclose([record.right, record.down], [turn @ RIGHT[base], turn @ DOWN[base]],
                                                  atol=0.002)
                    self.assertTrueToItsPlace(record, PHANTOM)
                self.assertAlmostEqual(records[0].thickness, SPACINGS[NORMAL[base]])
                first, middle, last = (places(record).mean(axis=(0, 1)) for record in records)
                numpy.testing.assert_allclose([middle, first + last], 0, atol=0.001)
                self.assertAlmostEqual(numpy.linalg.norm(first), 6, 3)
                self.assertGreater(max(first * (1, -1, 1), key=abs), 0)  # left, front or head

    def test_a_voi_table_changes_no_value_also_after_mpr_mode(self):
        table = states.table(range(4095, -1, -1), 12, first=-1024)
        view = self.enter(paths=PHANTOM.write(self.folder, WindowCenter=None, WindowWidth=None, VOILUTSequence=[table]))
        for step in "mpr on", "mpr off":
            view.do(step)
            [record], _ = self.create(view, count=1)
            self.assertTrueToItsPlace(record, PHANTOM)

    def test_the_first_extent_is_above_a_turned_line_and_the_first_slab_inside_the_volume(self):
        view = self.enter()
        for base, turned, angle, centre, above in self.off_centre_planes(view):
            with self.subTest(base=base, turned=turned, angle=angle):
                start = int(numpy.sign(max(above * (1, -1, 1), key=abs)))  # left, front or head
                near, _ = self.create(view, first=5, second=1)
                far, _ = self.create(view, first=60, second=50, count=2)
                edge = room(centre, start * above) - far[0].thickness / 2
                heights = [(places(record).mean(axis=(0, 1)) - centre) @ above for record in near + far]
                numpy.testing.assert_allclose(heights, [*(5, 2, -1)[::start], start * edge, start * (edge - 110)],
                                              atol=0.05)

    def test_the_plane_is_the_one_on_show_however_the_stack_was_acquired(self):
        for orientation, reverse in itertools.product(("axial", "coronal", "sagittal"), (False, True)):
            with self.subTest(orientation=orientation, reverse=reverse):
                phantom = dataclasses.replace(PHANTOM, orientation=orientation, reverse=reverse, centre=(1, -2, 3))
                view = self.enter(phantom)
                view.do("mpr-tool position", f"drag {at(0)} {at(0, 0, -6)}")
                [record], _ = self.create(view, count=1)
                self.assertSamePicture(record.pixels, self.volume[..., 7 + 3].T)
                self.assertTrueToItsPlace(record, phantom)

                turn = self.turn(view, 0, 1)
                [record], _ = self.create(view, count=1)
                numpy.testing.assert_allclose(record.right, turn @ RIGHT[0] @ [*phantom.axes()[:2], self.up], atol=0.002)
                self.assertTrueToItsPlace(record, phantom)
                view.close()

    def test_the_slices_of_a_tilted_gantry_are_true_to_their_places(self):
        on_its_side = (0, 0.96, -0.28, -1, 0, 0)
        for orientation, reverse in (TILTED.orientation, False), (TILTED.orientation, True), (on_its_side, False):
            phantom = dataclasses.replace(TILTED, orientation=orientation, reverse=reverse)
            view = self.enter(phantom)
            whole, _ = self.create(view, first=60, second=60, count=9)
            for record in whole[:3]:
                self.assertTrueToItsPlace(record, phantom)
            for base, turned in (0, 1), (1, 2), (2, 0):
                with self.subTest(orientation=orientation, reverse=reverse, base=base):
                    self.turn(view, base, turned)
                    for record in self.create(view)[0]:
                        self.assertTrueToItsPlace(record, phantom)
            view.close()

    def test_room_for_a_partner_moves_no_plane_and_hides_no_slice(self):
        """The views turn their planes about the middle of the volume, which isn't that of the images then."""
        view = self.enter()
        view.post(Command.SEND_VOLUME_BOX, 0, "window")
        centre, extents = numpy.frombuffer(view.record(Record.VOLUME_BOX)).reshape(2, 3)
        for below, base, turned, angle, slices in [
                (30, 1, 2, (1, 0), 0), (30, 1, 2, (0.96, 0.28), 0), (30, 2, 1, (1, 0), 0), (30, 2, 1, (0.96, 0.28), 0),
                (0, 0, 1, (0.6, -0.8), 9)]:  # beyond the last image, but the plane still cuts it
            with self.subTest(base=base, angle=angle):
                view.hand(Record.VOLUME_BOX, struct.pack("<6d", *centre - (0, 0, below), *extents + (0, 0, 60)))
                normal = self.turn(view, base, turned, *angle)[:, NORMAL[base]]
                view.do(f"drag {at(base)} {at(base, 0, -2 * slices)}")
                [record], _ = self.create(view, count=1)
                self.assertTrueToItsPlace(record, PHANTOM)
                numpy.testing.assert_allclose(places(record).mean(axis=(0, 1)),
                                              normal * normal[2] * -below + Z * SPACINGS * slices, atol=0.01)

    def test_a_record_tells_slab_window_and_sources(self):
        view = self.enter()
        view.do("mpr-tool thickness", f"drag {at(0)} {at(0, 0, -2)}", "slab maximum")
        records, _ = self.create(view, first=30, second=6, count=13)
        # The first slab ends with the volume, 21 mm above the middle.
        numpy.testing.assert_allclose([record.offset for record in records], 21 - 9 / 2 - 3 * numpy.arange(13))
        between = (self.volume[..., 1:] + self.volume[..., :-1]) / 2
        self.assertSamePicture(records[4].pixels, between[..., 7:10].max(axis=2).T, 0.5)
        told = dict(rows=25, columns=75, samples=1, bits_allocated=16, bits_stored=16, high_bit=15, signed=1,
                    photometric="MONOCHROME2", column_spacing=0.6, row_spacing=1.8, thickness=9, first=0, count=15,
                    centre=WINDOW[0], width=WINDOW[1])
        self.assertEqual({name: getattr(records[4], name) for name in told}, told)

    def test_images_of_bytes_give_slices_of_words(self):
        images = [pydicom.dcmread(path) for path in PHANTOM.write(self.folder)]
        for image in images:
            values = (image.pixel_array // 12).astype("u1")
            image.update(dict(BitsAllocated=8, BitsStored=8, HighBit=7, RescaleIntercept=0, PixelData=values.tobytes(),
                              PhotometricInterpretation="MONOCHROME1"))
        view = self.view(self.save(*images))
        view.do(f'mpr on and new-stack 1 0 "{self.folder}/new"')
        record = read_slice(self.folder / "new/00000000")
        self.assertEqual((record.bits_allocated, record.bits_stored, record.signed, record.photometric),
                         (16, 8, 0, "MONOCHROME1"))
        self.assertSamePicture(record.pixels, (PHANTOM.values()[7] + 1024) // 12)

    def test_what_cannot_be_made_is_an_error(self):
        view = self.view(PHANTOM.write(self.folder))
        self.assertEqual(self.create(view), ([], ERROR))
        view.do("mpr on")
        for options in dict(count=0), dict(spacing=0), dict(first=-6), dict(first=numpy.nan), dict(first=numpy.inf):
            self.assertEqual(self.create(view, **options), ([], ERROR), options)
        paths = PHANTOM.write(self.folder / "damaged")
        paths[9].write_bytes(paths[9].read_bytes()[:-300])
        damaged = self.view(paths)
        damaged.do("mpr on")
        self.assertEqual(self.create(damaged), ([], ERROR))
        view.limit_files(1000)
        self.assertEqual(self.create(view), ([], ERROR))
        for record in request(b""), request(self.folder)[:-1], bytes(27):
            self.assertFalse(view.hand(Record.STACK_CREATION, record).answer)

    def test_cancelling_and_closing_stop_a_job(self):
        view = self.enter()
        start = f"command {Record.STACK_CREATION} {self.folder / 'request'}"
        for closing in False, True:
            folder = self.new_folder()
            (self.folder / "request").write_bytes(request(folder, count=2 ** 31 - 1))
            if closing:
                view.close(start + " and quit\n")
            else:
                view.do(f"{start} and post {Command.CANCEL_STACK_CREATION} 0 0")
                self.assertEqual(self.create(view)[1], SUCCESS)
            self.assertEqual(read_job(folder, read_slice)[1], CANCEL)


class Snapshot(ResliceTest):
    def snapshot(self, view, width=300, height=240):
        self.assertIn(Record.MPR_SNAPSHOT, dict(view.post(Command.MPR_SNAPSHOT, 0, words(width, height)).records))
        return read_snapshot(view.record(Record.MPR_SNAPSHOT))

    def assertShows(self, picture, pixel_size, right, down, centre=0):
        """Directions and the centre are in the volume, from its middle."""
        rows, columns = numpy.mgrid[:picture.height, :picture.width][..., None] + 0.5
        points = ((columns - picture.width / 2) * right + (rows - picture.height / 2) * down) * pixel_size + centre
        inside = (abs(points) < BOX / 2).all(axis=-1)
        wanted = windowed(interpolate(self.volume, (points + BOX / 2) / SPACINGS), *WINDOW)
        self.assertLess(abs(picture.pixels[..., 0] - wanted)[inside].mean(), 2.5)

    def test_an_unturned_plane(self):
        view = self.enter()
        view.do("mpr-tool position", f"drag {at(0)} {at(0, 0, -6)}")
        self.assertIn((Record.MPR_SNAPSHOT, 72156), view.post(Command.MPR_SNAPSHOT, 0, words(100, 80)).records)
        thickness, pictures = self.snapshot(view)
        self.assertEqual((thickness, [picture.plane for picture in pictures]), (3, [1, 2, 3]))
        pixel_size = 45 / 240 * 244 / 240
        self.assertShows(pictures[0], pixel_size, RIGHT[0], DOWN[0], (0, 0, 9))
        for n in 1, 2:
            self.assertAlmostEqual(pictures[n].pixel_size, pixel_size)
            self.assertShows(pictures[n], pixel_size, RIGHT[n], DOWN[n])
            numpy.testing.assert_allclose(pictures[n].ends, [(x, 120 - 9 / pixel_size) for x in (0, 300)])
            numpy.testing.assert_allclose(pictures[n].ranges * pixel_size, (21 - 9 - 1.5, 21 + 9 - 1.5))

        view.do("invert on")
        self.assertEqual(self.snapshot(view)[1][1].pixels[120, 150, 0], 255 - pictures[1].pixels[120, 150, 0])

    def test_the_lines_lie_in_a_turned_plane(self):
        view = self.enter()
        for (base, turned), steep in itertools.product(itertools.permutations(range(OBLIQUE), 2), (False, True)):
            with self.subTest(base=base, turned=turned, steep=steep):
                turn = self.turn(view, base, turned, *((0.6, 0.8) if steep else (0.8, -0.6)))
                thickness, pictures = self.snapshot(view)
                self.assertAlmostEqual(thickness, SPACINGS[NORMAL[base]])
                third = base if steep else 3 - base - turned
                self.assertEqual([picture.plane for picture in pictures], [0, turned + 1, third + 1])
                for picture, n in zip(pictures[1:], (turned, third)):
                    self.assertShows(picture, picture.pixel_size, RIGHT[n], DOWN[n])
                    from_middle = picture.ends - (150, 120)
                    numpy.testing.assert_allclose(from_middle @ [RIGHT[n], DOWN[n]] @ turn[:, NORMAL[base]], 0, atol=0.5)
                    numpy.testing.assert_allclose(abs(from_middle / (150, 120)).max(axis=1), 1)

    def test_the_ranges_of_a_turned_plane(self):
        # For each of TURNS, the order and the sign of the third picture's ranges against the second's.
        level, sagittal = [(1, 1), (1, 1), (1, 1), (-1, -1)], [(1, -1), (1, 1), (-1, 1), (1, 1)]
        thirds = {(1, 2): [(-1, -1), (-1, 1), (1, 1), (-1, 1)], (2, 0): sagittal, (2, 1): sagittal}
        view = self.enter()
        for base, turned, angle, centre, above in self.off_centre_planes(view):
            with self.subTest(base=base, turned=turned, angle=angle):
                first = -above if (base, turned) == (1, 0) else above
                rooms = numpy.array([room(centre, first), room(centre, -first)])
                order, sign = thirds.get((base, turned), level)[TURNS.index(angle)]
                thickness, (_, second, third) = self.snapshot(view)
                numpy.testing.assert_allclose(second.ranges * second.pixel_size, rooms - thickness / 2, atol=0.05)
                numpy.testing.assert_allclose(third.ranges * third.pixel_size, sign * rooms[::order] / 0.8, atol=0.05)

    def test_it_needs_mpr_mode_and_a_size_that_fits_a_record(self):
        view = self.enter()
        for size in (1, 1), (1, 500), (501, 3):
            self.assertEqual(self.snapshot(view, *size)[1][2].pixels.shape, (*size[::-1], 3))
        for step, size in ("mpr on", (0, 80)), ("mpr on", (65535, 65535)), ("mpr off", (100, 80)):
            view.do(step)
            self.assertNotIn(Record.MPR_SNAPSHOT, dict(view.post(Command.MPR_SNAPSHOT, 0, words(*size)).records))


if __name__ == "__main__":
    unittest.main()
