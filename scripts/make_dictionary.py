#!/usr/bin/python3
"""Writes data/DICOM_STANDARD_DDE from the published DICOM dictionary, as Debian's python3-pydicom has it."""
from pathlib import Path

from pydicom._dicom_dict import DicomDictionary, RepeatersDictionary

NEWER_VRS = {"OD", "OL", "OV", "SV", "UC", "UR", "UV"}


def single_vr(vr):
    """The one VR that implicit-VR data is read with."""
    if vr == "NONE":  # items and delimiters
        return "no"
    if vr in NEWER_VRS:
        return "UN"
    if " or " in vr:  # tables are filled word by word
        return "OW" if "OW" in vr else "US"
    return vr


entries = {f"{tag:08X}": entry for tag, entry in DicomDictionary.items()}
entries.update((tag, entry) for tag, entry in RepeatersDictionary.items() if tag[2:4] == "xx")

with open(Path(__file__).parent.parent / "data" / "DICOM_STANDARD_DDE", "w", encoding="cp1252") as out:
    out.write("# Written by scripts/make_dictionary.py. Tag, VR, R for retired, name.\n")
    for tag, (vr, _, name, retired, _) in sorted(entries.items()):
        out.write(f"{tag} {single_vr(vr)} {'R' if retired else '-'} {name or 'Unnamed Data Element'}\n")
