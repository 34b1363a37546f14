"""Compressing real and made images, judged by what DCMTK and pydicom decode."""
import unittest

import numpy
import pydicom
from pydicom.dataset import Dataset
from pydicom.filebase import DicomBytesIO
from pydicom.filewriter import write_data_element
from pydicom.pixel_data_handlers.util import apply_modality_lut

from probing import LOSSY, RLE, UNDECODABLE, ProbeTest, probe, readable_samples, run, sample, syntax_of

SYNTAXES = {"jpeg-lossless": "1.2.840.10008.1.2.4.70", "rle": RLE, "jpeg": "1.2.840.10008.1.2.4.51"}
# Bits of 1 or 32, and pixel data that is longer than its frames or has no description.
REFUSED = UNDECODABLE | {"badVR.dcm", "liver_1frame.dcm", "liver_expb_1frame.dcm", "MR_small_padded.dcm",
                         "nested_priv_SQ.dcm", "rtdose.dcm", "rtdose_1frame.dcm", "rtdose_expb.dcm",
                         "rtdose_expb_1frame.dcm"}
# At the usual quality, in steps of the coded numbers.
WORST_ERROR, MEAN_ERROR = 100, 15
# Blocks of one value lose only the rounding of their mean.
FLAT_ERROR = 2


def images():
    return [path for path in readable_samples() if path.parent.name == "test_files"
            and path.name not in REFUSED and "PixelData" in pydicom.dcmread(path)]


def blocks(values, dtype):
    """Frames with a block of 8 x 8 pixels for each value of a row of `values`."""
    return numpy.kron(numpy.array(values)[:, None, :], numpy.ones((8, 8))).astype(dtype)


def item(**attributes):
    made = Dataset()
    made.update(attributes)
    return made


def table(words):
    return numpy.array(words, "<u2").tobytes()


