"""What leaves a viewer as its screen shows it: captures, videos, and pages of paper."""
import dataclasses
import itertools
import json
import os
import signal
import struct
import subprocess
import unittest

import numpy
import pydicom
from PIL import Image

import presentation_states as states
from phantom import Phantom
from probing import sample
from records import read_capture
from viewing import Command, Notice, Record, ViewerTest, bounds, indexes, numbered_series, words

PHANTOM = Phantom(size=(64, 64, 6), spacing=(2, 2, 8))
CELL = numpy.s_[1:-1, 1:-1]
MEASURE = ["measure length", "drag 60 90 180 150", "measure off"]
MPR_ZOOM = f"post {int(Command.PARTNER_ZOOM)} 0"


def output(*command):
    return subprocess.run(command, check=True, capture_output=True).stdout


class Captures(ViewerTest):
    def capture(self, view, width, height):
        """With the `picture` as a window's is."""
        view.do(f"capture {width} {height} {self.folder}/capture")
        made = read_capture((self.folder / "capture").read_bytes())
        made.picture = made.pixels[::-1, :, ::-1]
        return made

    def test_the_record_names_the_images_of_the_cells(self):
        paths = numbered_series(self.folder, 3)
        view = self.view(paths)
        made = self.capture(view, 300, 300)
        self.assertEqual(len(view.record(Record.CAPTURE)), 156 + 136 + 270_000)
        self.assertEqual((made.samples, made.bits_allocated, made.bits_stored, made.planar, made.kind, made.photometric),
                         (3, 8, 8, 0, 0, "RGB"))
        ids = [(image.SOPClassUID, image.SOPInstanceUID, n) for n, image in enumerate(map(pydicom.dcmread, paths))]
        view.do("grid 2 2")
        made = self.capture(view, 301, 301)
        self.assertEqual((made.ids, indexes(made.picture[..., 1], 2, 2)), (ids, [0, 1, 2, None]))
        view.do("double-click 192 64")
        self.assertEqual(self.capture(view, 99, 99).ids, ids[1:2])

    def test_it_is_the_view_at_that_size_and_leaves_the_view_alone(self):
        paths = PHANTOM.write(self.folder)
        for mode, steps, larger in [([], MEASURE + ["colours on"], []),
                                    ([], ["texts off", "zoom 3", "pan 10 -6"], ["zoom 6"]),
                                    (["mpr"], [f"{MPR_ZOOM} 15000"], [f"{MPR_ZOOM} 30000"])]:
            with self.subTest(mode + steps):
                view = self.view(paths)
                view.do(*mode, *steps)
                before = view.picture()
                made = self.capture(view, 617, 516)
                self.assertSamePicture(view.picture(), before)
                view.post(Command.REDRAW)
                self.assertSamePicture(view.picture(), before)
                self.assertEqual((made.kind, [one[2] for one in made.ids]), (1, [0, 5]) if mode else (0, [0]))

                view.do(*([] if mode else ["texts off"]), "resize 516 516", *larger)
                self.assertSamePicture(made.picture, numpy.pad(view.picture(), [(0, 0), (50, 51), (0, 0)]))

    def test_the_next_images_look_as_without_it(self):
        paths = PHANTOM.write(self.folder)
        state = states.new_state([pydicom.dcmread(paths[0])])
        for mode, size in [("MAGNIFY", dict(PresentationPixelMagnificationRatio=2.5)),
                           ("TRUE SIZE", dict(PresentationPixelSpacing=[1, 1]))]:
            state.DisplayedAreaSelectionSequence = [states.displayed_area((1, 1), (64, 64), mode, **size)]
            for steps in [], ["grid 2 2"], ["zoom 2.4", "pan 30 30"]:
                with self.subTest(steps, mode=mode):
                    plain, captured = (self.view(paths, states=self.save(state)) for _ in range(2))
                    for view in plain, captured:
                        view.do(*steps)
                    self.capture(captured, 602, 602)
                    for step in f"post {Command.REDRAW} 0 0", "next":
                        plain.do(step), captured.do(step)
                        self.assertSamePicture(captured.picture(), plain.picture())

    def test_a_full_disk_leaves_the_older_file(self):
        older = self.folder / "older"
        older.write_text("older")
        for step in "capture 200 200", "picture":
            view = self.view(PHANTOM.write(self.folder / step))
            view.limit_files(1000)
            view.close(f'{step} "{older}"\n', succeeds=False)
            self.assertEqual((older.read_text(), list(self.folder.glob("older*"))), ("older", [older]))

    def test_sizes_that_are_refused(self):
        view = self.view(PHANTOM.write(self.folder))
        for mode in ("mpr off", "mpr on"):
            view.do(mode)
            for size in [(0, 10), (10, 0), (65535, 65535)]:
                self.assertEqual(view.post(Command.CAPTURE, words(*size), "window").records, [])
            self.assertEqual(self.capture(view, 1, 1).rows, 1)


