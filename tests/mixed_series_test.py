"""Images that differ from the others of their series. Each must look, be told and leave as when it is opened alone."""
import struct
import tempfile
import unittest
from pathlib import Path

import numpy
import pydicom

import presentation_states as states
from phantom import Phantom
from records import read_capture, read_job, read_print_record
from viewing import Command, Notice, Record, ViewerTest, cells

PHANTOM = Phantom(size=(96, 80, 3), spacing=(1, 1, 8))
CELL = 240  # pixels on each side
LOOK = (Notice.ZOOM, Notice.WINDOW, Notice.PAN, Notice.ROTATION, Notice.FLIP_HORIZONTAL, Notice.FLIP_VERTICAL,
        Notice.INVERTED)

SIGNED = numpy.maximum(PHANTOM.slice_values(1), -1000).astype("<i2").tobytes()
# What the second image has, and the others don't. None takes the attribute away.
DIFFERENCES = {
    "nothing": {},
    "rescale": dict(BitsStored=12, HighBit=11, RescaleSlope=2, RescaleIntercept=-900),
    "sign": dict(PixelRepresentation=1, RescaleIntercept=0, PixelData=SIGNED),
    "stored bits": dict(BitsStored=12, HighBit=11),
    "table": dict(VOILUTSequence=[states.table(range(0, 4000, 2), 12, first=-900, LUTExplanation="ramp")]),
    "window": dict(WindowCenter=[300, 40], WindowWidth=[600, 80], WindowCenterWidthExplanation=["BONE", "BRAIN"]),
    "no window": dict(WindowCenter=None, WindowWidth=None),
    "spacing": dict(PixelSpacing=[0.5, 0.5]),
    "oblong pixels": dict(PixelSpacing=[1, 0.5]),
    "oblong pixels without a spacing": dict(PixelSpacing=None, PixelAspectRatio=[2, 1]),
    "orientation": dict(ImageOrientationPatient=[0, 1, 0, 0, 0, -1]),
    "no plane": dict(ImageOrientationPatient=None, ImagePositionPatient=None, PixelSpacing=None),
    "class": dict(SOPClassUID="1.2.840.10008.5.1.4.1.1.7", Modality="OT"),
    "character set": dict(SpecificCharacterSet="ISO_IR 144", PatientName="Люкceмбypг"),
    "calibration": dict(PixelSpacing=None, ImagerPixelSpacing=[0.2, 0.2]),
    "compression": dict(LossyImageCompression="01"),
}


