"""Print jobs, judged by a reader of their records."""
import copy
import dataclasses
import itertools
import struct
import tempfile
import threading
import time
import unittest
from pathlib import Path
from xml.etree import ElementTree

import numpy
import pydicom
from PIL import Image

import presentation_states as states
from phantom import Phantom
from probing import sample
from records import read_job, read_print_record
from viewing import Command, Record, ViewerTest, bounds, cells, edge_letters, windowed

PHANTOM = Phantom(size=(96, 80, 5), spacing=(1, 1, 8))
VALUES = PHANTOM.values().astype(int)
RED_LUMINANCE, YELLOW_LUMINANCE = 76, 225
SUCCESS = ("success", "Dicom print process was successfully completed")
ERROR = ("error", "Dicom print process error")
CANCEL = ("cancel", "Cancel the dicom print process")


def request(folder, first=0, last=0, step=0):
    return struct.pack("<3i", first, last, step) + bytes(folder) + b"\0"


def spread(values, bits=16):
    return (values - values.min()) * (2 ** bits - 1) // values.ptp()


def greys(record):
    """As its window shows it."""
    return numpy.clip((record.pixels - record.centre) / record.width * 255 + 127.5, 0, 255).round().astype(int)


def shrunk(page, shape):
    return numpy.array(Image.fromarray(page.astype(numpy.uint8)).resize(shape[1::-1], Image.BOX), int)


def as_printed(screen, record):
    """A grey record has the luminance of the screen's colours."""
    return screen if record.samples == 3 else screen @ (299, 587, 114) // 1000


def inner(picture):
    """The middles of the 5 x 6 squares of `PrintTest.squares`."""
    return picture[8::16, 8::16]


def points(record):
    return [(float(point.get("X")), float(point.get("Y")))
            for point in ElementTree.fromstring(record.measurements).iter("Point")]