class Videos(ViewerTest):
    def open(self, files, **options):
        self.temporary, self.video = self.folder / "temporary", self.folder / "video.avi"
        self.temporary.mkdir(exist_ok=True)
        return self.view(files, environment={"TMPDIR": str(self.temporary)}, **options)

    def request(self, path=None, quality=100, rate=10, size=(0, 0)):
        return struct.pack("<260s4i", bytes(path or self.video), quality, rate, *size)

    def stream(self):
        probed = output("ffprobe", "-count_frames", "-show_streams", "-of", "json", self.video)
        [stream] = json.loads(probed)["streams"]
        return stream

    def frames(self):
        stream = self.stream()
        pixels = output("ffmpeg", "-xerror", "-i", self.video, "-f", "rawvideo", "-pix_fmt", "rgb24", "-")
        return numpy.frombuffer(pixels, "u1").reshape(-1, stream["height"], stream["width"], 3).astype(int)

    def assertAlike(self, frame, screen):
        """Colours have half the resolution in a video, and brightness all of it."""
        self.assertSamePicture(frame @ (0.299, 0.587, 0.114), screen @ (0.299, 0.587, 0.114), tolerance=60)
        self.assertLess(abs(frame - screen).mean(), 3)

    def test_a_multi_frame_file_with_the_size_rate_and_quality_asked_for(self):
        view = self.open(sample("SC_rgb_rle_2frame.dcm"), size=(510, 300))
        lengths = []
        for quality, asked, size in [(20, (0, 1080), (512, 304)), (100, (-1, 0), (512, 304)), (90, (201, 96), (208, 96))]:
            told = view.hand(Record.VIDEO, self.request(quality=quality, rate=25, size=asked), "window")
            self.assertEqual(told.all(Notice.VIDEO_PROGRESS), [(1, 0), (1, 1)])
            stream = self.stream()
            self.assertEqual([stream[key] for key in "codec_tag_string width height r_frame_rate nb_frames "
                              "nb_read_frames".split()], ["MJPG", *size, "25/1", "2", "2"])
            lengths.append(self.video.stat().st_size)
        self.assertLess(lengths[0], lengths[1] / 2)
        self.assertEqual(list(self.temporary.iterdir()), [])

    def test_frames_are_what_paging_shows(self):
        paths = PHANTOM.write(self.folder)
        state = states.everything([pydicom.dcmread(path) for path in paths], masks=False)
        changed = ["texts off", "window 40 200", "zoom 5", "turn left", "colours on"]
        for steps, more in [([], {}), (changed + MEASURE, {}),
                            ([*MEASURE, "measurements off"], dict(states=self.save(state)))]:
            with self.subTest(steps=steps, **more):
                view = self.open(paths, **more)
                view.do("image 3", *steps)
                before = view.picture()
                view.do(f"video {self.video}")
                for command in (Command.REPAINT, Command.REDRAW):
                    view.post(command)
                    self.assertSamePicture(view.picture(), before)
                frames = self.frames()
                self.assertEqual(len(frames), len(paths))
                for index, frame in enumerate(frames):
                    view.do(f"image {index + 1}")
                    self.assertAlike(frame, view.picture()[CELL])

    def test_a_small_one_leaves_the_next_measurement_its_letters(self):
        view = self.open(PHANTOM.write(self.folder), size=(402, 402))
        view.do("measure length", "drag 60 60 160 120")
        before = view.picture()
        view.do("clear-measurements", f"video {self.video} 80 80", "drag 60 60 160 120")
        self.assertSamePicture(view.picture(), before)

    def test_it_has_the_images_on_show_in_any_layout(self):
        view = self.open(numbered_series(self.folder, 5))
        for steps, wanted in [(["grid 2 2"], range(5)), (["mpr on"], range(5)),
                              (["mpr off", "mark 192 64", "mark 192 192", "marked"], [1, 3])]:
            view.do(*steps)
            before = view.picture()
            view.do(f"video {self.video} 128 128")
            self.assertEqual([indexes(frame[..., 1])[0] for frame in self.frames()], list(wanted))
            view.post(Command.REPAINT)
            self.assertSamePicture(view.picture(), before)

    def test_from_mpr_mode_the_images_go_through_their_voi_table(self):
        table = states.table(range(0, 4000, 5), 12, first=-200)
        view = self.open(dataclasses.replace(PHANTOM, intercept=0).write(
            self.folder, WindowCenter=None, WindowWidth=None, VOILUTSequence=[table]))
        view.do("image 3", "texts off", f"video {self.video}")
        wanted = self.frames()
        view.do("mpr on", f"video {self.video}")
        for frame, like in zip(self.frames(), wanted, strict=True):
            self.assertAlike(frame, like)

    def test_a_failure_leaves_the_older_file_and_nothing_else(self):
        paths = PHANTOM.write(self.folder)
        view = self.open(paths)
        os.truncate(paths[3], 2000)
        broken = self.open(paths)
        self.video.write_text("older")
        files = set(self.folder.rglob("*"))
        for viewer, request, outcome in [(view, self.request(rate=0), -2), (broken, self.request(), -1),
                                         (view, self.request(self.folder / "no/folder.avi"), -1),
                                         (view, self.request(self.temporary), -1)]:
            self.assertEqual(viewer.hand(Record.VIDEO, request, "window").last(Notice.VIDEO_PROGRESS), (5, outcome))
        view.limit_files(5000)
        self.assertEqual(view.hand(Record.VIDEO, self.request(), "window").last(Notice.VIDEO_PROGRESS), (5, -1))
        self.assertEqual(view.hand(Record.VIDEO, self.request()).notices, [])
        for request in (self.request()[:-1], b"x" * 276, bytes(276)):
            self.assertEqual(view.hand(Record.VIDEO, request, "window").answer, 0)
        self.assertEqual((set(self.folder.rglob("*")), self.video.read_text()), (files, "older"))

    def test_cancelling_and_closing(self):
        view = self.open(Phantom(size=(32, 32, 200)).write(self.folder))
        (self.folder / "request").write_bytes(self.request(size=(1900, 1000)))
        start = f"command {int(Record.VIDEO)} {self.folder}/request window and wait {int(Notice.VIDEO_PROGRESS)}"
        told = view.do(f"{start} and post {int(Command.CANCEL_JOB)} 0 0")
        self.assertEqual(told.last(Notice.VIDEO_PROGRESS), (199, -1))
        self.assertEqual(view.do(f"video {self.folder}/next.avi 16 16").said[-1], "frame 200 of 200")
        view.close(f"{start} and quit\n")
        self.assertEqual((self.video.exists(), list(self.temporary.iterdir())), (False, []))


