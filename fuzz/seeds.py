#!/usr/bin/python3
"""seeds.py FOLDER: makes a corpus for each fuzz target from the sample files, in FOLDER/fuzz_TARGET."""
import io
import struct
import sys
import warnings
from pathlib import Path

import pydicom
from pydicom.encaps import generate_pixel_data_frame

sys.dont_write_bytecode = True
sys.path.append(str(Path(__file__).parent.parent / "tests"))
import presentation_states as states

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


def presentation_seeds(image_path):
    """No sample is a presentation state, or has overlays, shutters or masks."""
    images = states.series(image_path, 2)
    made = [states.everything(images), states.everything(images, bitmap_shutter=True)]
    for state in made:  # short tables leave the mutations to the other attributes
        state.ModalityLUTSequence = [states.table([5, 6, 7], 16, first=-1, ModalityLUTType="HU")]
        state.SoftcopyVOILUTSequence[1].VOILUTSequence = [states.table([1, 2, 3], 8)]
    states.add_overlay(images[0], 0x6000, states.plane((64, 64)))
    del images[0][0x6000, 0x3000]  # and so it lies in the pixel data
    for data_set in made + images[:1]:
        content = io.BytesIO()
        data_set.save_as(content, write_like_original=False)
        yield "modules", content.getvalue()


def store(name, targets_and_contents):
    for number, (target, content) in enumerate(targets_and_contents):
        corpus = Path(sys.argv[1]) / f"fuzz_{target}"
        corpus.mkdir(exist_ok=True)
        (corpus / f"{name}-{number}").write_bytes(content)


warnings.simplefilter("ignore")
for sample in SAMPLES.rglob("*.dcm"):
    if sample.stat().st_size <= LARGEST:
        store(sample.stem, seeds(sample))
store("presentation", presentation_seeds(SAMPLES / "test_files" / "MR_small.dcm"))
