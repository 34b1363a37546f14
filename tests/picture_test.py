"""Pictures in a cell, judged by known digests and by what DCMTK draws."""
import hashlib
import re
import unittest

import numpy
import pydicom

import presentation_states as states
from probing import ProbeTest, probe, run, sample


def read_picture(path):
    """Rows, columns and three colours of a PGM or PPM file."""
    data = path.read_bytes()
    header = re.match(rb"P[56]\s(\d+)\s(\d+)\s255\s", data)
    pixels = numpy.frombuffer(data[header.end():], "u1").reshape(int(header[2]), int(header[1]), -1)
    return numpy.broadcast_to(pixels, pixels.shape[:2] + (3,)).astype(int)


class RenderTest(ProbeTest):
    def saved(self, data_set, name="image.dcm"):
        data_set.save_as(self.folder / name, write_like_original=False)
        return self.folder / name

    def render(self, size, steps, *files):
        out = self.folder / "ours.ppm"
        self.said = self.succeeds(probe("render", out, "%dx%d" % size, steps, *files))
        return read_picture(out)

    def render_state(self, size, steps, state, image):
        return self.render(size, "state 1," + steps, "--state", self.saved(state, "state.dcm"), self.saved(image))

    def judged(self, *command):
        self.succeeds(run(*command, self.folder / "theirs.pnm"))
        return read_picture(self.folder / "theirs.pnm")

    def assertLooksLike(self, ours, theirs, tolerance=2):
        self.assertEqual(ours.shape, theirs.shape)
        self.assertGreater(numpy.ptp(theirs), 100)
        self.assertLessEqual(numpy.abs(ours - theirs).max(), tolerance)


def mr(**attributes):
    """64 by 64 pixels, from 127 to 2145, with the window 600/1600. None takes an attribute away."""
    image = pydicom.dcmread(sample("MR_small.dcm"))
    for keyword, value in attributes.items():
        delattr(image, keyword) if value is None else setattr(image, keyword, value)
    return image


UNSIGNED = {"PixelRepresentation": 0, "BitsStored": 12, "HighBit": 11}
NO_WINDOW = {"WindowCenter": None, "WindowWidth": None}


def curve(count, bits):
    return (numpy.sqrt(numpy.linspace(0, 1, count)) * (2**bits - 1)).astype(int).tolist()


