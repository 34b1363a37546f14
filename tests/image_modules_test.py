"""What the image modules read from real files and save again, judged by pydicom."""
import unittest

import numpy
import pydicom
from pydicom.encaps import generate_pixel_data_frame

from phantom import Phantom, item
from probing import ProbeTest, modules_of, probe, readable_samples, run, sample

PIXEL_DATA, PIXELS, FRAMES, PLANE, GENERAL, SOP, GROUPS = 13, 14, 15, 16, 17, 18, 28
SAVED = {
    PIXELS: "SamplesPerPixel PhotometricInterpretation PlanarConfiguration Rows Columns BitsAllocated BitsStored "
            "HighBit PixelRepresentation PixelPaddingValue",
    FRAMES: "NumberOfFrames FrameIncrementPointer FrameTimeVector",
    PLANE: "PixelSpacing ImagePositionPatient ImageOrientationPatient SliceThickness SliceLocation",
    GENERAL: "InstanceNumber ImageType ContentDate ContentTime PatientOrientation AcquisitionNumber AcquisitionDate "
             "AcquisitionTime LossyImageCompression",
    SOP: "SOPClassUID SOPInstanceUID SpecificCharacterSet InstanceCreationDate InstanceCreationTime InstanceCreatorUID",
}


def text(image, keyword):
    value = image.get(keyword) or ""
    return "\\".join(value) if isinstance(value, pydicom.multival.MultiValue) else str(value)


def numbers(*values):
    return [float(f"{float(value):.15g}") for value in numpy.hstack(values)]


def described_by_pydicom(image):
    """Some fields of each module that the image should have."""
    modules = {}
    if image.get("BitsAllocated", 1) > 1 and "PhotometricInterpretation" in image:
        modules[PIXELS] = {
            "columns": [image.Columns], "rows": [image.Rows], "signed": [image.PixelRepresentation],
            "bits": [image.BitsAllocated, image.BitsStored, image.HighBit], "samples": [image.SamplesPerPixel],
            "photometric": [image.PhotometricInterpretation], "planar": [image.get("PlanarConfiguration", 255)]}
    if all(image.get(keyword) for keyword in ("PixelSpacing", "ImagePositionPatient", "ImageOrientationPatient")):
        modules[PLANE] = {
            "spacing": numbers(image.PixelSpacing), "position": numbers(image.ImagePositionPatient),
            "orientation": numbers(image.ImageOrientationPatient),
            "thickness": numbers(image.get("SliceThickness") or 0), "location": numbers(image.get("SliceLocation") or 0)}
    if "InstanceNumber" in image or "Rows" in image:
        modules[GENERAL] = {"number": [image.get("InstanceNumber") or 0], "type": [text(image, "ImageType")],
                            "lossy": [image.get("LossyImageCompression") == "01"]}
    if image.get("SOPClassUID") and image.get("SOPInstanceUID"):
        modules[SOP] = {"class": [image.SOPClassUID], "instance": [image.SOPInstanceUID],
                        "frame_of_reference": [text(image, "FrameOfReferenceUID")]}
    return modules


def frames_of(image):
    """The stored bytes of each frame."""
    count = int(image.get("NumberOfFrames", 1))
    if image.file_meta.TransferSyntaxUID.is_compressed:
        return list(generate_pixel_data_frame(image.PixelData, count))
    size = len(image.PixelData) // count
    return [image.PixelData[k * size:][:size] for k in range(count)]


def values_of(fields, name):
    return [values for field, values in fields if field == name]


