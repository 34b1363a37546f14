"""The host program itself: how it finds its images, what it says when it can't, and what stands beside it."""
import shutil
import unittest

import pydicom

import presentation_states as states
from phantom import Phantom
from probing import run, sample
from viewing import PROGRAMS, VIEWER, Notice, ViewerTest, indexes, numbered_series, viewer


class Program(ViewerTest):
    def test_a_folder_gives_its_largest_series_by_instance_number(self):
        paths = numbered_series(self.folder / "inner", 4)
        paths[0].rename(paths[0].with_name("last by name"))
        for other in "CT_small.dcm", "rtdose.dcm":
            shutil.copy(sample(other), self.folder)
        (self.folder / "notes.txt").write_text("no image")
        Phantom(size=(9, 9, 5)).write(self.folder / ".Trash-1000")
        Phantom(size=(9, 9, 3)).write(self.folder / "smaller")
        for name in "inner", "smaller":
            shutil.copytree(self.folder / name, self.folder / "copies" / name)
        cut = next((self.folder / "copies/inner").glob("0*"))
        cut.write_bytes(cut.read_bytes()[:-300])
        view = self.view(self.folder)
        view.do("texts off", "grid 3 2")
        self.assertEqual(indexes(view.greys(), 3, 2), [0, 1, 2, 3, None, None])
        self.assertRegex(view.warnings(), r"^.*notes.txt: .*\n.*largest .* of 4 series\n$")

    def test_the_parts_of_a_multi_frame_image_follow_each_other(self):
        for path, first_frame in zip(numbered_series(self.folder, 3), (4, 0, 2)):
            part = pydicom.dcmread(path)
            part.InstanceNumber, part.ConcatenationFrameOffsetNumber = 1, first_frame
            part.save_as(path)
        view = self.view(self.folder, size=(400, 134))
        view.do("texts off", "grid 3 1")
        self.assertEqual(indexes(view.greys(), 3, 1), [1, 2, 0])

    def test_files_stand_in_the_order_given_and_frames_in_theirs(self):
        view = self.view(numbered_series(self.folder, 3)[::-1], size=(400, 134))
        view.do("texts off", "grid 3 1")
        self.assertEqual(indexes(view.greys(), 3, 1), [2, 1, 0])
        self.assertEqual(self.view(sample("SC_rgb_rle_2frame.dcm")).opening.last(Notice.IMAGE_COUNT), (0, 2))

    def test_what_cannot_be_shown_is_named_with_its_reason(self):
        for path, reason in [(self.folder / "missing", ""), (self.folder, "no image"), (sample("rtplan.dcm"), "no image"),
                             (sample("rtdose.dcm"), "not of 32"), (sample("SC_rgb_rle_16bit.dcm"), "decoded"),
                             (sample("JPEG2000.dcm"), "")]:
            result = viewer("--do", "next", path)
            self.assertEqual(result.returncode, 1, path)
            self.assertRegex(result.stderr, rf"{path}: .*{reason}")

    def test_an_image_without_an_identifier_is_refused_by_its_name(self):
        image = pydicom.dcmread(sample("CT_small.dcm"))
        del image.SOPInstanceUID
        image.save_as(self.folder / "unnamed.dcm")
        result = viewer("--do", "next", self.folder / "unnamed.dcm")
        self.assertEqual(result.returncode, 1)
        self.assertIn("It has no SOP Instance UID.", result.stderr)

    def test_a_number_of_frames_that_is_no_whole_number_is_one(self):
        image = pydicom.dcmread(sample("CT_small.dcm"))
        image.add_new("NumberOfFrames", "LO", "1e9")
        view = self.view(self.save(image))
        self.assertEqual((view.opening.last(Notice.IMAGE_COUNT), view.warnings()), ((0, 1), ""))

    def test_a_state_that_cannot_be_read_is_named_with_its_reason(self):
        image = pydicom.dcmread(sample("CT_small.dcm"))
        state = self.save(states.new_state([image]))[0]
        whole = state.read_bytes()
        state.write_bytes(whole[:len(whole) * 3 // 4])
        view = self.view(sample("CT_small.dcm"), states=[state, self.folder / "missing", sample("CT_small.dcm")])
        self.assertRegex(view.warnings(), rf"^viewer: {state}: .+\nviewer: .*missing: .+\n.*no presentation state.\n$")

    def test_a_step_that_fails_gives_one_line_and_ends_the_run(self):
        for step in ["dance", "grid 2", "grid 2 2 2", "zoom much", "image 2", "tool spoon", "keep 32777 x",
                     f"picture {self.folder}/no/such.png", f"command 32775 {self.folder}/missing"]:
            result = viewer("--do", step, "--do", "say too far", sample("CT_small.dcm"))
            self.assertEqual((result.returncode, result.stdout, result.stderr.count("\n")), (1, "", 1), step)

    def test_a_step_serves_the_mode_that_those_before_it_lead_to(self):
        view = self.view(Phantom().write(self.folder))
        for steps, mode in [("mpr on and invert", 1), ("turn left and fit", 0), ("plane axial and window 40 400", 1),
                            ("mpr off and next", 0), ("mpr and tool pan", 1), ("grid 2 2 and mpr", 1)]:
            view.do("wheel 20 and wheel -20 and " + steps)
            self.assertEqual(view.status()["mpr"], mode, steps)

    def test_no_key_and_no_name_stands_for_two_steps(self):
        lines = [line for line in self.succeeds(viewer("--help")).splitlines() if line[:3].strip() and line[0] == " "]
        names = [line.split()[0] for line in lines]
        keys = [key.split(": ")[0] if ": " in key else key[:-1] for line in lines for key in line.split("  [")[1:]]
        for words in names, keys:
            self.assertEqual([word for word in words if words.count(word) > 1], [])

    def test_without_its_pixel_component_the_engine_refuses_to_load(self):
        result = run(self.installed(without=["DynamicOpsProvider.so"]), "--do", "next", sample("CT_small.dcm"), timeout=100)
        self.assertEqual(result.returncode, 1)
        self.assertIn("component", result.stderr)

    def test_from_another_folder_it_finds_the_engine_where_the_system_looks(self):
        program = shutil.copy(VIEWER, self.folder)
        view = self.view(sample("CT_small.dcm"), program=program, environment={"LD_LIBRARY_PATH": str(PROGRAMS)})
        self.assertEqual(view.opening.last(Notice.IMAGE_COUNT), (0, 1))

    def test_colours_come_from_the_settings_beside_the_program(self):
        image = pydicom.dcmread(sample("CT_small.dcm"))
        states.add_overlay(image, 0x6000, states.plane((128, 128), (60, 60, 9, 9)))
        (self.folder / "Qoravis.INI").write_text("[General]\nOverlayColor=65280\n")
        view = self.view(self.save(image), program=self.installed())
        self.assertEqual(tuple(view.picture()[129, 129]), (0, 255, 0))


if __name__ == "__main__":
    unittest.main()
