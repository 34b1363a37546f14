"""Files loaded into an instance stack. Its frames are judged by numpy."""
import collections
import hashlib
import unittest

import numpy
import pydicom
from pydicom.uid import ExplicitVRBigEndian

from phantom import Phantom, item
from presentation_states import table
from probing import UNDECODABLE, ProbeTest, probe, readable_samples, run, sample

PROGRESS, IRREGULAR = 33792, 32787
Image = collections.namedtuple("Image", "state minimum maximum digest labels")
NOT_LOADED = (-1, 0, 0, "-")
# The samples with pixel data that make no stack.
UNLOADABLE = UNDECODABLE | {
    "rtdose.dcm", "rtdose_1frame.dcm", "rtdose_expb.dcm", "rtdose_expb_1frame.dcm", "badVR.dcm",  # 32 bits
    "liver_1frame.dcm", "liver_expb_1frame.dcm",  # 1 bit
    "nested_priv_SQ.dcm",  # no description
}


def frame_of(pixels, planes=False):
    """What the probe prints of a frame with these pixels, which come top row first."""
    pixels = pixels[::-1].transpose(2, 0, 1) if planes else pixels[::-1]
    kept_bits = ~1 if pixels.dtype == numpy.uint16 else ~0
    return 1, int(pixels.min()) & kept_bits, int(pixels.max()) & kept_bits, hashlib.sha1(pixels.tobytes()).hexdigest()


def series(name):
    return sorted(sample("dicomdirtests/" + name).iterdir())


