#!/usr/bin/python3
"""Makes CT series of a known body, for tests and benchmarks.

The body lives in the patient's coordinates (x to the left, y to the back, z to the head), so every series
shows the same thing whatever its size, spacing and orientation. It has no symmetry: see `ORGANS`.

    series = Phantom(size=(64, 48, 20), spacing=(1, 1.5, 2.5), orientation="coronal")
    paths = series.write(folder)
    series.values()[slice, row, column]   # Hounsfield units, slices in the order of `paths`
"""
import argparse
import dataclasses
import subprocess
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

import numpy
import pydicom
from pydicom.uid import CTImageStorage, EnhancedCTImageStorage, ExplicitVRLittleEndian, generate_uid
from pydicom.valuerep import DSfloat

# The direction of a row, then that of a column.
ORIENTATIONS = {
    "axial": (1, 0, 0, 0, 1, 0),
    "coronal": (1, 0, 0, 0, 0, -1),
    "sagittal": (0, 1, 0, 0, 0, -1),
}

AIR, LOWEST = -1000, -1024
# The trunk is an ellipsoid of soft tissue whose value changes along every axis, each at its own rate.
TRUNK_RADII, TRUNK_VALUE, TRUNK_SLOPES = (0.46, 0.38, 0.49), 40, (130, -70, 210)
# Name: (shape, centre, radius or half of each edge, value). Lengths are in units of the body's size.
ORGANS = {
    "sphere": ("ball", (0.20, -0.12, 0.06), 0.14, 700),  # left, front, toward the head
    "patch": ("box", (-0.20, 0.10, -0.04), (0.10, 0.07, 0.16), 300),  # right, back, toward the feet
    "lung": ("ball", (-0.08, -0.05, 0.30), 0.10, -800),
    "bead": ("ball", (0.06, 0.22, -0.22), 0.045, 2000),  # the brightest
}


def decimals(*numbers):
    return [DSfloat(round(float(number), 8), auto_format=True) for number in numbers]


def item(**attributes):
    data = pydicom.Dataset()
    data.update(attributes)
    return data


def uid(*facts):
    """The same facts give the same identifier."""
    return generate_uid(entropy_srcs=[repr(fact) for fact in facts])


