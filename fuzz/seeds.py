#!/usr/bin/python3
"""seeds.py FOLDER: makes a corpus for each fuzz target from the sample files, in FOLDER/fuzz_TARGET."""
import struct
import sys
import warnings
from pathlib import Path

import pydicom
from pydicom.encaps import generate_pixel_data_frame

KINDS = {"1.2.840.10008.1.2": [1], "1.2.840.10008.1.2.1": [2], "1.2.840.10008.1.2.2": [3],
         "1.2.840.10008.1.2.4.70": [4, 5], "1.2.840.10008.1.2.5": [4, 6],
         "1.2.840.10008.1.2.4.50": [7], "1.2.840.10008.1.2.4.51": [7]}
LARGEST = 40_000  # small inputs make many runs


def seeds(path):
    whole = path.read_bytes()
    yield "dicom_file", whole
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


warnings.simplefilter("ignore")
for sample in (Path(pydicom.__file__).parent / "data").rglob("*.dcm"):
    if sample.stat().st_size <= LARGEST:
        for number, (target, content) in enumerate(seeds(sample)):
            corpus = Path(sys.argv[1]) / f"fuzz_{target}"
            corpus.mkdir(exist_ok=True)
            (corpus / f"{sample.stem}-{number}").write_bytes(content)