class Paper(ViewerTest):
    def page(self, path):
        """At the printer's 300 dots an inch."""
        self.assertEqual(subprocess.run(["pdftoppm", "-r", "300", "-singlefile", path, path],
                                        capture_output=True, check=True).stderr, b"")
        with Image.open(f"{path}.ppm") as page:
            return numpy.array(page)

    def test_the_view_is_in_the_middle_at_a_whole_scale(self):
        view = self.view(PHANTOM.write(self.folder), size=(301, 200),
                         environment={"DICOM_ENGINE_PRINT_FOLDER": str(self.folder)})
        view.do("colours on", *MEASURE, "paper 0", "paper 2")
        self.assertEqual(sorted(path.name for path in self.folder.glob("*.pdf")), ["page-1.pdf", "page-2.pdf"])
        left, top, scale = (2480 - 301 * 7) // 2, (3508 - 200 * 7) // 2, 7
        middles = self.page(self.folder / "page-2.pdf")[top + 3::scale, left + 3::scale][:200, :301]
        self.assertSamePicture(middles.astype(int), view.picture())

        view.do("resize 4660 200")
        view.post(Command.PRINT_MATRIX)
        inked = bounds(self.page(self.folder / "page-3.pdf").min(axis=2) < 255)
        numpy.testing.assert_allclose(inked, (75, 1704, 2405, 1804), atol=2)

    def test_the_spooler_gets_the_name_as_one_word(self):
        spooler, heard = self.folder / "lp", self.folder / "heard"
        spooler.write_text(f'#!/bin/sh\n{{ printf "%s|" "$@"; head -c 5; echo; }} >> {heard}\n'
                           f'case "$*" in *missing) exit 1;; esac\n')
        spooler.chmod(0o755)
        view = self.view(PHANTOM.write(self.folder), environment={"PATH": f"{self.folder}:{os.environ['PATH']}"})
        view.do("paper and paper 2 a; $(b) and paper 3 missing")
        self.assertEqual(view.hand(Record.PRINT_PAPER, b"\1\0\0\0\0endless").answer, 0)
        self.assertEqual(heard.read_text().splitlines(), [
            f"-t|Bitmap Printing Test|-o|fit-to-page|{printer}%PDF-"
            for printer in ("", "-d|a; $(b)|", "-d|a; $(b)|", "-d|missing|")])

    def test_all_copies_come_also_when_the_host_ignores_the_end_of_its_children(self):
        spooler, heard = self.folder / "lp", self.folder / "heard"
        spooler.write_text(f"#!/bin/sh\necho copy >> {heard}\n")
        spooler.chmod(0o755)
        before = signal.signal(signal.SIGCHLD, signal.SIG_IGN)  # the viewer takes that over
        self.addCleanup(signal.signal, signal.SIGCHLD, before)
        view = self.view(PHANTOM.write(self.folder), environment={"PATH": f"{self.folder}:{os.environ['PATH']}"})
        signal.signal(signal.SIGCHLD, before)
        view.do("paper 3")
        self.assertEqual(heard.read_text(), "copy\n" * 3)

    def test_cancelling_or_closing_ends_the_copies_also_while_a_command_waits_for_them(self):
        spooler = self.folder / "lp"
        spooler.write_text("#!/bin/sh\n")
        spooler.chmod(0o755)
        view = self.view(PHANTOM.write(self.folder), environment={"PATH": f"{self.folder}:{os.environ['PATH']}"})
        view.do(f"paper {2 ** 31 - 1} and cancel")
        view.close(f"paper {2 ** 31 - 1} and post {int(Command.SET_LAYOUT)} 0 1|1 and quit\n")


