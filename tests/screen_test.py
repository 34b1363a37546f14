"""The real window, on an X server without a monitor: xdotool is the hand, and xwd the eye."""
import os
import re
import shutil
import signal
import struct
import subprocess
import tempfile
import time
import unittest
from pathlib import Path

import numpy

from phantom import Phantom
from probing import run
from viewing import PROGRAMS, VIEWER, ViewerTest

PATIENCE = 60  # seconds
GUIDE = Path(__file__).parent.parent / "docs/hosting.md"
SANITIZE = os.environ.get("SANITIZE")


class Screen(ViewerTest):
    def setUp(self):
        super().setUp()
        self.paths = Phantom(size=(96, 96, 8), spacing=(1, 1, 5)).write(self.folder)
        server = self.start("Xvfb", "-noreset", "-nolisten", "tcp", "-displayfd", "1", "-screen", "0", "900x900x24",
                            stdout=subprocess.PIPE, stderr=subprocess.DEVNULL, text=True)
        self.environment = os.environ | {"DISPLAY": ":" + server.stdout.readline().strip()}

    def start(self, *command, **options):
        process = self.enterContext(subprocess.Popen(command, **options))
        self.addCleanup(process.terminate)
        return process

    def xdotool(self, words):
        return self.succeeds(run("xdotool", *words.split(), env=self.environment, timeout=PATIENCE)).strip()

    def open(self, title, *command):
        process = self.start(*command, env=self.environment)
        self.window = self.xdotool(f"search --sync --onlyvisible --name {title}")
        self.xdotool(f"mousemove --window {self.window} 100 100")
        return process

    def screenshot(self):
        dump = subprocess.run(["xwd", "-silent", "-nobdrs", "-id", self.window], env=self.environment,
                              capture_output=True, check=True).stdout
        width, height = struct.unpack_from(">II", dump, 16)
        pixels = numpy.frombuffer(dump[-4 * width * height:], numpy.uint8).reshape(height, width, 4)
        return pixels[..., 2::-1].astype(int)

    def assertComesToShow(self, picture):
        end = time.monotonic() + PATIENCE
        while not numpy.array_equal(shot := self.screenshot(), picture) and time.monotonic() < end:
            pass
        self.assertSamePicture(shot, picture)

    def test_mouse_and_keys_do_on_the_screen_what_steps_do_without_one(self):
        program = self.open(self.folder.name, VIEWER, "--size", "400x300", self.folder)
        twin = self.view(self.paths, size=(400, 300))
        self.assertComesToShow(twin.picture())
        for hand, steps in [
                ("click --repeat 3 --delay 0 5", ["wheel 3"]),
                ("key Up", ["previous"]),
                ("key w mousedown 1 mousemove_relative -- 40 -15 mouseup 1", ["tool window", "drag 100 100 140 85"]),
                ("keydown ctrl click 4 keyup ctrl", ["wheel -1 ctrl"]),
                ("key f key 2 key bracketright", ["fit", "grid 2 2", "turn right"]),
                (f"windowsize {self.window} 531 402", ["resize 531 402"]),
                ("key k", ["mark 140 85"])]:
            with self.subTest(hand):
                self.xdotool(hand)
                twin.do(*steps)
                self.assertComesToShow(twin.picture())
        self.xdotool("key q")
        self.assertEqual(program.wait(PATIENCE), 0)

    def test_mpr_and_its_navigation_window(self):
        self.open(self.folder.name, VIEWER, "--size", "400x300", self.folder)
        twin = self.view(self.paths, size=(400, 300))
        self.assertComesToShow(twin.picture())
        for hand, steps in [("key m", ["mpr on"]), ("click 5", ["wheel 1"]), ("key C", ["plane coronal"])]:
            self.xdotool(hand)
            twin.do(*steps)
            self.assertComesToShow(twin.picture())

        self.xdotool("key n")
        views, self.window = self.window, self.xdotool("search --sync --onlyvisible --name navigation")
        self.xdotool(f"windowmove --sync {self.window} 450 450 mousemove --window {self.window} 200 200 click 5 click 1")
        twin.do("navigation next", "navigation pick 200 200")
        self.assertComesToShow(twin.picture("navigation picture"))
        navigation, self.window = self.window, views
        self.assertComesToShow(twin.picture())

        self.xdotool(f"windowclose {navigation}")  # which leaves the viewer open
        self.xdotool(f"mousemove --window {views} 100 100 key V")
        twin.do("plane all")
        self.assertComesToShow(twin.picture())

    def test_the_fused_windows_take_the_size_of_the_one_that_the_user_resizes(self):
        beside = "--beside", *self.paths
        self.open("dcm$", VIEWER, "--size", "400x300", self.folder, *beside)
        twin = self.view(self.folder, size=(400, 300), options=beside)
        self.xdotool("key F")
        twin.do("viewer 2", "fusion on")
        self.window = self.xdotool("search --sync --onlyvisible --name Fusion")
        for title, width in [(f"{self.folder.name}$", 500), ("dcm$", 350), ("Fusion", 600)]:
            with self.subTest(title):
                resized = self.xdotool(f"search --name {title}")
                self.xdotool(f"windowfocus --sync {resized} windowsize {resized} {width} 400")
                twin.do(f"resize {width} 400")
                self.assertComesToShow(twin.picture("fused-picture"))

    def test_closing_the_fusion_window_leaves_the_viewers_open(self):
        self.open("dcm$", VIEWER, "--size", "400x300", self.folder, "--beside", *self.paths)
        twin = self.view(self.paths, size=(400, 300))
        self.assertComesToShow(twin.picture())
        self.xdotool("key F")
        self.xdotool("windowclose " + self.xdotool("search --sync --onlyvisible --name Fusion"))
        self.xdotool("key i")
        twin.do("invert")
        self.assertComesToShow(twin.picture())

    def test_a_key_waits_for_the_step_of_the_one_before_and_only_q_does_not(self):
        beside = "--beside", *self.paths
        for keys, steps in [("F m", ["fusion on", "mpr on"]), ("m F m m", ["mpr on", "fusion on", "mpr off", "mpr on"]),
                            ("i m i F", ["invert", "mpr on", "invert", "fusion on"])]:
            with self.subTest(keys):
                program = self.open("dcm$", VIEWER, "--size", "400x300", self.folder, *beside)
                program.send_signal(signal.SIGSTOP)  # so that they come at once
                self.xdotool("key " + keys)
                program.send_signal(signal.SIGCONT)
                self.xdotool("search --sync --onlyvisible --name Fusion windowmove 450 450")
                twin = self.view(self.folder, size=(400, 300), options=beside)
                twin.do("viewer 2", *steps)
                self.assertComesToShow(twin.picture())
                program.send_signal(signal.SIGSTOP)
                self.xdotool("key F F q")
                program.send_signal(signal.SIGCONT)
                self.assertEqual(program.wait(PATIENCE), 0)

    def install(self):
        """The prefix of an installation that has been moved since."""
        work = Path(self.enterContext(tempfile.TemporaryDirectory()))
        self.succeeds(run("cmake", "--install", PROGRAMS.parent, "--prefix", work / "first"))
        return (work / "first").rename(work / "moved here")

    def build_small_host(self, prefix):
        """Cuts the project out of the guide, and builds it as a reader would."""
        project = prefix.with_name("project")
        project.mkdir()
        for language, name in [("cmake", "CMakeLists.txt"), ("cpp", "small_host.cpp")]:
            (project / name).write_text(re.search(rf"```{language}\n(.*?)```", GUIDE.read_text(), re.S)[1])
        flags = "-Wall -Wextra -Werror" + (f" -fsanitize={SANITIZE}" if SANITIZE else "")
        self.succeeds(run("cmake", "-S", project, "-B", project, "-G", "Ninja", f"-DCMAKE_PREFIX_PATH={prefix}",
                          f"-DCMAKE_CXX_FLAGS={flags}", timeout=600))
        self.succeeds(run("cmake", "--build", project, timeout=600))
        return project / "small_host"

    def test_an_installation_serves_its_viewer_and_the_small_host_of_the_guide(self):
        prefix = self.install()
        twin = self.view(self.paths, size=(800, 800))
        program = self.open(self.folder.name, prefix / "bin/viewer", "--size", "800x800", self.folder)
        self.assertComesToShow(twin.picture())
        self.xdotool("key q")
        self.assertEqual(program.wait(PATIENCE), 0)

        small_host = self.build_small_host(prefix)
        shutil.rmtree(prefix)  # as on a machine to which it is shipped
        program = self.open("Small.host", small_host, *self.paths)
        self.assertComesToShow(twin.picture())
        self.xdotool("click 5")
        twin.do("next")
        self.assertComesToShow(twin.picture())
        self.xdotool("key space")
        self.assertEqual(program.wait(PATIENCE), 0)


if __name__ == "__main__":
    unittest.main()
