"""Frames of real files, judged by DCMTK's decoders and pydicom."""
import unittest

import numpy
import pydicom
from pydicom.pixel_data_handlers.util import convert_color_space

from probing import LOSSY, RLE, UNDECODABLE, ProbeTest, probe, readable_samples, run, sample, syntax_of

JUDGE_OPTIONS = {
    # The data set says RGB over a YCbCr stream. We believe the stream, and DCMTK does when it is told to.
    "SC_rgb_jpeg_lossy_gdcm.dcm": ["+cg"],
}
# Their pixels have no description that pydicom can use.
UNDESCRIBED = {"badVR.dcm", "nested_priv_SQ.dcm"}


class Frames(ProbeTest):
    def expected(self, path):
        """All frames, and by how much ours may differ."""
        syntax = syntax_of(path)
        judge = "dcmdrle" if syntax == RLE else "dcmdjpeg"  # both make native files little endian
        self.succeeds(run(judge, *JUDGE_OPTIONS.get(path.name, []), path, self.folder / "native.dcm"))
        image = pydicom.dcmread(self.folder / "native.dcm")
        count = int(image.get("NumberOfFrames", 1))
        if image.BitsAllocated == 1:
            return numpy.frombuffer(image.PixelData, "u1").reshape(count, -1), 0
        pixels, tolerance = image.pixel_array, 2 if syntax in LOSSY else 0
        if image.PhotometricInterpretation.startswith("YBR"):
            pixels, tolerance = convert_color_space(pixels, "YBR_FULL", "RGB"), 2  # we count in 64ths
        return pixels.reshape(count, -1), tolerance

    def check(self, path, judged_by=None):
        frames, tolerance = self.expected(judged_by or path)
        for index, frame in enumerate(frames):
            self.succeeds(probe("frame", path, index, self.folder / "frame"))
            ours = numpy.fromfile(self.folder / "frame", frame.dtype.newbyteorder("<"))
            self.assertEqual(ours.size, frame.size)
            self.assertLessEqual(numpy.abs(ours.astype(int) - frame).max(), tolerance)
        self.assertEqual(probe("frame", path, len(frames), self.folder / "frame").returncode, 1)

    def test_sample_files(self):
        for path in readable_samples():
            if path.name not in UNDECODABLE | UNDESCRIBED and "PixelData" in pydicom.dcmread(path):
                with self.subTest(path.name):
                    self.check(path)

    def made(self, name, frames, **attributes):
        """An image of one frame, or of several that differ."""
        image = pydicom.dcmread(sample(name))
        pixels = numpy.stack([numpy.roll(image.pixel_array, 7 * k, axis=1) for k in range(frames)])
        if attributes.get("PlanarConfiguration"):
            pixels = pixels.transpose(0, 3, 1, 2)
        image.update({"NumberOfFrames": frames, "PixelData": pixels.tobytes(), **attributes})
        image.save_as(self.folder / "made.dcm")
        return self.folder / "made.dcm"

    def test_what_the_samples_lack(self):
        grey = {"name": "MR_small.dcm", "frames": 3}
        twelve_bits = {**grey, "BitsStored": 12, "HighBit": 11, "PixelRepresentation": 0}
        planes = {"name": "SC_rgb_jpeg_dcmd.dcm", "frames": 2, "PlanarConfiguration": 1}
        for title, image, command in [
            ("16-bit lossless", grey, ["dcmcjpeg", "+e1"]),
            ("12-bit lossless", twelve_bits, ["dcmcjpeg", "+e1", "+pl"]),
            ("12-bit lossy", twelve_bits, ["dcmcjpeg", "+ee", "+bt"]),
            ("planes, native", planes, ["dcmconv"]),
            ("planes, lossless", {**planes, "frames": 1}, ["dcmcjpeg", "+e1"]),  # it would mix up several frames
            ("planes, RLE", planes, ["dcmcrle"]),
            ("a fragment for each frame, no table", grey, ["dcmcrle", "-ot"]),
            ("fragments and a table", grey, ["dcmcjpeg", "+e1", "+fs", "1"]),
            ("fragments, no table", grey, ["dcmcjpeg", "+e1", "+fs", "1", "-ot"]),
        ]:
            with self.subTest(title):
                native, packed = self.made(**image), self.folder / "packed.dcm"
                self.succeeds(run(*command, native, packed))
                changes_values = "+ee" in command or "+pl" in command
                self.check(packed, judged_by=packed if changes_values else native)


if __name__ == "__main__":
    unittest.main()