class Compress(ProbeTest):
    def convert(self, path, encoding, name="out"):
        out = self.folder / f"{name}.dcm"
        self.succeeds(probe("convert", path, out, encoding))
        return out

    def decoded(self, path):
        """As DCMTK decodes it."""
        out = self.folder / "decoded.dcm"
        self.succeeds(run(*(["dcmdrle"] if syntax_of(path) == RLE else ["dcmdjpeg", "+cn"]), path, out))
        return pydicom.dcmread(out)

    def samples_of(self, path, like):
        """As the probe gives them, in the shape of an array."""
        pixels = b""
        for index in range(int(pydicom.dcmread(path).get("NumberOfFrames", 1))):
            self.succeeds(probe("frame", path, index, self.folder / "frame"))
            pixels += (self.folder / "frame").read_bytes()
        sign = "ui"[pydicom.dcmread(path).PixelRepresentation]
        return numpy.frombuffer(pixels, f"<{sign}{like.itemsize}").reshape(like.shape)

    def made(self, frames, more=None, **attributes):
        image = pydicom.dcmread(sample("MR_small.dcm"))
        bits = 8 * frames.itemsize
        image.NumberOfFrames, image.Rows, image.Columns = frames.shape
        image.BitsAllocated, image.BitsStored, image.HighBit = bits, bits, bits - 1
        image.PixelRepresentation = int(frames.dtype.kind == "i")
        image.PixelData = frames.tobytes()
        image.update({**attributes, **(more or {})})
        image.save_as(self.folder / "made.dcm")
        return self.folder / "made.dcm"

    def test_lossless_kinds_keep_every_pixel(self):
        for path in images():
            for encoding in ("jpeg-lossless", "rle"):
                with self.subTest(path.name, encoding=encoding):
                    out = self.convert(path, encoding)
                    self.assertEqual(syntax_of(out), SYNTAXES[encoding])
                    image = self.decoded(out)
                    wanted = self.samples_of(path, image.pixel_array)
                    if syntax_of(path) == SYNTAXES[encoding] and "YBR" in image.PhotometricInterpretation:
                        continue  # its frames are only copied
                    self.assertNotIn("YBR", image.PhotometricInterpretation)
                    numpy.testing.assert_array_equal(image.pixel_array, wanted)
                    if encoding == "rle":
                        numpy.testing.assert_array_equal(pydicom.dcmread(out).pixel_array, wanted)

    def test_lossy_images_keep_their_meaning(self):
        for path in images():
            source = pydicom.dcmread(path)
            if syntax_of(path) in LOSSY:
                continue  # its frames are only copied
            with self.subTest(path.name):
                out = self.convert(path, "jpeg")
                image = self.decoded(out)
                self.assertEqual((syntax_of(out), image.LossyImageCompression), (SYNTAXES["jpeg"], "01"))
                wanted = apply_modality_lut(self.samples_of(path, image.pixel_array), source)
                error = abs(apply_modality_lut(image.pixel_array, image).astype(float) - wanted)
                step = float(image.get("RescaleSlope", 1))
                self.assertLess(error.max(), WORST_ERROR * step)
                self.assertLess(error.mean(), MEAN_ERROR * step)
                if image.BitsAllocated == 8:  # pydicom decodes no other JPEG
                    numpy.testing.assert_allclose(pydicom.dcmread(out).pixel_array, image.pixel_array.astype(int), atol=2)

    def test_images_of_unknown_vr_become_what_every_program_decodes(self):
        for name in "CT_small.dcm", "SC_rgb_rle_2frame.dcm":
            image = pydicom.dcmread(sample(name))
            unknown = [*image.group_dataset(0x28), *[image["PixelData"]] * (syntax_of(sample(name)) != RLE)]
            for element in unknown:
                encoded = DicomBytesIO()
                encoded.is_little_endian = encoded.is_implicit_VR = True
                write_data_element(encoded, element)
                image[element.tag] = pydicom.DataElement(element.tag, "OB", encoded.getvalue()[8:])
                image[element.tag].VR = "UN"
            image.save_as(self.folder / "unknown.dcm")
            for encoding in "implicit", "big", *SYNTAXES:
                with self.subTest(name, encoding=encoding):
                    wanted, got = (self.decoded(self.convert(path, encoding))
                                   for path in (sample(name), self.folder / "unknown.dcm"))
                    numpy.testing.assert_array_equal(got.pixel_array, wanted.pixel_array)
                    self.assertEqual(got.group_dataset(0x28), wanted.group_dataset(0x28))

    def test_one_rescale_serves_all_lossy_frames(self):
        lut = item(ModalityLUTType="US")
        lut.add_new("LUTDescriptor", "US", [3, 1, 16])
        lut.add_new("LUTData", "OW", table([10, 3000, 900]))
        for name, frames, attributes, slope, intercept, values in [
                ("what fits stays", blocks([[0, 500], [1500, 4095]], "<u2"),
                 {"RescaleSlope": "0.001", "DoseGridScaling": "0.5"},
                 "0.001", "0", [[0, 0.5], [1.5, 4.095]]),
                ("the range of all frames", blocks([[-3000, 0], [100, 7000]], "<i2"),
                 {"RescaleSlope": "100", "RescaleIntercept": "5"},
                 "244.201", "-299995", [[-299995, 5], [10005, 700005]]),
                ("one value", blocks([[60000]], "<u2"), {}, "1", "60000", [[60000]]),
                ("signed bytes", blocks([[-128, 127]], "i1"), {}, "1", "-128", [[-128, 127]]),
                ("bits beside the stored ones", blocks([[0x8014, 0x4FFF]], "<u2"), {"BitsStored": 12, "HighBit": 13},
                 "1", "0", [[5, 1023]]),
                ("bytes through a table of words", blocks([[0, 2, 9]], "u1"),
                 {"ModalityLUTSequence": [lut], "RescaleSlope": "7"}, "1", "0", [[10, 3000, 900]])]:
            with self.subTest(name):
                image = self.decoded(self.convert(self.made(frames, **attributes), "jpeg"))
                self.assertEqual((str(image.RescaleSlope), str(image.RescaleIntercept)), (slope, intercept))
                self.assertEqual(image.WindowCenter, pydicom.dcmread(sample("MR_small.dcm")).WindowCenter)
                self.assertNotIn("ModalityLUTSequence", image)
                numpy.testing.assert_allclose(apply_modality_lut(image.pixel_array, image).reshape(frames.shape),
                                              blocks(values, float), atol=FLAT_ERROR * float(slope))

    def test_the_rescales_of_an_enhanced_image_follow(self):
        groups = [item(PixelValueTransformationSequence=[item(RescaleSlope=slope, RescaleIntercept="1")])
                  for slope in ("1", "3")]
        source = self.made(blocks([[10], [8200]], "<u2"), PerFrameFunctionalGroupsSequence=groups)
        out = pydicom.dcmread(self.convert(source, "jpeg"))
        rescales = [group.PixelValueTransformationSequence[0] for group in out.PerFrameFunctionalGroupsSequence]
        self.assertEqual([(r.RescaleSlope, r.RescaleIntercept) for r in rescales], [(2, 11), (6, 31)])
        self.assertNotIn("RescaleSlope", out)  # or a reader would take it for theirs
        self.assertNotIn("RescaleIntercept", out)

    def test_a_palette_becomes_rgb_with_loss_and_stays_without(self):
        colours = {"Red": [255, 0], "Green": [40, 200], "Blue": [0, 90]}
        for dtype, bits, pack in [("u1", 16, lambda entries: table([entry * 257 for entry in entries])),
                                  ("<u2", 8, table), ("u1", 8, bytes)]:
            with self.subTest(dtype=dtype, bits=bits):
                source = self.made(blocks([[5, 6]], dtype), PhotometricInterpretation="PALETTE COLOR")
                image = pydicom.dcmread(source)
                for colour, entries in colours.items():
                    image.add_new(colour + "PaletteColorLookupTableDescriptor", "US", [2, 5, bits])
                    image.add_new(colour + "PaletteColorLookupTableData", "OW", pack(entries))
                image.save_as(source)
                self.assertEqual(self.decoded(self.convert(source, "rle")).PixelData, image.PixelData)
                out = pydicom.dcmread(self.convert(source, "jpeg"))
                self.assertEqual((out.PhotometricInterpretation, out.BitsAllocated), ("RGB", 8))
                self.assertNotIn("RedPaletteColorLookupTableData", out)
                numpy.testing.assert_allclose(self.decoded(out.filename).pixel_array[0, ::8].T,
                                              list(colours.values()), atol=FLAT_ERROR)

    def test_a_colour_stream_with_a_wrong_label_is_mended(self):
        for coding, samples, label in [(coding, *label) for coding in ("cr", "cy+s2", "cy+s4")
                                       for label in ((1, "MONOCHROME2"), (3, "RGB"))]:
            with self.subTest(coding, label=label):
                image = pydicom.dcmread(sample(f"SC_rgb_dcmtk_+eb+{coding}.dcm"))
                wanted = image.PhotometricInterpretation
                image.update({"SamplesPerPixel": samples, "PhotometricInterpretation": label})
                if samples == 1:
                    del image.PlanarConfiguration
                image.save_as(self.folder / "mislabelled.dcm")
                out = pydicom.dcmread(self.convert(self.folder / "mislabelled.dcm", "jpeg"))
                self.assertEqual((out.SamplesPerPixel, out.PhotometricInterpretation, out.PlanarConfiguration),
                                 (3, wanted, 0))

    def test_copied_lossy_frames_keep_their_transfer_syntax(self):
        for option, syntax in [("+eb", "1.2.840.10008.1.2.4.50"), ("+ep", "1.2.840.10008.1.2.4.55")]:
            source = self.folder / "source.dcm"
            self.succeeds(run("dcmcjpeg", option, self.made(blocks([[0, 200]], "u1")), source))
            self.assertEqual((syntax_of(source), syntax_of(self.convert(source, "jpeg"))), (syntax, syntax))

    def test_refuses_what_no_codec_takes(self):
        cases = [(sample(name), encoding) for name in REFUSED - UNDECODABLE for encoding in SYNTAXES]
        overlay = {0x60000102: pydicom.DataElement(0x60000102, "US", 12)}
        for name, attributes in [("overlay_in_pixels", overlay), ("dose", {"DoseGridScaling": "0.001"}),
                                 ("real_world_values", {"RealWorldValueMappingSequence": [item()]}),
                                 ("no_table", {"ModalityLUTSequence": [item(ModalityLUTType="US")]}),
                                 ("too_steep", {"RescaleSlope": "1e308"}),
                                 ("too_many_bits", {"BitsStored": 40}),
                                 ("high_bit_outside", {"HighBit": 16})]:
            made = self.made(blocks([[0, 60000]], "<u2"), attributes)
            cases.append((made.rename(self.folder / f"{name}.dcm"), "jpeg"))
        for path, encoding in cases:
            with self.subTest(path.name, encoding=encoding):
                self.assertEqual(probe("convert", path, self.folder / "out", encoding).stderr,
                                 f"{path}: Cannot make DDE[7FE0,0010].\n")


if __name__ == "__main__":
    unittest.main()