class MixedSeries(ViewerTest):
    def series(self, changes):
        images = [pydicom.dcmread(path) for path in
                  PHANTOM.write(self.folder, WindowCenter=100, WindowWidth=1000, WindowCenterWidthExplanation="WIDE")]
        images[1].update({keyword: value for keyword, value in changes.items() if value is not None})
        for keyword in [keyword for keyword, value in changes.items() if value is None]:
            delattr(images[1], keyword)
        return images

    def open(self, paths, state_paths, columns=1):
        return self.view(paths, size=(columns * (CELL + 1) + 1, CELL + 2), states=state_paths)

    def printed(self, view, index):
        folder = Path(tempfile.mkdtemp(dir=self.folder))
        view.hand(Record.PRINT_RANGE, struct.pack("<3i", index, index, 0) + bytes(folder) + b"\0")
        record = vars(read_job(folder, read_print_record)[0]["00000000"])
        return record | {"ids": record["ids"][0][:2]}

    def drawn(self, cell):
        """Without its number in the series."""
        cell = cell.copy()
        cell[:17, :60] = 0
        return cell

    def listed(self, view, command, kind, window, index):
        told = view.post(command, window, index)
        return told.notices, [view.record(kind) for _ in told.records]

    def shown(self, view, index, told):
        """All that the viewer makes of the image on show. `told` are the traces up to now."""
        look = {notice.name: [last for trace in told if (last := trace.last(notice))][-1] for notice in LOOK}
        look["states"] = self.listed(view, Command.LIST_STATES, Record.STATE_LABELS, 0, index)
        look["vois"] = self.listed(view, Command.LIST_VOIS, Record.VOI_LABELS, "window", index)
        look["picture"] = self.drawn(view.picture())
        view.do(f"capture 300 300 {self.folder}/capture")
        capture = vars(read_capture((self.folder / "capture").read_bytes()))
        look["capture"] = capture | {"ids": capture["ids"][0][:2], "pixels": self.drawn(capture["pixels"][::-1])}
        view.do("measure rectangle", "drag 100 90 150 130", "measure length", "drag 60 160 180 160", "measure off")
        look["measured"] = self.drawn(view.picture())
        look["print"] = self.printed(view, index)
        return look

    def assertAlike(self, got, wanted, where):
        for name in wanted:
            if isinstance(wanted[name], dict):
                self.assertAlike(got[name], wanted[name], f"{where}{name} ")
            elif isinstance(wanted[name], numpy.ndarray):
                with self.subTest(where + name):
                    self.assertSamePicture(got[name], wanted[name], tolerance=1)
            else:
                with self.subTest(where + name):
                    self.assertEqual(got[name], wanted[name])

    def check(self, name, images, state_files=()):
        paths, state_paths = self.save(*images), self.save(*state_files)
        alone = [self.open(path, state_paths) for path in paths]
        hidden = [self.printed(view, 0) for view in alone]
        pictures = [self.drawn(*cells(view.picture(), 1, 1)) for view in alone]
        wanted = [self.shown(view, 0, [view.opening]) for view in alone]

        view = self.open(paths, state_paths)
        for index in 1, 2:
            self.assertAlike(self.printed(view, index), hidden[index], f"{name}, hidden {index} ")
        told = [view.opening]
        for index, step in (1, "next"), (2, "next"), (1, "previous"), (0, "first"):
            told.append(view.do("clear-measurements", step))
            self.assertAlike(self.shown(view, index, told), wanted[index], f"{name}, {step} to {index} ")

        view = self.open(paths, state_paths, columns=3)
        view.do("grid 3 1")
        for index, cell in enumerate(cells(view.picture(), 3, 1)):
            self.assertAlike({"picture": self.drawn(cell), "print": self.printed(view, index)},
                             {"picture": pictures[index], "print": hidden[index]}, f"{name}, grid {index} ")

    def test_an_image_is_itself_whatever_stands_beside_it(self):
        for name, changes in DIFFERENCES.items():
            self.check(name, self.series(changes))

    def test_a_state_belongs_to_its_images(self):
        images = self.series(DIFFERENCES["class"])
        state = states.new_state(images[1:2], "NOTE")
        state.update(states.item(RescaleSlope=1, RescaleIntercept=-1024, RescaleType="HU", ImageRotation=90,
                                 ImageHorizontalFlip="Y"))
        states.add_voi(state, WindowCenter=200, WindowWidth=600)
        states.add_annotation(state, [states.graphic("POLYLINE", [(20, 20), (40, 20), (40, 30)])])
        self.check("state", images, [state])

    def test_a_grid_takes_a_choice_at_once(self):
        images = self.series({})
        for image, width in zip(images, (200, 400, 600)):
            image.update(dict(WindowCenter=[100, 0], WindowWidth=[1000, width]))
        newest, older = (states.new_state(images[first:], label, date) for first, label, date in
                         ((0, "ONE", "20240105"), (1, "TWO", "20240104")))
        newest.PresentationLUTShape = "INVERSE"
        older.update(states.item(ImageRotation=90, ImageHorizontalFlip="N"))
        paths, state_paths = self.save(*images), self.save(newest, older)
        alone = [self.open(path, state_paths) for path in paths]
        view = self.open(paths, state_paths, columns=3)
        view.do("grid 3 1")
        for step in "state 0", "voi 1", "window 0 50", "voi 0", "state 1", "state 0":
            view.do(step)
            for index, (single, cell) in enumerate(zip(alone, cells(view.picture(), 3, 1))):
                single.do(step)
                with self.subTest(step, image=index):
                    self.assertSamePicture(self.drawn(cell), self.drawn(*cells(single.picture(), 1, 1)), tolerance=1)

    def test_a_state_for_an_own_view_leaves_the_others_alone(self):
        images = self.series({})
        view = self.open(self.save(*images), self.save(states.new_state(images)), columns=3)
        view.do("grid 3 1", "window 0 300", "flip horizontal", "zoom 1", "own-view 100 100")
        before = cells(view.picture(), 3, 1)[1:]
        for step in "state 0", "voi 0":
            view.do(step)
        for got, wanted in zip(cells(view.picture(), 3, 1)[1:], before):
            self.assertSamePicture(got, wanted)


if __name__ == "__main__":
    unittest.main()