class Images(RenderTest):
    def test_known_pictures(self):
        for name, side, steps, digest in [
            ("MR_small.dcm", 64, "draw", "de6ee34933b0"),
            ("MR_small.dcm", 64, "turn 90", "bf18b550e6e5"),
            ("MR_small.dcm", 64, "mirror", "203723d8ddd1"),
            ("MR_small.dcm", 64, "invert", "bbc0b5e39851"),
            ("MR_small.dcm", 64, "auto,zoom 3,pan 9 -4,sharpen 2,zoom 1,pan -3 1,image 0,sharpen 0,window 600 1600",
             "de6ee34933b0"),
            ("CT_small.dcm", 128, "window 40 400", "9c694f064064"),
            ("CT_small.dcm", 128, "draw", "d3f3c9ade582"),
        ]:
            with self.subTest(name=name, steps=steps):
                grey = self.render((side, side), steps, sample(name))[..., 0].astype("u1")
                self.assertEqual(hashlib.sha1(grey.tobytes()).hexdigest()[:12], digest)
        self.assertIn("window 135.5 2063\n", self.said)

    def test_a_cell_much_smaller_than_its_image(self):
        image = pydicom.dcmread(sample("CT_small.dcm"))
        means = (image.pixel_array - 1024.0).reshape(32, 4, 32, 4).mean(axis=(1, 3))
        ours = self.render((32, 32), "zoom 0.25,window 40 400", sample("CT_small.dcm"))[..., 0]
        self.assertLooksLike(ours, ((means + 160) * 255 / 400 + 0.5).astype(int).clip(0, 255), 0)

    def test_sharpening(self):
        pixels = mr().pixel_array.astype(int)
        nine = sum(pixels[y:y + 62, x:x + 62] for y in range(3) for x in range(3))
        pixels[1:63, 1:63] = (10 * pixels[1:63, 1:63] - nine).clip(127, 2145)
        ours = self.render((64, 64), "sharpen 2,sharpen 9,window 1000 2000", sample("MR_small.dcm"))[..., 0]
        self.assertLooksLike(ours, (pixels * 255 / 2000 + 0.5).astype(int).clip(0, 255), 0)

    def test_statistics(self):
        self.render((16, 16), "statistics 10 20", sample("CT_small.dcm"))
        self.assertIn("Min.:-861.0,\nMax.:-100.0,\nMean:-781.8,\nStd.Dev.:71.9\n", self.said)

    def check(self, path, steps, *options):
        theirs = self.judged("dcmj2pnm", *options, path)
        self.assertLooksLike(self.render(theirs.shape[1::-1], steps, path), theirs)

    def test_colour(self):
        indexed = mr(PhotometricInterpretation="PALETTE COLOR", **UNSIGNED, **NO_WINDOW)
        for number, colour in enumerate(["Red", "Green", "Blue"]):
            indexed.add_new(f"{colour}PaletteColorLookupTableDescriptor", "US", [4096, 0, 16])
            entries = numpy.arange(4096) * (30 + 70 * number) % 65536
            indexed.add_new(f"{colour}PaletteColorLookupTableData", "OW", entries.astype("<u2").tobytes())
        capture = pydicom.dcmread(sample("SC_rgb_rle.dcm"))
        for kept in indexed, capture:
            kept.WindowCenter, kept.WindowWidth = 40, 400  # of the grey image that they show
        for path in sample("ExplVR_BigEnd.dcm"), self.saved(indexed), self.saved(capture, "capture.dcm"):
            with self.subTest(path.name):
                self.check(path, "draw")
                self.check(path, "zoom 1,turn 270,flip", "+Rl", "+Lv")

    def test_tables(self):
        voi = lambda bits: {"VOILUTSequence": [states.table(curve(2000, bits), bits, first=130)], **NO_WINDOW}
        modality = {"ModalityLUTSequence": [states.table(curve(4096, 16), 16, ModalityLUTType="US")],
                    "WindowCenter": 30000, "WindowWidth": 36000}
        bytes_only = {"BitsAllocated": 8, "BitsStored": 8, "HighBit": 7, "PixelRepresentation": 0, **NO_WINDOW,
                      "PixelData": (numpy.arange(4096) // 16).astype("u1").tobytes()}
        for name, attributes, option in [
            ("modality", UNSIGNED | modality, "+Wi"),
            ("modality of signed pixels", modality, "+Wi"),
            ("signed pixels lifted above zero",
             {"RescaleSlope": 1, "RescaleIntercept": 32768, "WindowCenter": 33400}, "+Wi"),
            ("falling rescale", UNSIGNED | {"RescaleSlope": -1, "RescaleIntercept": 4095, "WindowCenter": 3400}, "+Wi"),
            ("rescale below zero", UNSIGNED | {"RescaleSlope": 2, "RescaleIntercept": -1000}, "+Wi"),
            ("8-bit VOI", UNSIGNED | voi(8), "+Wl"),
            ("VOI with more bits than are stored", UNSIGNED | voi(16), "+Wl"),
            ("VOI of signed pixels", voi(16), "+Wl"),
            ("VOI with more bits than are allocated",
             bytes_only | {"VOILUTSequence": [states.table(curve(256, 12), 12)]}, "+Wl"),
        ]:
            with self.subTest(name):
                self.check(self.saved(mr(**attributes)), "draw", option, 1)

    def test_another_voi_table_replaces_the_levels_that_were_kept(self):
        rising = curve(2200, 16)
        image = mr(VOILUTSequence=[states.table(rising, 16), states.table(rising[::-1], 16)], **UNSIGNED, **NO_WINDOW)
        self.check(self.saved(image), "draw,voi 1,draw", "+Wl", 2)

    def test_two_overlays_on_monochrome1(self):
        image = mr(PhotometricInterpretation="MONOCHROME1")
        states.add_overlay(image, 0x6000, states.plane((64, 64), (0, 0, 9, 1), (60, 62, 4, 2), (30, 20, 1, 30)))
        states.add_overlay(image, 0x6002, states.plane((20, 20), (0, 0, 20, 14)), origin=(-3, 55))
        self.check(self.saved(image), "draw,overlays", "+Wi", 1, "+O", 0, "+Omr")

    def test_a_frame_has_its_own_overlay(self):
        image = mr(NumberOfFrames=4, PixelData=bytes(4 * 2 * 64 * 64), WindowCenter=600, WindowWidth=100)
        planes = [states.plane((5, 7), (n, 2 * n, 1, 1)) for n in (1, 3)]
        states.add_overlay(image, 0x6000, planes[0], origin=(11, 21))
        image.add_new((0x6000, 0x0015), "IS", 2)
        image.add_new((0x6000, 0x0051), "US", 2)
        image[0x6000, 0x3000].value = numpy.packbits(numpy.array(planes), bitorder="little").tobytes() + b"\0"
        states.add_overlay(image, 0x6002, planes[0], origin=(31, 41))
        image.add_new((0x6002, 0x0015), "IS", 1)
        image.add_new((0x6002, 0x0051), "US", 4)
        path = self.saved(image)
        shown = [numpy.argwhere(self.render((64, 64), f"image {n},draw,overlays", path)[..., 0]).tolist()
                 for n in range(4)]
        self.assertEqual(shown, [[], [[22, 11]], [[26, 13]], [[42, 31]]])

    def test_no_line_of_an_overlay_gets_lost_in_a_small_cell(self):
        places = numpy.arange(20, 500, 41)
        image = mr(Rows=512, Columns=512, PixelData=bytes(2 * 512 * 512), WindowWidth=100)
        states.add_overlay(image, 0x6000, states.plane((512, 512), *[(x, 60, 1, 400) for x in places],
                                                       *[(60, y, 400, 1) for y in places]))
        for side in 400, 128, 70:
            lit = self.render((side, side), "draw,overlays", self.saved(image))[..., 0] > 0
            for lines in lit.mean(axis=0) > 0.7, lit.mean(axis=1) > 0.7:
                edges = numpy.flatnonzero(numpy.diff(lines)) + 1
                numpy.testing.assert_allclose(edges.reshape(-1, 2).mean(axis=1), (places + 0.5) * side / 512, atol=0.9)

    def test_a_region_is_outlined_or_all_around_it_blacked_out(self):
        image = mr()
        states.add_overlay(image, 0x6000, states.plane((64, 64), (10, 20, 30, 15)), "R")
        plain = self.render((64, 64), "draw", self.saved(image))
        inside, ring = numpy.zeros_like(plain), plain.copy()
        inside[20:35, 10:40] = plain[20:35, 10:40]
        ring[19:36, 9:41], ring[21:34, 11:39] = 255, plain[21:34, 11:39]
        self.assertLooksLike(self.render((64, 64), "draw,overlays 0", self.saved(image)), inside, 0)
        self.assertLooksLike(self.render((64, 64), "invert,overlays 1", self.saved(image)), 255 - ring, 0)


class States(RenderTest):
    def test_window_turn_flip_and_bitmap_shutter(self):
        image = mr()
        for rotation, flip in (0, "N"), (90, "N"), (90, "Y"), (180, "Y"), (270, "N"):
            with self.subTest(rotation=rotation, flip=flip):
                state = states.new_state([image])
                state.update(states.item(ImageRotation=rotation, ImageHorizontalFlip=flip))
                states.add_voi(state, WindowCenter=900, WindowWidth=1000)
                if rotation == 0:  # DCMTK draws no other shutter, and this one only unturned
                    states.add_overlay(state, 0x6000, states.plane((64, 64), (0, 0, 64, 4), (0, 0, 9, 40)))
                    states.add_bitmap_shutter(state, 0x6000, grey=0x8000)
                ours = self.render_state((64, 64), "draw", state, image)
                self.assertLooksLike(ours, self.judged("dcmp2pgm", "-p", self.folder / "state.dcm", self.saved(image)))

    def test_a_state_has_values_that_the_file_has_not(self):
        ramp = numpy.arange(4096)
        stored = {"u1": ramp // 16, "i1": ramp // 16 - 128, "<u2": ramp}
        table = lambda bits: {"ModalityLUTSequence": [states.table(curve(256, bits), bits, ModalityLUTType="US")]}
        rescale = lambda slope, intercept: {"RescaleSlope": slope, "RescaleIntercept": intercept, "RescaleType": "US"}
        for name, kind, own, modality, window in [
            ("bytes through a wide table", "u1", {}, table(16), (30000, 50000)),
            ("rescaled bytes", "u1", {}, rescale(8, -1024), (100, 1500)),
            ("bytes that the file rescales otherwise", "u1", rescale(0.001, 0), table(8), (85, 218)),
            ("values beyond words", "<u2", {}, rescale(20, -70), (60000, 40000)),
            ("stored values of a falling rescale", "<u2", rescale(-0.001, 0), {}, (1500, 2500)),
            ("stored signed bytes of a falling rescale", "i1", rescale(-1, 0), {}, (-30, 180)),
        ]:
            with self.subTest(name):
                pixels = stored[kind].astype(kind)
                bits = min(8 * pixels.itemsize, 12)
                image = mr(BitsAllocated=8 * pixels.itemsize, BitsStored=bits, HighBit=bits - 1,
                           PixelRepresentation=int(kind == "i1"), PixelData=pixels.tobytes(), **NO_WINDOW, **own)
                state = states.new_state([image])
                state.update(states.item(**modality))
                states.add_voi(state, WindowCenter=window[0], WindowWidth=window[1])
                ours = self.render_state((64, 64), "draw", state, image)
                theirs = self.judged("dcmp2pgm", "-p", self.folder / "state.dcm", self.saved(image))
                self.assertLooksLike(ours, theirs, 5)

    def test_a_presentation_table_follows_the_window(self):
        bent = lambda count, bits: [round((n / (count - 1)) ** 2 * (2**bits - 1)) for n in range(count)]
        window = {"WindowCenter": 900, "WindowWidth": 1000}
        for name, photometric, voi, table in [
            ("few entries", "MONOCHROME2", window, states.table(bent(256, 12), 12)),
            ("many entries, falling", "MONOCHROME2", window, states.table(bent(4096, 16)[::-1], 16)),
            ("it alone says what is dark", "MONOCHROME1", window, states.table(bent(256, 10)[::-1], 10)),
            ("after a VOI table", "MONOCHROME2", {"VOILUTSequence": [states.table(curve(2000, 8), 8, first=130)]},
             states.table(bent(256, 12), 12)),
        ]:
            with self.subTest(name):
                image = mr(PhotometricInterpretation=photometric, **UNSIGNED)
                state = states.new_state([image])
                del state.PresentationLUTShape
                state.PresentationLUTSequence = [table]
                states.add_voi(state, **voi)
                ours = self.render_state((64, 64), "draw", state, image)
                theirs = self.judged("dcmp2pgm", "-p", self.folder / "state.dcm", self.saved(image))
                self.assertLooksLike(ours, theirs, 3)  # the steep end doubles what the two round differently

    def test_a_presentation_table_comes_before_the_zoom(self):
        levels = numpy.repeat([[0], [4000]], 32, axis=0).repeat(64, axis=1)
        state = states.new_state([image := mr(PixelData=levels.astype("<i2").tobytes())])
        del state.PresentationLUTShape
        state.PresentationLUTSequence = [states.table([1600] + [4095] * 254 + [1600], 12)]
        states.add_voi(state, WindowCenter=2000, WindowWidth=4000)
        self.assertLess(numpy.ptp(self.render_state((192, 192), "draw", state, image)), 2)

    def test_a_presentation_shape_replaces_the_images_own(self):
        for photometric in "MONOCHROME1", "MONOCHROME2":
            for shape in "IDENTITY", "INVERSE":
                with self.subTest(photometric=photometric, shape=shape):
                    image = mr(PhotometricInterpretation=photometric)
                    state = states.new_state([image])
                    state.PresentationLUTShape = shape
                    states.add_voi(state, WindowCenter=900, WindowWidth=1000)
                    ours = self.render_state((64, 64), "draw", state, image)
                    theirs = self.judged("dcmp2pgm", "-p", self.folder / "state.dcm", self.saved(image))
                    self.assertLooksLike(ours, theirs)

    def test_a_bitmap_shutter_names_its_plane_by_group(self):
        image = mr(PixelData=bytes(2 * 64 * 64), WindowCenter=600, WindowWidth=100)
        states.add_overlay(image, 0x6002, states.plane((64, 64), (5, 9, 1, 1)))
        states.add_overlay(image, 0x6004, states.plane((64, 64), (7, 7, 3, 3)))
        states.add_bitmap_shutter(image, 0x6002, grey=0xFFFF)
        self.assertEqual(numpy.argwhere(self.render((64, 64), "draw", self.saved(image))[..., 0]).tolist(), [[9, 5]])

    def test_geometric_shutters(self):
        image = mr()
        state = states.new_state([image])
        states.add_rectangular_shutter(state, (4, 6), (58, 60))
        states.add_circular_shutter(state, (30, 34), 28)
        states.add_polygonal_shutter(state, [(32, 1), (64, 50), (2, 62)])
        state.ShutterPresentationColorCIELabValue = orange = [255, 128, 0]
        hidden = (self.render_state((64, 64), "draw", state, image) == orange).all(axis=2)
        y, x = numpy.mgrid[1:65, 1:65]
        sides = [x - 3.5, 58.5 - x, y - 5.5, 60.5 - y, 28.5 - numpy.hypot(x - 30, y - 34)]
        for (ax, ay), (bx, by) in ((32, 1), (64, 50)), ((64, 50), (2, 62)), ((2, 62), (32, 1)):
            sides.append(((bx - ax) * (y - ay) - (by - ay) * (x - ax)) / numpy.hypot(bx - ax, by - ay))
        depth = numpy.min(sides, axis=0)
        self.assertTrue(hidden[depth < -1].all())
        self.assertFalse(hidden[depth > 1].any())

    def test_a_circular_shutter_is_round_also_where_pixels_are_not_square(self):
        image = mr()
        state = states.new_state([image])
        state.DisplayedAreaSelectionSequence = [
            states.displayed_area((1, 1), (64, 64), PresentationPixelAspectRatio=[2, 1])]
        states.add_circular_shutter(state, (30, 34), 20, grey=0xFFFF)
        states.add_voi(state, WindowCenter=2000, WindowWidth=4000)
        hidden = self.render_state((64, 128), "draw", state, image)[..., 0] == 255
        y, x = numpy.mgrid[:128, :64]
        distance = numpy.hypot(x - 29, y - 66.5)
        self.assertTrue(hidden[distance > 21.5].all())
        self.assertFalse(hidden[distance < 19.5].any())

    def test_displayed_areas(self):
        image = mr()
        whole = self.render((64, 64), "auto", self.saved(image))
        with self.subTest("a turned part fills its cell"):
            state = states.new_state([image])
            state.update(states.item(ImageRotation=90, ImageHorizontalFlip="Y",
                                     DisplayedAreaSelectionSequence=[states.displayed_area((42, 24), (3, 5))]))
            self.assertLooksLike(self.render_state((20, 40), "auto", state, image), whole[4:24, 2:42].swapaxes(0, 1), 0)
        for mode, more, want in [
            ("SCALE TO FIT", {"PresentationPixelAspectRatio": [1, 2]}, "zoom 1 aspect 0.5"),
            ("MAGNIFY", {"PresentationPixelMagnificationRatio": 3}, "zoom 3 aspect 1"),
            ("TRUE SIZE", {"PresentationPixelSpacing": [0.14, 0.56]}, "zoom 0.5 aspect 0.25"),
        ]:
            with self.subTest(mode):
                state = states.new_state([image])
                state.DisplayedAreaSelectionSequence = [states.displayed_area((1, 1), (64, 64), mode, **more)]
                self.render_state((128, 128), "draw", state, image)
                self.assertIn(want, self.said)

    def test_annotations_in_display_units_go_by_the_area_as_the_state_shows_it(self):
        image = mr(PixelData=bytes(2 * 64 * 64))
        for turn, flip in (0, "N"), (0, "Y"), (90, "N"), (180, "Y"), (270, "N"), (270, "Y"):
            with self.subTest(turn=turn, flip=flip):
                state = states.new_state([image])
                state.update(states.item(ImageRotation=turn, ImageHorizontalFlip=flip))
                state.DisplayedAreaSelectionSequence = [states.displayed_area((33, 17), (64, 48))]
                states.add_voi(state, WindowCenter=600, WindowWidth=100)
                states.add_annotation(state, [states.graphic("POINT", [(0.25, 0.125)], units="DISPLAY")],
                                      [states.text("box", box=((0.25, 0.5), (0.75, 1)), units="DISPLAY")])
                lit = numpy.argwhere(self.render_state((256, 256), "draw,annotations", state, image)[..., 0])
                self.assertLessEqual(numpy.abs(lit[0] - (32, 64)).max(), 1)
                self.assertLessEqual(numpy.abs((lit[1:].min(0) + lit[1:].max(0)) / 2 - (192, 128)).max(), 1)

    def test_a_text_without_a_box_ends_at_its_anchor(self):
        image = mr(PixelData=bytes(2 * 64 * 64))
        state = states.new_state([image])
        states.add_voi(state, WindowCenter=600, WindowWidth=100)
        states.add_annotation(state, texts=[states.text("lesion", anchor=(16, 48))])
        for steps, anchor in ("draw", (128, 384)), ("turn 180", (384, 128)):
            with self.subTest(steps):
                picture = self.render_state((512, 512), steps + ",annotations", state, image)
                lit = numpy.argwhere(picture.any(axis=2))[:, ::-1]
                self.assertLessEqual(numpy.abs(lit.max(0) - anchor).max(), 5)
                self.assertLess(numpy.ptp(lit, axis=0).max(), 60)

    def test_a_line_leads_from_a_text_only_to_a_visible_anchor(self):
        image = mr(PixelData=bytes(2 * 64 * 64))
        for visible in True, False:
            state = states.new_state([image])
            states.add_voi(state, WindowCenter=600, WindowWidth=100)
            states.add_annotation(state, texts=[
                states.text("lesion", box=((40, 50), (60, 60)), anchor=(4, 4), anchor_visible=visible)])
            picture = self.render_state((256, 256), "draw,annotations", state, image)
            self.assertEqual(picture[:100].any(), visible)

    def test_a_circle_and_an_ellipse_lie_along_their_axes(self):
        image = mr(PixelData=bytes(2 * 64 * 64))
        angle = numpy.linspace(0, 2 * numpy.pi, 999)[:, None]
        for kind, major, minor in [("ELLIPSE", (15, 15), (3, -3)), ("ELLIPSE", (20, 0), (0, 5)),
                                   ("ELLIPSE", (8, 16), (-4, 2)), ("CIRCLE", (9, 12), (12, -9))]:
            with self.subTest(kind, major=major):
                centre, major, minor = numpy.array([30, 34]), numpy.array(major), numpy.array(minor)
                state = states.new_state([image])
                states.add_voi(state, WindowCenter=600, WindowWidth=100)
                ends = [centre - major, centre + major, centre - minor, centre + minor]
                figure = states.graphic(kind, ends if kind == "ELLIPSE" else [centre, ends[1]], filled=True)
                states.add_annotation(state, [figure])
                picture = self.render_state((256, 256), "draw,annotations", state, image)
                self.assertTrue(picture[tuple(4 * centre[::-1])].any())
                figure.GraphicFilled = "N"
                lit = numpy.argwhere(self.render_state((256, 256), "draw,annotations", state, image)[..., 0])[:, ::-1]
                outline = 4 * (centre + major * numpy.cos(angle) + minor * numpy.sin(angle)) - 0.5
                distances = numpy.linalg.norm(lit[:, None] - outline, axis=2)
                self.assertLess(distances.min(0).max(), 1.5)
                self.assertLess(distances.min(1).max(), 1.5)


class Subtraction(RenderTest):
    VESSEL = numpy.s_[20:24, 5:61]

    def run_of(self, operation, **mask):
        """Five frames of 61 by 61 pixels; a vessel fills in the last two."""
        frames = numpy.stack([mr().pixel_array[:61, :61] + 300] * 5)
        frames[3:, self.VESSEL[0], self.VESSEL[1]] -= 400
        image = mr(Rows=61, Columns=61, NumberOfFrames=5, PixelData=frames.tobytes(), **UNSIGNED, **NO_WINDOW)
        states.add_mask(image, operation, **mask)
        return self.saved(image)

    def test_only_what_differs_is_left(self):
        for operation, mask, steps in [
            ("AVG_SUB", {"MaskFrameNumbers": [1]}, "image 3,draw"),
            ("AVG_SUB", {"MaskFrameNumbers": [1, 2], "ContrastFrameAveraging": 2}, "image 3,window 2048 4096"),
            ("AVG_SUB", {"MaskFrameNumbers": [1], "ContrastFrameAveraging": 2}, "image 2,draw"),
            ("TID", {"TIDOffset": 2}, "image 4,draw"),
            ("AVG_SUB", {"MaskFrameNumbers": [1], "viewing_mode": "NAT"}, "image 3,draw,blend -1"),
        ]:
            with self.subTest(mask):
                picture = self.render((61, 61), steps, self.run_of(operation, **mask))[..., 0]
                self.assertLess(picture[self.VESSEL].max(), 30)
                picture[self.VESSEL] = 255
                self.assertGreaterEqual(picture.min(), 254)

    def test_a_frame_that_equals_its_mask_is_as_white_as_the_ground_of_others(self):
        picture = self.render((61, 61), "image 1,draw", self.run_of("AVG_SUB", MaskFrameNumbers=[1]))
        self.assertGreaterEqual(picture.min(), 254)

    def test_the_mask_is_a_frame_of_the_images_own_file(self):
        second = pydicom.dcmread(self.run_of("AVG_SUB", MaskFrameNumbers=[1, 2], ContrastFrameAveraging=2))
        second.PixelData = (numpy.fliplr(second.pixel_array.T).T + 100).tobytes()
        files = self.run_of("AVG_SUB", MaskFrameNumbers=[1]), self.saved(second, "second.dcm")
        self.assertLooksLike(self.render((61, 61), "image 8,draw", *files),
                             self.render((61, 61), "image 3,draw", files[1]), 0)

    def test_a_states_mask_is_for_the_state(self):
        image = pydicom.dcmread(self.run_of("NONE"))
        del image.MaskSubtractionSequence, image.RecommendedViewingMode
        state = states.new_state([image])
        states.add_mask(state, "AVG_SUB", MaskFrameNumbers=[1])
        plain = self.render((61, 61), "image 3,draw", self.saved(image))
        subtracted = self.render((61, 61), "image 3,draw", self.run_of("AVG_SUB", MaskFrameNumbers=[1]))
        files = "--state", self.saved(state, "state.dcm"), self.saved(image)
        for index, wanted in (0, plain), (1, subtracted):
            self.assertLooksLike(self.render((61, 61), f"image 3,state {index},draw", *files), wanted)

    def test_without_a_mask_frame_or_a_recommendation_the_frame_is_shown(self):
        steps = "image 3,window 2048 4096"
        plain = self.render((61, 61), steps, self.run_of("NONE"))
        for mask in {"MaskFrameNumbers": [9]}, {"MaskFrameNumbers": [1], "viewing_mode": "NAT"}:
            with self.subTest(mask):
                self.assertLooksLike(self.render((61, 61), steps, self.run_of("AVG_SUB", **mask)), plain)


if __name__ == "__main__":
    unittest.main()
