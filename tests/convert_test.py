"""Converting real files between encodings, judged by dcmdump and pydicom."""
import unittest

import numpy
import pydicom

from probing import NATIVE, UNDECODABLE, ProbeTest, probe, readable_samples, run, sample, syntax_of

ENCODINGS = {"implicit": "1.2.840.10008.1.2", "explicit": "1.2.840.10008.1.2.1", "big": "1.2.840.10008.1.2.2"}
WIDTHS = {"US": 2, "SS": 2, "OW": 2, "AT": 2, "UL": 4, "SL": 4, "FL": 4, "OF": 4, "OL": 4,
          "FD": 8, "OD": 8, "OV": 8, "SV": 8, "UV": 8}
PIXEL_DATA = 0x7FE00010
# Decoding may change these.
PIXEL_DESCRIPTION = {0x00280004, 0x00280006, 0x00282112, PIXEL_DATA}


def values(data_set):
    """{tag: little-endian bytes without padding, or a list of items}, without group lengths."""
    found = {}
    for raw in list(data_set.elements()):
        if raw.tag.element == 0:
            continue
        if is_sequence(raw):
            found[raw.tag] = [values(item) for item in data_set[raw.tag].value]
        elif not raw.is_raw:  # pydicom has already looked at it
            found[raw.tag] = raw.value or b""
        else:
            value = raw.value or b""
            if not raw.is_little_endian and raw.VR in WIDTHS:
                value = numpy.frombuffer(value, f"u{WIDTHS[raw.VR]}").byteswap().tobytes()
            found[raw.tag] = value[:-1] if len(value) % 2 == 0 and value[-1:] in (b" ", b"\0") else value
    return found


def is_sequence(raw):
    known = pydicom.datadict.dictionary_has_tag(raw.tag) and pydicom.datadict.dictionary_VR(raw.tag) == "SQ"
    return raw.VR == "SQ" or known


def read(path):
    with open(path, "rb") as file:
        pydicom.filereader.read_preamble(file, False)
        syntax = pydicom.filereader._read_file_meta_info(file).TransferSyntaxUID
        return values(pydicom.filereader.read_dataset(file, syntax.is_implicit_VR, syntax.is_little_endian))


class Convert(ProbeTest):
    def convert(self, path, encoding, name="out"):
        out = self.folder / f"{name}.dcm"
        self.succeeds(probe("convert", path, out, encoding))
        self.assertEqual(syntax_of(out), ENCODINGS[encoding])
        return out

    def frames(self, path):
        pixels = b""
        for index in range(int(pydicom.dcmread(path).get("NumberOfFrames", 1))):
            self.succeeds(probe("frame", path, index, self.folder / "frame"))
            pixels += (self.folder / "frame").read_bytes()
        return pixels

    def test_keeps_attributes_and_pixels(self):
        for path in readable_samples():
            if path.name in UNDECODABLE:
                continue
            wanted = read(path)
            decodes = syntax_of(path) not in NATIVE and PIXEL_DATA in wanted
            ignored = PIXEL_DESCRIPTION if decodes else ()
            for encoding in ENCODINGS:
                with self.subTest(path.name, encoding=encoding):
                    out = self.convert(path, encoding)
                    self.succeeds(run("dcmdump", out))
                    self.assertEqual({tag: value for tag, value in read(out).items() if tag not in ignored},
                                     {tag: value for tag, value in wanted.items() if tag not in ignored})
                    if decodes:
                        pixels = pydicom.dcmread(out).pixel_array
                        self.assertEqual(pixels.astype(pixels.dtype.newbyteorder("<")).tobytes(), self.frames(path))

    def test_compressed_and_native_twins_become_the_same(self):
        pixels = [pydicom.dcmread(self.convert(sample(name), "explicit")).PixelData
                  for name in ["MR_small_RLE.dcm", "MR_small_bigendian.dcm", "MR_small.dcm"]]
        self.assertEqual(len(pixels[0]), 8192)
        self.assertEqual(pixels, [pixels[0]] * 3)

    def test_there_and_back_gives_the_same_file(self):
        for name, first, others in [("CT_small.dcm", "explicit", ["big"]), ("test-SR.dcm", "big", ["implicit"]),
                                    ("nested_priv_SQ.dcm", "implicit", ["explicit", "big"]),
                                    ("rtplan.dcm", "implicit", ["big", "explicit"]),
                                    ("reportsi_with_empty_number_tags.dcm", "explicit", ["big"])]:
            with self.subTest(name):
                start = current = self.convert(sample(name), first, "start")
                for step, encoding in enumerate(others + [first]):
                    current = self.convert(current, encoding, f"step{step}")
                self.assertEqual(current.read_bytes(), start.read_bytes())

    def test_writes_nothing_when_the_pixels_cannot_be_decoded(self):
        for name in UNDECODABLE:
            with self.subTest(name):
                result = probe("convert", sample(name), self.folder / "out", "explicit")
                self.assertEqual((result.returncode, result.stderr),
                                 (1, f"{sample(name)}: Cannot make DDE[7FE0,0010].\n"))
                self.assertFalse((self.folder / "out").exists())


if __name__ == "__main__":
    unittest.main()
