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
    yield "stack_frame", whole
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


def module_seeds(image_path):
    """What the modules read and no small sample has."""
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
        content = io.BytesIO()
        data_set.save_as(content, write_like_original=False)
        yield "modules", content.getvalue()
    with tempfile.TemporaryDirectory() as folder:
        enhanced = Phantom(size=(8, 6, 3)).write(folder, multi_frame=True)[0]
        yield "modules", enhanced.read_bytes()


def store(name, targets_and_contents):
    for number, (target, content) in enumerate(targets_and_contents):
        corpus = Path(sys.argv[1]) / f"fuzz_{target}"
        corpus.mkdir(exist_ok=True)
        (corpus / f"{name}-{number}").write_bytes(content)


warnings.simplefilter("ignore")
for sample in SAMPLES.rglob("*.dcm"):
    if sample.stat().st_size <= LARGEST:
        store(sample.stem, seeds(sample))
store("made", module_seeds(SAMPLES / "test_files" / "MR_small.dcm"))
