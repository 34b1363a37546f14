"""Which images a viewer shows in which cells, and what it tells of that."""
import unittest

import numpy

from viewing import Command, Notice, Record, ViewerTest, cells, indexes, numbered_series, words

ALL_SHOWN = {Notice.CURRENT_IMAGE, Notice.HAS_STATES, Notice.HAS_MASK}
# The middle of each cell of a grid of two by two.
MIDDLES = ["64 64", "192 64", "64 192", "192 192"]


class Paging(ViewerTest):
    def open(self, count=10, *steps):
        view = self.view(numbered_series(self.folder, count))
        view.do("texts off", *steps)
        return view

    def test_attaching_describes_the_series(self):
        view = self.open()
        told = view.opening
        self.assertEqual(told.all(Notice.PROGRESS), [(0, words(n, 10)) for n in range(1, 11)])
        for notice, parameters in {
                Notice.IMAGE_COUNT: (0, 10), Notice.CURRENT_IMAGE: (0, 0), Notice.LAYOUT: (0, words(1, 1)),
                Notice.SINGLE_CELL: (0, 1), Notice.MPR_ALLOWED: (0, 1), Notice.FRAME_RATE: (0, 0),
                Notice.STACK_AXIS: (ord("Z"), 10000), Notice.STATE_SELECTED: (0, 0), Notice.ZOOM: (0, 80000),
                Notice.WINDOW: (2560000, 1280000), Notice.PAN: (0, 0), Notice.ROTATION: (0, 0),
                Notice.ATTACHED: (0, 0)}.items():
            self.assertEqual(told.last(notice), parameters, notice.name)
        self.assertEqual(view.record(Record.IMAGE_SET_NAME), b"1.2.840.10008.5.1.4.1.1.2".ljust(65, b"\0"))

        view.do("grid 2 2", "image 5", f"mark {MIDDLES[1]}", "marked", "invert on")
        view.post(Command.ATTACH, 0, "window")
        self.assertEqual(indexes(view.greys()), [0])
        self.assertEqual(view.status(), dict(images=10, index=0, columns=1, rows=1, mpr=0))

    def test_every_way_of_paging(self):
        view = self.open()
        for (columns, rows), walk in {
                (1, 1): [("previous", 0), ("next", 1), ("next-page", 2), ("last", 9), ("next", 9), ("previous", 8),
                         ("wheel -3", 5), ("image 3", 2), ("wheel 20", 9), ("previous-page", 8), ("first", 0)],
                (2, 2): [("next", 1), ("next-page", 5), ("next-page", 6), ("next", 6), ("previous-page", 2),
                         ("previous-page", 0), ("last", 6), ("wheel -1", 5), ("image 10", 6), ("previous", 5),
                         ("first", 0)],
                (4, 3): [("next", 0), ("last", 0), ("image 8", 0), ("next-page", 0)]}.items():
            view.do(f"grid {columns} {rows}")
            for step, first in walk:
                with self.subTest(grid=(columns, rows), step=step, first=first):
                    told = view.do(step)
                    wanted = [n if n < 10 else None for n in range(first, first + columns * rows)]
                    self.assertEqual(indexes(view.greys(), columns, rows), wanted)
                    self.assertEqual(told.last(Notice.CURRENT_IMAGE), (first, first))
                    self.assertEqual({notice[0] for notice in told.notices}, ALL_SHOWN)

    def test_an_index_outside_the_series_changes_nothing(self):
        view = self.open(10, "image 4")
        for index in (-1, 10):
            self.assertEqual(view.post(Command.SHOW_IMAGE, 0, index).notices, [])

    def test_no_notch_of_a_spinning_wheel_is_lost(self):
        view = self.open(60)
        for step, index in ("wheel 50", 50), ("wheel -20 and wheel 5", 35):
            self.assertEqual(view.do(step).last(Notice.CURRENT_IMAGE), (index, index))
            self.assertEqual(indexes(view.greys()), [index])

    def test_dragging_up_goes_toward_the_head_in_either_order_of_the_files(self):
        paths = numbered_series(self.folder, 11)
        for files in paths, paths[::-1]:
            view = self.view(files, size=(200, 200))
            view.do("texts off", "image 6", "tool page", "drag 100 160 100 100")
            self.assertEqual(indexes(view.greys()), [8])
            view.do("drag 100 100 100 102")
            self.assertEqual(indexes(view.greys()), [7])

    def test_a_grid_keeps_its_first_image_and_scales_all(self):
        view = self.open(10, "image 4")
        told = view.do("grid 3 2")
        self.assertEqual(indexes(view.greys(), 3, 2), [3, 4, 5, 6, 7, 8])
        self.assertEqual((told.last(Notice.LAYOUT), told.last(Notice.SINGLE_CELL)), ((0, words(3, 2)), (0, 0)))
        self.assertAlmostEqual(told.last(Notice.ZOOM)[1], 84 / 32 * 10000, delta=1)
        self.assertEqual(view.post(Command.ASK_IMAGE_AT, 77, words(250, 200)).notices, [(Notice.IMAGE_AT, 77, 8)])
        self.assertEqual(view.status(), dict(images=10, index=3, columns=3, rows=2, mpr=0))
        told = view.do("grid 1 1", "zoom 4", "grid 1 2")
        self.assertAlmostEqual(told.last(Notice.ZOOM)[1], 4 * 127 / 256 * 10000, delta=1)
        for hostile in 0, words(0, 3), words(30000, 30000):
            self.assertEqual(view.post(Command.SET_LAYOUT, 0, hostile).notices, [])

    def test_an_enlarged_cell_pages_and_goes_back_into_its_grid(self):
        view = self.open(10, "grid 2 2")
        grid = view.picture()
        told = view.do(f"double-click {MIDDLES[2]}")
        self.assertEqual([told.last(n) for n in (Notice.SINGLE_CELL, Notice.CURRENT_IMAGE)], [(0, 1), (2, 2)])
        view.do("double-click 5 5")
        self.assertSamePicture(view.picture(), grid)

        view.do(f"double-click {MIDDLES[2]}")
        for step, index in [("previous", 1), ("previous", 0), ("previous", 0), ("last", 9), ("previous", 8),
                            ("next", 9), ("first", 0), ("wheel 7", 7), ("next", 8)]:
            self.assertEqual(view.do(step).last(Notice.CURRENT_IMAGE), (index, index), step)
            self.assertEqual(indexes(view.greys()), [index], step)
        self.assertEqual(view.do("double-click 5 5").last(Notice.SINGLE_CELL), (0, 0))
        self.assertEqual(indexes(view.greys(), 2, 2), [6, 7, 8, 9])

    def test_a_double_click_on_an_empty_cell_does_nothing(self):
        view = self.open(3, "grid 2 2")
        view.do(f"double-click {MIDDLES[3]}")
        self.assertEqual(indexes(view.greys(), 2, 2), [0, 1, 2, None])

    def test_marked_images_make_a_series_of_their_own(self):
        view = self.open(10, "grid 2 2", "marked")
        plain = cells(view.greys(), 2, 2)
        told = view.do(f"mark {MIDDLES[1]}", f"mark {MIDDLES[3]}")
        self.assertEqual(told.all(Notice.CURRENT_IMAGE), [(0, 0)] * 2)
        self.assertEqual([not numpy.array_equal(*pair) for pair in zip(plain, cells(view.greys(), 2, 2))],
                         [False, True, False, True])

        self.assertEqual(view.do("last", f"mark {MIDDLES[2]}", "marked").last(Notice.IMAGE_COUNT), (0, 3))
        self.assertEqual(indexes(view.greys(), 2, 2), [1, 3, 8, None])
        # The stack's index first, then that among the marked ones. Image 7 isn't marked.
        self.assertEqual(view.do("grid 1 1", "last").last(Notice.CURRENT_IMAGE), (8, 2))
        self.assertEqual(view.do("image 7").last(Notice.CURRENT_IMAGE), (3, 1))

        self.assertEqual(view.do("mark 9 9").last(Notice.IMAGE_COUNT), (0, 2))
        self.assertEqual(indexes(view.greys()), [8])
        for way_back in ["all"], ["clear-marks"], ["mark 9 9", "marked", "mark 9 9"]:
            self.assertEqual(view.do("marked", *way_back).last(Notice.IMAGE_COUNT), (0, 10), way_back)
            self.assertEqual(indexes(view.greys()), [0])
        self.assertEqual(view.do("mark 9 9", "clear-marks", "marked").last(Notice.IMAGE_COUNT), (0, 10))

    def test_paging_turns_back_at_once_from_the_end_of_a_grid(self):
        view = self.open(10, "grid 2 2")
        for way in "wheel 20", "image 10", "last":
            self.assertEqual(view.do(way, "wheel -1").last(Notice.CURRENT_IMAGE), (5, 5), way)

    def test_a_bad_file_is_a_red_cross_among_good_images(self):
        paths = numbered_series(self.folder, 6)
        for bad in paths[0], paths[3]:
            bad.write_bytes(bad.read_bytes()[:-100])
        view = self.view(paths)
        self.assertEqual([path.name in view.warnings() for path in paths], [1, 0, 0, 1, 0, 0])

        def crossed(columns, rows):
            return [tuple(cell[cell.shape[0] // 2, cell.shape[1] // 2]) == (255, 0, 0)
                    for cell in cells(view.picture(), columns, rows)]

        self.assertEqual(crossed(1, 1), [True])
        view.do("texts off", "grid 2 2")
        self.assertEqual((crossed(2, 2), indexes(view.greys(), 2, 2)), ([1, 0, 0, 1], [None, 1, 2, None]))
        view.do("next")
        self.assertEqual((crossed(2, 2), indexes(view.greys(), 2, 2)), ([0, 0, 1, 0], [1, 2, None, 4]))
        # A window that is set while a bad image leads goes on to the next ones, and through the next bad one.
        view.do("first", "window 96 256", "grid 1 1", "next", "next", "next", "next")
        self.assertEqual((crossed(1, 1), indexes(view.greys())), ([False], [4 + (128 - 96) // 4]))
        # The host hears of it there and then.
        view.do("image 4")
        for step, *notice in [("turn right", Notice.ROTATION, 0, 90), ("flip horizontal", Notice.FLIP_HORIZONTAL, 0, 1),
                              ("window 40 400", Notice.WINDOW, 4000000, 400000)]:
            self.assertEqual(view.do(step).notices, [tuple(notice)])
        # Also when there was no room for it, or when black is shown in a colour.
        for size, grid in ("6 60", "3 3"), ("30 1", "1 7"):
            view.do(f"resize {size}", f"grid {grid}", f"post {Command.EXPORT_VIEW} 0 window")
        view.do("colours on")
        view.hand(Record.PALETTE, bytes([200] * 768))
        view.do("resize 258 258", "grid 3 3", "first")
        self.assertEqual(crossed(3, 3)[:6], [1, 0, 0, 1, 0, 0])
        self.assertEqual([cell[42, 34] for cell in cells(view.greys(), 3, 3)[:6]], [0, 200, 200, 0, 200, 200])

    def test_a_detached_viewer_works_on_unseen(self):
        view = self.open()
        view.post(Command.PAUSE_NOTICES)
        self.assertEqual(view.do("image 5").notices, [])
        self.assertEqual(indexes(view.greys()), [0])
        view.post(Command.RESUME_NOTICES)
        view.post(Command.REPAINT)
        self.assertEqual(indexes(view.greys()), [4])
        for letting_go in Command.DROP_WINDOW, Command.ATTACH:
            view.do(f"post {Command.ATTACH} 0 window", f"post {letting_go} 0 0", f"post {Command.RESUME_NOTICES} 0 0")
            self.assertEqual((view.do("image 3").notices, indexes(view.greys())), ([], [0]))

    def test_some_commands_only_paint_again(self):
        view = self.open()
        for index, command in enumerate([Command.REDRAW, Command.SHOW_CURVES, Command.TRUE_SIZE_MODE], 1):
            view.do(f"post {Command.PAUSE_NOTICES} 0 0", "next", f"post {Command.RESUME_NOTICES} 0 0")
            view.post(command)
            self.assertEqual(indexes(view.greys()), [index], command.name)


if __name__ == "__main__":
    unittest.main()
