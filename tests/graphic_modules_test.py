"""Overlays, shutters, masks and annotations that pydicom wrote are read, and saved so that it reads them back."""
import itertools
import unittest

import numpy as np
import pydicom

import presentation_states as states
from probing import CONVERSIONS, ProbeTest, probe, run, sample

OVERLAY, ANNOTATION, RELATIONSHIP, IDENTIFICATION, SHUTTER, MASK = MODULES = 1, 4, 20, 21, 22, 23
SHADE = "grey=32768 color=1000,2000,3000"


def on_image(data_set, group):
    """The places in the image of an overlay's set pixels."""
    return (np.argwhere(data_set.overlay_array(group)) + list(data_set[group, 0x0050].value)).tolist()


class GraphicModulesTest(ProbeTest):
    def setUp(self):
        super().setUp()
        self.images = states.series(sample("MR_small.dcm"), 2)

    def test_a_state_with_everything(self):
        expected = {
            OVERLAY: '2 plane=0 type="G" rows=11 columns=5 origin=21,11 set=16 description="marks" label="M" | '
                     'plane=2 type="R" rows=64 columns=64 origin=1,1 set=616 description="" label=""',
            ANNOTATION: '2 layer="DRAWING" graphic=1 units=1 filled=0 points=5.5,6.25 '
                        "graphic=2 units=1 filled=1 points=10,10,20,10,20,18,10,10 "
                        "graphic=3 units=2 filled=0 points=0.25,0.5,0.5,0.75,0.75,0.5 "
                        "graphic=4 units=1 filled=0 points=40,20,46,20 "
                        "graphic=5 units=1 filled=1 points=20,45,40,45,30,40,30,50 | "
                        'layer="DRAWING" image="1.2.3.4.1",1 image="1.2.3.4.1",3 '
                        'text="box" box=1,2,3,30,12 justification=3 text="anchor" anchor=2,0.5,0.25 visible=0 '
                        'text="5 µm\\both" box=1,32,50,62,60 justification=2 anchor=1,28,44 visible=1',
            RELATIONSHIP: f'1 series="{self.images[0].SeriesInstanceUID}" image="1.2.3.4.1",0 image="1.2.3.4.2",0',
            IDENTIFICATION: '1 number=7 label="EVERYTHING" description="Größe" creator="Doe^Jane" '
                            'created="20240102","030405"',
            SHUTTER: f"3 shape=0 points=4,6,58,60 {SHADE} | shape=1 points=30,34,2,34 {SHADE} | "
                     f"shape=2 points=32,1,64,50,2,62 {SHADE}",
            MASK: "3 operation=1 mode=1 mask=1 mask=2 range=3,5 range=7,9 offset=0 averaging=2 shift=0.5,-1.25 "
                  'id=4 explanation="mean" | operation=2 mode=1 offset=-2 averaging=3 shift=0,0 id=-1 explanation="" | '
                  'operation=3 mode=1 range=5,8 offset=1 averaging=1 shift=0,0 id=-1 explanation=""'}
        for conversion in CONVERSIONS:
            with self.subTest(conversion):
                sets = self.sets(self.store(states.everything(self.images), conversion=conversion))
                self.assertEqual({number: sets[number] for number in MODULES}, expected)
        state = states.everything(self.images)
        state.SpecificCharacterSet = "ISO_IR 192"
        sets = self.sets(self.store(state))
        self.assertEqual({number: sets[number] for number in MODULES}, expected)
        sets = self.sets(self.store(states.everything(self.images, bitmap_shutter=True)))
        self.assertEqual(sets[SHUTTER], f"1 shape=3 plane=2 {SHADE}")

    def test_an_overlay_behind_an_empty_one_knows_its_plane(self):
        path = self.folder / "state.dcm"
        self.succeeds(run("dcmpsmk", sample("MR_small.dcm"), path))
        state = pydicom.dcmread(path)
        states.add_overlay(state, 0x6000, states.plane((512, 512)))
        states.add_overlay(state, 0x6002, states.plane((512, 512), (200, 100, 20, 10)))
        sets = self.sets(self.store(state))
        self.assertRegex(sets[OVERLAY], '^1 plane=1 type="G" rows=10 columns=20 origin=101,201 set=200 ')
        self.assertRegex(sets[IDENTIFICATION], '^1 number=1 label="UNNAMED" ')

    def test_pydicom_reads_back_what_was_saved(self):
        saved = self.folder / "saved.dcm"
        for bitmap_shutter, conversion in itertools.product([False, True], CONVERSIONS):
            with self.subTest(conversion, bitmap_shutter=bitmap_shutter):
                state = states.everything(self.images, bitmap_shutter)
                # What is saved of these says the same in other words.
                state.MaskSubtractionSequence[2].ContrastFrameAveraging = 1
                state.GraphicAnnotationSequence[1].ReferencedImageSequence[0].ReferencedFrameNumber = 3
                bare = states.new_state(self.images)
                del bare.ReferencedSeriesSequence
                original = self.store(state)
                self.succeeds(probe("save", original, self.store(bare, "bare.dcm", conversion), saved, *MODULES))

                self.succeeds(run("dcmconv", CONVERSIONS[0], saved, saved))  # pydicom can't swap overlays
                read, state = pydicom.dcmread(saved), pydicom.dcmread(original)
                for keyword in state.dir("Shutter", "Mask", "Viewing", "Annotation", "Content", "ReferencedSeries"):
                    self.assertEqual(read[keyword], state[keyword])
                for group in 0x6000, 0x6004:
                    self.assertEqual(on_image(read, group), on_image(state, group))
                    for element in 0x0022, 0x0040, 0x0100, 0x0102, 0x1500:
                        self.assertEqual(read[group, element], state[group, element])


if __name__ == "__main__":
    unittest.main()