@dataclasses.dataclass
class Phantom:
    size: tuple = (64, 64, 16)  # columns, rows, slices
    spacing: tuple = (1, 1, 1)  # mm between columns, between rows, between slices
    orientation: object = "axial"  # a name, or six direction cosines
    reverse: bool = False  # the slices advance the other way
    centre: tuple = (0, 0, 0)  # of the series, in mm from the centre of the body
    body: float = 0  # its size in mm; 0 fits it to the slices
    intercept: int = -1024  # with 0 the values are stored as they are, signed
    noise: float = 0  # its standard deviation, as of a scanner
    advance: tuple = ()  # the direction from slice to slice, as of a tilted gantry; by default across them

    def axes(self):
        """The patient's directions in which column, row and slice numbers grow, as the rows of a matrix."""
        named = isinstance(self.orientation, str)
        right, down = numpy.reshape(ORIENTATIONS[self.orientation] if named else self.orientation, (2, 3))
        onward = numpy.array(self.advance or numpy.cross(right, down))
        return numpy.array([right, down, onward * (-1 if self.reverse else 1)], float)

    def position(self, column, row, index):
        """The centre of a voxel in mm. Arrays of numbers give an array of points."""
        numbers = numpy.stack(numpy.broadcast_arrays(column, row, index), axis=-1)
        return (numbers - (numpy.array(self.size) - 1) / 2) * self.spacing @ self.axes() + self.centre

    def body_size(self):
        return self.body or min(self.size[0] * self.spacing[0], self.size[1] * self.spacing[1])

    def slice_values(self, index):
        rows, columns = numpy.ogrid[:self.size[1], :self.size[0]]
        x, y, z = numpy.moveaxis(self.position(columns, rows, index) / self.body_size(), -1, 0).copy()

        def inside(shape, centre, radii):
            a, b, c = (abs(along - middle) / radius
                       for along, middle, radius in zip((x, y, z), centre, numpy.broadcast_to(radii, 3)))
            return a * a + b * b + c * c <= 1 if shape == "ball" else (a <= 1) & (b <= 1) & (c <= 1)

        tissue = numpy.rint(TRUNK_VALUE + sum(along * slope for along, slope in zip((x, y, z), TRUNK_SLOPES)))
        values = numpy.where(inside("ball", (0, 0, 0), TRUNK_RADII), tissue, AIR).astype("<i2")
        for *form, value in ORGANS.values():
            values[inside(*form)] = value
        noise = numpy.random.default_rng(index).normal(0, self.noise, values.shape).astype("<i2")
        return numpy.maximum(values + noise, LOWEST)

    def values(self):
        """Hounsfield units by slice, row (top first) and column."""
        return numpy.stack([self.slice_values(index) for index in range(self.size[2])])

    def write(self, folder, multi_frame=False, lossless_jpeg=False, **attributes):
        """Writes a file for each slice, or one enhanced file, and answers the path of each slice.

        `attributes` are set last, by keyword: PatientName="Doe^Jane".
        """
        Path(folder).mkdir(parents=True, exist_ok=True)
        slices = range(self.size[2])
        paths = []
        for number, image in enumerate([self._enhanced_image()] if multi_frame else map(self._image, slices)):
            image.update(attributes)
            image.file_meta = pydicom.dataset.FileMetaDataset(item(TransferSyntaxUID=ExplicitVRLittleEndian))
            image.is_little_endian, image.is_implicit_VR = True, False
            paths.append(Path(folder) / ("frames.dcm" if multi_frame else f"{number:05}.dcm"))
            image.save_as(paths[-1], write_like_original=False)
        if lossless_jpeg:
            with ThreadPoolExecutor() as threads:
                list(threads.map(lambda path: subprocess.run(["dcmcjpeg", path, path], check=True), paths))
        return paths * len(slices) if multi_frame else paths

    def _instance(self, sop_class, number, values):
        return item(
            SOPClassUID=sop_class, SOPInstanceUID=uid(self, sop_class, number), InstanceNumber=number,
            StudyInstanceUID=uid("study"), SeriesInstanceUID=uid(self, sop_class), FrameOfReferenceUID=uid("body"),
            PatientName="Phantom^Known", PatientID="PH-0001", PatientBirthDate="19700102", PatientSex="O",
            InstitutionName="Test Bench", StudyDate="20240304", StudyTime="101500", StudyID="1",
            ContentDate="20240304", ContentTime="101530", Modality="CT", SeriesNumber=2,
            SeriesDescription="Phantom", ImageType=["ORIGINAL", "PRIMARY", "AXIAL"], PatientPosition="HFS",
            SamplesPerPixel=1, PhotometricInterpretation="MONOCHROME2", Columns=self.size[0], Rows=self.size[1],
            BitsAllocated=16, BitsStored=16, HighBit=15, PixelRepresentation=int(self.intercept == 0),
            PixelData=(values - self.intercept).astype("<i2").tobytes())

    def _shared_groups(self):
        columns, rows, slices = self.spacing
        return {
            "PixelMeasuresSequence": item(PixelSpacing=decimals(rows, columns), SliceThickness=decimals(slices)),
            "PlaneOrientationSequence": item(ImageOrientationPatient=decimals(*self.axes()[:2].flat)),
            "PixelValueTransformationSequence": item(RescaleSlope=1, RescaleIntercept=self.intercept,
                                                     RescaleType="HU"),
            "FrameVOILUTSequence": item(WindowCenter=100, WindowWidth=1000),
        }

    def _image(self, index):
        image = self._instance(CTImageStorage, index + 1, self.slice_values(index))
        for group in self._shared_groups().values():
            image.update(group)
        corner = self.position(0, 0, index)
        image.ImagePositionPatient = decimals(*corner)
        image.SliceLocation = decimals(corner @ numpy.cross(*self.axes()[:2]))
        return image

    def _enhanced_image(self):
        image = self._instance(EnhancedCTImageStorage, 1, self.values())
        image.NumberOfFrames = self.size[2]
        image.SharedFunctionalGroupsSequence = [item(
            FrameAnatomySequence=[item(FrameLaterality="U")],
            CTImageFrameTypeSequence=[item(FrameType=["ORIGINAL", "PRIMARY", "AXIAL", "NONE"])],
            **{keyword: [group] for keyword, group in self._shared_groups().items()})]
        image.PerFrameFunctionalGroupsSequence = [
            item(FrameContentSequence=[item(StackID="1", InStackPositionNumber=index + 1)],
                 PlanePositionSequence=[item(ImagePositionPatient=decimals(*self.position(0, 0, index)))])
            for index in range(self.size[2])]
        return image


def main():
    parser = argparse.ArgumentParser(description="Writes a CT series of a known body and prints its files.")
    parser.add_argument("folder")
    parser.add_argument("--size", type=int, nargs=3, metavar=("COLUMNS", "ROWS", "SLICES"))
    parser.add_argument("--spacing", type=float, nargs=3, metavar=("COLUMN", "ROW", "SLICE"), help="mm")
    direction = parser.add_mutually_exclusive_group()
    direction.add_argument("--orientation", choices=ORIENTATIONS)
    direction.add_argument("--cosines", dest="orientation", type=float, nargs=6, metavar="C",
                           help="any other orientation")
    parser.add_argument("--advance", type=float, nargs=3, metavar=("X", "Y", "Z"),
                        help="the direction from slice to slice, as of a tilted gantry")
    parser.add_argument("--reverse", action="store_true", help="the other slice order")
    parser.add_argument("--centre", type=float, nargs=3, metavar=("X", "Y", "Z"), help="mm from that of the body")
    parser.add_argument("--body", type=float, metavar="MM", help="its size; by default it fits the slices")
    parser.add_argument("--intercept", type=int, help="0 stores signed values")
    parser.add_argument("--noise", type=float, metavar="HU", help="its standard deviation")
    parser.add_argument("--multi-frame", action="store_true", help="one enhanced file")
    parser.add_argument("--lossless-jpeg", action="store_true", help="compressed pixels")
    options = {name: value for name, value in vars(parser.parse_args()).items() if value is not None}
    arguments = [options.pop(name) for name in ("folder", "multi_frame", "lossless_jpeg")]
    print(*dict.fromkeys(Phantom(**options).write(*arguments)), sep="\n")


if __name__ == "__main__":
    main()