class BetweenTwoCommands(ViewerTest):
    def test_every_export_shows_what_the_first_has_made_of_the_view(self):
        def hand(kind, request, file, wparam=0):
            path = self.folder / f"{kind}.request"
            path.write_bytes(request)
            return f"command {int(kind)} {path} {wparam}", self.folder / file

        def outcome(view, made):
            if isinstance(made, Record):
                return view.record(made)
            content = made.read_bytes()
            made.unlink()
            return content

        folder = bytes(self.folder) + b"\0"
        paper = "paper", self.folder / "page-1.pdf"
        video = hand(Record.VIDEO, struct.pack("<260s4i", bytes(self.folder / "video"), 100, 10, 64, 64), "video", "window")
        film = hand(Record.PRINT_SCREEN, bytes(12) + folder, "00000000")
        stack = hand(Record.STACK_CREATION, struct.pack("<3di", 0, 0, 1, 1) + folder, "00000000")
        picture = f"post {int(Command.EXPORT_VIEW)} 0 window", Record.VIEW
        capture = f"post {int(Command.CAPTURE)} {words(150, 150)} window", Record.CAPTURE
        snapshot = f"post {int(Command.MPR_SNAPSHOT)} 0 {words(100, 80)}", Record.MPR_SNAPSHOT
        partners_zoom = f"post {int(Command.PARTNER_ZOOM)} 0 10000"
        sizes = [f"post {int(Command.RESIZE)} {words(*size)} 0" for size in ((300, 200), (200, 250))]
        for mode, busy, changes, exports in [
                ("mpr off", "grid 1 1", [("turn right", "turn left"), ("image 5", "image 2"), ("texts off", "texts on"), sizes],
                 [paper, video, film, picture, capture]),
                ("mpr on", "slab middle", [("slab maximum", "slab middle"), ("plane coronal", "plane all"), sizes],
                 [paper, film, stack, picture, capture, snapshot])]:
            view = self.view(PHANTOM.write(self.folder), environment={"DICOM_ENGINE_PRINT_FOLDER": str(self.folder)})
            view.do(mode)
            for (first, second), (export, made) in itertools.product(changes, exports):
                with self.subTest(mode=mode, first=first, export=export):
                    view.do(second, first, export)
                    wanted = outcome(view, made)
                    view.do(second, f"{busy} and {busy} and {first} and {export} and {partners_zoom} and {second}")
                    self.assertTrue(outcome(view, made) == wanted)

    def test_a_burst_before_an_export_costs_few_pictures(self):
        view = self.view(PHANTOM.write(self.folder))
        burst = " and ".join(f"image {1 + step % 5}" for step in range(100))
        told = view.do(f"{'mpr on and mpr off and ' * 3}{burst} and post {int(Command.EXPORT_VIEW)} 0 window")
        self.assertLess(len(told.all(Notice.CURRENT_IMAGE)), 50)


if __name__ == "__main__":
    unittest.main()