class Loading(ProbeTest):
    def load(self, *arguments):
        """The images, and (number, lParam) of each notice."""
        lines = [line.split() for line in self.succeeds(probe("load", *arguments)).splitlines()]
        return ([Image(*map(int, words[1:4]), words[4], words[5:]) for words in lines if words[0] != "message"],
                [(int(words[1]), int(words[3])) for words in lines if words[0] == "message"])

    def frames(self, *arguments):
        return [image[:4] for image in self.load(*arguments)[0]]

    def made(self, pixels, name="made.dcm", big_endian=False, more=(), **attributes):
        """A file of these frames. `more` are elements whose VR must be given: (keyword, VR, value)."""
        image = pydicom.dcmread(sample("MR_small.dcm"))
        colour, bits = pixels.ndim == 4, 8 * pixels.itemsize
        stored = pixels.transpose(0, 3, 1, 2) if attributes.get("PlanarConfiguration") else pixels
        data = numpy.frombuffer(stored.tobytes() + bytes(stored.nbytes % 2), "<u2")
        image.update({
            "NumberOfFrames": pixels.shape[0], "Rows": pixels.shape[1], "Columns": pixels.shape[2],
            "SamplesPerPixel": 3 if colour else 1, "PhotometricInterpretation": "RGB" if colour else "MONOCHROME2",
            "BitsAllocated": bits, "BitsStored": bits, "HighBit": bits - 1, "PlanarConfiguration": 0,
            "PixelRepresentation": int(pixels.dtype.kind == "i"),
            "PixelData": (data.byteswap() if big_endian else data).tobytes(), **attributes})
        for element in more:
            image.add_new(*element)
        if big_endian:
            image.file_meta.TransferSyntaxUID, image.is_little_endian = ExplicitVRBigEndian, False
        image.save_as(self.folder / name)
        return self.folder / name

    def converted(self, path, *command):
        self.succeeds(run(*command, path, path.with_suffix(".converted")))
        return path.with_suffix(".converted")

    def test_known_frames(self):
        planes = self.folder / "planes.dcm"
        planes.write_bytes(sample("SC_rgb_rle.dcm").read_bytes())
        self.succeeds(run("dcmodify", "-m", "(0028,0006)=1", planes))
        encodings = [f"MR_small{suffix}.dcm" for suffix in ("", "_implicit", "_RLE", "_bigendian", "_expb")]
        for names, minimum, maximum, digests in [
            (["CT_small.dcm"], -896, 1167, ["9968deec3663"]),
            (encodings, 127, 2145, ["9a21e6f3772b"] * 5),
            (["SC_rgb_rle.dcm", "SC_rgb_jpeg_gdcm.dcm"], 0, 255, ["64dfc1f7a53c"] * 2),
            ([planes], 0, 255, ["38dd6813dbea"]),
            (["ExplVR_BigEnd.dcm"], 0, 255, ["ff2bab3419a8"]),
            (["SC_rgb_rle_2frame.dcm"], 0, 255, ["64dfc1f7a53c", "51df45ca6e71"]),
        ]:
            with self.subTest(names[0]):
                self.assertEqual([(*frame[:3], frame[3][:12]) for frame in self.frames(*map(sample, names))],
                                 [(1, minimum, maximum, digest) for digest in digests])

    def test_no_sample_image_is_lost(self):
        for path in readable_samples():
            if "PixelData" in pydicom.dcmread(path):
                with self.subTest(path.name):
                    result = probe("load", path)
                    self.assertIn(result.returncode, (0, 1), result.stderr)
                    self.assertEqual(result.stdout.startswith("0 1 "), path.name not in UNLOADABLE)

    def test_a_regular_and_an_irregular_series(self):
        images, notices = self.load(*series("98892001/CT5N"))
        self.assertEqual([image[1:3] for image in images], [(-888, 44), (-859, 85), (-666, 75), (-151, 50), (-156, 44)])
        self.assertEqual(notices, [(PROGRESS, 5 << 16 | count) for count in range(1, 6)])
        notices = self.load(*series("77654033/CT2"))[1]
        notices.remove((IRREGULAR, 0))
        self.assertEqual(notices, [(PROGRESS, 4 << 16 | count) for count in range(1, 5)])

    def test_single_files_and_an_enhanced_file_give_the_same_values(self):
        phantom = Phantom(size=(21, 17, 24))
        for storage in {}, {"multi_frame": True}, {"lossless_jpeg": True}, {"multi_frame": True, "lossless_jpeg": True}:
            with self.subTest(**storage):
                images, notices = self.load(*dict.fromkeys(phantom.write(self.folder, **storage)))
                self.assertEqual([image[:4] for image in images], list(map(frame_of, phantom.values())))
                self.assertEqual(notices, [(PROGRESS, 24 << 16 | count) for count in range(1, 25)])

    def test_an_enhanced_image_needs_no_group_but_those_that_it_has(self):
        phantom = Phantom(size=(8, 6, 3))
        path = phantom.write(self.folder, multi_frame=True)[0]
        image = pydicom.dcmread(path)
        shared, own = image.SharedFunctionalGroupsSequence[0], image.PerFrameFunctionalGroupsSequence
        del shared.CTImageFrameTypeSequence, shared.FrameAnatomySequence, shared.PixelValueTransformationSequence
        for index, groups in enumerate(own):
            groups.PixelValueTransformationSequence = [item(RescaleSlope=1, RescaleIntercept=index - 1024)]
        own[2].PlanePositionSequence[0].ImagePositionPatient[2] += 1
        image.save_as(path)
        images, notices = self.load(path)
        self.assertEqual([image[:4] for image in images],
                         [frame_of(values + index) for index, values in enumerate(phantom.values())])
        self.assertIn((IRREGULAR, 0), notices)

    def test_bad_files_fail_alone(self):
        good = sample("MR_small.dcm")
        pixels = pydicom.dcmread(good).pixel_array
        bad = [sample("MR_small_jp2klossless.dcm"), sample("MR_truncated.dcm"), self.folder / "missing.dcm",
               sample("CT_small.dcm"), sample("rtplan.dcm"), self.made(pixels[None], "bits.dcm", HighBit=16),
               self.made(pixels[None, :60], "short.dcm", Rows=64),
               self.made(pixels[None], "negative.dcm", PhotometricInterpretation="MONOCHROME1")]
        images, notices = self.load(good, *bad, good)
        self.assertEqual([image[:4] for image in images], [frame_of(pixels), *[NOT_LOADED] * len(bad), frame_of(pixels)])
        self.assertEqual([count & 0xFFFF for number, count in notices if number == PROGRESS], [1, 2])
        huge = self.made(pixels[None], Rows=65535, Columns=65535)
        for first in (self.folder / "missing.dcm", huge):
            self.assertIn("Unable to initialize Image Set into stack.", probe("load", first, good).stderr)

    def test_a_repeated_tag_loses_no_image(self):
        whole = sample("MR_small.dcm").read_bytes()
        modality = b"\x08\x00\x60\x00CS\x02\x00MR"
        self.assertIn(modality, whole)
        (self.folder / "twice.dcm").write_bytes(whole.replace(modality, 2 * modality))
        self.assertEqual(self.frames(self.folder / "twice.dcm"), self.frames(sample("MR_small.dcm")))

    def test_an_image_needs_no_number_and_no_date(self):
        phantom = Phantom(size=(8, 6, 2))
        for path in sample("CT_small.dcm"), phantom.write(self.folder, multi_frame=True)[0]:
            expected = self.frames(path)
            for edit in (["-e", "InstanceNumber"], ["-m", "InstanceNumber="], ["-m", "InstanceNumber=-3"],
                         ["-m", "ContentDate="], ["-e", "ContentTime"]):
                with self.subTest(path.name, edit=edit):
                    edited = self.folder / "edited.dcm"
                    edited.write_bytes(path.read_bytes())
                    self.succeeds(run("dcmodify", "--no-backup", *edit, edited))
                    self.assertEqual(self.frames(edited), expected)

    def test_a_state_goes_to_the_image_that_it_names(self):
        paths = series("98892001/CT5N")[:3]
        self.succeeds(run("dcmpsmk", paths[1], self.folder / "state.dcm"))
        images = self.load("--state", self.folder / "missing.dcm", "--state", self.folder / "state.dcm", *paths)[0]
        self.assertEqual([image.labels for image in images], [['"DEFAULT"'], ['"DEFAULT"', '"UNNAMED"'], ['"DEFAULT"']])

    def test_stored_values_become_frames(self):
        # Three frames of an odd size: the second begins inside a word.
        small = numpy.arange(45, dtype="u1").reshape(3, 5, 3) * 5
        words = small.astype("<u2") * 17
        signed = words.astype("<i2") - 2000
        rgb = numpy.stack([small, 255 - small, small // 2], axis=-1)
        ramp = numpy.arange(256, dtype="<u2")
        channels = {"Red": ramp * 257, "Green": 65535 - ramp * 257, "Blue": ramp[:100] * 512}
        palette = [element for colour, entries in channels.items() for element in [
            (colour + "PaletteColorLookupTableDescriptor", "US", [len(entries), 0, 16]),
            (colour + "PaletteColorLookupTableData", "OW", entries.tobytes())]]
        colours = numpy.stack([entries.take(small, mode="clip") >> 8 for entries in channels.values()], -1).astype("u1")
        indexed = {"PhotometricInterpretation": "PALETTE COLOR", "more": palette}
        padding = [("PixelPaddingValue", "SS", -2000), ("PixelPaddingRangeLimit", "SS", -1900)]
        halves = [table(numpy.arange(4096) // 2, 16, first=-2000, ModalityLUTType="US")]
        for title, stored, options, expected, planes in [
            ("big-endian bytes in words", small, {"big_endian": True}, small, False),
            ("bytes behind the last frame", words, {"PixelData": words.tobytes() + bytes(24)}, words, False),
            ("a pad byte for each frame", small, {"PixelData": b"".join(one.tobytes() + b"\0" for one in small)},
             small, False),
            ("stray bits", words << 3 | 0x8005, {"BitsStored": 12, "HighBit": 14}, words, False),
            ("12 bits with a sign", signed & 0xFFF, {"BitsStored": 12, "HighBit": 11}, signed, False),
            ("padding", signed[:1], {"more": padding}, signed[:1].clip(min=-1830), False),
            ("a rescale gives a sign", words, {"RescaleSlope": 1, "RescaleIntercept": -2000}, signed, False),
            ("a steep slope", words, {"RescaleSlope": 1000, "RescaleIntercept": 0}, words, False),
            ("a modality table", signed, {"ModalityLUTSequence": halves}, words // 2, False),
            ("a modality table beside an idle rescale", signed,
             {"ModalityLUTSequence": halves, "RescaleSlope": 1, "RescaleIntercept": 0}, words // 2, False),
            ("planes", rgb, {"PlanarConfiguration": 1}, rgb, True),
            ("colours aren't rescaled", rgb, {"RescaleSlope": 2, "RescaleIntercept": -9}, rgb, False),
            ("16-bit colour", rgb.astype("<u2") * 256 + 7, {"PlanarConfiguration": 1}, rgb, True),
            ("12-bit colour", rgb.astype("<u2") * 16 + 7, {"BitsStored": 12, "HighBit": 11}, rgb, False),
            ("a palette", small, indexed, colours, True),
            ("a palette of 16-bit indices", small.astype("<u2"), indexed, colours, True),
            ("an enhanced palette image", small, indexed | {"SharedFunctionalGroupsSequence": [item()]}, colours, True),
            ("a supplemental palette", small, {"more": palette}, small, False),
        ]:
            with self.subTest(title):
                self.assertEqual(self.frames(self.made(stored, **options)), [frame_of(one, planes) for one in expected])

    def test_colour_files_of_any_encoding_take_the_layout_of_the_first(self):
        grey = numpy.arange(24, dtype="u1").reshape(1, 4, 6) * 10
        rgb, neutral = numpy.stack([grey] * 3, -1), numpy.full_like(grey, 128)
        ybr = numpy.stack([grey, neutral, neutral], -1)
        pairs = numpy.stack([grey[..., ::2], grey[..., 1::2], neutral[..., ::2], neutral[..., ::2]], -1)
        planes = self.made(rgb, "planes.dcm", PlanarConfiguration=1)
        files = [self.made(rgb, "triples.dcm"), planes, self.converted(planes, "dcmcrle"),
                 self.made(ybr, "ybr.dcm", PhotometricInterpretation="YBR_FULL", PlanarConfiguration=1),
                 self.made(ybr, "mislabelled.dcm", PhotometricInterpretation="YBR_FULL_422"),
                 self.made(ybr, "pairs.dcm", PhotometricInterpretation="YBR_FULL_422", PixelData=pairs.tobytes())]
        for first in files:
            with self.subTest(first.name):
                self.assertEqual(self.frames(first, *files), [frame_of(rgb[0], first.stem == "planes")] * 7)

    def test_a_lossy_image_is_rescaled_once(self):
        words = numpy.arange(256, dtype="<u2").reshape(1, 16, 16) * 16
        path = self.converted(self.made(words, BitsStored=12, HighBit=11), "dcmcjpeg", "+ee", "+bt")
        lossy = pydicom.dcmread(path)
        lossy.update({"RescaleSlope": 2, "RescaleIntercept": -1024})
        lossy.save_as(self.folder / "lossy.dcm")
        stored = pydicom.dcmread(self.converted(self.folder / "lossy.dcm", "dcmdjpeg")).pixel_array
        self.assertEqual(self.frames(self.folder / "lossy.dcm"), [frame_of(stored.astype("<i2") * 2 - 1024)])


if __name__ == "__main__":
    unittest.main()
