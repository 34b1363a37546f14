"""Reading real files, judged by dcmdump."""
import os
import shutil
import unittest
from pathlib import Path

from probing import (NO_PREAMBLE, PROBE, REFUSED, SUPPORTED, ProbeTest, outline, probe, readable_samples, run,
                     sample, samples, syntax_of)

# dcmdump has names of its own for the offsets of a DICOMDIR and for what it doesn't know.
OWN_NAMES = {"up": "UL", "??": "UN"}
# Where we show another VR, and why.
OTHER_VR = {
    # The file says OW; dcmdump shows all encapsulated pixel data as OB.
    **{name: {"7FE0,0010": "OW"} for name in
       ["SC_rgb_rle_16bit.dcm", "SC_rgb_rle_16bit_2frame.dcm", "rtdose_rle.dcm", "rtdose_rle_1frame.dcm"]},
}
# The file has this tag twice; dcmdump drops the second.
REPEATED = {"winter.dcm": (0, "0008,0018", "UI")}


class Dump(ProbeTest):
    def test_lists_what_dcmdump_lists(self):
        paths = readable_samples()
        self.assertIn(sample("UN_sequence.dcm"), paths)
        for path in paths:
            with self.subTest(path.name):
                ours = outline(self.succeeds(probe("dump", path)))
                theirs = outline(self.succeeds(run("dcmdump", path)))
                other = OTHER_VR.get(path.name, {})
                theirs = [(depth, tag, other.get(tag, OWN_NAMES.get(vr, vr))) for depth, tag, vr in theirs]
                if path.name in REPEATED:
                    ours.remove(REPEATED[path.name])
                self.assertEqual(ours, theirs)

    def test_refuses_the_rest_with_the_reason(self):
        for path in samples():
            if path.name in REFUSED:
                self.refuses(path, REFUSED[path.name])
            elif syntax_of(path) not in SUPPORTED:
                self.refuses(path, f"Unsupported representation type ({syntax_of(path)}).")

    def test_says_in_one_line_what_is_no_dicom_file(self):
        (self.folder / "empty").touch()
        (self.folder / "text").write_text("Dear colleague,\n" * 20)
        os.mkfifo(self.folder / "pipe")
        self.refuses(self.folder / "empty", NO_PREAMBLE)
        self.refuses(self.folder / "text", NO_PREAMBLE)
        for name, reason in [("missing", "No such file or directory"), ("", "Is a directory"),
                             ("pipe", "Operation not supported")]:
            self.refuses(self.folder / name, f'Cannot open the file "{self.folder / name}". {reason}.')

    def test_says_in_one_line_that_it_may_not_read_a_file(self):
        secret = Path(shutil.copy(sample("CT_small.dcm"), self.folder))
        secret.chmod(0)
        # Root may read anything, unless it gives that up.
        humble = ["setpriv", "--bounding-set=-dac_override,-dac_read_search"] if os.geteuid() == 0 else []
        self.refuses(secret, f'Cannot open the file "{secret}". Permission denied.', humble)

    def test_the_broker_gives_the_same(self):
        environment = {**os.environ, "DICOM_ENGINE_BROKER_FOLDER": str(self.folder)}
        for name in ["CT_small.dcm", "rtplan.dcm", "SC_rgb_rle_2frame.dcm", "MR_small_bigendian.dcm"]:
            with self.subTest(name):
                shutil.copy(sample(name), self.folder / "object")
                self.assertEqual(self.succeeds(probe("--broker", "dump", "object", env=environment)),
                                 self.succeeds(probe("dump", sample(name))))

    def refuses(self, path, message, through=()):
        with self.subTest(path.name):
            result = run(*through, PROBE, "dump", path)
            self.assertEqual((result.returncode, result.stdout, result.stderr), (1, "", f"{path}: {message}\n"))


if __name__ == "__main__":
    unittest.main()