class ImageModules(ProbeTest):
    def modules(self, path):
        return modules_of(self.succeeds(probe("modules", "--up-to-pixels", path)))

    def located_frames(self, path, modules):
        stored = path.read_bytes()
        return [b"".join(stored[offset:][:length] for offset, length in numpy.reshape(ranges, (-1, 2)).astype(int))
                for fields in modules.get(PIXEL_DATA, []) for ranges in values_of(fields, "frame")]

    def test_sample_files(self):
        for path in readable_samples():
            with self.subTest(path.name):
                image, ours = pydicom.dcmread(path), self.modules(path)
                expected = described_by_pydicom(image)
                self.assertEqual(ours.keys() & {PIXELS, PLANE, GENERAL, SOP}, expected.keys())
                for number, fields in expected.items():
                    self.assertEqual({name: dict(ours[number][0])[name] for name in fields}, fields)
                has_frames = image.get("BitsAllocated") in (8, 16) and image.get("PixelData")
                self.assertEqual(self.located_frames(path, ours), frames_of(image) if has_frames else [])

    def test_frames_are_found_without_an_offset_table(self):
        native, with_table, without = (self.folder / name for name in ("native", "with", "without"))
        self.succeeds(run("dcmdrle", sample("SC_rgb_rle_2frame.dcm"), native))
        for packer in ["dcmcrle"], ["dcmcjpeg", "+e1", "+fs", "1"]:
            with self.subTest(packer):
                self.succeeds(run(*packer, native, with_table))
                self.succeeds(run(*packer, "-ot", native, without))
                frames = frames_of(pydicom.dcmread(with_table))
                self.assertEqual(len(frames), 2)
                for path in with_table, without:
                    self.assertEqual(self.located_frames(path, self.modules(path)), frames)

    def test_enhanced_image(self):
        series = Phantom(size=(8, 6, 3), spacing=(0.5, 0.75, 2), orientation="coronal")
        path = series.write(self.folder, multi_frame=True, ConcatenationUID="1.2.3", InConcatenationNumber=2,
                            ConcatenationFrameOffsetNumber=70000)[0]
        image = pydicom.dcmread(path)
        image.PerFrameFunctionalGroupsSequence[1].update({
            "PixelValueTransformationSequence": [item(RescaleSlope=2.5, RescaleIntercept=-7)],
            "FrameVOILUTSequence": [item(WindowCenter=30, WindowWidth=60)]})
        image.save_as(path)
        [fields] = self.modules(path)[GROUPS]
        self.assertEqual(values_of(fields, "concatenation"), [["1.2.3", 70000, 2, -1]])
        self.assertEqual(values_of(fields, "position"), [list(series.position(0, 0, k)) for k in range(3)])
        self.assertEqual(values_of(fields, "orientation"), [[1, 0, 0, 0, 0, -1]] * 3)
        self.assertEqual(values_of(fields, "spacing"), [[0.75, 0.5]] * 3)
        self.assertEqual(values_of(fields, "slope"), [[1], [2.5], [1]])
        self.assertEqual(values_of(fields, "intercept"), [[-1024], [-7], [-1024]])
        self.assertEqual(values_of(fields, "window"), [[100, 1000], [100, 1000], [30, 60], [100, 1000]])

    def test_what_is_saved_reads_back(self):
        source, base, saved = (self.folder / name for name in ("source", "base", "saved"))
        image = pydicom.dcmread(sample("CT_small.dcm"))
        image.update({"NumberOfFrames": 3, "FrameIncrementPointer": 0x00181065, "FrameTimeVector": [0, 30.5, 40],
                      "PatientOrientation": ["L", "P"], "LossyImageCompression": "01", "PlanarConfiguration": 0})
        image.save_as(source)
        for bare in "MR_small.dcm", "MR_small_implicit.dcm", "MR_small_bigendian.dcm":
            with self.subTest(bare):
                target = pydicom.dcmread(sample(bare))
                target.clear()
                target.save_as(base)
                self.assertEqual(self.succeeds(probe("save", source, base, saved, *SAVED)), "")
                back = pydicom.dcmread(saved)
                self.assertEqual(back.file_meta.TransferSyntaxUID, target.file_meta.TransferSyntaxUID)
                for keyword in " ".join(SAVED.values()).split():
                    self.assertEqual(back.get(keyword), image[keyword].value, keyword)


if __name__ == "__main__":
    unittest.main()
