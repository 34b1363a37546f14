"""A presentation state whose modules were all saved anew means to DCMTK what the original does."""
import copy
import itertools
import re
import unittest
import zlib

import presentation_states as states
from probing import CONVERSIONS, ProbeTest, probe, run, sample

SAVED_BY_MODULES = """
    SOPClassUID SOPInstanceUID InstanceNumber ContentLabel ContentDescription ContentCreatorName
    ReferencedSeriesSequence DisplayedAreaSelectionSequence GraphicAnnotationSequence ImageRotation
    ImageHorizontalFlip RescaleIntercept RescaleSlope RescaleType ModalityLUTSequence SoftcopyVOILUTSequence
    PresentationLUTShape PresentationLUTSequence""".split()
OVERLAY_ACTIVATION_LAYER = 0x1001


def without_modules(state):
    bare = copy.deepcopy(state)
    for element in state:
        in_overlay = element.tag.group >> 8 == 0x60 and element.tag.element != OVERLAY_ACTIVATION_LAYER
        if element.keyword in SAVED_BY_MODULES or "Shutter" in element.keyword or in_overlay:
            del bare[element.tag]
    return bare


def one_window(images):
    state = states.new_state(images)
    state.update(states.item(RescaleIntercept=-100.5, RescaleSlope=0.5, RescaleType="HU",
                             PresentationLUTShape="INVERSE"))
    states.add_voi(state, [states.reference(images[1])], WindowCenter=300.5, WindowWidth=40.7)
    return state


def signed_table(images):
    state = states.new_state(images)
    state.ModalityLUTSequence = [states.table(range(65535, 0, -16), 16, first=-2048, ModalityLUTType="OD")]
    return state


STATES = {"everything": lambda images: states.everything(images, masks=False),
          "bitmap shutter": lambda images: states.everything(images, bitmap_shutter=True, masks=False),
          "one window": one_window, "signed table": signed_table}


class StateSavingTest(ProbeTest):
    def setUp(self):
        super().setUp()
        self.images = states.series(sample("MR_small.dcm"), 2)
        for image in self.images:
            image.save_as(self.folder / image.SOPInstanceUID)

    def judged(self, state, image):
        """The picture that DCMTK draws, and what it says of the state: it draws no shutter and no annotation."""
        # It refuses a VOI table in implicit VR, whoever wrote it.
        self.succeeds(run("dcmconv", "--write-xfer-little", state, "state.dcm", cwd=self.folder))
        result = run("dcmp2pgm", "--verbose", "--pstate", "state.dcm", image.SOPInstanceUID, "image.pgm",
                     cwd=self.folder)
        self.succeeds(result)
        words = re.sub(r'columns=(\d+) rows=(\d+) left=(\d+) top=(\d+)\n.*filename="(.+)"', self.set_pixels,
                       result.stderr)
        return words.splitlines() + [zlib.crc32((self.folder / "image.pgm").read_bytes())]

    def set_pixels(self, overlay):
        """Where they lie in the image: a saved overlay has lost its clear margins."""
        columns, rows, left, top = map(int, overlay.groups()[:4])
        pixels = (self.folder / overlay[5]).read_bytes()[-columns * rows:]
        return str([(left + at % columns, top + at // columns) for at, pixel in enumerate(pixels) if pixel])

    def test_pictures_stay_the_same(self):
        saved = self.folder / "saved.dcm"
        for (name, make), conversion in itertools.product(STATES.items(), CONVERSIONS):
            with self.subTest(name, conversion=conversion):
                state = make(self.images)
                original = self.store(state, "original.dcm", conversion)
                bare = self.store(without_modules(state), "bare.dcm", conversion)
                self.assertEqual(self.succeeds(probe("save", original, bare, saved)), "")
                for image in self.images:
                    self.assertEqual(self.judged(saved, image), self.judged(original, image))


if __name__ == "__main__":
    unittest.main()
