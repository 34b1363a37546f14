"""Rescales, windows, palettes and displayed areas of real files, as pydicom reads them."""
import re
import unittest

import numpy as np
import pydicom

import presentation_states as states
from probing import CONVERSIONS, SAMPLES, ProbeTest, readable_samples, run, sample


def numbers(text, name):
    """The values of each field of that name."""
    return [[float(n) for n in values.split(",")] for values in re.findall(rf" {name}=(\S+)", text)]


def listed(value):
    return [] if value is None else [float(n) for n in np.atleast_1d(value)]


class TableModulesTest(ProbeTest):
    def test_samples_agree_with_pydicom(self):
        for path in readable_samples():
            with self.subTest(path.name):
                image, sets = pydicom.dcmread(path), self.sets(path)
                windows = zip(listed(image.get("WindowCenter")), listed(image.get("WindowWidth")))
                self.assertEqual(numbers(sets.get(7, ""), "window"), [list(window) for window in windows])
                rescale = numbers(sets.get(9, ""), "(?:slope|intercept)")
                self.assertEqual(sum(rescale, []),
                                 listed(image.get("RescaleSlope")) + listed(image.get("RescaleIntercept")))
                tables = [image.get(f"{colour}PaletteColorLookupTableData") for colour in ("Red", "Green", "Blue")]
                self.assertEqual(numbers(sets.get(11, ""), "begins"), [list(table[:4]) for table in tables if table])

    def test_a_published_palette(self):
        palette = self.sets(SAMPLES / "palettes" / "hotiron.dcm")[11]
        self.assertEqual(numbers(palette, "(?:red|green|blue)"), [[256, 0, 8]] * 3)
        self.assertEqual(numbers(palette, "begins")[0], [0, 2, 4, 6])

    def test_a_table_begins_below_zero_where_the_pixels_do(self):
        image = pydicom.dcmread(sample("MR_small.dcm"))
        image.VOILUTSequence = [pydicom.Dataset()]
        image.VOILUTSequence[0].add_new("LUTDescriptor", "SS", [1000, -1000, 16])
        image.VOILUTSequence[0].add_new("LUTData", "OW", bytes(2000))
        for conversion in CONVERSIONS:
            with self.subTest(conversion):
                self.assertIn("table=1000,-1000,16", self.sets(self.store(image, conversion=conversion))[7])

    def test_a_state_made_by_dcmtk(self):
        path = self.folder / "state.dcm"
        self.succeeds(run("dcmpsmk", sample("MR_small.dcm"), path))
        sets = self.sets(path)
        self.assertEqual(list(sets), [3, 8, 10, 17, 18, 20, 21])
        self.assertRegex(sets[3], "^1 from=1,1 to=64,64 mode=0 ")
        self.assertRegex(sets[8], r'^1 window=600,1600 range=-200,1400 zero=0 image="[\d.]+",0$')
        self.assertEqual(sets[10], "1 shape=1")

    def test_a_state_with_everything(self):
        path = self.folder / "state.dcm"
        states.everything(states.series(sample("MR_small.dcm"), 2)).save_as(path, write_like_original=False)
        sets = self.sets(path)
        self.assertEqual({number: sets[number] for number in (3, 5, 8, 9, 10)}, {
            3: "1 from=3,5 to=60,62 mode=0 spacing=0,0 aspect=1 magnification=1",
            5: "1 rotation=90 flip=1",
            8: '2 window=1200.5,3200 range=-399.5,2800.5 zero=0 image="1.2.3.4.1",0 | table=4096,100,8 '
               f'begins=0,0,0,0 sum={16 * sum(range(256))} range=0,255 zero=0 explanation="ramp" image="1.2.3.4.2",0',
            9: f'1 type="US" table=4096,0,16 begins=0,2,4,6 sum={2 * sum(range(4096))} range=0,8190 zero=0',
            10: f"1 table=256,0,12 begins=4095,4079,4063,4047 sum={sum(range(4095, 0, -16))} range=15,4095 zero=4095"})


if __name__ == "__main__":
    unittest.main()
