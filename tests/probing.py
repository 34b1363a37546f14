"""What the end-to-end tests share: the probe, the sample files, and the outside judges."""
import os
import re
import subprocess
import tempfile
import unittest
import warnings
from pathlib import Path

import pydicom

PROBE = os.environ["PROBE"]
SAMPLES = Path(os.environ["SAMPLE_FOLDER"])
NATIVE = {"1.2.840.10008.1.2", "1.2.840.10008.1.2.1", "1.2.840.10008.1.2.2"}
LOSSY = {"1.2.840.10008.1.2.4.50", "1.2.840.10008.1.2.4.51", "1.2.840.10008.1.2.4.55"}
RLE = "1.2.840.10008.1.2.5"
SUPPORTED = NATIVE | LOSSY | {RLE, "1.2.840.10008.1.2.4.70"}
# How dcmconv is asked for each of the native syntaxes.
CONVERSIONS = ["--write-xfer-little", "--write-xfer-implicit", "--write-xfer-big"]

NO_PREAMBLE = "Preamble does not correspond with DICOM 3.0."
# The samples that are refused although their transfer syntax may be one of ours, and with which words.
REFUSED = {
    "no_meta.dcm": NO_PREAMBLE,
    "rtstruct.dcm": NO_PREAMBLE,
    "ExplVR_LitEndNoMeta.dcm": NO_PREAMBLE,
    "ExplVR_BigEndNoMeta.dcm": NO_PREAMBLE,
    "meta_missing_tsyntax.dcm": "Transfer Syntax UID is not presented.",
    "MR_truncated.dcm": "Unable to read a content (DDE[7FE0,0010] cannot be initialized with error "
                        "(Incorrect file stream operation.)).",
    "rtplan_truncated.dcm": "Unable to read a content (Cannot make DDE[300A,0111] of Item[1] of SQ[300A,00B0]).",
    # Its last item is longer than the rest of the file.
    "DICOMDIR-nooffset": "Unable to read a content (Cannot make DDE[0000,0000] of Item[52] of SQ[0004,1220]).",
    # It says explicit VR and is written in implicit VR.
    "SC_rgb_jpeg.dcm": "Unable to read a content (Unable to make DDE[0008,0008]).",
}
# Their depths are beyond the decoders: 16-bit colour, 32-bit samples.
UNDECODABLE = {"SC_rgb_rle_16bit.dcm", "SC_rgb_rle_16bit_2frame.dcm", "SC_rgb_rle_32bit.dcm",
               "SC_rgb_rle_32bit_2frame.dcm", "rtdose_rle.dcm", "rtdose_rle_1frame.dcm"}


def sample(name):
    return SAMPLES / "test_files" / name


def samples():
    return sorted(path for path in SAMPLES.rglob("*")
                  if path.is_file() and path.suffix in ("", ".dcm") and path.name != "README")


def syntax_of(path):
    return pydicom.filereader.read_file_meta_info(path).TransferSyntaxUID


def readable_samples():
    return [path for path in samples() if path.name not in REFUSED and syntax_of(path) in SUPPORTED]


def run(*command, **options):
    return subprocess.run([str(word) for word in command], capture_output=True, encoding="latin-1", **options)


def probe(*arguments, **options):
    return run(PROBE, *arguments, **options)


def outline(dump):
    """(depth, tag, VR) of each element and item in what the probe or dcmdump printed."""
    rows = []
    for indent, tag, vr in re.findall(r"^( *)(?:\((\w{4},\w{4})\) (\S\S)|item \d+)", dump, re.MULTILINE):
        tag = tag.upper() or "FFFE,E000"
        if tag not in ("FFFE,E00D", "FFFE,E0DD"):
            rows.append((len(indent) // 2, tag, "" if tag == "FFFE,E000" else vr))
    return rows


def modules_of(printed):
    """What `probe modules` printed for one file: by module number the items, each a list of (name, values)."""
    value = r'(?:"[^"]*"|[^ ,"]+)'
    sets = {}
    for line in printed.splitlines():
        sets[int(line.split()[0])] = items = [[]]
        for name, values in re.findall(rf" \|| (\w+)=((?:{value},?)*)", line):
            if name:
                items[-1].append((name, [v[1:-1] if v[0] == '"' else float(v) for v in re.findall(value, values)]))
            else:
                items.append([])
    return sets


class ProbeTest(unittest.TestCase):
    maxDiff = 2000

    def setUp(self):
        warnings.simplefilter("ignore")  # pydicom has much to say about its own samples
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = Path(folder.name)

    def succeeds(self, result):
        self.assertEqual(result.returncode, 0, result.stderr)
        return result.stdout

    def store(self, data_set, name="stored.dcm", conversion=CONVERSIONS[0]):
        path = self.folder / name
        data_set.save_as(path, write_like_original=False)
        self.succeeds(run("dcmconv", conversion, path, path))
        return path

    def sets(self, path):
        """What the probe says of each module of a file, by its number."""
        lines = self.succeeds(probe("modules", path)).splitlines()
        return {int(number): rest for number, rest in (line.split(" ", 1) for line in lines)}
