#!/usr/bin/python3
"""seeds.py FOLDER: makes a corpus for each fuzz target from the sample files, in FOLDER/fuzz_TARGET."""
import io
import struct
import sys
import tempfile
import warnings
from pathlib import Path

import pydicom
from pydicom.encaps import generate_pixel_data_frame

sys.dont_write_bytecode = True
sys.path.append(str(Path(__file__).parent.parent / "tests"))
import presentation_states as states
from phantom import Phantom, item

SAMPLES = Path(pydicom.__file__).parent / "data"
KINDS = {"1.2.840.10008.1.2": [1], "1.2.840.10008.1.2.1": [2], "1.2.840.10008.1.2.2": [3],
         "1.2.840.10008.1.2.4.70": [4, 5], "1.2.840.10008.1.2.5": [4, 6],
         "1.2.840.10008.1.2.4.50": [7], "1.2.840.10008.1.2.4.51": [7]}
LARGEST = 40_000  # small inputs make many runs


def seeds(path):
    whole = path.read_bytes()
    yield "dicom_file", whole
    yield "modules", whole
    yield "viewer", whole
    with open(path, "rb") as file:
        pydicom.filereader.read_preamble(file, force=True)
        kinds = KINDS.get(pydicom.filereader._read_file_meta_info(file).get("TransferSyntaxUID"), [])
        for kind in kinds:
            yield "data_set", bytes([kind - 1]) + whole[file.tell():]
    image = pydicom.dcmread(path) if kinds and kinds[-1] > 4 else {}
    if "PixelData" in image:
        frame = next(generate_pixel_data_frame(image.PixelData, int(image.get("NumberOfFrames", 1))))
        if kinds[-1] == 6:
            yield "rle_frame", struct.pack("<HH", image.Columns, image.Rows) + frame
        else:
            yield "jpeg_frame", frame


def encoded(data_set):
    """With sequences of undefined length, so that a value within them may grow."""
    for element in data_set.iterall():
        if element.VR == "SQ":
            element.is_undefined_length = True
            for member in element:
                member.is_undefined_length_sequence_item = True
    content = io.BytesIO()
    data_set.save_as(content, write_like_original=False)
    return content.getvalue()


def small_ultrasound():
    """With a palette, and a region that has its own scale."""
    image = pydicom.dcmread(SAMPLES / "test_files" / "MR_small.dcm")
    region = item(RegionSpatialFormat=1, RegionDataType=1, RegionFlags=0, RegionLocationMinX0=0,
                  RegionLocationMinY0=0, RegionLocationMaxX1=15, RegionLocationMaxY1=15, PhysicalUnitsXDirection=3,
                  PhysicalUnitsYDirection=3, PhysicalDeltaX=0.1, PhysicalDeltaY=0.2)
    image.update(item(Modality="US", Rows=16, Columns=16, BitsAllocated=8, BitsStored=8, HighBit=7,
                      PixelRepresentation=0, PhotometricInterpretation="PALETTE COLOR",
                      SequenceOfUltrasoundRegions=[region]))
    image.PixelData = bytes(range(256))
    for colour in ["Red", "Green", "Blue"]:
        image.add_new(f"{colour}PaletteColorLookupTableDescriptor", "US", [16, 0, 16])
        image.add_new(f"{colour}PaletteColorLookupTableData", "OW", bytes(range(0, 256, 8)))
    return image


def single_states(image):
    """What can't stand in one state beside all the rest."""
    true_size, subtracted = states.new_state([image]), states.new_state([image])
    true_size.DisplayedAreaSelectionSequence = [
        states.displayed_area((-2, 3), (70, 12), "TRUE SIZE", PresentationPixelSpacing=[0.5, 0.25])]
    true_size.update(item(RescaleSlope=2, RescaleIntercept=-100, RescaleType="HU"))
    states.add_voi(true_size, WindowCenter=[40, 900], WindowWidth=[400, 2000], VOILUTFunction="SIGMOID")
    states.add_mask(subtracted, "AVG_SUB", MaskFrameNumbers=[1, 2], ContrastFrameAveraging=2)
    return true_size, subtracted


def made_seeds(image_path):
    """What the modules read and the viewer draws, and no small sample has."""
    images = states.series(image_path, 3)
    tables, formulas = states.everything(images), states.everything(images, bitmap_shutter=True)
    # Short tables leave the mutations to the other attributes.
    tables.ModalityLUTSequence = [states.table([5, 6, 7], 16, first=-1, ModalityLUTType="HU")]
    tables.SoftcopyVOILUTSequence[1].VOILUTSequence = [states.table([1, 2, 3], 8)]
    del formulas.ModalityLUTSequence, formulas.PresentationLUTSequence, formulas.SoftcopyVOILUTSequence
    formulas.PresentationLUTShape = "INVERSE"
    formulas.DisplayedAreaSelectionSequence.append(states.displayed_area(
        (1, 1), (9, 9), "MAGNIFY", PresentationPixelSpacing=[0.5, 1], PresentationPixelMagnificationRatio=2))

    overlaid, cine, nuclear = images
    states.add_overlay(overlaid, 0x6000, states.plane((64, 64)))
    del overlaid[0x6000, 0x3000]  # and so it lies in the pixel data
    cine.update(item(Rows=16, NumberOfFrames=4, FrameIncrementPointer=0x00181065, FrameTimeVector=[0, 30, 40, 50],
                     VOILUTFunction="SIGMOID"))
    detector = item(ImagePositionPatient=nuclear.ImagePositionPatient,
                    ImageOrientationPatient=nuclear.ImageOrientationPatient)
    del nuclear.ImagePositionPatient, nuclear.ImageOrientationPatient
    nuclear.update(item(Rows=16, NumberOfFrames=4, Modality="NM", SpacingBetweenSlices=2,
                        ImageType=["ORIGINAL", "PRIMARY", "RECON TOMO"], DetectorInformationSequence=[detector]))
    for data_set in [tables, formulas] + images:
        yield "modules", encoded(data_set)
    with tempfile.TemporaryDirectory() as folder:
        enhanced = pydicom.dcmread(Phantom(size=(8, 6, 4)).write(folder, multi_frame=True)[0])
    yield "modules", encoded(enhanced)

    for image in images + [enhanced, small_ultrasound()]:
        yield "viewer", encoded(image)
        for state in [tables, formulas, *single_states(image)]:
            state.ReferencedSeriesSequence[0].ReferencedImageSequence[0] = states.reference(image)
            yield "viewer", encoded(image) + encoded(state)


def store(name, targets_and_contents):
    for number, (target, content) in enumerate(targets_and_contents):
        corpus = Path(sys.argv[1]) / f"fuzz_{target}"
        corpus.mkdir(exist_ok=True)
        (corpus / f"{name}-{number}").write_bytes(content)


warnings.simplefilter("ignore")
for sample in SAMPLES.rglob("*.dcm"):
    if sample.stat().st_size <= LARGEST:
        store(sample.stem, seeds(sample))
store("made", made_seeds(SAMPLES / "test_files" / "MR_small.dcm"))