class PrintTest(ViewerTest):
    def setUp(self):
        super().setUp()
        self.paths = PHANTOM.write(self.folder, WindowCenter=100, WindowWidth=1000)
        self.images = [pydicom.dcmread(path) for path in self.paths]

    def new_folder(self):
        return Path(tempfile.mkdtemp(dir=self.folder))

    def job(self, view, kind, *numbers, status=SUCCESS, folder=None):
        folder = folder or self.new_folder()
        self.assertEqual(view.hand(kind, request(folder, *numbers)).answer, 1)
        records, told = read_job(folder, lambda path: path.is_file() and read_print_record(path))
        self.assertEqual(told, status)
        return records

    def image(self, view, index=0):
        return self.job(view, Record.PRINT_RANGE, index, index)["00000000"]

    def screen(self, view):
        [record] = self.job(view, Record.PRINT_SCREEN).values()
        return record

    def squares(self, photometric):
        """Two images with a window for each, of squares of 16 pixels. The second has one that outshines all others."""
        grey = numpy.kron(numpy.arange(30).reshape(5, 6) * 8 + 4, numpy.ones((16, 16), int))
        images = copy.deepcopy(self.images[:2])
        for image, window in zip(images, [(300, 600), (500, 1000)]):
            image.update(dict(PhotometricInterpretation=photometric, RescaleIntercept=0, WindowCenter=window[0],
                              WindowWidth=window[1], PixelData=grey.astype("<i2").tobytes(),
                              ImageOrientationPatient=None))  # or letters would lie on the squares
            if photometric == "RGB":
                colours = numpy.stack([grey // 2 + 100, 230 - grey // 2, grey * 0 + 160], axis=2)
                image.update(dict(SamplesPerPixel=3, PlanarConfiguration=0, BitsAllocated=8, BitsStored=8, HighBit=7,
                                  PixelRepresentation=0, PixelData=colours.astype("u1").tobytes()))
            grey[32:48, 48:64] = 1000
        return self.save(*images)

    def assertLooksLike(self, page, screen):
        """Texts, lines and edges may differ."""
        self.assertLess(numpy.percentile(abs(shrunk(page, screen.shape) - screen), 75), 4)


class Greys(PrintTest):
    def test_a_print_in_its_window_has_the_greys_and_colours_of_the_screen(self):
        for look in itertools.product(("MONOCHROME1", "MONOCHROME2", "RGB"), ("off", "on"), ("off", "on")):
            photometric, inverted, coloured = look
            view = self.view(self.squares(photometric), size=(404, 203))
            view.do("texts off", f"invert {inverted}", f"colours {coloured}", "zoom 1")
            hidden = self.image(view, 1)
            for index, record in (0, self.screen(view)), (1, hidden):
                with self.subTest(look=look, image=index):
                    view.do(f"image {index + 1}")
                    top, left = (1 - round(edge) for edge in record.cell[:2])
                    screen = as_printed(view.picture(), record)[top:, left:]
                    self.assertSamePicture(greys(record), screen[:record.rows, :record.columns], tolerance=3)
            view.do("image 1", "grid 2 1", "zoom 1")
            page, screen = self.screen(view), view.picture()
            page_cells = cells(shrunk(greys(page), screen.shape), 2, 1)
            for index, cell in enumerate(cells(as_printed(screen, page), 2, 1)):
                with self.subTest(look=look, image=index, page=True):
                    top, left = (cell.shape[0] - 80) // 2, (cell.shape[1] - 96) // 2
                    got, wanted = (inner(each[top:, left:][:80, :96]) for each in (page_cells[index], cell))
                    self.assertSamePicture(got, wanted, tolerance=3)

    def test_equal_values_without_a_window_are_black(self):
        for photometric in "MONOCHROME1", "MONOCHROME2":
            with self.subTest(photometric):
                for image in self.images:
                    image.update(dict(PhotometricInterpretation=photometric, PixelData=b"\7\0" * 96 * 80,
                                      WindowCenter=None, WindowWidth=None, ImageOrientationPatient=None))
                view = self.view(self.save(*self.images), size=(202, 202))
                view.do("texts off")
                for picture in view.greys()[33:-1, 1:-1], greys(self.image(view, 1)), greys(self.screen(view)):
                    self.assertFalse(picture.any())

    def test_frames_under_a_mask_are_printed_as_paging_shows_them(self):
        frames = numpy.stack([VALUES[2] + 1024] * 4)
        for number, frame in enumerate(frames):
            frame[30:50, 30:40 + 10 * number] += 200 * number
        for mode, steps in ("SUB", []), ("SUB", ["tool mask", "drag 50 150 50 110"]), ("NAT", []):
            run = pydicom.dcmread(self.paths[0])
            run.update(dict(NumberOfFrames=4, RescaleIntercept=0, WindowCenter=1600, WindowWidth=3200,
                            PixelData=frames.astype("<u2").tobytes()))
            states.add_mask(run, "AVG_SUB", mode, MaskFrameNumbers=[1])
            view = self.view(self.save(run), size=(202, 202))
            view.do("texts off", "zoom 1", "image 2", *steps)
            for name, record in self.job(view, Record.PRINT_RANGE, 0, 3).items():
                with self.subTest(mode=mode, steps=steps, frame=name):
                    view.do(f"image {int(name, 16) + 1}")
                    self.assertSamePicture(greys(record), view.greys()[61:141, 53:149], tolerance=2)


class Jobs(PrintTest):
    def indexes(self, records):
        return {int(name, 16): record.ids[0][2] for name, record in records.items() if record}

    def test_ranges_and_marks_choose_the_images(self):
        view = self.view(self.paths)
        self.assertEqual(self.job(view, Record.PRINT_MARKED), {})
        view.do("image 4", "mark 9 9", "image 2", "mark 9 9")
        for subset in "all", "marked":
            view.do(subset)
            for numbers, wanted in [((0, 4, 1), [0, 2, 4]), ((-3, 99, -1), range(5)), ((3, 1, 0), [3]),
                                    ((1, 4, 2 ** 31 - 1), [1]), ((5, 9, 0), [])]:
                with self.subTest(subset=subset, numbers=numbers):
                    records = self.job(view, Record.PRINT_RANGE, *numbers)
                    self.assertEqual(self.indexes(records), dict(enumerate(wanted)))
            self.assertEqual(self.indexes(self.job(view, Record.PRINT_MARKED)), {0: 1, 1: 3})

    def test_the_programs_step_replaces_an_earlier_job(self):
        view, folder = self.view(self.paths), self.folder / "film"
        view.do(f"print-images 1 2 {folder}")
        self.assertEqual(view.do(f"print-images 3 5 skip 1 {folder}").said[-2:], ["records 2", SUCCESS[1]])
        self.assertEqual(self.indexes(read_job(folder, read_print_record)[0]), {0: 2, 1: 4})
        (folder / "error").symlink_to(self.paths[0])
        view.do(f"print-images 1 1 {folder}")
        self.assertGreater(self.paths[0].stat().st_size, 1000)

    def test_the_programs_step_fails_when_its_folder_goes_away(self):
        view, folder = self.long_jobs()[0], self.folder / "film"

        def take_away():
            while not (folder / "00000000").exists():
                time.sleep(0.001)
            folder.rename(self.folder / "elsewhere")
        threading.Thread(target=take_away, daemon=True).start()
        view.close(f"print-images 1 400 {folder}\n", succeeds=False)

    def test_a_record_that_cannot_be_stored_is_an_error(self):
        view = self.view(self.paths)
        view.do("mark 9 9", "next", "mark 9 9", "next", "mark 9 9")
        for kind, wanted in (Record.PRINT_RANGE, {0: 0}), (Record.PRINT_MARKED, {0: 0, 2: 2}):
            folder = self.new_folder()
            (folder / "00000001").mkdir()
            records = self.job(view, kind, 0, 4, status=ERROR, folder=folder)
            self.assertEqual((self.indexes(records), len(records)), (wanted, len(wanted) + 1))

    def test_an_image_that_cannot_be_decoded_is_an_error(self):
        self.paths[2].write_bytes(self.paths[2].read_bytes()[:-5000])
        records = self.job(self.view(self.paths), Record.PRINT_RANGE, 0, 4, status=ERROR)
        self.assertEqual(self.indexes(records), {0: 0, 1: 1})

    def test_an_image_whose_state_stretches_it_beyond_any_record_is_an_error(self):
        state = states.new_state(self.images)
        state.DisplayedAreaSelectionSequence = [states.displayed_area(
            (1, 1), (96, 80), "MAGNIFY", PresentationPixelMagnificationRatio=1,
            PresentationPixelAspectRatio=[1, 100000])]
        view = self.view(self.paths, states=self.save(state))
        self.assertEqual(self.job(view, Record.PRINT_SCREEN, status=ERROR), {})

    def test_requests_without_a_whole_folder_are_refused(self):
        view = self.view(self.paths)
        for record in bytes(11), bytes(12), bytes(13), request(self.folder)[:-1]:
            self.assertEqual(view.hand(Record.PRINT_RANGE, record).answer, 0)

    def test_a_full_disk_is_an_error_and_leaves_no_half_record(self):
        view = self.view(self.paths)
        for room, status in (5000, ERROR), (0, ("error", "")):
            view.limit_files(room)
            self.assertEqual(self.job(view, Record.PRINT_RANGE, 0, 4, status=status), {})
        view.limit_files(2 ** 30)
        view.hand(Record.PRINT_RANGE, request(self.folder / "missing"))
        self.assertEqual(self.image(view).rows, 80)

    def long_jobs(self):
        """A viewer, and a maker of jobs that take it long: a folder and the step that starts it."""
        run = self.images[0]  # stretched, so that a small file makes a long job
        run.update(dict(NumberOfFrames=400, PixelData=run.PixelData * 400, PixelAspectRatio=[1, 200]))

        def job():
            folder = self.new_folder()
            folder.with_suffix(".request").write_bytes(request(folder, 0, 399))
            return folder, f"command {Record.PRINT_RANGE} {folder}.request"
        return self.view(self.save(run)), job

    def assertCancelled(self, folder, most):
        records, status = read_job(folder, read_print_record)
        self.assertEqual(status, CANCEL)
        self.assertLessEqual(len(records), most)

    def test_a_cancel_stops_a_job_also_behind_a_command_that_waits_for_it(self):
        view, job = self.long_jobs()
        waiting = " and ".join(f"post {Command.SET_LAYOUT} 0 {grid}" for grid in ("20|20", "1|1"))
        for steps in "{} and cancel", f"{{}} and {waiting} and cancel", f"{waiting} and {{}} and cancel":
            folder, start = job()
            view.do(steps.format(start))
            self.assertCancelled(folder, 399)
        self.assertEqual(self.image(view).rows, 80)

    def test_a_cancel_is_for_the_jobs_before_it(self):
        view, job = self.long_jobs()
        for _ in range(5):
            cancelled, (printed, short) = [job(), job()], job()
            printed.with_suffix(".request").write_bytes(request(printed))
            view.do("".join(f"{long} and cancel and " for _, long in cancelled) + short)
            for folder, _ in cancelled:
                self.assertCancelled(folder, 399)
            self.assertEqual(read_job(printed, read_print_record)[1], SUCCESS)
            printed, short = job()
            printed.with_suffix(".request").write_bytes(request(printed))
            view.do(f"cancel and {short}")
            self.assertEqual(read_job(printed, read_print_record)[1], SUCCESS)

    def test_closing_cancels_the_job_that_runs_and_those_that_wait(self):
        view, job = self.long_jobs()
        (running, first), (second_folder, second), (third_folder, third) = job(), job(), job()
        view.close(f"{first} and {second} and post {Command.SET_LAYOUT} 0 1|1 and {third} and quit\n")
        self.assertCancelled(running, 399)
        self.assertCancelled(second_folder, 0)
        self.assertCancelled(third_folder, 0)


class Images(PrintTest):
    def test_a_record_has_the_values_and_tells_the_view(self):
        view = self.view(self.paths, size=(202, 102))
        view.do("zoom 2.5", "pan 30 -10", "window 200 600")
        for index in 0, 3:
            record, values = self.image(view, index), VALUES[index]
            self.assertSamePicture(record.pixels, spread(values, record.bits_stored))
            gain = (2 ** record.bits_stored - 1) / values.ptp()
            numpy.testing.assert_allclose((record.centre, record.width), ((200 - values.min()) * gain, 600 * gain))
            numpy.testing.assert_allclose((record.cell, record.visible), [(24, -4, 80, 40), (24, 0, 76, 40)])
            self.assertEqual(record.ids, [(self.images[0].SOPClassUID, self.images[index].SOPInstanceUID, index)])
            self.assertEqual((record.photometric, record.orientation, record.letters),
                             ("MONOCHROME2", "L\\P", list("ARLP")))
            empty, own = record.handlers
            self.assertEqual((empty, own[0][1], own[4]), ([[], [], [], [], [""]], "ID PH-0001", [" "]))
            self.assertIn(f"Image {index + 1}", own[3])

    def test_pixels_letters_and_spacing_turn_together(self):
        view = self.view(self.paths)
        for step, pixels, letters in [("turn right", numpy.rot90(VALUES[2], -1), "RPAL"),
                                      ("flip horizontal", VALUES[2].T, "RAPL"),
                                      ("flip vertical", VALUES[2].T[::-1], "LAPR")]:
            view.do(step)
            record = self.image(view, 2)
            self.assertSamePicture(record.pixels, spread(pixels, record.bits_stored))
            self.assertEqual((record.letters, record.orientation), (list(letters), "\\".join(letters[2:])))
        self.images[1].update(dict(PixelSpacing=[0.75, 0.5], ImageOrientationPatient=[1, 0, 0, 0, 0, -1]))
        view = self.view(self.save(*self.images[:2]))
        for step, spacings, letters in ("image 2", (0.5, 0.75), "HRLF"), ("turn right", (0.75, 0.5), "RFHL"):
            view.do(step)
            record = self.image(view, 1)
            self.assertEqual((record.column_spacing, record.row_spacing, record.letters), (*spacings, list(letters)))
        del self.images[2].PixelSpacing
        self.images[2].ImagerPixelSpacing = [0.75, 0.5]
        record = self.image(self.view(self.save(self.images[2])))
        self.assertEqual((record.column_spacing, record.row_spacing), (0.5, 0.75))
        tall = Phantom(size=(60, 40, 1), spacing=(0.5, 0.75, 1)).write(self.folder / "tall", PixelAspectRatio=[3, 2])
        record = self.image(self.view(tall))
        self.assertEqual((record.columns, record.rows, record.column_spacing, record.row_spacing), (40, 40, 0.75, 0.75))

    def test_an_image_is_printed_as_it_would_fit_its_cell(self):
        for image, ratio in zip(self.images, ([1, 1], [1, 2], [2, 1])):
            image.PixelAspectRatio = ratio
        view = self.view(self.save(*self.images), size=(202, 102))
        for index in 1, 2:
            view.do("first")
            hidden = self.image(view, index)
            view.do(f"image {index + 1}")
            shown = self.image(view, index)
            numpy.testing.assert_allclose((hidden.cell, hidden.visible), (shown.cell, shown.visible))
            self.assertEqual(shown.visible, (0, 0, shown.columns, shown.rows))

    def test_the_depth_follows_the_values(self):
        for bits, intercept, values, wanted in [(12, -1024, [0, 4094], (16, 12, 0, 4095)),
                                                (8, 0, [0, 254], (8, 8, 0, 255)),
                                                (10, 0, [6, 6], (16, 10, 0, 1023))]:
            pixels = numpy.resize(values, (80, 96))
            self.images[0].update(dict(BitsStored=bits, HighBit=bits - 1, RescaleIntercept=intercept,
                                       PixelData=pixels.astype("<u2").tobytes()))
            record = self.image(self.view(self.save(self.images[0])))
            self.assertEqual((record.bits_allocated, record.bits_stored, record.smallest, record.largest), wanted)
            self.assertSamePicture(record.pixels, (pixels > pixels.min()) * wanted[3])

    def test_a_record_in_its_window_looks_like_the_screen(self):
        frames = numpy.stack([VALUES[2] + 1024] * 2)
        frames[1, 30:50, 30:60] -= 400
        runs = []
        for bits, divisor in (16, 1), (8, 16):
            run = self.images[bits // 8]
            run.update(dict(NumberOfFrames=2, BitsAllocated=bits, BitsStored=bits, HighBit=bits - 1, RescaleIntercept=0,
                            WindowCenter=1600 // divisor, WindowWidth=3200 // divisor,
                            PixelData=(frames // divisor).astype(f"<u{bits // 8}").tobytes()))
            states.add_mask(run, "AVG_SUB", MaskFrameNumbers=[1])
            runs.append((self.save(run), ["next", f"window {1800 // divisor} {2800 // divisor}"]))
        self.images[3].PhotometricInterpretation = "MONOCHROME1"
        for files, steps in runs + [(self.save(self.images[3]), []), (self.paths, ["image 3", "invert on"]),
                                    (sample("SC_rgb_rle.dcm"), []), (sample("SC_rgb_jpeg_dcmtk.dcm"), [])]:
            with self.subTest(files=files, steps=steps):
                view = self.view(files, size=(402, 402))
                view.do("texts off", "zoom 1", *steps)
                record = self.screen(view)
                top, left = (1 - round(edge) for edge in record.cell[:2])
                screen = (view.picture() if record.samples == 3 else view.greys())[top:, left:]
                self.assertSamePicture(greys(record), screen[:record.rows, :record.columns], tolerance=2)

    def test_prints_of_a_lossy_or_a_sharpened_image_say_so(self):
        self.images[1].LossyImageCompression = "01"
        view = self.view(self.save(*self.images[:2]), size=(603, 303))
        view.do("texts off", "grid 2 1")
        for steps, wanted in ([], [(0, 0), (1, 0)]), (["tool sharpen", "drag 9 99 9 66"], [(0, 1), (1, 1)]):
            view.do(*steps)
            for index, cell in enumerate(cells(greys(self.screen(view)), 2, 1)):
                record = self.image(view, index)
                self.assertEqual((record.lossy, record.sharpened), wanted[index])
                self.assertEqual((cell[:99, :99] == 255).any(), any(wanted[index]))

    def test_a_presentation_table_comes_after_the_window(self):
        state = states.new_state(self.images)
        del state.PresentationLUTShape
        state.PresentationLUTSequence = [states.table([n * n // 16 for n in range(256)], 12)]
        states.add_voi(state, WindowCenter=1100, WindowWidth=800)
        view = self.view(self.paths, size=(402, 402), states=self.save(state))
        view.do("texts off", "zoom 1")
        self.assertSamePicture(greys(self.image(view)), view.greys()[161:241, 153:249], tolerance=3)

    def test_a_palette_becomes_its_luminance(self):
        view = self.view(self.paths)
        ramp = numpy.arange(256)
        view.hand(Record.PALETTE, numpy.array([255 - ramp, 0 * ramp, 0 * ramp], numpy.uint8).tobytes())
        view.do(f"post {Command.SET_PARTNER} 0 window", f"post {Command.REDRAW} 0 0")
        luminance = (255 - windowed(VALUES[2], 100, 1000)) * 299 // 1000
        self.assertSamePicture(self.image(view, 2).pixels // 257, luminance, tolerance=1)

    def test_a_state_changes_only_its_overlay_its_annotation_and_what_its_shutter_hides(self):
        state = states.new_state(self.images)
        state.update(dict(RescaleSlope=1, RescaleIntercept=-1024, RescaleType="HU"))
        states.add_overlay(state, 0x6000, states.plane((96, 80), (20, 30, 5, 3), (60, 50, 1, 1)), origin=(3, 2),
                           layer=states.LAYER)
        states.add_overlay(state, 0x6002, states.plane((96, 80), (0, 0, 200, 66)), "R", (16, 1), layer=states.LAYER)
        states.add_annotation(state, [states.graphic("POLYLINE", [(30.5, 60.5), (50.5, 60.5)])])
        states.add_rectangular_shutter(state, (11, 7), (90, 70), grey=0x8000)
        view = self.view(self.paths, states=self.save(state))
        plain = spread(VALUES[2])
        burnt = numpy.full_like(plain, 128)
        burnt[6:70, 10:90] = -1
        burnt[65:67, 14:90] = burnt[6:67, 14:16] = 255  # the region's outline
        burnt[31:34, 22:27] = burnt[51, 62] = 255
        burnt[60, 30:50] = YELLOW_LUMINANCE
        for turned in False, True:
            for window in "100 1000", "-300 300", "97 2", "500 9000":  # the last one reaches beyond all values
                view.do(f"window {window}")
                record, wanted = self.image(view, 2), numpy.rot90(burnt, turned)
                half_a_step = 255 / record.width / 2
                self.assertSamePicture(greys(record), wanted, tolerance=1 + half_a_step, where=wanted >= 0)
                if window != "500 9000":
                    self.assertSamePicture(record.pixels, numpy.rot90(plain, turned), where=wanted < 0)
            view.do("turn left")
        view.do("state 0")
        self.assertSamePicture(self.image(view, 2).pixels, plain)

    def test_overlays_are_inverted_as_on_the_screen(self):
        states.add_overlay(self.images[0], 0x6000, states.plane((96, 80), (20, 30, 9, 8)))
        states.add_overlay(self.images[0], 0x6002, states.plane((96, 80), (5, 5, 80, 60)), "R")
        view = self.view(self.save(self.images[0]), size=(202, 202))
        view.do("texts off", "zoom 1", "window 300 200")
        for step in "invert off", "invert on":
            view.do(step, "overlays on")
            self.assertSamePicture(greys(self.image(view)), view.greys()[61:141, 53:149], tolerance=2)

    def test_an_inversion_goes_on_to_the_next_image_of_a_state(self):
        state = states.new_state(self.images)
        states.add_voi(state, WindowCenter=100, WindowWidth=1000)
        view = self.view(self.paths, size=(202, 202), states=self.save(state))
        view.do("texts off", "zoom 1", "image 2")
        plain = view.greys()[61:141, 53:149]
        view = self.view(self.paths, size=(202, 202), states=self.save(state))
        view.do("texts off", "invert on", "image 2", "zoom 1")
        self.assertSamePicture(view.greys()[61:141, 53:149], 255 - plain, tolerance=1)
        self.assertSamePicture(greys(self.image(view, 0)), 255 - plain, tolerance=1, where=VALUES[0] == VALUES[1])

    def test_a_bitmap_shutter_hides_what_it_hides_on_the_screen(self):
        state = states.new_state(self.images)
        hidden = states.plane((96, 80), (0, 0, 96, 9), (30, 20, 7, 40))
        states.add_overlay(state, 0x6002, hidden)
        states.add_bitmap_shutter(state, 0x6002, grey=0x8000)
        view = self.view(self.paths, size=(402, 402), states=self.save(state))
        view.do("texts off", "zoom 1", "turn left")
        self.assertSamePicture(view.greys()[153:249, 161:241], numpy.full((96, 80), 128), where=numpy.rot90(hidden) > 0)
        record, hidden = self.image(view, 2), numpy.rot90(hidden) > 0
        self.assertSamePicture(greys(record), hidden * 128, tolerance=1, where=hidden)
        self.assertSamePicture(record.pixels, numpy.rot90(spread(VALUES[2])), where=~hidden)

    def test_from_mpr_mode_all_images_are_printed_like_the_one_that_was_on_show(self):
        for steps, turns in (["turn right"], -1), (["grid 1 2"], 0):
            view = self.view(self.paths)
            view.do("image 2", "window 200 600", *steps, "mpr on")
            records = self.job(view, Record.PRINT_RANGE, 0, 4)
            for name, record in records.items():
                with self.subTest(steps, image=name):
                    values = numpy.rot90(VALUES[int(name)], turns)
                    self.assertSamePicture(greys(record), windowed(values, 200, 600), tolerance=1)
                    self.assertEqual(record.cell, records["00000000"].cell)

    def test_from_mpr_mode_images_are_printed_through_their_voi_table(self):
        table = states.table(range(0, 4000, 5), 12, first=-200)
        view = self.view(dataclasses.replace(PHANTOM, intercept=0).write(
            self.new_folder(), WindowCenter=None, WindowWidth=None, VOILUTSequence=[table]))
        view.do("image 2")
        wanted = self.job(view, Record.PRINT_RANGE, 0, 4)
        view.do("mpr on")
        planes = view.picture()
        for name, record in self.job(view, Record.PRINT_RANGE, 0, 4).items():
            self.assertSamePicture(greys(record), greys(wanted[name]))
        view.post(Command.REDRAW)
        self.assertSamePicture(view.picture(), planes)

    def test_an_image_that_keeps_its_own_view_is_followed_as_paging_follows_it(self):
        for steps in ["own-view 9 9"], ["own-view 9 9", "colours on"], ["colours on", "own-view 9 9", "colours off"]:
            with self.subTest(steps=steps):
                view = self.view(self.paths, size=(202, 202))
                view.do("texts off", "turn right", "window 200 600", "zoom 1", *steps)
                hidden = self.image(view, 2)
                view.do("image 3")
                self.assertSamePicture(greys(hidden), as_printed(view.picture(), hidden)[53:149, 61:141], tolerance=2)

    def test_measurements_lie_on_their_pixels_wherever_the_image_is(self):
        view = self.view(self.paths, size=(403, 202))
        view.do("image 2", "zoom 2", "measure length", "drag 125 41 225 101", "measure off", "first", "grid 2 1",
                "zoom 2")
        numpy.testing.assert_allclose(points(self.image(view, 1)), [(10, 10), (60, 40)], atol=0.6)
        self.assertEqual(points(self.image(view, 0)), [])
        page = self.screen(view)
        numpy.testing.assert_allclose(numpy.array(points(page)) * 403 / page.columns, [(226, 41), (326, 101)], atol=1)
        view.do("last", "turn right")
        numpy.testing.assert_allclose(points(self.image(view, 1)), [(70, 10), (40, 60)], atol=0.6)


class Pages(PrintTest):
    def test_a_page_is_the_screen(self):
        view = self.view(self.paths, size=(603, 503))
        for steps in ["grid 2 2"], ["turn left", "zoom 4", "pan 20 10", "window 200 900"]:
            view.do(*steps)
            screen, page = view.greys(), self.screen(view)
            self.assertEqual((page.rows, page.cell, page.visible), (1024, (0, 0, page.columns, 1024), page.cell))
            self.assertLooksLike(greys(page), screen)
            self.assertEqual(*(edge_letters(cells(each, 2, 2)[0]) for each in (greys(page), screen)))
            view.post(Command.REPAINT)
            self.assertSamePicture(view.greys(), screen)

    def test_what_is_seen_in_a_large_image_leaves_its_trace_in_a_small_picture(self):
        """Spots of 2 x 2 pixels above, and lines 3.3 pixels apart below."""
        rows, columns = numpy.mgrid[:1280, :1600]
        values = 1000 + 900 * numpy.sin(columns * 2 * numpy.pi / 3.3) * (rows >= 640)
        spots = list(itertools.product(range(37, 600, 67), range(41, 1560, 71)))
        for row, column in spots:
            values[row:row + 2, column:column + 2] = 31000
        for image in self.images[:2]:
            image.update(dict(Rows=1280, Columns=1600, RescaleIntercept=0, WindowCenter=4000, WindowWidth=8000,
                              PixelData=values.astype("<i2").tobytes(), ImageOrientationPatient=None))
        view = self.view(self.save(*self.images[:2]), size=(1603, 1283))
        view.do("texts off", "grid 4 4")
        for zoom in 0.1, 0.2:
            view.do(f"zoom {zoom}")
            screen, page = view.greys(), greys(self.screen(view))
            for picture, factor in (screen, zoom), (page, zoom * page.shape[1] / screen.shape[1]):
                with self.subTest(factor=factor):
                    cell = cells(picture, 4, 4)[1]
                    height, width = round(1280 * factor), round(1600 * factor)
                    top, left = (cell.shape[0] - height) // 2, (cell.shape[1] - width) // 2
                    shown = cell[top:top + height, left:left + width]
                    traces = [shown[y - 2:y + 3, x - 2:x + 3].sum() - 25 * 32
                              for y, x in (numpy.array(spots) * factor).astype(int)]
                    self.assertGreater(min(traces), 20)
                    lines = shown[height * 5 // 8:height * 7 // 8, 5:-5]
                    self.assertLess(numpy.ptp(lines), 20)  # 57 in the image

    def test_a_presentation_table_comes_before_the_zoom(self):
        for image in self.images[:2]:
            image.PixelData = numpy.repeat([[0], [4000]], 40, axis=0).repeat(96, axis=1).astype("<i2").tobytes()
        state = states.new_state(self.images[:2])
        del state.PresentationLUTShape
        state.PresentationLUTSequence = [states.table([1600] + [4095] * 254 + [1600], 12)]
        states.add_voi(state, WindowCenter=1000, WindowWidth=2000)
        view = self.view(self.save(*self.images[:2]), size=(403, 203), states=self.save(state))
        view.do("texts off", "grid 2 1", "zoom 2")
        for cell in cells(greys(self.screen(view)), 2, 1):
            middle = [slice(length // 4, -length // 4) for length in cell.shape]
            self.assertLess(numpy.ptp(cell[tuple(middle)]), 2)

    def test_texts_are_burnt_in_as_far_as_the_screen_shows_them(self):
        view = self.view(self.paths, size=(603, 503))
        view.do("grid 2 2", "turn right", "zoom 4")
        written = greys(self.screen(view))
        view.do("texts off")
        bare = greys(self.screen(view))
        corners = cells(cells(written != bare, 2, 2)[3], 2, 2)
        self.assertEqual([bounds(corner) is not None for corner in corners], [True, True, False, True])

    def test_texts_are_as_bright_on_a_black_image(self):
        self.images[0].PixelData = bytes(len(self.images[0].PixelData))
        self.images[0].RescaleIntercept = self.images[1].RescaleIntercept = 0
        view = self.view(self.save(*self.images[:2]), size=(603, 303))
        view.do("grid 2 1")
        page = greys(self.screen(view))
        self.assertEqual([cell.max() for cell in cells(page, 2, 1)], [255, 255])

    def test_mpr_pages_have_the_views_their_lines_and_their_measurements(self):
        view = self.view(Phantom(size=(96, 80, 40), spacing=(1, 1, 2)).write(self.folder / "volume"), size=(603, 503))
        view.do("mpr on", "mpr-tool position", "drag 150 120 150 140")
        screen, page = view.picture(), self.screen(view)
        self.assertLooksLike(greys(page), screen[..., 1])
        self.assertEqual(len(page.handlers), 1)
        red = (screen == (255, 0, 0)).all(axis=2)
        burnt = page.pixels == page.pixels.max() * RED_LUMINANCE // 255
        scale = page.columns / 603
        wanted, got = (numpy.flatnonzero(mask[:len(mask) // 2].mean(axis=1) > 0.4) for mask in (red, burnt))
        self.assertTrue(wanted.size)
        numpy.testing.assert_allclose(got / scale, wanted, atol=1.5)

        view.do("mpr-tool point", "click 100 90")
        page = greys(self.screen(view))
        x, y = round(100 * scale), round(90 * scale)
        self.assertGreater((page[y - 2:y + 3, x - 20:x + 20] == RED_LUMINANCE).any(axis=0).mean(), 0.7)
        axial, coronal = (cell[-70:-40, :136].sum() for cell in cells(page, 2, 2)[:2])
        self.assertNotEqual(axial, coronal, "their slabs are 2 mm and 1 mm thick")

        view.do("plane coronal", "measure length", "drag 100 200 300 250")
        page = self.screen(view)
        self.assertEqual((page.handlers[1][0][1], page.handlers[1][3]), ("ID PH-0001", ["Series 2"]))
        (x1, y1), (x2, y2) = points(page)
        self.assertAlmostEqual((x2 - x1) / (y2 - y1), 4, 2)
        self.assertEqual(self.image(view, 20).pixels.shape, (80, 96))
        view.do("mpr off", "mark 9 9", "mpr on")
        self.assertEqual([record.ids[0][2] for record in self.job(view, Record.PRINT_MARKED).values()], [0])

    def test_mpr_pages_are_inverted_and_coloured_like_the_screen(self):
        view = self.view(Phantom(size=(96, 80, 40), spacing=(1, 1, 2)).write(self.folder / "volume"), size=(603, 503))
        for steps in ["mpr on", "window 40 400", "invert on"], ["colours on"], ["invert off"]:
            view.do(*steps)
            page = self.screen(view)
            self.assertLooksLike(greys(page), as_printed(view.picture(), page))

    def test_an_mpr_page_tells_the_measurements_that_lie_wholly_in_its_views(self):
        view = self.view(Phantom(size=(96, 96, 48), spacing=(1, 1, 2)).write(self.folder / "volume"), size=(603, 603))
        view.do("mpr on", "measure length", "drag 100 400 200 450", "drag 400 100 500 120", "drag 200 150 290 150",
                "drag 50 340 90 304")
        view.do("tool pan", "drag 100 100 140 90")
        page = self.screen(view)
        numpy.testing.assert_allclose(numpy.array(points(page)) * 603 / page.columns,
                                      [(420, 95), (520, 115), (120, 395), (220, 445)], atol=1.5)
        view.do("plane axial")
        (_, y1), (_, y2) = points(self.screen(view))
        self.assertAlmostEqual(y1, y2)


if __name__ == "__main__":
    unittest.main()
